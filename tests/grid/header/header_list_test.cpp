#include "grid/grid_fixture.hpp"

namespace grid {

namespace {

class HeaderListTest : public GridTest {
protected:
    std::string widths(int id)
    {
        const Headings& headings = form.get_child_interface<CvenH>(id)->headings();
        std::string text;
        for (Position position : headings.positions())
            text += core::text_printf("%s%d ", headings[position].caption, headings[position].span.width());
        return text;
    }
};

} // namespace

TEST_F(HeaderListTest, MovedAndResizedColumnsComeBack)
{
    const std::string layout = "1 50:HM1H1B1I100b0\n1 100:VCAMo50H1\n100 a,1 b,1 c,1 d,1";
    open(layout, {400, 200});
    fill("w|x|y|z");
    play("drag 50 350 5 10 5\nwait 1000\ndrag 50 50 5 250 5\nwait 1000\ndrag 50 200 5 160 5");
    EXPECT_EQ(widths(50), "a100 d60 b100 c100 ");
    EXPECT_EQ(grid().cell_value(Position{1}, ViewRow{0}), "z");
    EXPECT_EQ(grid().find_by_id(104)->x, 102);
    EXPECT_EQ(reported("click 100.101\nkey enter\ntype Z\nkey tab"), "0:104=Z ");

    open(layout, {500, 200});
    EXPECT_EQ(widths(50), "a100 d60 b100 c100 ");
    script("rightclick 50 20 5");
    keep_picture("menu");
    play("menu Restaura posición inicial de las columnas");
    EXPECT_EQ(widths(50), "a100 b100 c100 d60 ");
}

TEST_F(HeaderListTest, TheMenuHidesShowsAndSizesColumns)
{
    open_grid("H1", "a,1 b,1 c,·2", "un_texto_que_necesita_mucho_sitio|x|y");
    const int room = grid().headings().room;
    play(from_menu(0, "Establecer ancho manual...") + "type 50\nclick 1001");
    EXPECT_EQ(widths(100), "a50 b50 c0 ");
    play(from_menu(0, "Mostrar y ocultar campos") + "menu Muestra 'c'\n" +
         from_menu(1, "Mostrar y ocultar campos") + "menu Oculta 'b'");
    EXPECT_EQ(widths(100), "a50 b0 c100 ");
    play("wait 1000\nclick 100.2 49 5\nclick 100.2 49 5");
    EXPECT_GT(header().column_offset(1, 0), 150);
    play(from_menu(0, "Anchos proporcionales"));
    EXPECT_EQ(widths(100), core::text_printf("a%d b0 c%d ", room / 3, room - room / 3));
    play(from_menu(0, "Lee estado de defecto"));
    EXPECT_EQ(widths(100), core::text_printf("a%d b%d c0 ", room / 2, room / 2));
}

TEST_F(HeaderListTest, RestingOnItShowsTheFilters)
{
    open_grid("O4i2", "a,1 b,1", "x|1 y|2");
    grid().quick_filter(2, std::string(300, '7'), "<");
    header().sort_by_list({-2, 1});
    EXPECT_EQ(shown(), "y|2 x|1");
    keep_picture("marks");
    play("move 100.2 50 5\nwait 1500");
    EXPECT_EQ(form.window().children().back()->text(), "b < " + std::string(128, '7') + "...");
    play("move 100.3 50 50");
    EXPECT_EQ(form.window().children().back()->text(), "");
}

TEST_F(HeaderListTest, TheFieldSelectorHasABoxForEachOfferedColumn)
{
    auto shown_columns = [&] {
        return std::ranges::count_if(grid().headings().defined(), &HeaderColumn::is_shown);
    };
    open_grid("", "Código,1 _interno,1 'Notas d\\'obra',·>1", "");
    script(from_menu(0, "Selector de campos"));
    then([] { EXPECT_EQ(forms::open_forms().back()->get_child_check(2000), 1); });
    script("click 2020\nclick 2000");
    keep_picture("selector");
    then([&] {
        EXPECT_FALSE(forms::open_forms().back()->find_by_id(2010));
        EXPECT_EQ(header().column_offset(1, 0), 0);
    });
    play("click 1008\nclick 1000");
    EXPECT_TRUE(header().column_offset(1, 0) > 0 && header().column_offset(3, 0) == 0);

    std::string many = "Primera,9 ";
    for (int column = 2; column <= 25; ++column)
        many += core::text_printf("'Campo %d',·9 ", column);
    open_grid("H1", many, "");
    script(from_menu(0, "Selector de campos"));
    keep_picture("selector_pages");
    script("click 20902\nclick 2240");
    then([&] { EXPECT_EQ(shown_columns(), 2); });
    play("click 1009\nclick 1000");
    EXPECT_EQ(shown_columns(), 25);
}

TEST_F(HeaderListTest, HidingEveryScrollingColumnLeavesAHeadingToClick)
{
    open_grid("H1", "a,1 b,1", "x|y");
    play(from_menu(0, "Mostrar y ocultar campos") + "menu Oculta 'a'");
    play(from_menu(1, "Mostrar y ocultar campos") + "menu Oculta 'b'");
    open_grid("H1", "a,1 b,1", "x|y");
    play("rightclick 100.2 50 5\nmenu Mostrar y ocultar campos\nmenu Muestra 'b'");
    EXPECT_GT(header().column_offset(1, 0), 100);
    EXPECT_GT(header().column_offset(2, 0), 100);
}

TEST_F(HeaderListTest, ItsWindowSetsMarksByMessages)
{
    open_grid("O4", "a,1 b,1", "x|2 y|1");
    auto event = [&](int code, std::any record) {
        EventMessage made = forms::command_event(code, 0, 1, std::move(record));
        made.message = message::value;
        made.window = header().window();
        return made;
    };
    std::vector<int> order{2}, read;
    EventMessage setting = event(header_code::set_sort_list, &order),
                 asking = event(header_code::get_sort_list, &read);
    grid().handle_event(setting);
    grid().handle_event(asking);
    EXPECT_EQ(shown(), "y|1 x|2");
    EXPECT_EQ(read, order);

    FilterRequest filter{.setting = {"=", "1"}};
    header().window().send(event(header_code::filter, &filter));
    EXPECT_EQ(describe_filters(grid().headings(), header().active_filters().items), "b = 1\n");

    const Point second_row = grid().owner().window().to_screen({5, 24});
    EXPECT_EQ(grid().window().send({.message = row_from_point_message, .point = second_row}), 1);
}

} // namespace grid
