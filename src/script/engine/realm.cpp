/*
 * Sets up a realm for one host and runs script texts in it. start links the global object to the
 * host's names and defines the functions behind the marks. run and mark_for_eval both send text
 * through prepare, which has it marked and sees that a hidden getter exists for each name before
 * the text runs. During the run, the read marks lead to answer_read, which calls a member and
 * hands back any other value.
 */
#include "script/engine/realm.hpp"

#include "script/engine/source_pass.hpp"

#include <js/Array.h>
#include <js/CallAndConstruct.h>
#include <js/PropertyAndElement.h>
#include <js/Realm.h>
#include <jsfriendapi.h>

namespace script {

namespace {

constexpr unsigned fixed_property = JSPROP_READONLY | JSPROP_PERMANENT;

bool answer_read(JSContext* context, JS::HandleValue value, JS::MutableHandleValue result)
{
    if (Realm::is_member(value))
        return JS::Call(context, JS::UndefinedHandleValue, value, JS::HandleValueArray::empty(), result);
    result.set(value);
    return true;
}

bool read_name(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    return answer_read(context, arguments.get(0), arguments.rval());
}

// For `x.pag$read`, `this` is `x` and the carried name is `pag`. On a wrapper the lookup yields
// the member's function, which answer_read then calls.
bool read_property(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    JS::RootedValue name{context, carried_by(arguments)}, value{context};
    JS::RootedObject object{context};
    JS::RootedId key{context};
    return arguments.computeThis(context, &object) && JS_ValueToId(context, name, &key) &&
           JS_GetPropertyById(context, object, key, &value) && answer_read(context, value, arguments.rval());
}

bool mark_for_eval(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    // Anything but a string goes back as it came, since eval answers such a value unchanged.
    arguments.rval().set(arguments.get(0));
    if (!arguments.get(0).isString())
        return true;
    Realm& realm = Realm::current(context);
    const auto text = realm.prepare(text_of(context, arguments[0].toString()));
    return text && (text->insertions.empty() || realm.give(text->marked(), arguments.rval()));
}

} // namespace

Realm::Realm(Corbex& host, Names member_names)
    : host_(host)
    , member_names_(std::move(member_names))
{
}

Realm::~Realm()
{
    // The roots are released here because the member destructors would do it only after
    // realm_closed.
    objects_.clear();
    global.reset();
    wrappers_.reset();
    this_context().realm_closed();
}

// The host's names lie behind the global object, so that a script's own `var fecha` hides that spelling.
bool Realm::start(ScriptObject& globals)
{
    global = this_context().new_global();
    if (!global)
        return false;
    JSAutoRealm entered{context, global};
    // Has to be set before a name is looked up on the wrapper, whose resolve hook goes through
    // Realm::current.
    JS::SetRealmPrivate(JS::GetCurrentRealmOrNull(context), this);
    wrappers_ = JS::NewArrayObject(context, 0);
    // This shared pointer owns nothing, so the realm does not keep `globals` alive, and the caller
    // must.
    JS::RootedObject names{context, wrappers_ ? wrap({std::shared_ptr<void>{}, &globals}) : nullptr};
    return names && JS_SetPrototype(context, global, names) && extend_errors() && add_older_members() &&
           JS_DefineFunction(context, global, read_mark, read_name, 1, fixed_property) &&
           JS_DefineFunction(context, global, eval_mark, mark_for_eval, 1, fixed_property);
}

Realm& Realm::current(JSContext* context)
{
    return *static_cast<Realm*>(JS::GetRealmPrivate(js::GetContextRealm(context)));
}

bool Realm::run(std::string_view text, std::string_view file, JS::MutableHandleValue result)
{
    const auto prepared = prepare(text);
    if (!prepared)
        return false;
    // Stored before the run, so that the number given as file name already has its text: the first
    // is "0".
    texts_.push_back({prepared, std::string{file}});
    return run_text(context, prepared->marked(), std::to_string(texts_.size() - 1).c_str(), result);
}

std::shared_ptr<const MarkedText> Realm::prepare(std::string_view text)
{
    // Null means that the pass itself failed and its exception was cleared, hence the new one. A
    // text with a syntax error still comes back, and the interpreter reports that error when it
    // runs.
    auto marked = mark_reads(text, member_names_);
    if (!marked) {
        JS_ReportErrorASCII(context, "the script is too deeply nested or too large");
        return nullptr;
    }
    for (const std::string& name : marked->names)
        if (!define_hidden_getter(name))
            return nullptr;
    return marked;
}

bool Realm::define_hidden_getter(const std::string& name)
{
    const std::string hidden = name + read_mark;
    JS::RootedObject all_objects{context, JS::GetRealmObjectPrototype(context)};
    bool is_defined = false;
    // is_defined answers for both cases: it is still false if the lookup failed, and true if the
    // getter is there already.
    if (!JS_HasOwnProperty(context, all_objects, hidden.c_str(), &is_defined) || is_defined)
        return is_defined;
    JSString* atom = JS_AtomizeString(context, name.c_str());
    if (!atom)
        return false;
    JS::RootedValue carried{context, JS::StringValue(atom)};
    JS::RootedObject getter{context, new_function(context, read_property, carried)};
    return getter &&
           JS_DefineProperty(context, all_objects, hidden.c_str(), getter, nullptr, JSPROP_PERMANENT);
}

JSObject* new_function(JSContext* context, JSNative native, JS::HandleValue carried)
{
    JSFunction* function = js::NewFunctionWithReserved(context, native, 0, 0, nullptr);
    if (!function)
        return nullptr;
    js::SetFunctionNativeReserved(JS_GetFunctionObject(function), 0, carried);
    return JS_GetFunctionObject(function);
}

// To be asked for before a result is stored, because CallArgs keeps the result in the callee's
// place.
const JS::Value& carried_by(const JS::CallArgs& arguments)
{
    return js::GetFunctionNativeReserved(&arguments.callee(), 0);
}

} // namespace script
