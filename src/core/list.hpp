#pragma once

#include "core/error_record.hpp"
#include "core/text/text_search.hpp"
#include "core/text/wildcards.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <concepts>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace core {

// What Clis adds to a standard container: positions with a meaning of their own, indexes that
// always hit an item, and bounds that are checked and reported. Everything else is standard.
template <typename Item, typename Items>
class ListOperations : public Items {
public:
    using View = std::conditional_t<std::is_same_v<Item, char>, std::string_view, std::span<const Item>>;

    using Items::Items;
    ListOperations() = default;
    ListOperations(Items items)
        : Items(std::move(items))
    {
    }

    int count() const { return static_cast<int>(this->size()); }

    // Sets the number of items, new ones being empty; a negative one adds that many.
    void numero(int count) { this->resize(count < 0 ? this->size() - count : count); }

    // Writes items from a position on, growing the list as needed: -1 appends them, -2 replaces
    // the whole content.
    int put(View items, int position = -1)
    {
        if (position < -2)
            return out_of_bounds(-1);
        if (holds(items))
            return put(Items(items.begin(), items.end()), position);
        if (position == -2)
            this->clear();
        std::size_t start = position < 0 ? this->size() : position;
        this->resize(std::max(this->size(), start + items.size()));
        std::copy(items.begin(), items.end(), this->begin() + start);
        return 0;
    }

    // Makes room at a position (-1: the end) for further items.
    int insert(int position, View items)
    {
        if (position < -1 || position > count())
            return out_of_bounds(-3);
        Items copy(items.begin(), items.end());
        Items::insert(position < 0 ? this->end() : this->begin() + position, copy.begin(), copy.end());
        return 0;
    }

    int remove(int position, int count = 1)
    {
        if (position < 0 || count < 0 || count > this->count() - position)
            return out_of_bounds(-4);
        this->erase(this->begin() + position, this->begin() + position + count);
        return 0;
    }

    int replace(int position, int count, View items)
    {
        Items copy(items.begin(), items.end());
        int error = remove(position, count);
        return error ? error : insert(position, copy);
    }

    // Every index hits an item: -1 is the last one, and counting goes round at both ends. An
    // empty list lends an empty item.
    Item& item(int index)
    {
        if (this->empty()) {
            thread_local Item none;
            return none = Item{};
        }
        int wrapped = index % count();
        return (*this)[wrapped < 0 ? wrapped + count() : wrapped];
    }
    const Item& item(int index) const { return const_cast<ListOperations*>(this)->item(index); }

    // Finds a key in a sorted list and answers its position + 1; or else 0, and the place where
    // it belongs.
    template <typename Key, typename Less = std::less<>>
    int search(const Key& key, int* place = nullptr, Less less = {}) const
    {
        auto found = std::lower_bound(this->begin(), this->end(), key, less);
        int position = static_cast<int>(found - this->begin());
        if (place)
            *place = position;
        return found != this->end() && !less(key, *found) ? position + 1 : 0;
    }

    // The position + 1 of the first text that matches a search such as "casa*", else 0.
    int
    search_pattern(std::string_view pattern) const requires std::convertible_to<const Item&, std::string_view>
    {
        auto matches = [pattern](std::string_view text) { return pattern_compare(text, pattern) == 0; };
        auto found = std::find_if(this->begin(), this->end(), matches);
        return found == this->end() ? 0 : static_cast<int>(found - this->begin()) + 1;
    }

    // Answers 1 when the item was there already, 0 after adding it in its place.
    template <typename Less = std::less<>>
    int insert_sorted(const Item& item, int* place = nullptr, Less less = {})
    {
        int position = 0;
        bool present = search(item, &position, less) > 0;
        if (place)
            *place = position;
        if (!present)
            Items::insert(this->begin() + position, item);
        return present ? 1 : 0;
    }

    void sort_unique()
    {
        std::sort(this->begin(), this->end());
        this->erase(std::unique(this->begin(), this->end()), this->end());
    }

private:
    static int out_of_bounds(int place)
    {
        return error_printf("%s (%d)", translate("Fuera de límites"), place);
    }

    // Growing would pull the items from under a view of this very list.
    bool holds(View items) const
    {
        return !items.empty() && std::less_equal<>{}(this->data(), items.data()) &&
               std::less<>{}(items.data(), this->data() + this->size());
    }
};

// The list of the system's interfaces: a vector with the operations above.
template <typename Item>
class Clis : public ListOperations<Item, std::vector<Item>> {
public:
    using ListOperations<Item, std::vector<Item>>::ListOperations;
};

// A list of characters is a text that is being built; counts and positions are bytes.
template <>
class Clis<char> : public ListOperations<char, std::string> {
public:
    using ListOperations<char, std::string>::ListOperations;

    template <typename... Arguments>
    void add_printf(PrintfFormat<Arguments...> format, const Arguments&... arguments)
    {
        *this += text_printf(format, arguments...);
    }

    // Both end in CR LF. Without arguments the line is text, not a format.
    void add_line(std::string_view text) { (*this += text) += "\r\n"; }
    template <typename... Arguments>
    requires(sizeof...(Arguments) > 0) void add_line(PrintfFormat<Arguments...> format,
                                                     const Arguments&... arguments)
    {
        add_line(text_printf(format, arguments...));
    }

    // Letter case counts, and what a replacement brings is not searched again.
    void replace_all(std::string_view needle, std::string_view replacement,
                     Occurrences occurrences = Occurrences::all, Skip skip = Skip::nothing);

    // Control characters become blanks, and lines lose the blanks at their ends.
    void normalize_lines();
};

} // namespace core
