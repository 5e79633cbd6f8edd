#include "forms/lists/list.hpp"

#include "grid/grid_fixture.hpp"

namespace grid {

namespace {

Colour colour_in(Window& window, Point point)
{
    this_desktop().pump_paint();
    point = window.top().from_screen(window.to_screen(point));
    return window.picture().colour_at(point.x, point.y);
}

} // namespace

TEST_F(GridTest, AsksOnlyForTheCellsInView)
{
    open_grid("H1B1", "a,10 b,100 c,10 d,10", "w|x|y|z");
    std::set<std::pair<int, int>> asked;
    form.handler = [&](EventMessage& event) {
        if (auto* request = event.record<forms::CellRequest>(); request && request->context)
            asked.emplace(request->row, request->field);
        return handled;
    };
    grid().set_count(1'000'000, 999'999, 0);
    grid().scroll_to_column(4);
    play();
    EXPECT_LT(asked.size(), 4 * 20u);
    EXPECT_TRUE(asked.contains({999'999, 101}) && asked.contains({999'999, 104}));
    EXPECT_EQ(grid().headings().visible(Position{3}).right, grid().headings().room);
    EXPECT_EQ(grid().find_by_id(104)->x, grid().headings().visible(Position{3}).left + 2);

    asked.clear();
    play("send 100.3 276 6");
    EXPECT_TRUE(asked.contains({999'999, 102}) && !asked.contains({999'999, 104}));
}

TEST_F(GridTest, PaintsEveryRowStyle)
{
    on_other = [](EventMessage& event) {
        if (auto* request = event.record<forms::CellRequest>(); request && request->row == 2) {
            request->colour_code = 112;
            request->alignment = 1;
        }
        return pass_on;
    };
    std::set<std::vector<Colour>> looks;
    for (int style : {0, 1, 2, 3, 4, 99}) {
        open(core::text_printf(
                 "1,TH,,,:0 590:HV100,,:i:d\n1 100:VCAMO4i2H1B1C590L%d\n590 Artículo,1,1-2 Almacén,1,3-5\n"
                 "100 Código,10 'Nombre~ corto',26 Estado,12:Nuevo|Usado Ficha,14,b2 Notas,30",
                 style),
             {460, 170});
        fill("A1|Cemento|0|a|n A2|Ladrillo_hueco_doble_de_gran_formato|1|b|n B1|Árido|0|c|n "
             "C1|Viga\1¡50BAR1|1|d|n "
             "C2|Kg\1¡10BAR1\00125,5|0|e|n");
        play(on_heading(0) + "click 100.102");
        keep_picture("style" + std::to_string(style));
        play();
        EXPECT_EQ(control<CvenH>(590).headings()[Position{0}].span.right, header().column_span(2).right);
        Window& list = grid().owner().window();
        EXPECT_EQ(colour_in(list, {50, 8}), system_colour::highlight);
        looks.insert({colour_in(list, {50, 24}), colour_in(list, {50, 31}), colour_in(list, {50, 72})});
    }
    EXPECT_EQ(looks.size(), 6u);
}

TEST_F(GridTest, SelectsCellsAndFollowsLinks)
{
    open_grid("w1t2J1", "a,1 b,1 c,1", "enlace|1|2 otro|3|4");
    play(on_cell(0, 1) + on_cell(1, 2, "shift+click") + on_cell(0, 2, "ctrl+click"));
    using Cells = std::vector<std::pair<int, SourceRow>>;
    EXPECT_EQ(grid().cell_selection(), (Cells{{1, SourceRow{0}}, {1, SourceRow{1}}, {2, SourceRow{1}}}));
    EXPECT_EQ(colour_in(grid().owner().window(), {250, 8}), system_colour::highlight);
    EXPECT_EQ(colour_in(grid().owner().window(), {350, 8}), canvas::white);

    told.clear();
    EXPECT_EQ(reported("click 100.3 10 24"), "1:-4 1:-1 ");
    EXPECT_EQ(reported("wait 1000\nclick 100.3 100 8\nright-click 100.3 100 8"), "0:-4 0:-3 ");
}

} // namespace grid
