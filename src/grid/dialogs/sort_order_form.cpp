#include "grid/dialogs/sort_order_form.hpp"

#include "core/text/text_printf.hpp"
#include "grid/dialogs/small_form.hpp"
#include "window/presenter.hpp"

#include <algorithm>

namespace grid {

namespace {

class Cordenar : public SmallForm {
public:
    explicit Cordenar(SortOrder& order);
    bool run(WindowRef owner);
    int handle_event(EventMessage& event) override;

private:
    enum : int { add_button = 100, remove_button = 110, up_button = 120, down_button = 130 };
    enum : int { other_list = 300, order_list = 400, descending_field };
    enum : int { accept_button = first_button, cancel_button };

    std::vector<SortEntry>& entries_of(int list) { return list == order_list ? chosen_ : others_; }
    void control_used(int id) override;
    void fill_cell(int list, forms::CellRequest& request) override;
    void row_reported(int list, const forms::CellReport& report) override;
    void move_selected_out_of(int list);
    void shift_selected(int step);
    void show_counts(int row_in_order = -1);
    void accept();

    SortOrder& order_;
    std::vector<SortEntry> others_, chosen_;
};

Cordenar::Cordenar(SortOrder& order)
    : order_(order)
{
    for (const SortEntry& entry : order.entries)
        entries_of(entry.order > 0 ? order_list : other_list).push_back(entry);
    order.changed = false;
}

bool Cordenar::run(WindowRef owner)
{
    std::string layout = core::text_printf("1 2:TH\n"
                                           "2 300:VCAMf,,:::150,:m::10z 5:TV 400:VCAMf,,:::150,:m::10z\n"
                                           "5 T,,0,z0+2m 10:TV\n"
                                           "300 %s,10\n"
                                           "400 %s,3 %s,7\n"
                                           "10 120:BPe1f0,:'¡20BAR2',:m:m,40\n"
                                           "10 100:BPe1f0,:'¡10BAR2',:m:m\n"
                                           "10 110:BPe1f0,:'¡00BAR2',:m:m\n"
                                           "10 130:BPe1f0,:'¡30BAR2',:m:m,40\n"
                                           "1 900:THl1,,,:m\n"
                                           "900 1000:PAC N PC\n",
                                           label("Nombre"), label("Desc"), label("Ordenar por"));
    if (!open(owner, "P", "ordenar", "Ordenar por...", layout))
        return false;
    show_counts();
    return run_modal() == 0;
}

int Cordenar::handle_event(EventMessage& event)
{
    bool is_on_mark =
        event.id == order_list && event.column == 0 && event.row >= 0 && event.row < std::ssize(chosen_);
    if (event.message == message::left_up && is_on_mark) {
        chosen_[event.row].descending = !chosen_[event.row].descending;
        order_.changed = true;
        refresh_list_item(order_list, event.row);
    }
    return SmallForm::handle_event(event);
}

void Cordenar::control_used(int id)
{
    if (id == add_button || id == remove_button)
        move_selected_out_of(id == add_button ? other_list : order_list);
    else if (id == up_button || id == down_button)
        shift_selected(id == up_button ? -1 : 1);
    else if (id == accept_button)
        accept();
    else if (id == cancel_button)
        answer_with(1);
}

void Cordenar::fill_cell(int list, forms::CellRequest& request)
{
    if (request.row >= std::ssize(entries_of(list)))
        return;
    const SortEntry& entry = entries_of(list)[request.row];
    request.value = request.field == descending_field ? check_cell(entry.descending) : entry.caption;
    request.alignment = request.field == descending_field ? 1 : 0;
}

void Cordenar::row_reported(int list, const forms::CellReport& report)
{
    if (report.field == row_event::activated)
        move_selected_out_of(list);
}

void Cordenar::move_selected_out_of(int list)
{
    std::vector<SortEntry>& from = entries_of(list);
    std::vector<int> rows = *get_list_selected(list);
    if (rows.empty())
        return this_desktop().presenter().beep();
    for (int row : rows)
        entries_of(list == order_list ? other_list : order_list).push_back(from[row]);
    std::ranges::sort(rows, std::greater{});
    for (int row : rows)
        from.erase(from.begin() + row);
    order_.changed = true;
    show_counts();
}

void Cordenar::shift_selected(int step)
{
    int row = get_list_selection(order_list);
    if (row < 0)
        return this_desktop().presenter().beep();
    if (std::min(row, row + step) < 0 || std::max(row, row + step) >= std::ssize(chosen_))
        return;
    std::swap(chosen_[row], chosen_[row + step]);
    order_.changed = true;
    show_counts(row + step);
}

void Cordenar::show_counts(int row_in_order)
{
    set_list_count(other_list, std::ssize(others_));
    set_list_count(order_list, std::ssize(chosen_), row_in_order);
}

void Cordenar::accept()
{
    order_.entries.clear();
    for (int list : {order_list, other_list}) {
        for (SortEntry entry : entries_of(list)) {
            entry.order = list == order_list ? std::ssize(order_.entries) + 1 : 0;
            order_.entries.push_back(std::move(entry));
        }
    }
    if (order_.changed)
        order_.keep_choice();
    answer_with(0);
}

} // namespace

bool edit_sort_order(WindowRef owner, SortOrder& order)
{
    return Cordenar{order}.run(owner);
}

std::string check_cell(bool checked)
{
    return checked ? "\1¡60BAR3" : "\1¡61BAR3";
}

} // namespace grid
