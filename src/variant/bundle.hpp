#pragma once

#include "variant/value.hpp"

#include <initializer_list>
#include <utility>
#include <vector>

namespace vti {

// No separator: the whole path is one key.
constexpr char whole_key = '\0';

// A document: members by name, in the order of their names and without regard to letter case. A
// member keeps the spelling under which it came first.
//
// A key is taken whole unless a separator says that it is a path through bundles of bundles:
// `find("DB.DATA")` but `find("request.parameters.application", '.')`. A getter with a default
// never fails: what is missing, empty or does not convert is the default.
class ibundle {
public:
    using Members = std::map<std::string, avariant, KeyOrder>;

    ibundle() = default;
    ibundle(std::initializer_list<std::pair<std::string_view, avariant>> members);

    Members::iterator begin() { return members_.begin(); }
    Members::iterator end() { return members_.end(); }
    Members::const_iterator begin() const { return members_.begin(); }
    Members::const_iterator end() const { return members_.end(); }
    std::size_t size() const { return members_.size(); }
    bool empty() const { return members_.empty(); }
    void clear() { members_.clear(); }

    bool has(std::string_view key) const { return members_.find(key) != members_.end(); }
    avariant& operator[](std::string_view key); // inserted empty when missing
    void erase(std::string_view key);

    const avariant* find(std::string_view path, char separator = whole_key) const;
    avariant* find(std::string_view path, char separator = whole_key);
    // Without a default, a missing member throws std::bad_cast.
    const avariant& get(std::string_view path, const avariant* missing = nullptr,
                        char separator = whole_key) const;

    std::string get_string(std::string_view path, std::string_view missing = {},
                           char separator = whole_key) const;
    // The default also for an empty text, and for 0.
    std::string get_string_or(std::string_view path, std::string_view missing,
                              char separator = whole_key) const;
    int get_long_or(std::string_view key, int missing) const;
    int get_long(std::string_view path, int missing = 0, char separator = whole_key) const;
    bool get_bool(std::string_view key, bool missing = false) const;
    icalendar get_date(std::string_view key, const icalendar& missing) const;
    idate get_date(std::string_view key, const idate& missing) const;

    // The member's bundle or array inside this document, else what is given for it.
    const ibundle* find_bundle(std::string_view path, const ibundle* missing = nullptr,
                               char separator = whole_key) const;
    const ivarray* find_array(std::string_view path, const ivarray* missing = nullptr,
                              char separator = whole_key) const;
    // Without a default, what is no bundle throws.
    const ibundle& get_bundle(std::string_view path, const ibundle* missing = nullptr,
                              char separator = whole_key) const;
    // Without a default, a single value is an array of one and a missing one throws.
    ivarray get_array(std::string_view key, const ivarray* missing = nullptr) const;
    // The member's bundle or array to fill; anything else there is replaced by an empty one.
    ibundle& child_bundle(std::string_view key);
    ivarray& child_array(std::string_view key);

    // Stores a value, creates the bundles on its way and answers the member. A value on the way
    // that is no bundle throws std::bad_cast.
    avariant& set(std::string_view path, ivariant value, char separator = whole_key);
    avariant& set_path(std::string_view path, avariant value, char separator = whole_key); // with attributes

    // Adds what this bundle lacks or holds empty, through all its bundles.
    void merge(const ibundle& source);

    // For each member of the template: true when the compared bundle holds the same text, false
    // when it lacks it, else a bundle that shows both.
    static ibundle check_template(const ibundle& expected, const ibundle& compared);
    // The same, also for the members that only the compared bundle has.
    static ibundle complete_from_template(const ibundle& expected, const ibundle& compared);

    avariant to_avariant() const { return *this; }
    std::string to_json_text() const; // as `to_string` of a value that holds it

private:
    Members members_;
};

class ivarray : public std::vector<avariant> {
public:
    template <typename... Values>
    static ivarray of(Values&&... values)
    {
        ivarray array;
        array.reserve(sizeof...(values));
        (array.emplace_back(std::forward<Values>(values)), ...);
        return array;
    }

    void add(avariant value) { push_back(std::move(value)); }
    ibundle& add_bundle();

    // The texts of the elements with commas between them. A bundle stands for its member of the
    // given name, or for its only member without one; the output receives each such member under
    // its own text.
    std::string join(std::string_view key = {}, ibundle* output = nullptr) const;
    // Each text between single quotes.
    std::string join_quoted(std::string_view key = {}, ibundle* output = nullptr) const;

    std::string to_string() const;
};

} // namespace vti
