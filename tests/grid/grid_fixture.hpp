#pragma once

#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"
#include "grid/controls.hpp"
#include "grid/list/grid.hpp"

#include "forms/form_fixture.hpp"

namespace grid {

// A form with a grid 100 over rows of texts. Its fields are 101, 102... or 11, 12...
class GridTest : public forms::FormTest {
protected:
    using Table = std::vector<std::vector<std::string>>;

    Table table;
    int requests = 0;
    std::string told; // "2:101=abc 0:-4 ": what was reported, by row and field
    // May answer in place of the table; it is asked before the table changes, `after_report` afterwards.
    std::function<std::optional<int>(const forms::CellReport&)> on_report = [](auto&) {
        return std::nullopt;
    };
    std::function<void(const forms::CellReport&)> after_report = [](auto&) {};
    std::function<int(EventMessage&)> on_other = [](EventMessage&) { return pass_on; };

    GridTest()
    {
        register_controls(forms::upper_rooms());
        form.handler = [this](EventMessage& event) { return answer(event); };
    }
    ~GridTest() override { form.close(); }

    // The rows are "a|1 b|2".
    void open_grid(std::string_view options, std::string_view columns, std::string_view rows)
    {
        open(core::text_printf("1 100:VCAM%s\n100 %s", options, columns), {419, 300});
        fill(rows);
    }
    void fill(std::string_view rows)
    {
        table.clear();
        for (const std::string& row : core::split_at(rows, ' '))
            table.push_back(core::split_to_list(row, '|'));
        grid().set_editing(true);
        grid().set_count(std::ssize(table), 0, 0);
        told.clear();
    }
    CvenVCAM& grid() { return control<CvenVCAM>(100); }
    CvenH& header() { return *grid().header(); }

    std::string shown()
    {
        std::string text;
        for (ViewRow row; row.value < grid().view().rows(); ++row) {
            text += row.value > 0 ? " " : "";
            for (int column = 0; const std::string& cell : table.at(grid().view().source(row).value().value))
                text += (column++ > 0 ? "|" : "") + cell;
        }
        return text;
    }
    std::string reported(std::string_view steps)
    {
        play(steps);
        return std::exchange(told, {});
    }

    // Steps that click in the middle of a heading or of a cell.
    std::string on_heading(int position, std::string_view verb = "click")
    {
        return core::text_printf("wait 1000\n%s 100.2 %d 5\n", verb, middle_of(position));
    }
    std::string on_cell(int row, int position, std::string_view verb = "click")
    {
        return core::text_printf("wait 1000\n%s 100.3 %d %d\n", verb, middle_of(position), row * 16 + 8);
    }
    std::string from_menu(int position, std::string_view item)
    {
        return on_heading(position, "rightclick") + core::text_printf("menu %s\n", item);
    }

    // For the eyes of whoever sets GRID_PICTURES to a folder.
    void keep_picture(const std::string& name)
    {
        then([name] {
            if (const char* folder = std::getenv("GRID_PICTURES"))
                save_picture(folder + ("/" + name) + ".png");
        });
    }

private:
    int middle_of(int position)
    {
        Span span = grid().headings().visible(Position{position});
        return (span.left + span.right) / 2;
    }

    std::string& cell(int row, int field) { return table.at(row).at((field - 1) % 10); }

    int answer(EventMessage& event)
    {
        if (auto* request = event.record<forms::CellRequest>()) {
            ++requests;
            request->value = cell(request->row, request->field);
            on_other(event);
            return handled;
        }
        auto* report = event.record<forms::CellReport>();
        if (!report)
            return on_other(event);
        told += core::text_printf("%d:%d%s ", report->row, report->field,
                                  report->field > 0 ? "=" + report->text : "");
        if (std::optional<int> answer = on_report(*report))
            return *answer;
        if (report->field > 0)
            cell(report->row, report->field) = report->text;
        else if (report->field == row_event::insert)
            table.emplace(report->row < 0 ? table.end() : table.begin() + report->row,
                          grid().headings().count());
        else if (report->field == row_event::remove)
            table.erase(table.begin() + (&table.at(report->row) - table.data()));
        after_report(*report);
        return handled;
    }
};

} // namespace grid
