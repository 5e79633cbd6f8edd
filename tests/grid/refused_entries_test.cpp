#include "canvas/clipboard.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "forms/dialogs.hpp"
#include "grid/controls.hpp"
#include "grid/list/grid.hpp"
#include "grid/sheet/sheet.hpp"
#include "grid/tree/tree.hpp"
#include "window/script_steps.hpp"

#include "forms/form_fixture.hpp"
#include "grid/table_cells.hpp"

#include <map>
#include <random>

namespace grid {

namespace {

constexpr int records = 6;

// The record of its fields is the current row of whatever list the user has last moved in.
constexpr std::string_view layout =
    "1,TH 10:E,,-1 12:C,'Abierto|Borrador|Cerrado',90 13:BCb0,'&Urgente' 14:B,'&Borrar'\n"
    "1,TH,,,-1 20:L,'uno|dos|tres|cuatro|cinco|seis',80,-1 100:VCAMfV0O4,,-1,-1 21:CS,'1|2|3|4|5|6',60,-1\n"
    "100 a,1 b,1 c,1:No|Sí\n"
    "1,TH,,,-1 200:X,,-1,-1 300:At1,,-1,-1 5:TN,,-1,-1\n"
    "200 a,10 b,10\n"
    "300 'Obra',12\n"
    "5 30:TV,'Uno' 40:TV,'Dos'\n"
    "30 11:E N,,,-1\n"
    "40 15:EM,,-1,-1\n"
    "1,TH 1000:PAC PCA";

struct Place {
    const forms::Cven* form;
    int list; // 0 for the fields of the form
    int row;

    bool operator==(const Place&) const = default;
};

// What was typed, and where. No two texts are the same.
std::map<std::string, Place> typed;

class RecordForm : public forms::Cven {
public:
    explicit RecordForm(bool explains)
        : explains_(explains)
    {
        create({}, "Os2", explains ? "one" : "other", layout);
        show(false);
        window().move(Rect::at({explains ? 0 : 380, explains ? 0 : 120}, {620, 480}));
        get_child_interface<CvenVCAM>(100)->set_editing(true);
        get_child_interface<CvenVCAM>(100)->set_count(records, 0, 0);
        get_child_interface<Csheet>(200)->set_editing(true);
        get_child_interface<Csheet>(200)->set_count(records, 0, 0);
        std::vector<forms::TreeNode> nodes;
        for (int row = 0; row < records; ++row)
            nodes.push_back({row + 1, 1});
        get_child_interface<Carbol>(300)->set_top_nodes(nodes);
        show();
    }

    Place place_of_focus()
    {
        const Window* focus = this_desktop().focus();
        if (find_by_id(100)->window().holds(focus)) {
            auto& grid = *get_child_interface<CvenVCAM>(100);
            return {this, 100, grid.get_selection()};
        }
        if (find_by_id(200)->window().holds(focus))
            return {this, 200, get_child_interface<Csheet>(200)->current_row()};
        return {this, 0, record_};
    }

    int handle_event(EventMessage& event) override
    {
        if (event.message == message::value && core::is_one_of(event.id, 10, 11, 15))
            return take(event.id, std::string{event.text()});
        if (event.message == message::value && event.id == 1001)
            refused_ = 0, load(record_);
        else if (event.message == message::value && event.id == 1000)
            EXPECT_EQ(refused_, 0) << "accepted with a refused text";
        else if ((event.id == 20 && event.is_command(notification::selection_changed)) ||
                 (event.id == 21 && event.message == message::value))
            load(event.lparam);
        else if (auto* cell = event.record<forms::CellRequest>())
            cell->value =
                event.id == 300 ? core::Cvar{"Obra"} : core::Cvar{cells_[{event.id, cell->row, cell->field}]};
        else if (auto* report = event.record<forms::CellReport>())
            return take(event.id, *report);
        else if (auto* request = event.record<forms::TreeRequest>())
            answer(*request);
        else
            return pass_on;
        return handled;
    }

private:
    void load(int row)
    {
        EXPECT_EQ(refused_, 0) << "another record beside a refused text";
        if (row < 0 || row >= records)
            return;
        record_ = row;
        for (int field : {10, 11, 15})
            set_child_text(field, cells_[{0, row, field}]);
    }

    void expect_home(const std::string& text, const Place& place)
    {
        for (const auto& [known, home] : typed) {
            if (text.find(known) != text.npos && home != place)
                ADD_FAILURE() << known << " of " << home.list << ":" << home.row << " went to " << place.list
                              << ":" << place.row;
        }
    }

    bool refuses(const std::string& text)
    {
        if (text.find('0') == text.npos)
            return false;
        if (explains_)
            forms::show_information(window(), "Aviso", "No vale");
        return true;
    }

    int take(int field, const std::string& text)
    {
        expect_home(text, {this, 0, record_});
        refused_ = 0;
        if (refuses(text)) {
            refused_ = field;
            focus_child(field);
            return handled;
        }
        cells_[{0, record_, field}] = text;
        return pass_on;
    }

    int take(int list, const forms::CellReport& report)
    {
        if (report.field == row_event::became_current)
            load(report.row);
        if (report.field <= 0)
            return core::is_one_of(report.field, row_event::insert, row_event::remove) ? -1 : 0;
        expect_home(report.text, {this, list, report.row});
        if (refuses(report.text))
            return core::error_text("No vale");
        cells_[{list, report.row, report.field}] = report.text;
        return 0;
    }

    void answer(forms::TreeRequest& request)
    {
        request.result = request.node <= records;
        if (request.code == tree_request::selected)
            load((request.node - 1) % records);
        for (int child = 1; child <= 2; ++child)
            request.children.push_back({request.node + child * records, request.level + 1});
    }

    bool explains_;
    int record_ = 0;
    int refused_ = 0;
    std::map<std::tuple<int, int, int>, std::string> cells_;
};

class RefusedEntries : public forms::FormTest {
protected:
    RefusedEntries()
    {
        register_controls(forms::upper_rooms());
        setenv("PATH", "", 1); // whatever the user exports, no program opens it
    }
    ~RefusedEntries() override { setenv("PATH", path_.c_str(), 1); }

    int below(int limit) { return static_cast<int>(random() % limit); }

    std::string random_point(const Window& window)
    {
        return core::text_printf(" %d %d", below(window.rect().width()), below(window.rect().height()));
    }

    // Letters that buttons know too, and sometimes what the forms refuse.
    std::string new_text()
    {
        std::string text = "bu";
        for (int number = ++texts; text.size() < 8; number /= 9)
            text += static_cast<char>('1' + number % 9);
        return text;
    }

    void take_a_step()
    {
        constexpr const char* keys[] = {"tab",      "shift+tab", "enter",    "down",
                                        "up",       "alt+down",  "ctrl+tab", "escape",
                                        "pagedown", "ctrl+a",    "ctrl+c",   "ctrl+shift+tab",
                                        "ctrl+end", "F4",        "space",    "ctrl+home",
                                        "F9",       "b",         "u",        "right"};
        canvas::clipboard().put({});
        if (Window& other = users_forms[below(2)]->window(); below(30) == 0 && other.is_enabled())
            this_desktop().activate(&other);
        const Window& top = *this_desktop().topmost();
        const int choice = below(10);
        std::string step = "key " + std::string{keys[below(std::size(keys))]};
        if (choice < 3)
            step = "click 0" + random_point(top);
        else if (choice == 3)
            step = "right-click 0" + random_point(top);
        else if (choice == 4)
            step = "away";
        else if (choice < 8) {
            const std::string text = new_text();
            for (RecordForm* form : users_forms)
                if (this_desktop().active() == &form->window())
                    typed[text] = form->place_of_focus();
            step = "type " + text + (below(3) == 0 ? "0" : "");
        }
        last_steps = core::str_right(last_steps + "\n" + step, 300);
        if (below(3) == 0)
            presenter.add_steps("wait 600");
        EXPECT_TRUE(window::play_input_step(step)) << step;
        if (choice == 0) // a double click
            window::play_input_step(step);
    }

    void expect_focus()
    {
        if (!this_desktop().active()) // a message has opened while the user was in another program
            this_desktop().activate(this_desktop().topmost());
        const Window* focus = this_desktop().focus();
        EXPECT_TRUE(focus && focus->is_visible() && focus->is_enabled() && focus->parent());
    }

    const std::string path_ = std::getenv("PATH");
    const OwnInstallation installation;
    std::mt19937 random{5};
    int texts = 0;
    std::vector<RecordForm*> users_forms;
    std::string last_steps;
};

} // namespace

// A user who does anything at two forms, one of which explains what it refuses.
TEST_F(RefusedEntries, StayWithTheirRecord)
{
    for (int round = 0; round < 20 && !HasFailure(); ++round) {
        RecordForm one{true}, other{false};
        users_forms = {&one, &other};
        int steps_left = 1000;
        std::function<void()> step = [&] {
            expect_focus();
            if (HasFailure() || --steps_left <= 0)
                return;
            then(step); // also for a message that this one opens
            take_a_step();
        };
        then(step);
        play();
        typed.clear();
    }
    EXPECT_FALSE(HasFailure()) << "after the steps" << last_steps;
}

} // namespace grid
