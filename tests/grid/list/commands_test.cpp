#include "canvas/clipboard.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/temporarily.hpp"
#include "core/text/text.hpp"
#include "forms/dialogs.hpp"
#include "grid/exports/table.hpp"
#include "grid/list/commands.hpp"

#include "grid/grid_fixture.hpp"
#include "grid/table_cells.hpp"
#include "shell.hpp"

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
              "1:-4 1:101=cbb 0:101=abb ");
    play(on_heading(1) + on_cell(0, 0) + on_cell(2, 0, "ctrl+click") +
         "click 100.102\nkey F9\ntype *i*10\nclick 1001");
    EXPECT_EQ(shown(), "abb|90 cbb|10 d|2");
}

TEST_F(GridTest, TypedNumbersNeedNoAlignmentToCountAsSuch)
{
    open_grid("O4", "Nombre,1 Cantidad,1 Estado,1:No|Sí", "a|5|1 b|15|0 c|250|1");
    on_other = [](EventMessage& event) {
        if (auto* cell = event.record<forms::CellRequest>(); cell && cell->field > 101)
            cell->value = cell->value.to_int();
        return pass_on;
    };
    EXPECT_EQ(reported(from_menu(1, "Reemplazar...") + "type 5 6\nclick 1000\nwait 1000\nclick 1000"),
              "0:102=6 ");
    script(from_menu(1, "Calcular totales..."));
    then([&] { EXPECT_EQ(forms::open_forms().back()->get_child_interface<CvenVCAM>(500)->count(), 1); });
    play("click 1000");
}

TEST_F(GridTest, AListOfValuesIsKnownByItsTexts)
{
    open_grid("O4", "Artículo,1 Estado,1:Nuevo|Usado", "a|0 b|1 c|0");
    EXPECT_EQ(reported(from_menu(1, "Buscar...") + "type usado\nclick 1000"), "1:-4 ");
    grid().quick_filter(2, "usado", "=");
    EXPECT_EQ(shown(), "b|1");
    told.clear();
    EXPECT_EQ(reported(from_menu(1, "Ficha de propiedades") + "click 101\nkey ctrl+a\ntype be\nkey tab\n"
                                                              "type nuevo\nkey tab\nclick 1002"),
              "1:101=be 1:102=0 ");
    EXPECT_EQ(reported(from_menu(1, "Ficha de propiedades") + "click 102\nkey ctrl+a\ntype roto\nclick 1002"),
              "");
}

TEST_F(GridTest, WhatCanOnlyBeReadIsNotChanged)
{
    open_grid("O4", "a,1 Artículo,-1 Precio,1,i Línea,-1,S Corto,1,c3 Clave,K1", "x|Teja|5|5|abc|secreta");
    for (const std::string& command :
         {from_menu(1, "Reemplazar..."), from_menu(2, "Reemplazar..."), std::string{"click 100.103\nkey F9"}})
    {
        script(command);
        keep_picture("read_only");
        then([] { EXPECT_EQ(this_desktop().topmost()->text(), "Aviso"); });
        play("key enter");
    }
    script(from_menu(0, "Ficha de propiedades"));
    keep_picture("read_only_card");
    EXPECT_EQ(reported("click 102\ntype 7\nclick 103\ntype 7\nclick 104\ntype 7\n"
                       "click 105\nkey ctrl+a\ntype defg\nclick 1002"),
              "0:105=def ");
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
    installation.folder.write("wscript", ""); // without a script host, each export is a workbook
    const std::string path = std::getenv("PATH");
    setenv("PATH", (installation.folder.path + ":" + path).c_str(), 1);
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
    core::set_no_window_mode(true); // or a workbook would be opened
    play("shift+click 100.20");
    EXPECT_TRUE(core::file_exists(core::temp_path("defecto.xls")));
    setenv("PATH", path.c_str(), 1);
    EXPECT_EQ(copied(), "");
    EXPECT_TRUE(core::file_exists(core::temp_path("defecto1.xls")));
    core::set_no_window_mode(false);

    core::Temporarily<decltype(is_permitted)> nobody{is_permitted,
                                                     [](std::string_view, char) { return false; }};
    EXPECT_EQ(copied(), "");
    EXPECT_TRUE(core::last_error().message.ends_with("(Acción:VCAMEXPORTA.A)"));
    answer = export_answer::done_by_window;
    EXPECT_EQ(export_grid(grid()), 0);
}

TEST_F(GridTest, AReportScriptPrintsTheCellsAsTheyAre)
{
    OwnInstallation installation;
    const std::string pdf = installation.folder / "lista.pdf";
    installation.folder.write("Informes/campos.xjs", "var destino = 1041, PDFfilsalida = '" + pdf + R"(';
        var p = impresor();
        for (var line of campos.split('\xB6').slice(1, -1)) {
            var fields = line.split(line.at(-1));
            p.campo(fields[0] + ' ' + fields.length);
            p.linea();
        })");
    open_grid("", "Descripción,1", R"(C:\nuevo\tabla\ \u0041ñ€ü //incluir('x')/* ";error(1);")");
    table.front().front() += "\tfin"; // between fields too, where no spreadsheet program is installed
    core::set_no_window_mode(true);   // or a viewer would be started
    EXPECT_EQ(export_grid(grid()), 0) << core::last_error().message;
    core::set_no_window_mode(false);
    EXPECT_EQ(core::str_collapse_blanks(shell("pdftotext -raw " + pdf + " -").output),
              R"(Descripción 2 C:\nuevo\tabla\ fin 3 \u0041ñ€ü 3 //incluir('x')/* 3 ';error(1);' 3)");
}

TEST_F(GridTest, ExportsNothingOfRowsThatChangeMeanwhile)
{
    OwnInstallation installation;
    open_grid("", "a,1", "x y z");
    grid().set_editing(false);
    on_other = [&](EventMessage& event) {
        if (auto* request = event.record<forms::CellRequest>();
            request && request->row == 1 && !request->context)
            grid().set_count(2, 0, 0);
        return pass_on;
    };
    EXPECT_EQ(export_grid(grid()), export_interrupted);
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
