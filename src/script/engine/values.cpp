#include "script/engine/realm.hpp"

#include "core/dates/date.hpp"
#include "platform/clock.hpp"

#include <js/Array.h>
#include <js/Date.h>
#include <js/PropertyAndElement.h>
#include <jsfriendapi.h>

#include <cmath>

namespace script {

namespace {

constexpr int deepest_array = 2; // a table; this also ends an array that holds itself

Value plain_value(JSContext* context, JS::HandleValue value)
{
    if (value.isString())
        return text_of(context, value.toString());
    if (value.isBoolean())
        return value.toBoolean();
    if (value.isNull())
        return nullptr;
    if (!value.isNumber())
        return {};
    int whole = 0;
    return mozilla::NumberEqualsInt32(value.toNumber(), &whole) ? Value{whole} : Value{value.toNumber()};
}

Value date_or_opaque(JSContext* context, JS::HandleObject object)
{
    bool is_date = false;
    double milliseconds = 0;
    if (!JS::ObjectIsDate(context, object, &is_date) || !is_date ||
        !js::DateGetMsecSinceEpoch(context, object, &milliseconds))
        return Value::Opaque{};
    if (std::isnan(milliseconds))
        return Value::Date{};
    const auto local = platform::local_time(static_cast<std::int64_t>(std::floor(milliseconds / 1000)));
    return Value::Date{core::datetime_to_date(core::datetime_from_tm(local))};
}

} // namespace

bool Realm::take(JS::HandleValue from, Value& to, int nesting)
{
    if (!from.isObject()) {
        to = plain_value(context, from);
        return true;
    }
    JS::RootedObject object{context, &from.toObject()};
    if (auto own = unwrap(object)) {
        to = std::move(own);
        return true;
    }
    bool is_array = false;
    to = date_or_opaque(context, object);
    if (!JS::IsArrayObject(context, object, &is_array) ||
        (is_array && nesting < deepest_array && !take_elements(object, to, nesting + 1)))
        return false;
    if (nesting == 0)
        to.origin = std::make_shared<JS::PersistentRootedValue>(context, from);
    return true;
}

// By its keys, for its length may be thousands of millions.
bool Realm::take_elements(JS::HandleObject array, Value& to, int nesting)
{
    JS::Rooted<JS::IdVector> keys{context, JS::IdVector{context}};
    if (!JS_Enumerate(context, array, &keys))
        return false;
    Value::Array elements;
    JS::RootedValue element{context};
    for (std::size_t i = 0; i < keys.length(); ++i)
        if (keys[i].isInt() && (!JS_GetPropertyById(context, array, keys[i], &element) ||
                                !take(element, elements.emplace_back(), nesting)))
            return false;
    to = std::move(elements);
    return true;
}

bool Realm::give(const Value& from, JS::MutableHandleValue to)
{
    if (from.is_integer()) {
        to.setInt32(from.to_int());
    } else if (from.is_number()) {
        to.setNumber(JS::CanonicalizeNaN(from.to_double()));
    } else if (from.is_bool()) {
        to.setBoolean(from.to_int() != 0);
    } else if (from.is_text()) {
        JSString* string = new_string(context, from.to_text());
        if (!string)
            return false;
        to.setString(string);
    } else if (from.origin) {
        to.set(*static_cast<JS::PersistentRootedValue*>(from.origin.get()));
        return JS_WrapValue(context, to);
    } else if (from.array()) {
        return give_elements(*from.array(), to);
    } else if (auto object = from.object()) {
        to.setObjectOrNull(wrap(std::move(object)));
        return to.isObject();
    } else {
        to.set(from.is<std::nullptr_t>() ? JS::NullValue() : JS::UndefinedValue());
    }
    return true;
}

bool Realm::give_elements(const Value::Array& elements, JS::MutableHandleValue to)
{
    JS::RootedValueVector given{context};
    if (!given.resize(elements.size()))
        return false;
    for (std::size_t i = 0; i < elements.size(); ++i)
        if (!give(elements[i], given[i]))
            return false;
    to.setObjectOrNull(JS::NewArrayObject(context, given));
    return to.isObject();
}

} // namespace script
