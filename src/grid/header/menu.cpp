#include "grid/header/header_list.hpp"

#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "forms/dialogs.hpp"
#include "grid/dialogs/field_selector.hpp"
#include "grid/dialogs/record_card.hpp"

namespace grid {

namespace {

using core::translate;
using forms::Cmenu;

constexpr int most_custom_items = 10;

void add_sort_items(Cmenu& menu, SortMode mode)
{
    if (mode == SortMode::none)
        return;
    if (mode == SortMode::by_dialog) {
        menu.add_item(header_command::choose_order, translate("Seleccionar orden"));
    } else {
        menu.add_item(header_command::ascending, translate("Ordena ascendente"));
        menu.add_item(header_command::descending, translate("Ordena descendente"));
        if (mode != SortMode::always_sorted)
            menu.add_item(header_command::no_order, translate("Sin orden"));
    }
    menu.add_separator();
}

void add_columns_submenu(Cmenu& menu, const Headings& headings, Position clicked)
{
    Cmenu& submenu = menu.add_submenu(0, translate("Mostrar y ocultar campos"));
    auto add = [&](int command, std::string_view verb, Position position) {
        submenu.add_item(command, core::text_printf("%s '%s'", translate(verb),
                                                    core::str_collapse_blanks(headings[position].caption)));
    };
    add(header_command::hide, "Oculta", clicked);
    for (Position position : headings.positions()) {
        if (!headings[position].is_shown() && headings[position].is_offered())
            add(header_command::first_show + position.value, "Muestra", position);
    }
}

} // namespace

void CvenH::add_menu_item(std::string_view text, std::string_view icon)
{
    if (int number = std::ssize(custom_items_); number < most_custom_items)
        custom_items_.push_back(
            {header_command::first_custom + number, core::str_collapse_blanks(text), std::string{icon}});
}

int CvenH::enable_menu_item(int number, bool enabled)
{
    if (number < 0 || number >= std::ssize(custom_items_))
        return 1;
    custom_items_[number].enabled = enabled;
    return 0;
}

void CvenH::show_menu(Point point)
{
    end_hover();
    if (!forms::end_focused_entry() || !window().is_alive())
        return;
    Cmenu menu;
    if (grouped_id_ != 0) {
        menu.add_item(0, translate("Opciones disponibles en la cabecera inferior")).enabled = false;
        menu.add_item(0, "(" + translate("pulse botón derecho sobre la línea inferior") + ")").enabled =
            false;
    } else if (std::optional<HeadingHit> hit = headings_.hit_test(point.x)) {
        menu_position_ = hit->position;
        add_list_items(menu);
        add_layout_items(menu);
    } else {
        return;
    }
    if (int command = menu.choose(window(), point))
        run_command(command);
}

void CvenH::add_list_items(Cmenu& menu) const
{
    add_sort_items(menu, sort_mode_);
    if (offers_filters_) {
        menu.add_item(header_command::filter, translate("Autofiltro..."));
        menu.add_item(header_command::remove_filters, translate("Eliminar autofiltros")).enabled =
            !active_filters().items.empty();
        menu.add_separator();
    }
    for (const forms::MenuItem& item : custom_items_)
        menu.add_item(item.id, item.text, item.icon).enabled = item.enabled;
    if (!custom_items_.empty())
        menu.add_separator();
}

void CvenH::add_layout_items(Cmenu& menu) const
{
    menu.add_item(header_command::default_layout, translate("Lee estado de defecto"));
    menu.add_item(header_command::proportional_widths, translate("Anchos proporcionales"));
    if (headings_.scrolls)
        menu.add_item(header_command::manual_width, translate("Establecer ancho manual", "..."));
    if (movable_) {
        menu.add_item(header_command::restore_order, translate("Restaura posición inicial de las columnas"))
            .enabled = !headings_.is_in_defined_order();
    }
    menu.add_separator();
    menu.add_item(header_command::record_card, translate("Ficha de propiedades"));
    menu.add_item(header_command::field_selector, translate("Selector de campos"));
    add_columns_submenu(menu, headings_, menu_position_);
}

void CvenH::run_command(int command, int position)
{
    using namespace header_command;
    window::HandlerRunning running{window()};
    if (position > 0)
        menu_position_ = Position{position - 1};
    position = menu_position_.value + 1;
    if (!headings_.has(menu_position_) && command != header_command::remove_filters &&
        command != proportional_widths)
        return;

    if (command == ascending || command == descending) {
        request_sort(command == ascending ? position : -position);
    } else if (command == no_order) {
        set_sort_column(0);
        if (sort_mode_ == SortMode::by_list)
            tell(header_code::sort);
    } else if (command == choose_order) {
        report_sort_list(header_code::choose_order);
    } else if (command >= first_custom && command < first_custom + most_custom_items) {
        notify(header_code::custom_item, position << 16 | (command - first_custom));
    } else if (command == filter) {
        open_filter(menu_position_);
    } else if (command == header_command::remove_filters) {
        remove_filters();
    } else if (command == record_card) {
        open_record_card(*this);
    } else {
        run_layout_command(command);
    }
}

void CvenH::run_layout_command(int command)
{
    using namespace header_command;
    if (command == default_layout) {
        read_stored_layout(Widths::by_default);
    } else if (command == proportional_widths) {
        headings_.share_room(width_unit(headings_));
        relayout();
    } else if (command == manual_width) {
        ask_width();
    } else if (command == field_selector) {
        open_field_selector(*this);
    } else if (command == restore_order) {
        change_order([this] { headings_.restore_order(); }, -1);
    } else if (command == hide) {
        show_column(menu_position_, false);
    } else if (command >= first_show) {
        show_column(Position{command - first_show}, true);
    }
    write_layout();
}

void CvenH::ask_width()
{
    constexpr int this_one = 0, all_from_here = 1;
    const HeaderColumn& column = headings_[menu_position_];
    std::string entry = std::to_string(column.span.width());
    std::string question = core::text_printf(
        "%s (%s)\n\n%s", translate("Introduzca el ancho en pixeles para\nla columna"), column.caption,
        translate("Puede especificar que este mismo ancho\nse establezca en todas las siguientes columnas"));
    int answer = forms::ask_text(window(), translate("Ancho de columna"), question, entry,
                                 {"#PAC", translate("Todas a partir de esta"), "#PCA"});
    int width = core::text_to_int(entry);
    if ((answer != this_one && answer != all_from_here) || width == 0)
        return;
    resize_column(menu_position_, width);
    for (Position position = menu_position_ + 1; answer == all_from_here && headings_.has(position);
         ++position) {
        if (headings_[position].is_shown())
            resize_column(position, width);
    }
}

} // namespace grid
