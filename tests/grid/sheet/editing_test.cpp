/*
 * Plays keys and mouse steps on a sheet in a real form and compares what it reported with what the
 * table then holds. An entry goes from the cell's editor to the row source, which may veto it, and
 * then to the form as a report, which may be refused too; only then does the table change. Tests
 * that need a stricter source or a button build their own form, and others hook into the fixture's
 * callbacks. Callbacks are set before the steps that should meet them.
 */
#include "grid/sheet/sheet_fixture.hpp"

#include "canvas/clipboard.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "database/ado_cursors.hpp"
#include "grid/protocol.hpp"
#include "grid/sheet/cell_editors.hpp"
#include "grid/sheet/window_row_source.hpp"
#include "window/stock/drop_down.hpp"

#include "exchange/workbook/read_workbook.hpp"
#include "grid/table_cells.hpp"

namespace grid {

namespace {

// Refuses the entry "mal", and a row while it is told to.
struct StrictSource : WindowRowSource {
    using WindowRowSource::WindowRowSource;
    // A field and not a constant, so that a test can enter a cell first and have the row refused
    // afterwards.
    bool refuses_rows = false;
    bool appends = false;

    bool appends_at_end() override { return appends; }
    bool handle_request(SheetRequest& request) override
    {
        using enum SheetRequest::Code;
        // The whole text is compared, so "malva" passes where "mal" does not.
        request.veto = (request.code == SheetRequest::Code::end_edit && request.editor->text() == "mal") ||
                       (request.code == commit_row && refuses_rows);
        // A vetoed request never gets to the base class, so the form hears no report of it.
        return request.veto || WindowRowSource::handle_request(request);
    }
};

} // namespace

TEST_F(SheetTest, KeysOfTheEditors)
{
    struct Case {
        std::string_view steps, table, told;
    };
    // In the first case Enter goes from 101 straight to 103, passing B, where the space ticks the
    // box; Escape then drops the y. Plus raises the number of the cell above, a007 to a008, and a
    // comma copies that cell, but in the first row plus is an ordinary character. Down on the last
    // row inserts row 2 (-5), and Escape takes it back (-6) with no #72, which follows a real
    // deletion.
    for (const Case& each : std::initializer_list<Case>{
             {"type x\nkey enter\nkey space\nkey tab\ntype y\nkey escape", "x|-|1 b|-|1", "0:101=x 0:103=1 "},
             {"key down\ntype +\nkey shift+tab\nkey escape", "a007|-|0 a008|-|1", "1:101=a008 "},
             {"key down\ntype ,\nkey pageup", "a007|-|0 a007|-|1", "1:101=a007 "},
             {"type 50\nkey decimal\ntype 5\nkey pageup", "50,5|-|0 b|-|1", "0:101=50,5 "},
             {"type +\nkey up\nkey escape", "+|-|0 b|-|1", "0:101=+ "},
             {"key ctrl+delete", "b|-|1", "0:-6 #72 "},
             {"key ctrl+insert\ntype n\nkey down\nkey escape", "n|| a007|-|0 b|-|1", "0:-5 0:101=n #71 "},
             {"key down\nkey down\ntype n\nkey escape", "a007|-|0 b|-|1", "2:-5 2:-6 "},
         })
    {
        open_sheet("", "A,10 B,-10 C,5,1", "a007|-|0 b|-|1");
        EXPECT_EQ(reported("key F2\n" + std::string{each.steps}), each.told) << each.steps;
        EXPECT_EQ(held(), each.table) << each.steps;
        EXPECT_EQ(sheet().count(), std::ssize(table)) << each.steps;
        // Whatever way the keys leave the editor, no half-made row may remain and the focus must
        // be back on the sheet itself.
        EXPECT_FALSE(sheet().row_source()->insert_pending()) << each.steps;
        EXPECT_EQ(focused_id(), 100) << each.steps;
    }
}

TEST_F(SheetTest, ALongCellIsNotCutAndAClickPlacesTheCaret)
{
    std::string text(400, 'x');
    open_sheet("m1", "A,10 B,10 C,6,1", "a|" + text + "|1");
    play(at(0, 1) + "type -");
    keep_picture("editor");
    // The click on another cell is what ends the entry and stores it.
    play(at(0, 2));
    keep_picture("check_editor");
    std::size_t caret = table[0][1].find('-');
    // The click falls in the middle of the column, so the caret lands a few letters in, at neither
    // end of the text. The length of 401 shows that nothing was selected and overwritten, or cut.
    EXPECT_TRUE(caret > 2 && caret < 12) << caret;
    EXPECT_EQ(table[0][1].size(), 401);
}

TEST_F(SheetTest, AReadOnlySheetOnlyActivatesRows)
{
    open_sheet("", "A,10", "a b");
    sheet().set_editing(false);
    int key_code = 0;
    on_request = [&](SheetRequest& request) { key_code += request.key_code; };
    EXPECT_EQ(reported(double_click(1, 0) + "key delete\nkey insert\nkey enter"), "1:-1 ");
    // The codes are added up, so the sum equals that of Enter only if the requests of the other
    // keys add nothing.
    EXPECT_EQ(key_code, key::enter);
    fill("");
    EXPECT_EQ(reported("key F2"), "");
    sheet().set_editing(true);
    // With editing on, F2 on an empty sheet inserts the first row; with it off, the same key did
    // nothing. The click below the rows ends the entry.
    EXPECT_EQ(reported("key F2\ntype n\n" + at(3, 0)), "0:-5 0:101=n #71 ");
}

TEST_F(SheetTest, ARefusedInsertionLeavesNothingPending)
{
    open_sheet("", "A,10", "a");
    // Negative fields are events of rows, so this refuses insertions and deletions but lets cells
    // through. The attempts still appear in the reports, which are noted before the refusal is
    // asked.
    refusal = [](auto& report) { return report.field < 0; };
    EXPECT_EQ(reported("key F2\nkey down\nkey escape\nkey delete\n" + at(0, 0)), "1:-5 0:-6 ");
    EXPECT_EQ(sheet().count(), 1);
}

TEST_F(SheetTest, ASourceMayRefuseEntriesAndRows)
{
    open_sheet("", "", "");
    auto source = std::make_shared<StrictSource>(sheet(), "A,10");
    ASSERT_TRUE(sheet().bind_row_source(source));
    fill("a b");
    // The editor keeps the focus after both the key and the click, and the form hears nothing.
    EXPECT_EQ(reported("key F2\ntype mal\nkey down\n" + at(1, 0)), "");
    EXPECT_EQ(focused_id(), 101);
    source->refuses_rows = true;
    // The text typed now joins the refused one. The cell is accepted as malva, but the row is not,
    // so the selection cannot move down.
    EXPECT_EQ(reported("type va\nkey down"), "0:101=malva ");
    EXPECT_EQ(sheet().get_selection(), 0);
    // Leaving a new row that the source refuses takes it back: -6 follows -5.
    EXPECT_EQ(reported("key ctrl+insert\n" + at(2, 0)), "0:-5 0:-6 ");
    EXPECT_FALSE(source->insert_pending());
}

TEST_F(SheetTest, AButtonFindsTheCellThatIsTyped)
{
    refusal = [](auto& report) { return report.text == "mal" ? entry_refused : 0; };
    // The button acts after the entry is stored, and not at all while the entry is refused. A
    // second click gets through and the cell keeps its old a. F2 within the editor ends nothing.
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"x", "click 1000", "1000=0 "},
        {"x", "key F1", "1000=0 "},
        {"mal", "click 1000", ""},
        {"mal", "key F1", ""},
        {"x", "key F2", ""},
        {"mal", "click 1000\nclick 1000", "1000=0 "},
    };
    for (const auto& [typed, steps, reports] : cases) {
        open("1 100:X 1000:B B\n100 A,10", {420, 220});
        sheet().set_editing(true);
        fill("a");
        sheet().window().set_focus();
        EXPECT_EQ(play("key F2\ntype " + typed + "\n" + steps), reports) << steps;
        EXPECT_EQ(held(), typed == "x" && !reports.empty() ? "x" : "a") << steps;
    }
}

TEST_F(SheetTest, AFormThatClosesReportsTheCell)
{
    for (bool is_in_front : {true, false}) {
        open_sheet("", "A,10", "a");
        // This only queues steps; they run in the `play` below, so the change of the active window
        // falls between the typing and the closing.
        script("key F2\ntype x");
        if (!is_in_front)
            then([] { this_desktop().activate(nullptr); });
        play("send 0 274 61536");
        EXPECT_FALSE(form.is_open());
        EXPECT_EQ(held(), "x") << is_in_front;
    }
}

TEST_F(SheetTest, ASourceMayPutNewRowsAtTheEnd)
{
    open_sheet("", "", "");
    auto source = std::make_shared<StrictSource>(sheet(), "A,10");
    source->appends = true;
    ASSERT_TRUE(sheet().bind_row_source(source));
    fill(numbered_rows(40));
    // The insertion is reported for row 0, where it was asked for, but the entry for row 40, where
    // the source puts the new row.
    EXPECT_EQ(reported("key insert\ntype n\nkey pageup"), "0:-5 40:101=n #71 ");
}

TEST_F(SheetTest, APlusRaisesTheNumberThatEndsTheCellAbove)
{
    open_sheet("", "A,10", "10-10-10 x");
    // Only the last number is raised: 10-10-10 gives 10-10-11.
    play("key down\nkey F2\ntype +\nkey pageup");
    EXPECT_EQ(held(), "10-10-10 10-10-11");
}

TEST_F(SheetTest, AnEntryOutlastsFetchedRowsAndStaysOverItsCell)
{
    open_sheet("", "A,10", numbered_rows(40));
    play("key down\nkey F2\ntype ab");
    // A recount and a distant selection must not end the entry. Its editor lives on with an empty
    // rectangle, and the text still goes to row 1 and not to row 30.
    sheet().window().send(sheet_message::recount);
    sheet().select(30);
    ASSERT_TRUE(sheet().window().find(101));
    EXPECT_TRUE(sheet().window().find(101)->rect().empty()) << "it would cover another row";
    EXPECT_EQ(reported("type c\nkey pageup"), "1:101=abc ");
}

TEST_F(SheetTest, TheWheelDisturbsNoEntry)
{
    open_sheet("", "A,10", numbered_rows(40));
    play("key down\nkey F2\ntype ab\nwheel 100 -1\nwheel 100 -1\ntype c\nkey pageup");
    EXPECT_EQ(table[1][0], "abc");
    // Turning the wheel would move the edited row out of sight.
    EXPECT_EQ(sheet().first_row(), 0) << "the user would type blindly";
}

TEST_F(SheetTest, AnInsertedRowStaysTheCurrentOne)
{
    open_sheet("", "A,10", "a b c d");
    // The click on the headings ends the entry, and Escape closes the menu it opened. The result
    // is dropped on purpose, so that the later report holds only the deletion.
    reported("key down\nkey insert\ntype n\n" + at(-1, 0, "rightclick") + "key escape");
    EXPECT_EQ(held(), "a n b c d");
    EXPECT_EQ(sheet().get_selection(), 1);
    EXPECT_EQ(reported("key delete"), "1:-6 #72 ");
}

// The window may have sorted its rows when it counts them anew.
TEST_F(SheetTest, EscapeTakesBackNoRowWhosePlaceIsUncertain)
{
    open_sheet("", "A,10 B,10", "b|1 c|2");
    after_report = [&](auto& report) {
        // Row events are left out, so the new row stays at 0 until its first cell is stored. The
        // sort then moves z to the end, and an Escape that removed row 0 would take b.
        if (report.field > 0) {
            std::ranges::sort(table);
            sheet().set_count(std::ssize(table), -1, 0);
        }
    };
    play("key insert\ntype z\nkey tab\nkey escape");
    EXPECT_EQ(held(), "b|1 c|2 z|");
}

TEST_F(SheetTest, APastedCellLosesItsLineEnd)
{
    open_sheet("", "A,10", "a");
    canvas::clipboard().put({.text = "123\r\n"});
    // The line end would otherwise become part of the cell.
    EXPECT_EQ(reported("key F2\nkey ctrl+v\nkey pageup"), "0:101=123 ");
}

TEST_F(SheetTest, TheWindowHearsWhichRowIsCurrentWhenTheLastOneGoes)
{
    open_sheet("b1", "A,10", "a b");
    sheet().set_editing(false);
    EXPECT_EQ(reported("key end\nkey delete"), "1:-6 #72 ");
    // Becoming current is not among the noted reports, so it is checked apart: row 1 is gone and
    // row 0 takes over.
    EXPECT_EQ(row_heard_of, 0);
    play("key delete");
    EXPECT_EQ(sheet().get_selection(), -1);
}

TEST_F(SheetTest, ADropDownOffersTheRowsOfItsCursorThatMatch)
{
    OwnInstallation installation;
    database::CADODatabase connection;
    auto cursor = std::make_shared<database::Ccursor>(connection);
    std::string path = core::temp_path("oficios.xml");
    // A recordset saved as XML can be opened from its file, so the cursor needs no database behind
    // it.
    ASSERT_EQ(core::file_write(path, R"(<xml xmlns:s="s" xmlns:rs="rs" xmlns:z="z" xmlns:dt="dt">
<s:Schema><s:ElementType name="row">
<s:AttributeType name="res"><s:datatype dt:type="string" dt:maxLength="50"/></s:AttributeType>
</s:ElementType></s:Schema>
<rs:data><z:row res="Peón"/><z:row res="Oficial"/><z:row res="PEON especial"/></rs:data></xml>)"),
              0);
    cursor->Open(path);
    open_sheet("", "Oficio,20", "x y");
    SheetColumn& column = sheet().columns().all[0];
    column.kind = SheetColumn::Kind::cursor_drop_down;
    column.cursor = cursor;
    column.list_field = "res";
    std::vector<int> heard;
    on_request = [&](SheetRequest& request) { heard.push_back(request.editor_notification); };

    play("key F2\ntype peo*\nkey F4");
    // Casting to a reference throws if the editor is of another type, which fails the test at
    // once.
    EXPECT_EQ(dynamic_cast<window::DropDown&>(*sheet().window().find(101)).texts(),
              (std::vector<std::string>{"Peón", "PEON especial"}));
    EXPECT_EQ(heard.back(), editor_notification::list_drops);
    // One notification for each of the four characters of peo*.
    EXPECT_EQ(std::ranges::count(heard, editor_notification::list_text_changed), 4);
    EXPECT_EQ(reported("key down\nkey down\nkey enter"), "0:101=PEON especial ");
    keep_picture("drop_down");
}

TEST_F(SheetTest, CommandsFindAMovedColumnByItsOwnId)
{
    OwnInstallation installation;
    open_sheet("", ":Uno :Dos;Nombre,10 Precio,10 Horas,10,4;Otra,10", "Peón|10|1 Oficial|20|2 Grúa|30|3");
    // Horas moves to the front, so positions no longer agree with field numbers from here on.
    play(drag(middle(-1, 2), middle(-1, 0)));
    // Here `a` is the edited Horas, `a2` is Precio by its own number, `i` counts rows from 1, and
    // the last 2 is how many rows to fill: 1+10*1 is 11 and 2+20*2 is 42.
    script("key F2\nkey F9\ntype =a+a2*i 2");
    then([] { keep_picture("calculator"); });
    play("click 1000");
    EXPECT_EQ(held(), "Peón|10|11 Oficial|20|42 Grúa|30|3");

    script(from_menu(-1, 1, "Buscar...") + "type GRUA");
    then([] { keep_picture("find"); });
    play("click 1000");
    EXPECT_EQ(selection(), std::vector{2});

    script(at(0, 0, "ctrl+click") + from_menu(0, 0, "Calcular totales..."));
    then([] { keep_picture("totals"); });
    script("click 1000\n" + at(0, 0, "rightclick"));
    then([] { keep_picture("menu"); });
    script("menu Columnas...\nclick 200.3 5 40");
    then([] { keep_picture("columns"); });
    play("click 1000");
    EXPECT_FALSE(sheet().columns().is_visible(3));

    core::set_no_window_mode(true); // or the workbook would be opened
    play(from_menu(0, 0, "Excel"));
    core::set_no_window_mode(false);
    std::string workbook = read_workbook("cells", core::temp_path("defecto.xls"));
    // Headings take the first line, so A3 is row 1 with its calculated 42. The moved Horas comes
    // first here too.
    for (std::string_view cell : {"A1 'Horas\\n'", "B2 'Peón'", "A3 42"})
        EXPECT_NE(workbook.find(cell), workbook.npos) << cell << " in\n" << workbook;
    EXPECT_EQ(workbook.find("Precio"), workbook.npos) << "it is hidden";
}

} // namespace grid
