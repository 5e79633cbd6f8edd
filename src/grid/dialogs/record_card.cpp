#include "grid/dialogs/record_card.hpp"

#include "core/system/help.hpp"
#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "grid/dialogs/small_form.hpp"
#include "grid/list/grid.hpp"

namespace grid {

namespace {

constexpr int first_label_id = 10000;

bool has_a_line(const HeaderColumn& column)
{
    constexpr std::string_view spare_field = "XcamX";
    bool is_spare =
        core::same_in_any_case(core::str_left(column.caption, std::ssize(spare_field)), spare_field);
    return !column.caption.empty() && !(is_spare && column.initially_hidden);
}

class Cfichaprop : public SmallForm {
public:
    Cfichaprop(CvenH& header, Cveni& list)
        : headings_(header.headings())
        , list_(list)
        , rows_(*list.get_interface<forms::ListInterface>())
        , grid_(list.get_interface<CvenVCAM>())
    {
    }
    void run();
    int handle_event(EventMessage& event) override;
    int on_app_message(EventMessage&) override;

private:
    enum : int { previous_button = first_button, next_button, close_button, help_button };

    int edit_id(int index) const { return list_.id + 1 + index; }
    FieldId field_of(int index) const { return grid_ ? grid_->field_at(index) : FieldId{edit_id(index)}; }
    std::optional<SourceRow> current_row() const;
    void fill();
    void control_used(int id) override;

    const Headings& headings_;
    Cveni& list_;
    forms::ListInterface& rows_;
    CvenVCAM* grid_;
    bool was_refused_ = false; // the last entry, whose field has the value before
};

void Cfichaprop::run()
{
    constexpr int few_headings = 11;
    std::string layout = "1,TH 2:TVv1b0\n";
    std::string name = "panvcamFic_"; // each set of columns keeps a place of its own
    for (Position position : headings_.positions()) {
        const HeaderColumn& column = headings_[position];
        if (!has_a_line(column))
            continue;
        std::string_view height = !column.expandable                 ? ""
                                  : headings_.count() < few_headings ? ",:::3z"
                                                                     : ",4z";
        const int index = headings_.index_at(position);
        const GridColumn cells = grid_ ? grid_->column(index) : GridColumn{};
        layout += core::text_printf(
            "2,TH,,,:2 %d:Sj2,%s,-1:0:2m %d:E%sk%dc%d,,-2:::25x%s\n", first_label_id + position.value,
            forms::quote_caption(core::str_flatten_lines(column.caption)), edit_id(index),
            column.expandable ? "M" : "", cells.secret, cells.most_characters, height);
        name += core::str_left(column.caption, 1) + (column.expandable ? "1" : "");
    }
    layout += "2,TV\n1,THl0,,,:m 1000:PANT PSIG PC PA\n";
    if (!open(list_.window(), "Ps1", name, "Línea de detalle", layout))
        return;
    fill();
    run_modal();
}

std::optional<SourceRow> Cfichaprop::current_row() const
{
    SourceRow row{rows_.get_selection()};
    return row.is_among(rows_.count()) ? std::optional{row} : std::nullopt;
}

void Cfichaprop::fill()
{
    for (int index = 0; index < headings_.count(); ++index) {
        std::optional<SourceRow> row = current_row();
        forms::CellRequest request{.row = row ? row->value : -1, .field = field_of(index).value};
        if (row && grid_)
            grid_->request_cell(*row, grid_->column(index), request);
        else if (row)
            list_.notify(notification::cell_request, 0, &request);
        std::string text =
            row && grid_ ? grid_->column(index).items.text_of(request.value) : request.value.format();
        set_child_text(edit_id(index), before_icon(text));
        enable_child(edit_id(index), row && grid_ && grid_->editor_shown(field_of(index)) &&
                                         !grid_->column(index).read_only && !text.starts_with(icon_mark));
    }
}

int Cfichaprop::handle_event(EventMessage& event)
{
    const int answer = SmallForm::handle_event(event);
    if (event.message != message::value || !std::exchange(was_refused_, false))
        return answer;
    focus_child(event.id); // or the correction would go into the next record
    return handled;
}

int Cfichaprop::on_app_message(EventMessage&)
{
    fill();
    return 0;
}

void Cfichaprop::control_used(int id)
{
    int index = id - edit_id(0);
    if (id == close_button) {
        answer_with(0);
    } else if (id == help_button) {
        core::show_help("taliro\\Listas.htm#FichaPropiedades");
    } else if (id == previous_button) {
        rows_.select_previous(true);
    } else if (id == next_button) {
        rows_.select_next(true);
    } else if (std::optional<SourceRow> row = current_row(); row && index >= 0 && index < headings_.count()) {
        forms::CellReport report{row->value, field_of(index).value, get_child_text(id)};
        if (!grid_)
            was_refused_ = list_.notify(notification::cell_report, 0, &report) == entry_refused;
        else if (std::optional<std::string> value = grid_->column(index).items.value_of(report.text))
            was_refused_ = grid_->report_cell(*row, field_of(index), *value) == entry_refused;
        rows_.refresh_item(-1);
    }
    fill();
}

} // namespace

void open_record_card(CvenH& header)
{
    if (Cveni* list = header.list(); list && list->get_interface<forms::ListInterface>())
        Cfichaprop{header, *list}.run();
}

} // namespace grid
