/*
 * Opens a form with one sheet and plays the window behind it: it hands out cells from a table of
 * texts and carries the reported changes back into it. Requests and reports meet in one handler,
 * which notes them as text, lets a test refuse a change, applies it and then tells the test. The
 * helpers build steps as text for the form's player. Tests call `open_sheet` first, since the
 * helpers need a sheet and its columns.
 */
#pragma once

#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"
#include "grid/controls.hpp"
#include "grid/sheet/sheet.hpp"

#include "forms/form_fixture.hpp"

namespace grid {

// A form with a sheet 100 over rows of texts. Its fields are 101, 102...
class SheetTest : public forms::FormTest {
protected:
    using Code = SheetRequest::Code;

    std::vector<std::vector<std::string>> table;
    // Counts requests for cells, including those answered with an empty text.
    int cells_asked = 0;
    int row_heard_of = -1; // as the current one
    std::string told;      // "2:101=abc 0:-5 #71 ": reports by row and field, and requests of changes by code
    // May answer in place of the table; it is asked before the table changes, `after_report` afterwards.
    std::function<int(const forms::CellReport&)> refusal = [](auto&) { return 0; };
    std::function<void(const forms::CellReport&)> after_report = [](auto&) {};
    std::function<void(SheetRequest&)> on_request = [](auto&) {};

    SheetTest()
    {
        // Comes before any form is opened, as its layout names the sheet control.
        register_controls(forms::upper_rooms());
        form.handler = [this](EventMessage& event) { return answer(event); };
    }
    // The handler uses the members of this class, so the form closes while they still exist.
    ~SheetTest() override { form.close(); }

    // The lines of the layout are separated by ";", and the rows are "a|1 b|2".
    void open_sheet(std::string_view options, std::string_view lines, std::string_view rows)
    {
        std::string layout = core::text_printf("1 100:X%s", options);
        for (const std::string& line : core::split_to_list(lines, ';'))
            layout += "\n100 " + line;
        open(layout, {420, 220});
        sheet().set_editing(true);
        fill(rows);
        sheet().window().set_focus();
        play();
        // Drops what the opening itself reported, so a test sees only its own steps.
        told.clear();
    }
    void fill(std::string_view rows)
    {
        table.clear();
        // Spaces part the rows and bars the cells, so a cell can hold neither.
        for (const std::string& row : core::split_at(rows, ' '))
            table.push_back(core::split_to_list(row, '|'));
        sheet().set_count(std::ssize(table), -1, 0);
    }
    static std::string numbered_rows(int count)
    {
        std::string rows;
        for (int row = 0; row < count; ++row)
            rows += core::text_printf("r%d|%d ", row, row);
        return rows;
    }
    Csheet& sheet() { return control<Csheet>(100); }
    std::vector<int> selection() { return *sheet().selected_rows(); }

    // Writes the table in the same form that `fill` reads, so both can be compared as text.
    std::string held() const
    {
        std::string text;
        for (int row = 0; const auto& cells : table) {
            text += row++ > 0 ? " " : "";
            for (int column = 0; const std::string& cell : cells)
                text += (column++ > 0 ? "|" : "") + cell;
        }
        return text;
    }
    std::string reported(std::string_view steps)
    {
        play(steps);
        // Empties the notes as well, so each call gives only what its own steps reported.
        return std::exchange(told, {});
    }

    // Steps at the middle of a cell, by its line in the view; line -1 is the headings.
    Point middle(int line, int position)
    {
        const SheetColumn& column = sheet().columns().all.at(position);
        return {column.x + column.width / 2, (line + 1) * sheet().row_height() + 6};
    }
    std::string at(int line, int position, std::string_view verb = "click")
    {
        // Coordinates are fixed when the text is built, not when it is played, so steps that move
        // columns must have run before. The pause keeps the click from pairing with an earlier
        // one.
        return core::text_printf("wait 1000\n%s 100 %d %d\n", verb, middle(line, position).x,
                                 middle(line, position).y);
    }
    std::string double_click(int line, int position)
    {
        // The second click goes without its pause. The size of the literal counts its closing
        // null, which makes 10, just the length of "wait 1000" with its line end.
        return at(line, position) + at(line, position).substr(std::size("wait 1000"));
    }
    std::string from_menu(int line, int position, std::string_view item)
    {
        return at(line, position, "rightclick") + core::text_printf("menu %s\n", item);
    }
    static std::string drag(Point from, Point to)
    {
        return core::text_printf("wait 1000\ndrag 100 %d %d %d %d\n", from.x, from.y, to.x, to.y);
    }

    // For the eyes of whoever sets GRID_PICTURES to a folder.
    static void keep_picture(const std::string& name)
    {
        // Does nothing when the variable is not set, so ordinary runs write no files.
        if (const char* folder = std::getenv("GRID_PICTURES"))
            save_picture(folder + ("/sheet_" + name) + ".png");
    }

private:
    int answer(EventMessage& event)
    {
        if (auto* cell = event.record<forms::CellRequest>()) {
            ++cells_asked;
            // Rows may have fewer cells than the sheet has columns; a missing cell is answered
            // with an empty text.
            bool exists = cell->row < std::ssize(table) && cell->field - 101 < std::ssize(table[cell->row]);
            cell->value = exists ? table[cell->row][cell->field - 101] : "";
        } else if (auto* request = event.record<SheetRequest>()) {
            // Lower codes are left out of the notes but still reach `on_request`.
            if (request->code > Code::value_changed)
                told += core::text_printf("#%d ", static_cast<int>(request->code));
            on_request(*request);
        } else if (auto* report = event.record<forms::CellReport>()) {
            return apply(*report);
        } else {
            return pass_on;
        }
        return handled;
    }

    int apply(const forms::CellReport& report)
    {
        if (report.field == row_event::became_current)
            row_heard_of = report.row;
        // These two change nothing, so they are neither noted nor open to refusal.
        if (report.field == row_event::became_current || report.field == row_event::context_menu)
            return handled;
        // Noted before the refusal is asked, so refused attempts show up in the reports too.
        told += core::text_printf("%d:%d%s%s ", report.row, report.field, report.field > 0 ? "=" : "",
                                  report.text);
        // Any answer but zero goes back to the sheet and leaves the table as it is.
        if (int answer = refusal(report))
            return answer;
        if (report.field > 0)
            table.at(report.row).at(report.field - 101) = report.text;
        else if (report.field == row_event::insert && report.row <= std::ssize(table))
            table.emplace(table.begin() + report.row, sheet().columns().column_count());
        else if (report.field == row_event::remove)
            table.erase(table.begin() + (&table.at(report.row) - table.data()));
        after_report(report);
        return handled;
    }
};

} // namespace grid
