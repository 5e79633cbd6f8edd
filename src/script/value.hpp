#pragma once

#include "core/variable.hpp"

#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace script {

class ScriptObject;

// What passes between a script and its host. From a script, a whole number that fits 32 bits is an integer.
class Value {
public:
    using Array = std::vector<Value>;
    struct Date {
        int day = 0; // yyyymmdd, in local time; 0 for an invalid one
    };
    struct Opaque {}; // any other object of the script's own

    Value() = default; // nothing
    template <typename Kind>
    requires(!std::is_same_v<Kind, Value>) Value(Kind held)
        : held_(std::move(held))
    {
    }

    bool is_empty() const { return held_.index() == 0 || is<std::nullptr_t>(); }
    bool is_bool() const { return is<bool>(); }
    bool is_integer() const { return is<int>(); }
    bool is_number() const { return is<int>() || is<double>(); }
    bool is_text() const { return is<std::string>(); }
    bool is_object() const
    {
        return array() || is<std::shared_ptr<ScriptObject>>() || date() || is<Opaque>();
    }

    // These never fail. Texts are read the way people write numbers; an object is 0 or the empty text.
    int to_int() const;
    double to_double() const;
    std::string to_text() const;
    core::Cvar to_variable() const;

    const Array* array() const { return std::get_if<Array>(&held_); } // without its holes
    const Date* date() const { return std::get_if<Date>(&held_); }
    template <typename Object = ScriptObject>
    std::shared_ptr<Object> object() const // null for any other
    {
        auto* held = std::get_if<std::shared_ptr<ScriptObject>>(&held_);
        return held ? std::dynamic_pointer_cast<Object>(*held) : nullptr;
    }

    template <typename Kind>
    bool is() const
    {
        return std::holds_alternative<Kind>(held_);
    }

    // The engine's hold on the array or object that this was made of: a script gets that very one back.
    std::shared_ptr<void> origin;

private:
    std::variant<std::monostate, std::nullptr_t, bool, int, double, std::string, Array,
                 std::shared_ptr<ScriptObject>, Date, Opaque>
        held_;
};

// The elements of an array, without those that are objects.
std::vector<double> script_array_numbers(const Value& array);
std::vector<std::string> script_array_texts(const Value& array);

} // namespace script
