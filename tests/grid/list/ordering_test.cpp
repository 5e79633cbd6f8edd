#include "canvas/clipboard.hpp"
#include "forms/lists/list.hpp"
#include "grid/grid_fixture.hpp"

namespace grid {

TEST_F(GridTest, SortsItselfAndDeletesTheRowsThatAreShown)
{
    open_grid("O4", "n,1", "10 9 15");
    std::string notices;
    on_other = [&](EventMessage& event) {
        notices += event.is_command(notification::sorted) ? "(" + std::string{event.text()} + ")" : "";
        return pass_on;
    };
    for (std::string_view order : {"9 10 15", "15 10 9", "10 9 15", "9 10 15"}) {
        play(on_heading(0));
        EXPECT_EQ(shown(), order);
    }
    EXPECT_EQ(notices, "(1)(-1)()(1)");
    EXPECT_EQ(std::exchange(told, {}), "1:-4 2:-4 0:-4 1:-4 ") << "the highlight stays, the record changes";
    EXPECT_EQ(reported(on_cell(1, 0) + "key up\nkey delete\nkey delete"), "0:-4 1:-4 1:-6 0:-4 0:-6 0:-4 ");
    EXPECT_EQ(table, (Table{{"15"}}));
}

TEST_F(GridTest, NobodyDeletesWhatHeDidNotChoose)
{
    open_grid("O4", "n,1", "5 3 1 4 2 6");
    play(on_heading(0) + on_cell(1, 0) + on_cell(3, 0, "ctrl+click") + "key delete");
    EXPECT_EQ(shown(), "1 3 5 6");
    told.clear();
    EXPECT_EQ(reported("key delete"), "1:-6 0:-4 ") << "3, which has taken the place of 2";
    EXPECT_EQ(shown(), "1 5 6");

    EXPECT_EQ(reported(on_cell(0, 0) + on_cell(2, 0, "ctrl+click") + on_cell(2, 0, "ctrl+click")),
              "1:-4 2:-4 1:-4 ");
    EXPECT_EQ(reported(on_cell(2, 0) + on_cell(2, 0, "ctrl+click") + "key delete"), "2:-4 2:-4 2:-6 -1:-4 ");
    play(on_cell(0, 0) + on_cell(1, 0, "ctrl+click") + on_heading(0) + "key delete");
    EXPECT_EQ(shown(), "5") << "another order leaves one row selected";
}

TEST_F(GridTest, FiltersWhatItsWindowHasSorted)
{
    open_grid("O1i2", "n,1", "3 1 5 4 2");
    on_other = [&](EventMessage& event) {
        if (event.is_command(notification::sort_request))
            std::ranges::sort(table);
        return event.is_command(notification::sort_request) ? handled : pass_on;
    };
    grid().quick_filter(1, "3", ">=");
    grid().quick_filter(1, "4", "<=");
    play(on_cell(1, 0));
    told.clear();
    EXPECT_EQ(reported(on_heading(0)), "3:-4 ");
    EXPECT_EQ(shown(), "3 4");
    for (std::string_view rest : {"3 4 5", "1 2 3 4 5"}) {
        play(from_menu(0, "Autofiltro...") + "click 1001");
        EXPECT_EQ(shown(), rest);
    }

    open_grid("O1", "n,1", "3 1 4 2");
    play(on_cell(0, 0) + on_heading(0) + "click 100.101\ntype 0\nkey tab");
    EXPECT_EQ(table, (Table{{"10"}, {"2"}, {"3"}, {"4"}})) << "what is edited is what is highlighted";

    open_grid("O1", "n,1", "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24 25");
    EXPECT_EQ(reported("wheel 100.3 -2\n" + on_heading(0) + on_cell(0, 0)), "0:-4 6:-4 ") << "no scrolling";
}

TEST_F(GridTest, LeavesTheOrderToAWindowThatKeepsIt)
{
    open_grid("O1", "a,1,,11 b,1,,12", "x|2 y|1");
    std::vector<int> asked;
    on_other = [&](EventMessage& event) {
        if (!event.is_command(notification::sort_request))
            return pass_on;
        asked.push_back(event.lparam);
        return event.lparam == 11 ? pass_on : handled;
    };
    play(on_heading(1) + on_heading(1) + on_heading(0));
    EXPECT_EQ(asked, (std::vector{12, -12, 11}));
    EXPECT_EQ(header().sort_column(), -2);
    EXPECT_EQ(shown(), "x|2 y|1");
}

TEST_F(GridTest, KeepsTheOrderChosenInTheDialog)
{
    const std::string columns = "a,1\n100 @cod,'Código' res,'Resumen' fec,'Fecha'\n100 &res";
    open_grid("O3", columns, "x");
    int chosen = 0;
    on_other = [&](EventMessage& event) { return chosen += event.message == order_chosen_message, pass_on; };
    script(from_menu(0, "Seleccionar orden") + "click 300.3 20 24\nclick 100\nclick 400.3 10 24\nclick 120");
    keep_picture("order");
    play("click 1000");
    EXPECT_EQ(chosen, 1);
    open_grid("O3", "a,1\n100 @cod res", "x");
    play(from_menu(0, "Seleccionar orden") + "click 1000"); // accepted as it is: nothing is chosen
    open_grid("O3", columns, "x");
    EXPECT_EQ(grid().sort_order().text(), "fec DESC, res ");
    play(from_menu(0, "Seleccionar orden") +
         "click 400.3 100 8\nctrl+click 400.3 100 24\nclick 110\nclick 1000");
    EXPECT_EQ(grid().sort_order().text(), "");
    open_grid("O3", columns, "x");
    EXPECT_EQ(grid().sort_order().text(), "res ") << "without an own order, the form's";
}

TEST_F(GridTest, FiltersThroughTheFormOfValues)
{
    open_grid("O4i2", "Obra,1 Importe,1", "b|1,7 a|1,2 b|1,2 c|5");
    play(from_menu(1, "Autofiltro...") + "click 100.3 200 8\nctrl+click 100.3 200 40\nclick 1000");
    EXPECT_EQ(shown(), "a|1,2 b|1,2 c|5");
    script(from_menu(0, "Autofiltro...") + "click 100.3 200 24");
    keep_picture("filter");
    then([&] {
        EXPECT_EQ(this_desktop().topmost()->rect().top, grid().window().find(2)->screen_rect().bottom);
    });
    play("click 100.3 200 24");
    EXPECT_EQ(shown(), "b|1,2");
    EXPECT_EQ(grid().insert_row(ViewRow{1}), -1);

    play(from_menu(1, "Autofiltro...") + "key escape");
    EXPECT_EQ(shown(), "b|1,2");
    canvas::clipboard().put({.text = "b\r\n"});
    play(from_menu(0, "Autofiltro...") + "key ctrl+a\nkey ctrl+v\nclick 1000");
    EXPECT_EQ(shown(), "b|1,2");
    play(from_menu(1, "Autofiltro...") + "click 1001");
    EXPECT_EQ(shown(), "b|1,7 b|1,2");
    table[0][0] = "b\n1";
    play(from_menu(0, "Autofiltro...") + "click 100.3 200 40\nclick 1000");
    EXPECT_EQ(shown(), "b\n1|1,7");
    play(from_menu(0, "Eliminar autofiltros"));
    EXPECT_EQ(grid().view().rows(), 4);
    EXPECT_EQ(grid().insert_row(ViewRow{4}), 0);
}

TEST_F(GridTest, RowsOfTheirOwnHeightKeepIt)
{
    on_other = [this](EventMessage& event) {
        if (auto* item = event.record<forms::MeasureItem>(); item && item->row < std::ssize(table))
            item->height = std::stoi(table.at(item->row)[0]);
        return pass_on;
    };
    open_grid("O4u2i2", "n,1", "60 20 40");
    auto heights = [&] {
        std::vector<int> found;
        auto& list = dynamic_cast<forms::CvenL&>(grid().owner());
        for (int row = 0; row < grid().view().rows(); ++row)
            found.push_back(list.box().row_height(row));
        return found;
    };
    EXPECT_EQ(heights(), (std::vector{60, 20, 40}));
    play(on_heading(0));
    EXPECT_EQ(heights(), (std::vector{20, 40, 60}));
    grid().quick_filter(1, "20", ">");
    EXPECT_EQ(heights(), (std::vector{60, 40}));
    play("click 100.3 50 10\nctrl+click 100.3 50 70\nkey delete");
    EXPECT_EQ(table, Table{{"20"}});
}

TEST_F(GridTest, AChosenValueShowsNoOther)
{
    open_grid("O4i2", "Obra,1", "8*25 80*25 !Revisar uno|dos uno");
    table[3] = {"uno|dos"};
    for (int row = 0; row < 5; ++row) {
        play(from_menu(0, "Autofiltro...") +
             core::text_printf("click 100.3 200 %d\nclick 1000", 8 + 16 * row));
        EXPECT_EQ(grid().view().rows(), 1) << shown();
        play(from_menu(0, "Eliminar autofiltros"));
    }
    const std::string choose_first_and_fourth = "click 100.3 200 8\nctrl+click 100.3 200 56\nclick 90\n";
    for (const auto& [operator_name, kept] :
         {std::pair{"<>", "8*25 80*25 uno|dos"}, std::pair{"Rango", "8*25 80*25 !Revisar uno"}})
    {
        play(from_menu(0, "Autofiltro...") + choose_first_and_fourth +
             core::text_printf("type %s\nkey enter\nclick 1000", operator_name));
        EXPECT_EQ(shown(), kept) << operator_name;
        play(from_menu(0, "Eliminar autofiltros"));
    }
}

TEST_F(GridTest, HiddenRowsAreNeverTouched)
{
    open_grid("O4", "n,1", "1 2 3 4");
    grid().quick_filter(1, "1", ">");
    grid().quick_filter(1, "4", "<");
    EXPECT_EQ(shown(), "2 3");
    play("click 100.101\nkey F9\ntype *10 9\nclick 1000");
    EXPECT_EQ(table, (Table{{"1"}, {"20"}, {"30"}, {"4"}}));

    grid().quick_filter(1, "99", "=");
    grid().set_count(4, 2, 0);
    told.clear();
    play("click 100.101\ntype 7\nkey enter\nkey ctrl+delete\nkey F9\ntype +1 9\nclick 1000\n" +
         from_menu(0, "Reemplazar...") + "type * x\nclick 1000\nwait 1000\nclick 1000");
    EXPECT_EQ(table, (Table{{"1"}, {"20"}, {"30"}, {"4"}})) << told;
}

TEST_F(GridTest, AFilteredListHasNoAppendingLineToLeaveOut)
{
    open_grid("O4i2", "a,1 b,1", "x|3 y|20 x|100");
    grid().quick_filter(1, "x", "=");
    play(on_cell(0, 0) + "key ctrl+a\nkey delete");
    EXPECT_EQ(table, (Table{{"y", "20"}}));
    grid().apply_layout("a,1 b,1", 0);
    EXPECT_EQ(shown(), "y|20") << "no mark says that it is hidden";
}

TEST_F(GridTest, FiltersAndSortComeBackAfterAReload)
{
    open_grid("O4", "a,1 b,1", "x|3 y|2 x|1");
    grid().quick_filter(1, "x", "=");
    header().request_sort(2);
    header().remember_sort();
    FilterRequest filters = header().active_filters();
    grid().quick_filter(0, "", "");
    fill("x|3 y|2 x|1 x|2");
    header().set_filters(filters);
    EXPECT_EQ(shown(), "x|3 x|1 x|2");
    header().apply_filter();
    EXPECT_EQ(shown(), "x|1 x|2 x|3");
}

} // namespace grid
