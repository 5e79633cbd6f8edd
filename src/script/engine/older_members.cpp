/*
 * Adds members that scripts for older interpreters expect: getYear and getVarDate on dates, a
 * toString of functions that shows no marks, and an Error constructor that takes a number.
 * add_older_members puts the methods on the prototypes of the realm that the context is in, so
 * existing objects get them too. replace_error_constructor keeps the interpreter's constructor in
 * a reserved slot of its substitute, where make_error finds it.
 */
#include "script/engine/realm.hpp"

#include <jsfriendapi.h>

#include <js/CallAndConstruct.h>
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
    // 1998 becomes 98, while 1899 and 2005 stay as they are. An invalid date gives NaN, which is
    // no int32 and is passed on.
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
    // A script's function is compiled from marked text, so the marks come out before the script
    // sees its source. A failed step leaves the pointers after it null, and the answer is then
    // false.
    JSString* shown = text ? new_string(context, unmarked(text_of(context, text))) : nullptr;
    if (shown)
        arguments.rval().setString(shown);
    return shown;
}

// `new Error(5, "text")` has a number in front. The interpreter's own constructor does the rest, and takes
// the place in the script for the error's.
bool make_error(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    JS::RootedValue own{context, js::GetFunctionNativeReserved(&arguments.callee(), 0)};
    // A call without `new` has no new target, and the interpreter's constructor stands in, so
    // `Error("x")` makes an error too.
    JS::RootedObject made_for{context, arguments.isConstructing() ? &arguments.newTarget().toObject()
                                                                  : &own.toObject()};
    JS::RootedObject error{context};
    // A lone number is a message: `new Error(5)` passes 5 on, and only a number with something
    // after it becomes the `number` property.
    const bool has_number = count > 1 && arguments[0].isNumber();
    if (!JS::Construct(context, own, made_for,
                       has_number ? JS::HandleValueArray::subarray(arguments, 1, 1)
                                  : JS::HandleValueArray{arguments},
                       &error) ||
        (has_number && !JS_DefineProperty(context, error, "number", arguments[0], 0)))
        return false;
    arguments.rval().setObject(*error);
    return true;
}

bool replace_error_constructor(JSContext* context, JS::HandleObject global)
{
    JS::RootedObject errors{context, JS::GetRealmErrorPrototype(context)};
    JS::RootedValue own{context};
    if (!errors || !JS_GetProperty(context, errors, "constructor", &own))
        return false;
    JS::RootedObject constructor{context};
    if (JSFunction* function =
            js::NewFunctionWithReserved(context, make_error, 1, JSFUN_CONSTRUCTOR, "Error"))
        constructor = JS_GetFunctionObject(function);
    if (!constructor)
        return false;
    js::SetFunctionNativeReserved(constructor, 0, own);
    // Both constructors share one prototype, so `instanceof Error` also holds for errors that the
    // interpreter throws itself.
    return JS_DefineProperty(context, constructor, "prototype", errors, JSPROP_READONLY | JSPROP_PERMANENT) &&
           JS_DefineProperty(context, errors, "constructor", constructor, 0) &&
           JS_DefineProperty(context, global, "Error", constructor, 0);
}

} // namespace

bool Realm::add_older_members()
{
    JS::RootedObject function{context, JS::GetRealmFunctionPrototype(context)};
    // This date serves only to reach the prototype of dates, which JS_GetPrototype fills in before
    // the definitions below use it.
    JS::RootedObject date{context, JS::NewDateObject(context, JS::TimeClip(0))};
    JS::RootedObject dates{context};
    return replace_error_constructor(context, global) && function && date &&
           JS_GetPrototype(context, date, &dates) &&
           JS_DefineFunction(context, function, "toString", get_function_text, 0, 0) &&
           JS_DefineFunction(context, dates, "getYear", get_year, 0, 0) &&
           JS_DefineFunction(context, dates, "getVarDate", get_host_date, 0, 0);
}

} // namespace script
