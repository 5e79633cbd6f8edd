#include "grid/grid_fixture.hpp"
#include "grid/interruptions.hpp"

namespace grid {

TEST(ColumnLayoutTest, MakesHeadingsAndEditors)
{
    ColumnLayout layout{
        "'Importe: neto|imp',>-80,,12 b,·KR120,c9 c,5,S d,-5,S e,5,b2j f,-5,b g,5,i h,5:'uno|dos y'", 100};
    EXPECT_EQ(layout.editor_items, "102:EV1k1x2c9 103:EV1 104:Sb3 105:Bb1f0j1e0,'Modificar...' "
                                   "106:Bb3f0j0e0,:'¡61ACAD' 107:EV1a0 108:C,'uno|dos y' ");
    EXPECT_TRUE(layout.headings[0].caption == "Importe: neto" && layout.headings[0].weight == 80);
    EXPECT_TRUE(layout.columns[0].name == "imp" && layout.columns[0].field == FieldId{12});
    EXPECT_TRUE(layout.headings[1].initially_hidden && layout.headings[1].expandable);
    EXPECT_EQ(layout.columns[7].items.text_of(-3), "dos y");
    EXPECT_EQ(layout.columns[7].items.text_of({}), "");
}

TEST_F(GridTest, TheFirstListedValueIsChosenForACellThatHoldsNone)
{
    open_grid("", "a,1:'no|sí' b,1", "|x");
    EXPECT_EQ(reported("click 100.101\nkey down\nkey enter"), "0:101=0 ");
}

TEST_F(GridTest, AltAndAnArrowOpenTheChoicesOfAColumn)
{
    open_grid("", "Artículo,1 Estado,1:Nuevo|Usado|Roto", "a|0 b|0");
    EXPECT_EQ(reported("click 100.101\nkey enter\nkey alt+down\nkey down\nkey down\nkey enter\nkey tab"),
              "0:102=1 0:102=2 ");
    EXPECT_EQ(shown(), "a|2 b|0");
    EXPECT_EQ(reported("key shift+tab\ntype n\nkey down\ntype u"), "0:102=0 1:-4 1:102=1 ")
        << "each record has its own word";
}

TEST_F(GridTest, AHiddenColumnPassesTheFocusOn)
{
    open_grid("i2", "a,1 b,1", "1|2 3|4");
    play("click 100.101\n" + on_heading(0, "rightclick") +
         "menu Mostrar y ocultar campos\nmenu Oculta 'a'\nkey down");
    EXPECT_EQ(grid().get_selection(), 1);
}

TEST_F(GridTest, EnterWalksThroughTheEditorsAndAppendsRows)
{
    open_grid("", "a,1,,11 fixed,-1,,12 c,1,,13", "A09|k|x");
    EXPECT_EQ(reported("click 100.101\nkey enter\nkey end\ntype y \nkey enter"), "0:13=xy 1:-5 0:-4 1:-4 ");
    EXPECT_EQ(reported("type +\nkey enter\ntype ,\nkey up"), "1:11=A10 1:13=xy 0:-4 ");
    EXPECT_EQ(focused_id(), 103);
    EXPECT_EQ(reported("key down\nkey down\ntype z\nkey shift+enter"), "1:-4 2:-4 2:-5 2:-4 2:13=z ");
    EXPECT_EQ(shown(), "A09|k|xy A10||xy ||z");
    EXPECT_EQ(focused_id(), 101);

    grid().set_editing(false);
    EXPECT_EQ(focused_id(), 3);
    EXPECT_EQ(reported("key delete\nkey insert"), "");
}

TEST_F(GridTest, ARefusedEntryStaysInItsEditor)
{
    open_grid("", "a,1 b,1:'no|sí'", "x|0");
    on_report = [](const forms::CellReport& report) {
        return report.text == "mal" || report.field == row_event::insert ? std::optional{-1} : std::nullopt;
    };
    EXPECT_EQ(reported(on_cell(0, 0, "middle-click") + "type mal\nkey enter"), "0:-4 0:101=mal ");
    EXPECT_EQ(focused_id(), 101);
    EXPECT_EQ(grid().get_child_text(101), "x");
    EXPECT_EQ(reported("type mal\n" + on_cell(1, 0)), "0:101=mal ") << "what corrects it belongs there too";
    EXPECT_EQ(reported("key down\ntype nuevo\nkey enter"), "1:-4 1:-5 ");
    EXPECT_EQ(reported("key up\nclick 100.102\nkey down\nkey enter"), "0:-4 0:102=1 ");
}

TEST_F(GridTest, ATextThatIsRefusedBesideItHoldsTheList)
{
    open("1 10:E\n1 100:VCAMO4\n100 a,1", {419, 300});
    fill("2 1");
    bool hears_release = false;
    on_other = [&](EventMessage& event) {
        if (event.message == message::value && event.id == 10)
            return form.focus_child(10), handled;
        hears_release |= event.message == message::left_up && event.id == 100;
        return pass_on;
    };
    for (const std::string& steps : {on_cell(1, 0), on_cell(1, 0, "middle-click"), on_heading(0),
                                     on_heading(0, "rightclick") + "type o"})
        EXPECT_EQ(reported("click 10\ntype x\n" + steps), "") << steps;
    EXPECT_EQ(shown(), "2 1");
    EXPECT_FALSE(hears_release);
}

TEST_F(GridTest, AnEntryGoesOnAfterAVisitToAnotherProgram)
{
    open_grid("", "a,1 b,1", "x|y");
    EXPECT_EQ(reported("click 100.101\nkey end\ntype uno\naway\ntype s\nkey tab"), "0:101=xuno 0:101=xunos ");
}

TEST_F(GridTest, ASortedViewTakesRowsOnlyAtItsEnd)
{
    open_grid("O4", "n,1", "2 1");
    play(on_heading(0) + on_cell(0, 0));
    told.clear();
    EXPECT_EQ(reported("key insert\nkey enter"), "");
    EXPECT_EQ(reported(on_cell(2, 0) + "click 100.101\ntype 0\nkey tab"), "-1:-4 -1:-5 2:-4 2:101=0 ");
    EXPECT_EQ(shown(), "1 2 0");
}

TEST_F(GridTest, DeletesSeveralRowsUntilOneIsRefused)
{
    open_grid("", "n,1", "a b c d e");
    on_report = [&](const forms::CellReport& report) {
        return report.field == row_event::remove && table[report.row][0] == "c" ? std::optional{1}
                                                                                : std::nullopt;
    };
    play(on_cell(3, 0) + on_cell(0, 0, "ctrl+click") + on_cell(4, 0, "ctrl+click") +
         on_cell(2, 0, "ctrl+click") + on_cell(1, 0, "ctrl+click"));
    told.clear();
    EXPECT_EQ(reported("key delete"), "3:-6 0:-6 2:-6 1:-6 0:-4 ");
    EXPECT_EQ(shown(), "b c");
}

TEST_F(GridTest, TheRecordCardWritesByField)
{
    open_grid("O4", "Código,1,,12 _Descripción,>1,,11 Fijo,-1,,13", "uno|A|f dos|B|g");
    script(from_menu(0, "Ficha de propiedades") + "click 1001");
    keep_picture("card");
    then([] {
        forms::Cven& card = *forms::open_forms().back();
        EXPECT_EQ(card.get_child_text(101), "B");
        EXPECT_TRUE(card.find_by_id(103)->is_read_only());
    });
    EXPECT_EQ(reported("click 101\nkey end\ntype 2\nclick 1002"), "1:12=B2 ");

    on_report = [](const forms::CellReport& report) {
        return report.text == "mal" ? std::optional{entry_refused} : std::nullopt;
    };
    EXPECT_EQ(reported(from_menu(0, "Ficha de propiedades") +
                       "click 101\nkey ctrl+a\ntype mal\nclick 1000\nkey ctrl+a\ntype bien\nclick 1002"),
              "1:12=mal 1:12=bien ")
        << "the correction goes into the same record";
}

TEST_F(GridTest, AnOpenEntryIsReportedBeforeItsRowMoves)
{
    open_grid("O4", "t,1", "b a");
    play("click 100.101\nkey end\ntype 1\n" + on_heading(0));
    EXPECT_EQ(shown(), "a b1");
    play("key end\ntype 2\n" + from_menu(0, "Ordena descendente"));
    EXPECT_EQ(shown(), "b12 a") << "the user goes on in the same record";
    play("key ctrl+end\ntype 7\nkey F9\ntype *3\nclick 1000");
    EXPECT_EQ(shown(), "b12 a 21");

    after_report = [&](const forms::CellReport& report) {
        report.field > 0 ? show_message(form.window()) : void();
    };
    play(on_heading(0) + "key ctrl+a\ntype x\n" + on_heading(0));
    EXPECT_EQ(shown(), "a b12 x") << "a message has taken the release of the mouse";
}

} // namespace grid
