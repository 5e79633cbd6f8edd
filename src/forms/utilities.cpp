#include "forms/utilities.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "forms/edit/edit.hpp"
#include "variant/text_utilities.hpp"

#include <cstdlib>

namespace forms {

using namespace core;

int clipboard_get_text(std::string& text)
{
    text = canvas::clipboard().content().text;
    return text.empty() ? error_text(translate("No hay información en la bandeja")) : 0;
}

void clipboard_put(canvas::ClipboardContent content)
{
    canvas::clipboard().put(std::move(content));
}

void send_asterisk_enter()
{
    Window* focus = this_desktop().focus();
    if (auto* field = dynamic_cast<CvenE*>(control_of(focus)); field && field->can_look_up()) {
        const window::HandlerRunning running{*focus};
        const std::string before = field->get_text();
        if (field->look_up(before) != handled && field->get_text() != before)
            this_desktop().press_key(key::enter);
        return;
    }
    if (auto* box = dynamic_cast<window::TextBox*>(focus))
        box->select_all();
    this_desktop().press_key(key::multiply, "*");
    this_desktop().press_key(key::enter);
}

void request_lookup()
{
    const WindowRef field = this_desktop().focus();
    last_list_answer() = -1;
    send_asterisk_enter();
    this_desktop().pump();
    if (last_list_answer() < 0 && field)
        field->set_focus();
}

int& last_list_answer()
{
    thread_local int answer = 0;
    return answer;
}

unsigned hex_to_uint(std::string_view text)
{
    return static_cast<unsigned>(std::strtoul(std::string{text}.c_str(), nullptr, 16));
}

std::string format_hex_width(unsigned value, int width)
{
    const std::string digits = text_printf("%X", value);
    return std::string(std::max<std::ptrdiff_t>(width - std::ssize(digits), 0), '0') + digits;
}

Colour parse_hex_color(std::string_view text)
{
    if (text.size() < 6)
        return 0;
    auto pair_at = [&](std::size_t position) {
        return static_cast<int>(hex_to_uint(text.substr(position, 2)));
    };
    return canvas::rgb(pair_at(0), pair_at(2), pair_at(text.size() - 2));
}

Colour colour_from_number(int rrggbb)
{
    return canvas::rgb(rrggbb >> 16, rrggbb >> 8, rrggbb);
}

std::string format_number_list(std::span<const int> rows, int total)
{
    constexpr std::size_t most_shown = 4;
    const bool is_long = rows.size() > most_shown;
    std::string text = is_long ? "(" + std::to_string(rows.size()) + ") " : "";
    for (int row : is_long ? rows.last(1) : rows)
        text += core::int_to_text_grouped(row + 1) + " ";
    if (total != 0)
        text += (rows.empty() ? "" : "/ ") + core::int_to_text_grouped(total);
    return text;
}

bool text_in_list(std::string_view text, std::initializer_list<std::string_view> texts)
{
    return std::ranges::any_of(texts, [&](std::string_view other) { return same_in_any_case(text, other); });
}

std::string new_document_guid()
{
    const std::string digits = str_upper(dutil::new_guid_text());
    auto part = [&](std::size_t start, std::size_t length) {
        return hex_to_uint(digits.substr(start, length));
    };
    return text_printf("%04X-%02X-%02X-%s", part(0, 8), part(8, 4), part(12, 4), digits.substr(16));
}

} // namespace forms
