#include "grid/sort_order.hpp"

#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "grid/definition_text.hpp"

#include <algorithm>

namespace grid {

void SortOrder::set_columns(std::string_view text)
{
    entries.clear();
    while (auto item = core::str_token_quoted_trim(text, 0)) {
        std::string name = next_part(*item);
        entries.push_back({name, item->empty() ? name : next_part(*item)});
    }
    restore();
}

void SortOrder::set_saved_text(std::string_view text)
{
    saved_text_ = text;
    if (!text.empty())
        restore();
}

void SortOrder::set_initial_text(std::string_view text)
{
    initial_text_ = text;
    if (!text.empty())
        restore();
}

void SortOrder::restore()
{
    apply_text(saved_text_);
    if (!has_order())
        apply_text(initial_text_);
}

void SortOrder::keep_choice()
{
    saved_text_ = has_order() ? text({}, OrderForm::settings) : "";
}

std::string SortOrder::text_to_save() const
{
    const bool is_initial = core::same_in_any_case(core::str_collapse_blanks(saved_text_),
                                                   core::str_collapse_blanks(initial_text_));
    return is_initial ? "" : saved_text_;
}

void SortOrder::apply_text(std::string_view text)
{
    for (SortEntry& entry : entries)
        entry.order = 0;
    for (int order = 1; auto name = core::str_token_trim(text, 0); ++order) {
        std::string_view rest = text;
        bool descending = core::same_in_any_case(core::str_token_trim(rest, 0).value_or(""), "desc");
        if (descending)
            text = rest;
        auto entry = std::ranges::find_if(
            entries, [&](const SortEntry& each) { return core::same_in_any_case(each.name, *name); });
        if (entry != entries.end()) {
            entry->order = order;
            entry->descending = descending;
        }
    }
    renumber();
}

void SortOrder::renumber()
{
    std::ranges::stable_sort(entries, {}, [](const SortEntry& entry) {
        return std::pair{entry.order <= 0, std::max(entry.order, 0)};
    });
    for (int order = 1; SortEntry & entry : entries)
        entry.order = entry.order > 0 ? order++ : 0;
}

std::string SortOrder::text(std::string_view extra, OrderForm form) const
{
    std::string text;
    auto add = [&](std::string_view term) {
        if (!text.empty())
            text += form == OrderForm::settings ? " " : ", ";
        text += term;
    };
    for (const SortEntry& entry : entries) {
        if (entry.order > 0)
            add(entry.name + (entry.descending ? " DESC" : " "));
    }
    if (!extra.empty())
        add(extra);
    return text.empty() ? default_text : text;
}

void SortOrder::from_fields(std::span<const std::string> captions, std::span<const int> order)
{
    entries.clear();
    for (int field = 1; const std::string& caption : captions) {
        SortEntry& entry = entries.emplace_back(SortEntry{.name = {}, .caption = caption, .field = field++});
        auto place = std::ranges::find_if(order, [&](int each) { return std::abs(each) == entry.field; });
        if (place != order.end()) {
            entry.order = static_cast<int>(place - order.begin()) + 1;
            entry.descending = *place < 0;
        }
    }
    renumber();
}

std::vector<int> SortOrder::field_order() const
{
    std::vector<int> order;
    for (const SortEntry& entry : entries) {
        if (entry.order > 0 && entry.field != 0)
            order.push_back(entry.descending ? -entry.field : entry.field);
    }
    return order;
}

} // namespace grid
