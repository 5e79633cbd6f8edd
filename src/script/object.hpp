#pragma once

#include "core/keyed_table.hpp"
#include "script/value.hpp"

#include <span>
#include <string_view>

namespace script {

class Corbex;

// Both failures are errors that the script may catch; how its run ends is the host's end state.
enum class Outcome { done, wrong_arguments, failed };

struct Call {
    Corbex& host;
    std::span<const Value> arguments;
    Value result = {};

    std::size_t count() const { return arguments.size(); }
    const Value& operator[](std::size_t position) const; // from 0; nothing behind the last
    std::string text(std::size_t position) const { return (*this)[position].to_text(); }
    double number(std::size_t position) const { return (*this)[position].to_double(); }
    int integer(std::size_t position, int missing = 0) const
    {
        return position < count() ? arguments[position].to_int() : missing;
    }

    // Whether the arguments have one of some forms, such as "|t|tii": none, a text, or a text and two
    // integers. Other letters are n number, b boolean, e nothing or null, a array, d date, o object of the
    // host and v any value; a "*" takes whatever follows.
    bool has_form(std::string_view forms) const;

    Outcome answer(Value value)
    {
        result = std::move(value);
        return Outcome::done;
    }
};

// What a script can hold of the program. A read, a call and an assignment are all one call.
class ScriptObject {
public:
    virtual ~ScriptObject() = default;
    virtual int find(std::string_view name) const = 0; // in any letter case; -1
    virtual Outcome call(int member, Call& call) = 0;
};

template <typename Object>
struct Member {
    std::string_view name;
    std::string_view forms; // of `Call::has_form`
    Outcome (*run)(Object&, Call&);
};

bool is_same_name(std::string_view a, std::string_view b);

// The same for the names in tables, which have no accents.
constexpr bool is_same_plain_name(std::string_view a, std::string_view b)
{
    constexpr auto small = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; };
    return std::ranges::equal(a, b, {}, small, small);
}
template <typename Object>
constexpr bool has_same_key(const Member<Object>& a, const Member<Object>& b)
{
    return is_same_plain_name(a.name, b.name);
}
template <typename Object>
using Members = core::KeyedTable<Member<Object>>;

// The usual object: a table of members that work on something, mostly on the class that derives from this.
template <typename Object>
class MemberTable : public ScriptObject {
public:
    MemberTable(Object& object, Members<Object> members)
        : object_(object)
        , members_(members)
    {
    }
    MemberTable(const MemberTable&) = delete;
    MemberTable& operator=(const MemberTable&) = delete;

    int find(std::string_view name) const override
    {
        for (std::size_t i = 0; i < members_.size(); ++i)
            if (is_same_name(members_[i].name, name))
                return static_cast<int>(i);
        return -1;
    }

    Outcome call(int member, Call& call) override
    {
        const Member<Object>& entry = members_[member];
        return call.has_form(entry.forms) ? entry.run(object_, call) : Outcome::wrong_arguments;
    }

private:
    Object& object_;
    Members<Object> members_;
};

using Names = std::vector<std::string_view>;

template <typename Table>
void add_names(Names& names, const Table& members)
{
    for (const auto& member : members)
        names.push_back(member.name);
}

} // namespace script
