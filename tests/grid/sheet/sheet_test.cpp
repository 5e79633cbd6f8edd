#include "grid/sheet/sheet_fixture.hpp"

#include "grid/sheet/window_row_source.hpp"

namespace grid {

using core::text_printf;

TEST_F(SheetTest, ClicksAndDragsSelectRowsUnlessTheWindowRefuses)
{
    open_sheet("r1", "Nombre,10 Importe,10,4", numbered_rows(30));
    play(at(2, 0) + at(4, 0, "ctrl+click") + at(7, 1, "shift+click"));
    EXPECT_EQ(selection(), (std::vector{4, 5, 6, 7}));
    keep_picture("selection");
    play(at(5, 0, "ctrl+click"));
    EXPECT_EQ(selection(), (std::vector{4, 6, 7}));
    play(drag(middle(3, 0), middle(1, 1)));
    EXPECT_EQ(selection(), (std::vector{3, 2, 1}));
    on_request = [](SheetRequest& request) { request.result = 0; };
    play(at(6, 0));
    EXPECT_EQ(sheet().get_selection(), 1);
    EXPECT_EQ(selection(), std::vector<int>{});
}

TEST_F(SheetTest, BothButtonsAtOnceLeaveTheMouseFree)
{
    open_sheet("", "Nombre,10", numbered_rows(3));
    for (int what : {message::left_down, message::right_down, message::right_up, message::left_up})
        this_desktop().add_input({.message = what, .point = sheet().window().to_screen(Point{5, 25})});
    play();
    EXPECT_EQ(this_desktop().capture(), nullptr);
}

TEST_F(SheetTest, WithOptionSASingleSelectedRowFollowsTheKeys)
{
    open_sheet("s1", "A,10", numbered_rows(30));
    play(at(2, 0) + "key down");
    EXPECT_EQ(selection(), std::vector{3});
    sheet().selected_rows()->push_back(7);
    play("key down");
    EXPECT_EQ(selection(), (std::vector{3, 7}));
    play(at(2, 0) + at(4, 0, "ctrl+click"));
    EXPECT_EQ(selection(), (std::vector{2, 4}));
    play(at(2, 0) + at(4, 0, "shift+click"));
    EXPECT_EQ(selection(), (std::vector{2, 3, 4}));
}

TEST_F(SheetTest, DeleteRemovesOnlyARowThatIsMarked)
{
    open_sheet("", "A,10", "a b c d");
    EXPECT_EQ(reported(at(0, 0) + at(2, 0, "ctrl+click") + "key up\nkey delete"), "");
    EXPECT_EQ(selection(), std::vector{1});
    EXPECT_EQ(reported("key delete\nkey delete"), "1:-6 #72 1:-6 #72 ");

    open_sheet("i0", "A,10", "a b");
    EXPECT_EQ(reported("key delete"), "") << "no mark shows the current row";
    EXPECT_EQ(reported("key delete"), "0:-6 #72 ");
    EXPECT_EQ(reported("key delete\nkey delete\nkey delete"), "0:-6 #72 ");
    EXPECT_TRUE(selection().empty()) << "no row is left";
}

TEST_F(SheetTest, HeadingsCycleTheOrderAndTheWindowMayDecline)
{
    open_sheet("", "Nombre,10 '',10", "a|1");
    EXPECT_EQ(reported(at(-1, 0) + at(-1, 0)), "101:-8ASC 101:-8DESC ");
    EXPECT_EQ(sheet().columns().sort_column(), -1);
    EXPECT_EQ(reported(at(-1, 0) + at(-1, 1)), "101:-8 ") << "a column without a sort text is not sorted";
    refusal = [](auto&) { return 1; };
    std::string asked;
    on_request = [&](SheetRequest& request) { asked += request.text; };
    EXPECT_EQ(reported(from_menu(-1, 0, "Ordena descendente")), "101:-8DESC ");
    EXPECT_EQ(asked, "Nombre");
    EXPECT_EQ(sheet().columns().sorted_key(), -1);
}

TEST_F(SheetTest, BordersResizeFitAndHideColumns)
{
    open_sheet("", "Nombre,10 Nada,10 Otra,10", "Hormigonado||");
    SheetColumnSet& columns = sheet().columns();
    auto border = [&](int position) { return Point{columns.all[position].right(), 5}; };
    auto fit = [&](int position) {
        std::string click = text_printf("click 100 %d 5\n", border(position).x);
        play("wait 1000\n" + click + click);
    };
    fit(1);
    EXPECT_EQ(columns.all[1].width, sheet().font().text_width("Nada") + 12 * 2 + 2);
    fit(0);
    EXPECT_EQ(columns.all[0].width, sheet().font().text_width("Hormigonado") + 2 * 2 + 2);
    play(drag(border(1), middle(-1, 0)));
    EXPECT_FALSE(columns.is_visible(2));
    columns.set_visible(3, false);
    play(drag(border(0), {0, 5}));
    EXPECT_TRUE(columns.is_visible(1)) << "the last one stays";
    EXPECT_EQ(told, "");
}

TEST_F(SheetTest, TheHeaderSetsByKeyAndReadsByPosition)
{
    open_sheet("", "A,10 B,10 C,10", "a|b|c");
    SheetColumnSet& header = *sheet().get_interface<SheetColumnSet>();
    header.add_column({.key = 3, .control_id = 104, .available = false});
    sheet().apply_column_layout("9,0,5,1 2,0,30,1 3,0,40,1 0,0,50", 0);
    header.set_caption(1, "Uno");
    EXPECT_EQ(header.set_visible(2, false), 0);
    EXPECT_EQ(header.set_visible(5, false), 1);
    header.set_width(4, 60);
    int x = sheet().row_height();
    EXPECT_EQ(sheet().column_layout_text(0),
              text_printf("2,%d,30,1 3,%d,40,0 0,%d,50,1 1,%d,60,0 ", x, x + 30, x + 30, x + 80));
    EXPECT_EQ(header.caption_at(3), "Uno");
    EXPECT_EQ(sheet().cell_value(0, 0).format(), "c");
    header.set_sort_column(-1);
    EXPECT_EQ(told, "103:-8DESC ");
    EXPECT_EQ(header.sort_column(), -3);
}

TEST_F(SheetTest, AsksOnlyForTheCellsThatItPaints)
{
    open_sheet("", "A,30 B,30 C,30 D,30 E,30", "a");
    sheet().set_count(1'000'000, 0, 0);
    play("key end");
    EXPECT_EQ(sheet().get_selection(), 999'999);
    cells_asked = 0;
    sheet().invalidate_cell(999'998, 1);
    sheet().invalidate_cell(5, -1);
    play();
    EXPECT_EQ(cells_asked, 1);
    play("key right\nkey right\nkey right\nkey right\nkey right");
    EXPECT_LE(sheet().columns().all[4].right(), sheet().window().client().right);
    play("key ctrl+left\nkey ctrl+left\nkey ctrl+left");
    EXPECT_EQ(sheet().columns().all[0].x, sheet().row_height());
}

TEST_F(SheetTest, TheLinesOfACellAreNotRunTogether)
{
    open_sheet("", "A,10", "100200");
    canvas::Bitmap one_number = picture();
    fill("100\n200");
    EXPECT_FALSE(picture() == one_number);
}

TEST_F(SheetTest, ATipNamesTheRecordWhileTheThumbIsDragged)
{
    open_sheet("", "A,10", "a");
    sheet().set_count(40'000, 0, 0);
    sheet().window().send(message::vertical_scroll, forms::scroll::thumb_track, 20'000);
    EXPECT_EQ(sheet().first_row(), 20'000);
    EXPECT_EQ(this_desktop().topmost()->text(), "Registro 20001 de 40000");
    sheet().window().send(message::vertical_scroll, forms::scroll::finished);
    EXPECT_EQ(this_desktop().topmost(), &form.window());

    struct Source : WindowRowSource {
        using WindowRowSource::WindowRowSource;
        bool handle_request(SheetRequest& request) override
        {
            request.own_record_text = true;
            return WindowRowSource::handle_request(request);
        }
    };
    sheet().bind_row_source(std::make_shared<Source>(sheet(), "A,10"));
    sheet().set_count(90, 0, 0);
    on_request = [](SheetRequest& request) {
        request.text = text_printf("%d/%d", request.row, request.row_count);
        request.result = 1;
    };
    sheet().window().send(message::vertical_scroll, forms::scroll::thumb_track, 20);
    EXPECT_EQ(this_desktop().topmost()->text(), "20/90");
}

TEST_F(SheetTest, OldRowsSlideOutBeforeTheNewOnesAreAskedFor)
{
    open_sheet("", "A,10 B,10", numbered_rows(30));
    cells_asked = 0;
    sheet().refresh(Csheet::Refresh::sliding);
    play("wait 120");
    keep_picture("sliding");
    EXPECT_EQ(cells_asked, 0);
    play("wait 2000");
    EXPECT_GT(cells_asked, 0);
}

TEST_F(SheetTest, EachTabKeepsItsColumnsOrderAndPlace)
{
    constexpr std::string_view lines =
        ":Partidas :'Mano de obra' :Notas;Código,10 Importe,10,4 Visto,6,1 Icono,6,2;@cod fec;&fec desc;"
        "Oficio,20 Horas,50;$7 Nota,30";
    open_sheet("r1", lines, numbered_rows(40));
    table[21] = {"Excavación", "1.250,5", "1", "¡10BAR1 ¡30BAR1"};
    after_report = [&](auto& report) {
        if (report.field == row_event::tab_changed && report.row > 0)
            sheet().set_count(2, -1, 0);
    };
    sheet().select(23);
    int first = sheet().first_row();
    keep_picture("tabs");
    EXPECT_TRUE(sheet().cell_value(0, 0).is_empty());

    EXPECT_EQ(reported("key F2\ntype x\nclick 100.65534 140 8"), "23:101=x 1:-7 ");
    EXPECT_EQ(sheet().columns().caption_at(1), "Oficio");
    EXPECT_EQ(sheet().sort_order().text(), "");
    keep_picture("second_tab");
    sheet().columns().set_width(1, 77);
    EXPECT_EQ(reported("key ctrl+tab\nkey ctrl+tab"), "2:-7 0:-7 ");
    EXPECT_EQ(sheet().first_row(), first);
    EXPECT_EQ(sheet().get_selection(), 23);
    EXPECT_EQ(sheet().sort_order().text(), "fec DESC");
    play("wheel 100 -1");
    EXPECT_EQ(sheet().first_row(), first + 1);

    std::string name = sheet().get_name();
    open_sheet("", lines, "a");
    EXPECT_EQ(sheet().row_source()->columns(1).all[0].width, 77);
    EXPECT_NE(core::state_get("venX", name + "_7"), "");
}

TEST_F(SheetTest, ASingleSourceFollowsTheTabs)
{
    open_sheet("", ":Uno :Dos;A,10", "a b c");
    EXPECT_EQ(reported("key ctrl+tab"), "1:-7 ");
    EXPECT_EQ(sheet().count(), 3);
}

TEST_F(SheetTest, WithoutASourceTheWindowGivesTheCountAndNothingIsStored)
{
    on_request = [](SheetRequest& request) { request.row_count = 5; };
    open_sheet("", "", "a");
    EXPECT_EQ(sheet().count(), 5);
    std::string name = sheet().get_name();
    play("key F2\nkey down\nclick 100 5 5\nmenu Calcular totales...");
    form.close();
    EXPECT_EQ(core::state_get("venX", name + "_Font"), "");
}

TEST_F(SheetTest, ItsLookAndColumnsComeBack)
{
    constexpr std::string_view lines = "A,10 B,10;@cod,'Código' fec,'Fecha'";
    open_sheet("", lines, "a|b");
    play(drag(middle(-1, 1), middle(-1, 0)));
    play(from_menu(0, 0, "Fondo...") + "choose 255,250,200\n" + from_menu(0, 0, "Rayado vertical"));
    script(from_menu(0, 0, "Ordena por...") + "click 300.3 10 24\nclick 100");
    then([] { keep_picture("order"); });
    play("click 1000\n" + from_menu(0, 0, "Fuentes...") + "choose Courier New,140");
    SheetAppearance chosen = sheet().appearance_texts();
    EXPECT_EQ(chosen.background, "255 250 200");
    EXPECT_TRUE(chosen.font.ends_with(",Courier New"));

    open_sheet("", lines, "a|b");
    keep_picture("look");
    EXPECT_EQ(sheet().columns().caption_at(1), "B");
    EXPECT_EQ(sheet().sort_order().text(), "fec ");
    EXPECT_EQ(sheet().appearance_texts().font, chosen.font);
    EXPECT_EQ(sheet().appearance_texts().background, chosen.background);
    EXPECT_EQ(core::state_get_int("venX", sheet().get_name() + "_VGrid", 1), 0);

    sheet().apply_appearance({.sub_name = "a"});
    sheet().bind_row_source(nullptr);
    EXPECT_EQ(core::state_get("venX", sheet().get_name() + "_Orden_0_a"), "fec ");
    EXPECT_EQ(sheet().columns().column_count(), 0);
}

TEST_F(SheetTest, OnlyTheOrderThatTheUserChoseComesBack)
{
    constexpr std::string_view lines = ":Uno :Dos;A,10;B,10;@cod fec;&cod";
    after_report = [&](const forms::CellReport& report) { // each tab has an order of its own
        if (report.field != row_event::tab_changed)
            return;
        sheet().apply_layout("@cod fec", 0);
        sheet().apply_layout("&cod", 0);
    };
    auto orders = [&] {
        std::string text = sheet().sort_order().text() + "| ";
        play("key ctrl+tab");
        text += sheet().sort_order().text();
        play("key ctrl+tab");
        return text;
    };
    open_sheet("", lines, "a|b");
    EXPECT_EQ(orders(), "cod | cod ");
    play(from_menu(0, 0, "Ordena por...") + "click 300.3 10 8\nclick 100\nclick 400.3 100 24\nclick 120\n" +
         "click 1000");
    EXPECT_EQ(orders(), "fec , cod | cod ");
    open_sheet("", lines, "a|b");
    EXPECT_EQ(orders(), "fec , cod | cod ");
    EXPECT_EQ(core::state_get("venX", sheet().get_name() + "_Orden_1"), "");
}

TEST_F(SheetTest, DamagedSettingsLeaveItUsable)
{
    open_sheet("", "A,10 B,10", "a|b");
    std::string name = sheet().get_name();
    for (std::string_view junk :
         {"basura", "0 1", "0,0,0,0 1,0,-7,1", "1,0,2147483647,1 1,0,5,0", "-2147483648,,,", "-11,400,900"})
    {
        form.close();
        for (const char* key : {"_Font", "_tColor", "_bColor", "_0", "_Orden_0"})
            core::state_set("venX", name + key, junk);
        open_sheet("", "A,10 B,10", "a|b");
        EXPECT_GT(sheet().columns().visible_offset(2), 0) << junk;
        EXPECT_LT(sheet().row_height(), sheet().window().client().height()) << junk;
        EXPECT_EQ(sheet().font().record.escapement, 0) << junk;
        EXPECT_NE(sheet().appearance_texts().text_colour, sheet().appearance_texts().background) << junk;
        EXPECT_NE(reported("key F2\ntype x\nkey pagedown").find("=x"), std::string::npos) << junk;
    }
}

} // namespace grid
