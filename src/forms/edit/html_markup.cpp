#include "forms/edit/html_markup.hpp"

#include "core/text/ends.hpp"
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

// The attributes of a tag, which begins behind its name.
std::vector<std::pair<std::string_view, std::string>> attributes_of(std::string_view tag)
{
    std::vector<std::pair<std::string_view, std::string>> attributes;
    for (;;) {
        tag.remove_prefix(std::min(tag.find_first_not_of(" \t\r\n/"), tag.size()));
        const std::string_view name = tag.substr(0, tag.find_first_of(" \t\r\n/>="));
        if (name.empty())
            return attributes;
        tag.remove_prefix(name.size());
        std::string_view value;
        if (tag.starts_with('=')) {
            tag.remove_prefix(1);
            const bool is_quoted = tag.starts_with('"') || tag.starts_with('\'');
            value =
                is_quoted ? tag.substr(1, tag.find(tag[0], 1) - 1) : tag.substr(0, tag.find_first_of(" >"));
            tag.remove_prefix(std::min(value.size() + 2 * is_quoted, tag.size()));
        }
        attributes.emplace_back(name, str_replace(value, "&quot;", "\""));
    }
}

std::string attribute(std::string_view name, std::string_view value)
{
    return text_printf(" %s=\"%s\"", name, str_replace(value, "\"", "&quot;"));
}

bool take_prefix(std::string& text, std::string_view prefix)
{
    const bool has_it = begins_with(text, prefix);
    text.erase(0, has_it ? prefix.size() : 0);
    return has_it;
}

// Answers whether the dialog knows it.
bool read_attribute(std::string_view name, std::string value, HtmlInsertion& insertion)
{
    auto is = [&](HtmlInsertion::Kind kind, std::string_view known) {
        return (kind == HtmlInsertion::Kind::image) == (insertion.kind == HtmlInsertion::Kind::image) &&
               same_in_any_case(name, known);
    };
    using enum HtmlInsertion::Kind;
    // What the dialog cannot show stays as it is.
    const bool is_number = value.find_first_not_of("0123456789") == value.npos;
    if (is(link, "href")) {
        if (insertion.kind == mail)
            take_prefix(value, "mailto:");
        insertion.address = value;
    } else if (insertion.kind == link && is(link, "target") && html_target_code(value) != 0) {
        insertion.target = html_target_code(value);
    } else if (is(image, "src")) {
        take_prefix(value, images_placeholder);
        insertion.source = value;
    } else if (is(image, "align") && html_align_code(value) != 0) {
        insertion.alignment = html_align_code(value);
    } else if (is(image, "width") && is_number) {
        insertion.width = text_to_int_plain(value);
    } else if (is(image, "height") && is_number) {
        insertion.height = text_to_int_plain(value);
    } else if (is(image, "style") && value.find(';') == value.npos && take_prefix(value, "margin: ")) {
        const std::vector<int> margins = split_to_ints(str_replace(value, "px", ""), ' ');
        std::copy_n(margins.begin(), std::min(margins.size(), insertion.margins.size()),
                    insertion.margins.begin());
    } else {
        return false;
    }
    return true;
}

// An address of its own, and no file in the images folder.
bool is_address(std::string_view source)
{
    return source.find(':') != source.npos || source.starts_with('/');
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

// The first link or image in what is selected; else that becomes the text of a new one.
HtmlInsertion read_markup(HtmlInsertion::Kind kind, std::string_view selected)
{
    HtmlInsertion insertion{kind};
    const bool is_image = kind == HtmlInsertion::Kind::image;
    const std::string_view name = is_image ? "<img " : "<a ", closing = is_image ? "" : "</a>";
    const std::size_t start = str_find(selected, name, CompareMode::ignore_case);
    const std::size_t text = start == selected.npos ? 0 : selected.find('>', start) + 1;
    const std::size_t length =
        is_image ? 0 : str_find(selected.substr(text), closing, CompareMode::ignore_case);
    if (text == 0 || length == selected.npos) {
        insertion.text = selected;
        return insertion;
    }
    for (const auto& [attribute_name, value] :
         attributes_of(selected.substr(start + name.size(), text - start - name.size())))
        if (!read_attribute(attribute_name, value, insertion))
            insertion.other_attributes += attribute(attribute_name, value);
    insertion.text = selected.substr(text, length);
    insertion.before = selected.substr(0, start);
    insertion.after = selected.substr(text + length + closing.size());
    return insertion;
}

std::string markup_of(const HtmlInsertion& insertion)
{
    using enum HtmlInsertion::Kind;
    if (insertion.kind != image)
        return insertion.before + "<a" +
               (insertion.kind == link && insertion.target != 0
                    ? attribute("target", html_target_name(insertion.target))
                    : "") +
               attribute("href", (insertion.kind == mail ? "mailto:" : "") + insertion.address) +
               insertion.other_attributes + ">" + insertion.text + "</a>" + insertion.after;
    const std::string folder{is_address(insertion.source) ? "" : images_placeholder};
    std::string markup = insertion.before + "<img" + attribute("src", folder + insertion.source);
    for (auto [name, pixels] : {std::pair{"width", insertion.width}, {"height", insertion.height}})
        if (pixels != 0)
            markup += attribute(name, std::to_string(pixels));
    if (insertion.alignment != 0)
        markup += attribute("align", html_align_name(insertion.alignment));
    if (const auto [top, right, bottom, left] = insertion.margins; insertion.margins != std::array<int, 4>{})
        markup += attribute("style", text_printf("margin: %dpx %dpx %dpx %dpx", top, right, bottom, left));
    return markup + insertion.other_attributes + " />" + insertion.after;
}

} // namespace forms
