/*
 * Builds the tree of a work's items from their chapter ids and answers questions about it. Items
 * are named by their positions in the list, so the index has to be built again whenever items are
 * added, removed or moved.
 */
#include "business/works/work.hpp"
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"

namespace business {

using namespace core;

namespace {

template <typename Key>
int position_of(const std::unordered_map<Key, int>& positions, const Key& key)
{
    auto found = positions.find(key);
    return found == positions.end() ? -1 : found->second;
}

} // namespace

// If an id or code occurs twice, emplace keeps the first position, while the list of children
// holds both.
void Work::connect_items()
{
    positions_.clear();
    positions_by_code_.clear();
    children_.clear();
    for (int position = 0; const WorkItem& item : items) {
        positions_.emplace(item.ide, position);
        positions_by_code_.emplace(item.cod, position);
        children_[item.padide].push_back(position++);
    }
}

int Work::find_item(int id) const
{
    return position_of(positions_, id);
}

int Work::find_chapter_by_code(std::string_view code) const
{
    // "01" has no dot and ".5" has nothing before it, so neither has a chapter.
    std::size_t dot = code.rfind('.');
    return dot == code.npos || dot == 0 ? -1
                                        : position_of(positions_by_code_, std::string{code.substr(0, dot)});
}

// The position must be a valid one. The span looks into children_ and ends with the next
// connect_items.
std::span<const int> Work::item_children(int item) const
{
    auto children = children_.find(items[item].ide);
    return children == children_.end() ? std::span<const int>{} : children->second;
}

// Adds to leaves without clearing it, depth first and in the order of codes. A leaf has no
// descendants, so asking for one adds nothing.
Status Work::item_leaf_descendants(int item, std::vector<int>& leaves, int depth) const
{
    constexpr int deepest = 25;
    if (items[item].is_leaf())
        return Status::done;
    // Two chapters that hold each other would be walked for ever; here the walk fails at depth 26.
    // The message lists the codes of the leaves gathered so far.
    if (depth > deepest) { // chapters that hold each other
        std::string codes;
        for (int leaf : leaves)
            codes += (codes.empty() ? "" : " / ") + items[leaf].cod;
        return error_printf("%s (%s)\n%s", translate("Partidas recursivas al leer descendientes"),
                            dictionary::concept_code(database_, ide), codes);
    }
    for (int child : item_children(item)) {
        if (items[child].is_leaf())
            leaves.push_back(child);
        else if (!item_leaf_descendants(child, leaves, depth + 1))
            return Status::failed;
    }
    return Status::done;
}

} // namespace business
