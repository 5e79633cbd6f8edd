#include "grid/dialogs/sheet_forms.hpp"

#include "core/system/help.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "grid/dialogs/small_form.hpp"
#include "grid/dialogs/sort_order_form.hpp"
#include "grid/sheet/sheet.hpp"

namespace grid {

namespace {

using core::text_printf;

class Ccolvisibles : public SmallForm {
public:
    explicit Ccolvisibles(Csheet& sheet)
        : sheet_(sheet)
    {
    }

    void run()
    {
        std::string layout =
            text_printf("1 200:VCAMc130,,:m:m:350,:m::8z\n200 %s,1 %s,9\n1 SH,,,:m:m\n1 1000:PC\n",
                        label("Visible"), label("Columna"));
        std::string title = core::program_title(core::translate("Columnas visibles"));
        if (!open(sheet_.window(), "Pm0", "colvisibles", title, layout))
            return;
        for (const SheetColumn& column : sheet_.columns().all) {
            if (column.available)
                keys_.push_back(column.key);
        }
        set_list_count(list, std::ssize(keys_));
        run_modal();
    }

private:
    enum : int { list = 200, tick_field };

    const SheetColumn* column_in(int row) const
    {
        int position = row >= 0 && row < std::ssize(keys_) ? sheet_.columns().find_key(keys_[row]) : -1;
        return position >= 0 ? &sheet_.columns().all[position] : nullptr;
    }

    int handle_event(EventMessage& event) override
    {
        const SheetColumn* column = column_in(event.row);
        if (event.message == message::left_up && event.id == list && event.column == 0 && column) {
            if (!column->visible || sheet_.columns().can_hide(*column))
                sheet_.columns().set_visible_by_key(column->key, !column->visible);
            else
                Csheet::beep();
            refresh_list_item(list, event.row);
        }
        return SmallForm::handle_event(event);
    }

    void control_used(int id) override
    {
        if (id == first_button)
            answer_with(-1);
    }

    void fill_cell(int, forms::CellRequest& request) override
    {
        if (const SheetColumn* column = column_in(request.row))
            request.value = request.field == tick_field ? check_cell(column->visible) : column->caption;
    }

    Csheet& sheet_;
    std::vector<int> keys_; // by row
};

class StatisticsForm : public SmallForm {
public:
    StatisticsForm(std::span<const Total> totals, int selected_rows)
        : totals_(totals)
        , has_selection_(selected_rows > 1)
    {
    }

    void run(WindowRef owner)
    {
        constexpr std::string_view name = "Estadísticas de la tabla";
        std::string layout =
            text_printf("1,T SB,'¡:2BAR3' Sl2,%s\n1 100:VCAM,,:::350,:::8z\n100 %s,2 %s%s,1\n"
                        "1 800:TH,,,:m\n800 1000:PC PA\n",
                        label("Cálculo de totales"), label("Campo"),
                        has_selection_ ? label("Selección") + ",1 " : "", label("Total"));
        if (!open(owner, "P", name, name, layout))
            return;
        set_list_count(list, std::ssize(totals_));
        run_modal();
    }

private:
    enum : int { list = 100, caption_field, first_sum_field };

    void control_used(int id) override
    {
        if (id == first_button)
            answer_with(0);
        else if (id == first_button + 1)
            core::show_help(forms::general_help);
    }

    void fill_cell(int, forms::CellRequest& request) override
    {
        const Total& total = totals_[request.row];
        if (request.field == caption_field) {
            request.value = total.caption;
            return;
        }
        double sum = has_selection_ && request.field == first_sum_field ? total.selection : total.all_rows;
        request.value = is_negligible(sum) ? "" : core::double_to_text_grouped(sum);
        request.alignment = 2;
    }

    std::span<const Total> totals_;
    bool has_selection_;
};

} // namespace

void choose_visible_columns(Csheet& sheet)
{
    Ccolvisibles{sheet}.run();
}

void open_statistics_form(WindowRef owner, std::span<const Total> totals, int selected_rows)
{
    StatisticsForm{totals, selected_rows}.run(owner);
}

} // namespace grid
