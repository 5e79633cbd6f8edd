#include "core/system/help.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/requests.hpp"
#include "forms/utilities.hpp"

namespace forms {

using core::text_printf;

namespace {

enum Id {
    picture = 300,
    filter_field = 305,
    grid = 500,
    icon_column,
    text_column,
    accept = first_button,
    cancel,
    help
};

constexpr int filter_timer = 112;
constexpr int filter_delay = 400;

class Cstrsel : public Cven {
public:
    bool accepted = false;

    Cstrsel(std::span<const std::string> texts, std::span<const std::string> icons,
            std::vector<int>* selection)
        : texts_(texts)
        , icons_(icons)
        , selection_(selection)
    {
    }

    int run(std::string_view title)
    {
        const std::string layout = text_printf(
            "1,Tm,,:m:d+m 300:SB,,20:4,16 Sl2j0,,:2 309:Tb1,,20x0,y1+2 299:Sl0e1,,:m\n"
            "309,Tb0,,:0:2,:0:0 305:El0b0v1 SB,'¡¡08041616LIBROS',16,16\n"
            "%s1 595:Tm 590:HV500H1,,:2:d\n"
            "595 500:VCAMo0m0c299H1C590O4i2d3f1t%d*,,:::50x,:::20z\n"
            "500 %s,1 %s,5\n"
            "1,THl0,,:m:m,:m:m 1000:PAC PCA PA",
            selection_ ? text_printf("1,T,,:m+20:d+m 310:Sl2j0c2,%s,:2\n",
                                     quote_caption("(" + core::translate("Permite selección múltiple") + ")"))
                       : "",
            selection_ ? 0 : 1, label("Ico"), label("Valor"));
        if (create({}, "Pm0s1", "strsel", layout) != 0)
            return this_desktop().answer;
        set_title(selection_ ? text_printf("%s: %s", core::translate("MULTIPLE"), title)
                             : std::string{title});
        set_child_text(picture, "¡¡03001616LIBROS");
        load();
        return run_modal();
    }

    int handle_event(EventMessage& event) override
    {
        if (auto* request = event.record<CellRequest>();
            request && event.is_command(notification::cell_request))
            return give_cell(*request);
        const auto* report = event.record<CellReport>();
        const int pressed = event.message == message::value ? event.id : 0;
        if (pressed == accept || (event.id == grid && event.is_key_down(key::enter)) ||
            (report && report->field == row_event::activated))
            return collect();
        if (pressed == cancel)
            return answer_with(modal_answer::escape);
        if (pressed == help)
            core::show_help(list_help);
        else if (pressed == filter_field)
            window().set_timer(filter_timer, filter_delay, [this] { load(); });
        return pass_on;
    }

private:
    bool has_row(int row) const { return row >= 0 && row < std::ssize(texts_); }

    // The filter hides no row.
    void load()
    {
        window().kill_timer(filter_timer);
        set_list_count(grid, static_cast<int>(texts_.size()));
        preselected_ = selection_ ? std::exchange(*selection_, {}) : std::vector<int>{};
        for (int row : preselected_)
            select_list_item(grid, row, select_mode::add);
        enable_child(accept, !texts_.empty());
    }

    int give_cell(CellRequest& request)
    {
        if (request.field == text_column && has_row(request.row))
            request.value = texts_[request.row];
        else if (request.field == icon_column && request.context && request.row >= 0 &&
                 request.row < std::ssize(icons_))
            request.context->draw_icon_in_rect(request.cell, icons_[request.row]);
        return handled;
    }

    int collect()
    {
        // Rows that were marked for the user are not the current one.
        const std::vector<int>* marked = get_list_selected(grid);
        const bool is_untouched = marked && !marked->empty() && *marked == preselected_;
        const int row = is_untouched ? std::ranges::min(*marked) : list_min_item(grid);
        if (!has_row(row) && !(selection_ && row < 0))
            return handled;
        if (selection_ && marked)
            *selection_ = *marked;
        accepted = true;
        return answer_with(row >= 0 ? row : modal_answer::escape);
    }

    std::span<const std::string> texts_;
    std::span<const std::string> icons_;
    std::vector<int>* selection_;
    std::vector<int> preselected_;
};

} // namespace

int choose_from_list(std::string_view title, std::span<const std::string> texts,
                     std::span<const std::string> icons, std::vector<int>* selection, bool* accepted)
{
    Cstrsel form{texts, icons, selection};
    last_list_answer() = form.run(title);
    if (accepted)
        *accepted = form.accepted;
    return last_list_answer();
}

} // namespace forms
