/*
 * Gives host objects to scripts as wrappers whose properties come into being on first use.
 * Realm::wrap numbers an object and keeps the number in its wrapper; looking up a new string key
 * runs the resolve hook, where define_member asks the object for the name and stores a binding.
 * The function made there carries the binding's number to call_member, which converts the
 * arguments, calls the object and converts the result. Both numbers are indexes, so stored objects
 * and bindings must keep their places.
 */
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "script/engine/realm.hpp"

#include <js/CallAndConstruct.h>
#include <js/Object.h>
#include <js/PropertyAndElement.h>
#include <js/Realm.h>
#include <js/Symbol.h>
#include <jsfriendapi.h>

namespace script {

namespace {

constexpr std::size_t number_slot = 0;

// Runs when a wrapper lacks a property of its own. Answering true with `found` still false lets
// the lookup go on to the prototype, as it does for symbols and index keys.
bool resolve(JSContext* context, JS::HandleObject wrapper, JS::HandleId key, bool* found)
{
    *found = false;
    return !key.isString() || Realm::current(context).define_member(wrapper, key, *found);
}

constexpr JSClassOps wrapper_operations = [] {
    JSClassOps operations{};
    operations.resolve = resolve;
    return operations;
}();
constexpr JSClass wrapper_class = {
    "Object", JSCLASS_HAS_RESERVED_SLOTS(1), &wrapper_operations, nullptr, nullptr, nullptr};

bool run_member(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    return Realm::current(context).call_member(carried_by(arguments).toInt32(), arguments);
}

// Getter of a member property. It answers the function without calling it, so that `out.pag(1)`
// can still pass its arguments; a marked read makes the call afterwards, in answer_read.
bool answer_carried(JSContext*, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    arguments.rval().set(carried_by(arguments));
    return true;
}

// The function itself is `this` here, because a toPrimitive method is called on the object being
// converted. The wanted type, which comes as an argument, is ignored.
bool call_for_value(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    return JS::Call(context, JS::UndefinedHandleValue, arguments.thisv(), JS::HandleValueArray::empty(),
                    arguments.rval());
}

// The read in `out.y += 5` bears no mark, and gets this function: asked for a number or a text, it calls.
JSObject* new_member_function(JSContext* context, JS::HandleValue binding)
{
    JS::RootedObject function{context, new_function(context, run_member, binding)};
    JS::RootedId conversion{context, JS::GetWellKnownSymbolKey(context, JS::SymbolCode::toPrimitive)};
    if (!function || !JS_DefineFunctionById(context, function, conversion, call_for_value, 1, 0))
        return nullptr;
    return function;
}

// No exception may pass through the interpreter.
Outcome call_guarded(ScriptObject& object, int member, Call& call)
{
    try {
        return object.call(member, call);
    } catch (const std::exception& exception) {
        core::error_text(exception.what());
        return Outcome::failed;
    }
}

bool throw_failure(JSContext* context, Outcome outcome, const std::string& name)
{
    std::string description = core::last_error().message;
    if (outcome == Outcome::wrong_arguments)
        description = name + ": " + core::translate("Número o tipo de argumentos incorrecto");
    else if (description.empty())
        description = name + ": " + core::translate("La llamada ha fallado");
    JS_ReportErrorUTF8(context, "%s", description.c_str());
    return false;
}

} // namespace

JSObject* Realm::wrap(std::shared_ptr<ScriptObject> object)
{
    if (auto known = object_numbers_.find(object.get()); known != object_numbers_.end()) {
        JS::RootedValue wrapper{context};
        return JS_GetElement(context, wrappers_, known->second, &wrapper) ? &wrapper.toObject() : nullptr;
    }
    const auto number = static_cast<std::uint32_t>(objects_.size());
    JS::RootedObject prototype{context, JS::GetRealmObjectPrototype(context)};
    JS::RootedObject wrapper{context, JS_NewObjectWithGivenProto(context, &wrapper_class, prototype)};
    // The wrapper is stored before the object is counted in, so a failure leaves objects_ as it
    // was and the next object takes the same number. The array also keeps the wrapper from being
    // collected.
    if (!wrapper || !JS_DefineElement(context, wrappers_, number, wrapper, JSPROP_ENUMERATE))
        return nullptr;
    JS::SetReservedSlot(wrapper, number_slot, JS::PrivateUint32Value(number));
    object_numbers_[object.get()] = number;
    objects_.push_back(std::move(object));
    return wrapper;
}

std::shared_ptr<ScriptObject> Realm::unwrap(JSObject* wrapper) const
{
    if (JS::GetClass(wrapper) != &wrapper_class)
        return nullptr;
    return objects_[JS::GetReservedSlot(wrapper, number_slot).toPrivateUint32()];
}

// Each spelling of a member becomes a property when it is first used. Its value is the function that calls
// the member, and so is its setter.
bool Realm::define_member(JS::HandleObject wrapper, JS::HandleId key, bool& found)
{
    // The wrapper has to be of wrapper_class, as it is when the resolve hook calls: for another
    // object unwrap answers null.
    ScriptObject& object = *unwrap(wrapper);
    std::string name = text_of(context, key.toString());
    const int member = object.find(name);
    if (member < 0)
        return true;
    // The size before the push is the index of the new binding: with 3 stored, the function
    // carries 3.
    JS::RootedValue carried{context, JS::Int32Value(static_cast<int>(bindings_.size()))};
    bindings_.push_back({object, member, std::move(name)});
    JS::RootedObject function{context, new_member_function(context, carried)};
    if (!function)
        return false;
    carried.setObject(*function);
    JS::RootedObject getter{context, new_function(context, answer_carried, carried)};
    // JSPROP_RESOLVING keeps this definition from running the resolve hook again for the same key.
    found = getter && JS_DefinePropertyById(context, wrapper, key, getter, function, JSPROP_RESOLVING);
    return found;
}

bool Realm::call_member(std::size_t binding, const JS::CallArgs& arguments)
{
    std::vector<Value> given(arguments.length());
    for (unsigned i = 0; i < arguments.length(); ++i)
        if (!take(arguments[i], given[i]))
            return false;
    // The member may run script that adds bindings; a deque keeps this reference valid when it
    // grows at the end.
    const auto& [object, member, name] = bindings_[binding];
    Call call{host_, given};
    const Outcome outcome = call_guarded(object, member, call);
    // Comes before the outcome is looked at, so that an ending run raises no error that a script
    // could catch.
    if (is_ending)
        return false; // without an exception there is nothing to catch
    return outcome == Outcome::done ? give(call.result, arguments.rval())
                                    : throw_failure(context, outcome, name);
}

bool Realm::is_member(const JS::Value& value)
{
    return value.isObject() && JS_IsNativeFunction(&value.toObject(), run_member);
}

} // namespace script
