#include "script/engine/realm.hpp"

#include <js/Date.h>
#include <js/PropertyAndElement.h>
#include <js/Realm.h>

namespace script {

namespace {

// Years had two digits only in the century that ended with 1999.
bool get_year(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    JS::RootedObject date{context};
    JS::RootedValue year{context};
    if (!arguments.computeThis(context, &date) ||
        !JS_CallFunctionName(context, date, "getFullYear", JS::HandleValueArray::empty(), &year))
        return false;
    if (year.isInt32() && year.toInt32() >= 1900 && year.toInt32() < 2000)
        year.setInt32(year.toInt32() - 1900);
    arguments.rval().set(year);
    return true;
}

// The host takes the date itself.
bool get_host_date(JSContext*, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    arguments.rval().set(arguments.thisv());
    return true;
}

bool get_function_text(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    JS::RootedFunction function{context, JS_ValueToFunction(context, arguments.thisv())};
    JSString* text = function ? JS_DecompileFunction(context, function) : nullptr;
    JSString* shown = text ? new_string(context, unmarked(text_of(context, text))) : nullptr;
    if (shown)
        arguments.rval().setString(shown);
    return shown;
}

} // namespace

bool Realm::add_older_members()
{
    JS::RootedObject function{context, JS::GetRealmFunctionPrototype(context)};
    JS::RootedObject date{context, JS::NewDateObject(context, JS::TimeClip(0))};
    JS::RootedObject dates{context};
    return function && date && JS_GetPrototype(context, date, &dates) &&
           JS_DefineFunction(context, function, "toString", get_function_text, 0, 0) &&
           JS_DefineFunction(context, dates, "getYear", get_year, 0, 0) &&
           JS_DefineFunction(context, dates, "getVarDate", get_host_date, 0, 0);
}

} // namespace script
