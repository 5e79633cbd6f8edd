#include "grid/list/commands.hpp"

#include "grid/grid_fixture.hpp"
#include "grid/interruptions.hpp"

#include <random>

namespace grid {

namespace {

constexpr int columns = 3;
constexpr int refused_value = 13;

// What the user should see and the window should hold, worked out the plain way. Records keep their identity,
// and hold whole numbers.
struct Model {
    using Record = std::shared_ptr<std::array<int, columns>>;
    std::vector<Record> records, view;
    std::vector<int> order{0, 1, 2};
    bool filtered = false, indexed = false;

    void show_all()
    {
        view = records;
        filtered = indexed = false;
    }
    void reload()
    {
        if (!filtered)
            show_all();
    }
    void write(const Record& record, int column, int value)
    {
        if (value != refused_value)
            (*record)[column] = value;
    }
    static std::string text_of(const std::vector<Record>& rows)
    {
        std::string text;
        for (const Record& row : rows)
            text += core::text_printf("%s%d|%d|%d", text.empty() ? "" : " ", (*row)[0], (*row)[1], (*row)[2]);
        return text;
    }
};

class GridRandomSteps : public GridTest {
protected:
    GridRandomSteps()
    {
        on_report = [this](const forms::CellReport& report) -> std::optional<int> {
            bool is_change =
                report.field > 0 || report.field == row_event::insert || report.field == row_event::remove;
            if (is_change && closes_in > 0 && --closes_in == 0)
                form.close();
            else if (is_change && shows_messages)
                show_message(form.window());
            bool refuses = report.field == row_event::remove ? table.at(report.row)[0] == "7"
                                                             : report.text == std::to_string(refused_value);
            return refuses || !form.is_open() ? std::optional{-1} : std::nullopt;
        };
        after_report = [this](const forms::CellReport& report) {
            if (report.field == row_event::insert)
                table.at(report.row < 0 ? table.size() - 1 : report.row).assign(columns, "0");
            if (reloads && (report.field == row_event::insert || report.field == row_event::remove))
                grid().set_count(std::ssize(table), 0, 0);
        };
    }

    int below(int limit) { return static_cast<int>(random() % limit); }

    void start()
    {
        form.close();
        core::state_store().keep_in_memory();
        model = {};
        for (int row = 0; row < 12; ++row)
            model.records.push_back(
                std::make_shared<std::array<int, columns>>(std::array{below(20), below(20), below(20)}));
        model.show_all();
        open_grid("O4", "a,1,,11 b,1,,12 c,1,,13", Model::text_of(model.records));
    }

    void sort(int position)
    {
        int sign = below(2) == 0 ? 1 : -1, column = model.order[position];
        header().set_sort_column(0);
        header().request_sort(sign * (position + 1));
        std::ranges::stable_sort(model.view, {}, [&](const auto& row) { return sign * (*row)[column]; });
        model.indexed = true;
    }

    void filter(int position)
    {
        int limit = below(30), column = model.order[position];
        grid().quick_filter(position + 1, std::to_string(limit), "<");
        model.reload();
        std::erase_if(model.view, [&](const auto& row) { return (*row)[column] >= limit; });
        model.filtered = model.indexed = true;
    }

    void rearrange(int position)
    {
        header().show_column(Position{position}, false);
        if (!form.is_open()) // the entry in that column has ended
            return;
        header().move_column(Position{position}, Position{0});
        std::rotate(model.order.begin(), model.order.begin() + position, model.order.begin() + position + 1);
        header().show_column(Position{0}, true);
        header().run_command(header_command::proportional_widths);
    }

    void insert()
    {
        int row = model.indexed ? std::ssize(model.view) : below(model.view.size() + 1);
        grid().insert_row(ViewRow{row});
        if (model.filtered)
            return;
        auto added = std::make_shared<std::array<int, columns>>();
        model.records.insert(model.indexed ? model.records.end() : model.records.begin() + row, added);
        model.view.insert(model.view.begin() + row, added);
        if (reloads)
            model.reload();
    }

    void edit(int row, int position)
    {
        int value = below(20), column = model.order[position];
        grid().select(row);
        grid().focus_column_editor(column);
        std::string wheel = below(3) == 0 ? "wheel 100.3 -1\n" : "";
        play("key home\nkey shift+end\n" + wheel + core::text_printf("type %d\n", value) + wheel);
        if (below(2) == 0)
            forms::commit_focused_edit();
        else
            leave_the_program(form.window());
        model.write(model.view[row], column, value);
    }

    void replace(int position)
    {
        int from = below(10), to = below(20), column = model.order[position];
        script(core::text_printf("type %d* %d\nclick 1000\nwait 1000\nclick 1000\nkey escape\nwait 1000",
                                 from, to));
        replace_in_column(grid(), Position{position});
        for (const auto& record : model.view) {
            if (std::to_string((*record)[column]).starts_with(std::to_string(from)))
                model.write(record, column, to);
        }
    }

    void calculate(int row, int position)
    {
        int count = 1 + below(5), column = model.order[position];
        grid().select(row);
        script(core::text_printf("type =i+%d %d\nclick 1000\nkey escape\nwait 1000", position, count));
        field_calculator(grid(), Position{position});
        for (int each = row; each < std::min<int>(row + count, std::ssize(model.view)); ++each)
            model.write(model.view[each], column, each + 1 + position);
    }

    void remove(int row)
    {
        int other = below(2) == 0 ? row : below(model.view.size());
        grid().select(row);
        grid().select(other, forms::select_mode::add);
        grid().delete_rows();
        bool deleted = false;
        for (Model::Record record : {model.view[row], model.view[other]}) {
            if ((*record)[0] == 7) {
                deleted = false; // the grid has forgotten what it was told before
                break;
            }
            std::erase(model.records, record);
            deleted |= std::erase(model.view, record) > 0;
        }
        if (reloads && deleted)
            model.reload();
    }

    void take_a_step()
    {
        int position = below(columns), kind = below(model.view.empty() ? 6 : 9);
        int row = model.view.empty() ? 0 : below(model.view.size());
        const std::function<void()> steps[] = {
            [&] { sort(position); },
            [&] { filter(position); },
            [&] { grid().quick_filter(0, "", ""), model.show_all(); },
            [&] { rearrange(position); },
            [&] { insert(); },
            [&] { replace(position); },
            [&] { edit(row, position); },
            [&] { calculate(row, position); },
            [&] { remove(row); },
        };
        last_step = kind;
        steps[kind]();
        play();
    }

    std::mt19937 random{22};
    Model model;
    bool reloads = false;        // the window sets the count itself
    bool shows_messages = false; // at every change
    int closes_in = 0;           // changes
    int last_step = 0;
};

} // namespace

TEST_F(GridRandomSteps, LeaveTheTableAsAPlainModelDoes)
{
    for (int step = 0; step < 2000; ++step) {
        if (step % 100 == 0 || !form.is_open())
            start();
        reloads = below(4) == 0;
        shows_messages = below(4) == 0;
        closes_in = below(40) == 0 ? 1 + below(2) : 0;
        take_a_step();
        if (!form.is_open())
            continue;
        ASSERT_EQ(shown(), Model::text_of(model.view)) << "step " << step << " of kind " << last_step;
        ASSERT_EQ(grid().count(), std::ssize(table));
        std::string held;
        for (const auto& row : table)
            held += core::text_printf("%s%s|%s|%s", held.empty() ? "" : " ", row[0], row[1], row[2]);
        ASSERT_EQ(held, Model::text_of(model.records)) << "step " << step << " of kind " << last_step;
    }
}

} // namespace grid
