#include "forms/edit/html_markup.hpp"

#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"

#include <algorithm>

namespace forms {

using namespace core;

namespace {

constexpr std::string_view targets[] = {"", "_self", "_top", "_blank", "_parent"};
constexpr std::string_view alignments[] = {"", "left", "right", "top", "middle", "bottom"};

std::string_view name_in(std::span<const std::string_view> names, int code)
{
    return code > 0 && code < std::ssize(names) ? names[code] : "";
}

int code_in(std::span<const std::string_view> names, std::string_view name)
{
    auto found =
        std::ranges::find_if(names, [&](std::string_view known) { return same_in_any_case(known, name); });
    return found == names.end() ? 0 : static_cast<int>(found - names.begin());
}

bool begins_with(std::string_view text, std::string_view start)
{
    return same_in_any_case(text.substr(0, start.size()), start);
}

std::string value_of(std::string_view markup, std::string_view name, std::string_view prefix = {})
{
    const std::size_t start = str_find(markup, std::string{name} + "=\"", CompareMode::ignore_case);
    std::string_view value = start == markup.npos ? "" : markup.substr(start + name.size() + 2);
    value = value.substr(0, value.find('"'));
    return str_replace(value.substr(begins_with(value, prefix) ? prefix.size() : 0), "&quot;", "\"");
}

std::string attribute(std::string_view name, std::string_view value)
{
    return text_printf(" %s=\"%s\"", name, str_replace(value, "\"", "&quot;"));
}

bool read_image(std::string_view markup, HtmlInsertion& insertion)
{
    if (!begins_with(markup, "<img ") || !markup.ends_with("/>"))
        return false;
    insertion.text = markup;
    insertion.source = value_of(markup, "src", images_placeholder);
    insertion.alignment = html_align_code(value_of(markup, "align"));
    insertion.width = text_to_int_plain(value_of(markup, "width"));
    insertion.height = text_to_int_plain(value_of(markup, "height"));
    const std::vector<int> margins =
        split_to_ints(str_replace(value_of(markup, "style", "margin: "), "px", ""), ' ');
    if (begins_with(value_of(markup, "style"), "margin: "))
        std::copy_n(margins.begin(), std::min(margins.size(), insertion.margins.size()),
                    insertion.margins.begin());
    return true;
}

bool read_link(std::string_view markup, HtmlInsertion& insertion)
{
    constexpr std::string_view end = "</a>";
    const std::size_t text_start = markup.find('>') + 1;
    if (!begins_with(markup, "<a ") || markup.size() < text_start + end.size() ||
        !begins_with(markup.substr(markup.size() - end.size()), end))
        return false;
    const std::string_view text = markup.substr(text_start, markup.size() - end.size() - text_start);
    insertion.text = text;
    insertion.address = value_of(markup, "href", "mailto:");
    insertion.target = html_target_code(value_of(markup, "target"));
    if (const std::size_t image = text.find("<img"); image != text.npos)
        read_image(text.substr(image), insertion);
    return true;
}

} // namespace

std::string& html_images_folder()
{
    thread_local std::string folder;
    return folder;
}

std::string_view html_target_name(int code)
{
    return name_in(targets, code);
}

std::string_view html_align_name(int code)
{
    return name_in(alignments, code);
}

int html_target_code(std::string_view name)
{
    return code_in(targets, name);
}

int html_align_code(std::string_view name)
{
    return code_in(alignments, name);
}

HtmlInsertion read_markup(HtmlInsertion::Kind kind, std::string_view selected)
{
    HtmlInsertion insertion{kind};
    const std::string_view markup = selected.substr(std::min(selected.find('<'), selected.size()));
    if (!read_link(markup, insertion) && !read_image(markup, insertion))
        insertion.text = selected;
    return insertion;
}

std::string markup_of(const HtmlInsertion& insertion)
{
    using enum HtmlInsertion::Kind;
    if (insertion.kind != image)
        return "<a" +
               (insertion.kind == link && insertion.target != 0
                    ? attribute("target", html_target_name(insertion.target))
                    : "") +
               attribute("href", (insertion.kind == mail ? "mailto:" : "") + insertion.address) + ">" +
               insertion.text + "</a>";
    std::string markup = "<img" + attribute("src", std::string{images_placeholder} + insertion.source);
    for (auto [name, pixels] : {std::pair{"width", insertion.width}, {"height", insertion.height}})
        if (pixels != 0)
            markup += attribute(name, std::to_string(pixels));
    if (insertion.alignment != 0)
        markup += attribute("align", html_align_name(insertion.alignment));
    if (const auto [top, right, bottom, left] = insertion.margins; insertion.margins != std::array<int, 4>{})
        markup += attribute("style", text_printf("margin: %dpx %dpx %dpx %dpx", top, right, bottom, left));
    return markup + " />";
}

} // namespace forms
