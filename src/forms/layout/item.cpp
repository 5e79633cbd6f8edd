#include "forms/layout/item.hpp"

#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"

namespace forms {

using namespace core;

namespace {

constexpr int largest_id = 1'000'000'000;

struct StandardButton {
    std::string_view name, caption, image, options = {};
};
constexpr StandardButton standard_buttons[] = {
    {"C", "Cierra", "¡=0BAR2"},
    {"A", "Ayuda", "¡>0BAR2"},
    {"S", "Sí", "¡<0BAR2"},
    {"N", "No", "¡G0BAR2"},
    {"AC", "Acepta", "¡<0BAR2"},
    {"CA", "Cancela", "¡=0BAR2", "x"},
    {"ABR", "Abre", "¡00BAR1"},
    {"NUE", "Nuevo", "¡10BAR1"},
    {"SIG", "Siguiente", "¡10BAR2"},
    {"ANT", "Anterior", "¡00BAR2"},
    {"SUP", "Superior", "¡20BAR2"},
    {"INF", "Inferior", "¡30BAR2"},
    {"DES", "Deshace", "¡?0BAR2"},
    {"TRA", "Traslada", "¡B0BAR1"},
    {"IMP", "Importa", "¡@0BAR1"},
    {"EXP", "Exporta", "¡?0BAR1"},
    {"COP", "Copia", "¡30BAR1"},
    {"INS", "Inserta", "¡20BAR1"},
    {"MUE", "Mueve", "¡20BAR1"},
    {"BOR", "Borra", "¡40BAR1"},
    {"ELI", "Elimina", "¡40BAR1"},
    {"PRI", "Imprime", "¡:0BAR1"},
    {"SNC", "Sincroniza", "¡H0BAR1"},
    {"DSN", "Desincroniza", "¡H0BAR1"},
    {"ASO", "Asocia", "¡¡08001616LIBROS"},
    {"BUS", "Busca", "¡50BAR1"},
    {"BANC", "Copiar", "¡C0BAR2"},
    {"BANX", "Cortar", "¡B0BAR2"},
    {"BANV", "Pegar", "¡D0BAR2"},
    {"ASO2", "Desasocia", "¡¡08011616LIBROS"},
};

bool take_prefix(std::string_view& text, char prefix)
{
    const bool has_it = text.starts_with(prefix);
    text.remove_prefix(has_it);
    return has_it;
}

SizeGroup parse_size_group(std::string_view text, int unit)
{
    SizeGroup group;
    for (int* part : {&group.size, &group.margin_before, &group.margin_after, &group.inner})
        *part = layout_size(take_piece(text, ':'), unit);
    group.inner = -std::abs(group.inner);
    return group;
}

} // namespace

std::string_view take_piece(std::string_view& rest, char separator)
{
    Cerror_mute quiet;
    std::size_t end = 0;
    while (end < rest.size() && rest[end] != separator && !(separator == ' ' && is_blank(rest[end]))) {
        const std::size_t next = str_next(rest, end, Skip::groups);
        end = next == rest.npos ? end + 1 : next;
    }
    const std::string_view piece = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return piece;
}

LayoutItem parse_layout_item(std::string_view text, int unit)
{
    LayoutItem item;
    std::string_view code = str_token(text, ',').value_or("");
    // Options have colons too: "TVm8:5".
    if (const std::size_t end = code.find_first_not_of("-0123456789"); end != code.npos && code[end] == ':') {
        item.id = std::clamp(text_to_int_plain(code), -largest_id, largest_id);
        code.remove_prefix(end + 1);
    }
    item.code = code;
    item.caption = take_piece(text, ',');
    item.width = parse_size_group(take_piece(text, ','), unit);
    item.height = parse_size_group(take_piece(text, ','), unit);
    expand_standard_button(item.code, item.caption);
    return item;
}

void expand_standard_button(std::string& code, std::string& caption)
{
    std::string_view rest = code;
    if (!take_prefix(rest, 'P'))
        return;
    const std::string_view name =
        rest.substr(0, rest.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"));
    const StandardButton* button = std::ranges::find(standard_buttons, name, &StandardButton::name);
    if (button == std::end(standard_buttons))
        return;
    rest.remove_prefix(name.size());
    const bool is_check = take_prefix(rest, '@');
    const bool asks_more = take_prefix(rest, '.') || name == "A";
    caption = quote_caption(translate(button->caption, asks_more ? "..." : "")) + ":" +
              quote_caption(button->image);
    code = (is_check ? "BC" : "B") + std::string{button->options} + std::string{rest};
}

// Backslashes are special only in front of an apostrophe, the closing one included, so that the paths in
// captions written by hand stay as they are.
std::string quote_caption(std::string_view text)
{
    std::string quoted = "'";
    std::size_t backslashes = 0;
    for (char c : text) {
        if (c == '\'')
            quoted.append(backslashes + 1, '\\');
        backslashes = c == '\\' ? backslashes + 1 : 0;
        quoted += c;
    }
    return quoted.append(backslashes, '\\') + "'";
}

std::string caption_text(std::string_view caption)
{
    Cerror_mute quiet;
    caption = trim_view(caption);
    const std::string inside = str_unwrap(caption);
    if (!caption.starts_with('\'') || inside.size() == caption.size())
        return inside;
    std::string text;
    std::size_t backslashes = 0;
    for (char c : inside) {
        if (c == '\\') {
            ++backslashes;
            continue;
        }
        text.append(c == '\'' ? backslashes / 2 : backslashes, '\\') += c;
        backslashes = 0;
    }
    text.append((backslashes + 1) / 2, '\\');
    return text;
}

} // namespace forms
