/*
 * Runs a long series of random user actions on the sheet and applies the same change to a plain
 * table, which must agree with the real one after each step. Every step method first plays its
 * keys and clicks, then changes the model by the rules that the refusal follows. Forms may close
 * in the middle of a report, after which the two tables are no longer compared and a new form is
 * started. The seed is fixed, so a failing step comes back in the next run.
 */
#include "grid/interruptions.hpp"
#include "grid/sheet/sheet_fixture.hpp"

#include <random>

namespace grid {

namespace {

using core::text_printf;

constexpr int columns = 3;
// It lies within the 0 to 19 that are drawn, so refusals do occur.
constexpr int refused_value = 13;
const std::string kept_value = "7"; // a row that begins with it is not deleted

// The user works with keys and the mouse, and a plain table gets the same changes.
class SheetRandomSteps : public SheetTest {
protected:
    SheetRandomSteps()
    {
        refusal = [this](const forms::CellReport& report) {
            // The form closes inside the report, while the sheet still waits for its answer.
            if (closes_in > 0 && --closes_in == 0)
                form.close();
            else if (shows_messages)
                show_message(form.window());
            // What is refused depends on the event: a deletion by the row's first column, an
            // insertion by the flag, the rest by its text.
            bool refuses = report.field == row_event::remove   ? table.at(report.row)[0] == kept_value
                           : report.field == row_event::insert ? refuses_rows
                                                               : report.text == std::to_string(refused_value);
            // A report that finds the form closed is refused as well, so the table stays as it
            // was.
            return refuses || !form.is_open() ? -1 : 0;
        };
        after_report = [this](const forms::CellReport& report) {
            // For a sort, `row` carries the field number of the column and the text its direction.
            if (report.field == row_event::sort)
                sort(table, report.row - 101, report.text);
            if (recounts || report.field == row_event::tab_changed)
                sheet().set_count(std::ssize(table), -1, 0);
        };
    }

    // Gives 0 to `limit` - 1, and `limit` must not be zero.
    int below(int limit) { return static_cast<int>(random() % limit); }

    static void sort(std::vector<std::vector<std::string>>& rows, int column, std::string_view direction)
    {
        // Texts are compared as they are, so 10 comes before 9. Table and model go through this
        // same stable sort, or rows with equal texts could end up in different orders.
        std::ranges::stable_sort(rows, [&](const auto& one, const auto& other) {
            return direction == "DESC" ? one[column] > other[column] : one[column] < other[column];
        });
    }

    void start()
    {
        form.close();
        core::state_store().keep_in_memory();
        std::string rows;
        // From none to 15 rows. The refused 13 may be among them, since the first rows are filled
        // in without a report.
        for (int row = below(16); row > 0; --row)
            rows += text_printf("%d|%d|%d ", below(20), below(20), below(20));
        open_sheet("", ":Uno :Dos;a,10 b,10 c,10;a,12 b,12 c,12", rows);
        model = table;
        tab = 0;
        // The order is forgotten for both tabs, so the new form has to show its columns as the
        // layout gives them.
        orders[0] = orders[1] = {0, 1, 2};
    }

    std::vector<int>& order() { return orders[tab]; }
    // `position` is a place on the screen, which the order of the current tab turns into a column
    // of the model.
    void write(int row, int position, int value)
    {
        if (value != refused_value)
            model[row][order()[position]] = std::to_string(value);
    }

    // Steps that follow the closing of the form find no window.
    void act(const std::string& steps)
    {
        script(steps);
        // The condition never holds, so the wait does not end because of it.
        this_desktop().run_until([] { return false; });
        std::string failure = presenter.take_failure();
        EXPECT_TRUE(failure.empty() || !form.is_open()) << failure;
    }
    std::string editor_at(int row, int position)
    {
        // The selection is made at once, before the returned steps are played, so that the row is
        // in view and its line can be worked out from the first row shown.
        sheet().select(row);
        return double_click(row - sheet().first_row(), position) + "key ctrl+a\n";
    }
    // The wheel disturbs no entry.
    std::string typing(int value)
    {
        std::string turn = below(3) == 0 ? text_printf("wheel 100 %d\n", below(2) == 0 ? 1 : -1) : "";
        return "key ctrl+a\n" + turn + text_printf("type %d\n", value) + turn;
    }
    void leave()
    {
        if (below(3) == 0 && form.is_open())
            leave_the_program(form.window()); // which disturbs none either
        act(below(2) == 0 ? "key pageup" : "wait 1000\nclick 100 5 30");
    }

    void move_column(int from)
    {
        act(drag(middle(-1, from), middle(-1, 0)));
        // Takes the column out and puts it first: with `from` 2, the order 0 1 2 becomes 2 0 1.
        std::rotate(order().begin(), order().begin() + from, order().begin() + from + 1);
    }

    void edit(int row, int position)
    {
        int value = below(20);
        bool escapes = below(5) == 0;
        act(editor_at(row, position) + typing(value) + (escapes ? "key escape" : ""));
        if (escapes)
            return;
        leave();
        write(row, position, value);
    }

    void edit_beside_a_hidden_column(int row)
    {
        int value = below(20);
        sheet().columns().set_visible_by_key(order()[1], false);
        // Tab passes the hidden column, so the value belongs to position 2.
        act(editor_at(row, 0) + "key tab\n" + typing(value));
        leave();
        write(row, 2, value);
        if (form.is_open())
            sheet().columns().set_visible_by_key(order()[1], true);
    }

    void insert(int row)
    {
        int value = below(20);
        bool appends = !model.empty() && below(2) == 0;
        sheet().select(row);
        // A new row at the end gets the number of the last one plus one, and is reached by
        // pressing Down in the last row.
        row = appends ? std::ssize(model) : row;
        std::string steps = appends ? editor_at(row - 1, 1) + "key down\n" : "key insert\n";
        // A refused row leaves no editor to type in, so it takes the same way as one that is given
        // up.
        bool escapes = refuses_rows || below(5) == 0;
        act(steps + (escapes ? "key escape" : typing(value)));
        if (escapes)
            return;
        leave();
        // The row is kept even when its value is the refused 13; its cells are then all empty.
        model.emplace(model.begin() + row, columns);
        write(row, 0, value);
    }

    void calculate(int row, int position)
    {
        int count = 1 + below(5);
        act(editor_at(row, position) +
            text_printf("key F9\ntype =i+%d %d\nclick 1000\nkey escape", position, count));
        // Rows are counted from 1 in the formula: from row 4, position 2 and count 3 it gives 7, 8
        // and 9. Rows beyond the end are left out, and a result of 13 is skipped without stopping
        // the others.
        for (int each = row; each < std::min<int>(row + count, std::ssize(model)); ++each)
            write(each, position, each + 1 + position);
    }

    void remove(int row, int position)
    {
        sheet().select(row);
        act(below(2) == 0 ? "key delete" : editor_at(row, position) + "key ctrl+delete");
        // Looks at the first column of the table, not the first one shown, as the refusal does.
        if (model[row][0] != kept_value)
            model.erase(model.begin() + row);
    }

    int take_a_step()
    {
        // An empty table allows only the first five steps, so those that need a row must stay at
        // the end of the list below.
        int position = below(columns), kind = below(model.empty() ? 5 : 9);
        int row = model.empty() ? 0 : below(model.size());
        const std::function<void()> steps[] = {
            [&] {
                act(from_menu(-1, position, "Ordena descendente")), sort(model, order()[position], "DESC");
            },
            [&] { position > 0 ? move_column(position) : void(); },
            [&] { act("key ctrl+tab"), tab = 1 - tab; },
            [&] { act(text_printf("wheel 100 %d", below(2) == 0 ? 1 : -1)); },
            [&] { insert(row); },
            [&] { edit(row, position); },
            [&] { edit_beside_a_hidden_column(row); },
            [&] { calculate(row, position); },
            [&] { remove(row, position); },
        };
        steps[kind]();
        return kind;
    }

    // Every draw shifts the ones after it, so one more anywhere gives a different series of steps.
    std::mt19937 random{22};
    std::vector<std::vector<std::string>> model;
    std::vector<int> orders[2]; // of the columns of each tab
    int tab = 0;
    bool recounts = false; // the window sets the count after every change
    bool refuses_rows = false;
    bool shows_messages = false; // at every report
    int closes_in = 0;           // reports
};

} // namespace

TEST_F(SheetRandomSteps, LeaveTheTableAsAPlainModelDoes)
{
    for (int step = 0; step < 2000; ++step) {
        // Cleared before a start, or the count left over from the last step could close the new
        // form while it opens.
        closes_in = 0;
        if (step % 100 == 0 || !form.is_open())
            start();
        recounts = below(4) == 0;
        refuses_rows = below(5) == 0;
        shows_messages = below(4) == 0;
        closes_in = below(30) == 0 ? 1 + below(3) : 0;
        int kind = take_a_step();
        // The closing may have cut the step short after the model was changed, so the tables may
        // differ; the next round starts both afresh.
        if (!form.is_open())
            continue;
        ASSERT_EQ(table, model) << "step " << step << " of kind " << kind << ": " << told;
        ASSERT_EQ(sheet().count(), std::ssize(model)) << "step " << step << " of kind " << kind;
        ASSERT_EQ(focused_id(), 100) << "step " << step << " of kind " << kind;
        // Keeps a failure message to the reports of its own step.
        told.clear();
    }
}

} // namespace grid
