#include "canvas/clipboard.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/temporarily.hpp"
#include "forms/dialogs.hpp"

#include "grid/grid_fixture.hpp"
#include "grid/table_cells.hpp"

namespace grid {

TEST_F(GridTest, SearchesMoveTheCurrentRow)
{
    open_grid("O4", "Nombre,1", "Pérez Alba Beltrán Ayala");
    EXPECT_EQ(reported(from_menu(0, "Buscar...") + "type  TRAN \nclick 1000"), "2:-4 ");
    EXPECT_EQ(core::state_store().get("venVCAMbusca"), "TRAN");
    EXPECT_EQ(reported(from_menu(0, "Buscar...") + "click 1001\nkey enter"), "");

    play(on_heading(0) + on_cell(0, 0));
    told.clear();
    EXPECT_EQ(reported("key p\nkey a\nkey a"), "0:-4 1:-4 3:-4 ");
    script(from_menu(0, "Busqueda incremental...") + "type a\nclick 1000");
    keep_picture("incremental");
    EXPECT_EQ(reported("click 1001"), "1:-4 3:-4 ");
}

TEST_F(GridTest, ReplacesAndCalculatesInTheRowsOfTheView)
{
    open_grid("O4", "t,1 n,1", "ab|3 cb|1 d|2");
    // A window that reloads after every change loses the order, but no row is done twice.
    after_report = [&](const forms::CellReport& report) { report.field > 0 && grid().set_count(3, 0, 0); };
    EXPECT_EQ(reported(on_heading(1) + from_menu(0, "Reemplazar...") +
                       "type b bb\nclick 1000\nwait 1000\nclick 1000"),
              "1:101=cbb 0:101=abb ");
    play(on_heading(1) + on_cell(0, 0) + on_cell(2, 0, "ctrl+click") +
         "click 100.102\nkey F9\ntype *i*10\nclick 1001");
    EXPECT_EQ(shown(), "abb|90 cbb|10 d|2");
}

TEST_F(GridTest, ShowsTheTotalsOfTheView)
{
    open_grid("", "Obra,1 Nota,1 Importe,1", "a|x|1.000,5 b|y|20 c|z|300");
    on_other = [](EventMessage& event) {
        if (auto* request = event.record<forms::CellRequest>(); request && request->field == 103)
            request->alignment = 2;
        return pass_on;
    };
    grid().quick_filter(1, "c", "<");
    script(on_cell(1, 0) + from_menu(0, "Calcular totales..."));
    keep_picture("totals");
    std::string cells;
    then([&] {
        CvenVCAM& sums = *forms::open_forms().back()->get_child_interface<CvenVCAM>(500);
        for (ViewRow row; row.value < sums.count(); ++row) {
            for (Position position : sums.headings().positions())
                cells += sums.cell_value(position, row)->format() + " ";
        }
    });
    play("click 1000");
    EXPECT_EQ(cells, "Obra 0,00 0,00 Importe 1.020,50 20,00 ");
}

TEST_F(GridTest, ExportsWhatTheWindowAllows)
{
    OwnInstallation installation;
    open_grid("O4", "a,1 b,·1 c,1", "y|h|2 x|h|1");
    int answer = export_answer::only_the_selection;
    on_other = [&](EventMessage& event) {
        return event.is_command(notification::may_export) ? answer : pass_on;
    };
    auto copied = [&] {
        canvas::clipboard().put({});
        play("wait 1000\nclick 100.20\nkey enter");
        return canvas::clipboard().content().text;
    };
    play(on_heading(0) + on_cell(1, 0));
    EXPECT_EQ(copied(), "a\tc\t\r\ny\t2\t\r\n");
    answer = pass_on;
    EXPECT_EQ(copied(), "a\tc\t\r\nx\t1\t\r\ny\t2\t\r\n");
    play("shift+click 100.20");
    EXPECT_TRUE(core::file_exists(core::temp_path("defecto.xls")));

    core::Temporarily<decltype(is_permitted)> nobody{is_permitted,
                                                     [](std::string_view, char) { return false; }};
    EXPECT_EQ(copied(), "");
    EXPECT_TRUE(core::last_error().message.ends_with("(Acción:VCAMEXPORTA.A)"));
    answer = export_answer::done_by_window;
    EXPECT_EQ(grid().export_grid(), 0);
}

TEST_F(GridTest, ServesTheSelectionFromAList)
{
    const std::vector<std::string> texts{"Obra norte", "Almacén", "Obra sur"},
        icons{"¡50BAR1", "¡10BAR1", ""};
    script("click 500.2 200 5\nwait 1000\nclick 500.3 100 8");
    keep_picture("selection");
    script("click 1000");
    EXPECT_EQ(forms::choose_from_list("Cuenta", texts, icons), 1);

    std::vector<int> marked{0, 2};
    script("click 1000");
    EXPECT_EQ(forms::choose_from_list("Cuentas", texts, icons, &marked), 0);
    EXPECT_EQ(marked, (std::vector{0, 2}));
}

} // namespace grid
