#include "grid/dialogs/totals_form.hpp"

#include "core/system/help.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "grid/dialogs/small_form.hpp"

namespace grid {

namespace {

using canvas::rgb;

constexpr Colour caption_colour = rgb(254, 254, 216);
constexpr Colour sum_colour = rgb(220, 220, 255);
constexpr Colour highlighted_colour = rgb(192, 164, 255);

class CdiaVCAMsuma : public SmallForm {
public:
    CdiaVCAMsuma(std::span<const Total> totals, Position highlighted)
        : totals_(totals)
        , highlighted_(highlighted)
    {
    }
    void run(WindowRef owner, int selected_rows);

private:
    enum : int { list = 500, caption_field, total_field, close_button = first_button, help_button };

    void control_used(int id) override;
    void fill_cell(int, forms::CellRequest& request) override;

    std::span<const Total> totals_;
    Position highlighted_;
};

void CdiaVCAMsuma::run(WindowRef owner, int selected_rows)
{
    std::string selection = core::text_printf("%s (%d sel.)", core::translate("Selección"), selected_rows);
    std::string layout = core::text_printf("1,TH,,:m:d+m SB,'¡:2BAR3' Sl2,%s\n"
                                           "1,TH,,,:2m SH\n"
                                           "1,TH,,,:m 500:VCAMc599f1,,:::-70x,:::15z\n"
                                           "500 %s,8 %s,5 %s,5\n"
                                           "1,THl0,,,:2m 1000:PC PA\n",
                                           label("Acumulados de la lista actual (incluye selección)"),
                                           label("Columna"), label("TOTAL"), forms::quote_caption(selection));
    if (!open(owner, "Pm4", "diaVCAMsuma", "Acumulados", layout))
        return;
    set_list_count(list, std::ssize(totals_));
    set_child_back_color(list, caption_colour);
    run_modal();
}

void CdiaVCAMsuma::control_used(int id)
{
    if (id == close_button)
        answer_with(0);
    else if (id == help_button)
        core::show_help(forms::general_help);
}

void CdiaVCAMsuma::fill_cell(int, forms::CellRequest& request)
{
    const Total& total = totals_[request.row];
    bool is_caption = request.field == caption_field;
    double sum = request.field == total_field ? total.all_rows : total.selection;
    request.value = is_caption ? total.caption : core::double_to_text_grouped(sum, 2);
    request.alignment = is_caption ? 0 : 2;
    if (!request.context || request.selected)
        return;
    request.context->fill(request.cell, system_colour::button_shadow);
    request.context->fill(
        {request.cell.left, request.cell.top, request.cell.right - 1, request.cell.bottom - 1},
        total.position == highlighted_ ? highlighted_colour
        : is_caption                   ? caption_colour
                                       : sum_colour);
}

} // namespace

void open_totals_form(WindowRef owner, std::span<const Total> totals, Position highlighted, int selected_rows)
{
    CdiaVCAMsuma{totals, highlighted}.run(owner, selected_rows);
}

} // namespace grid
