#include "script/engine.hpp"

#include "core/dates/kept_date.hpp"
#include "core/error_record.hpp"
#include "core/temporarily.hpp"
#include "core/translation/translation.hpp"
#include "script/engine/realm.hpp"

#include <js/CallAndConstruct.h>
#include <js/PropertyAndElement.h>

namespace script {

namespace {

// Every way into the interpreter. Once the outermost is left, a run that was ended is over, and functions
// can be called again: a report prints its last footer.
template <typename Work>
Evaluation enter(Realm& realm, Work work)
{
    if (realm.depth == 0)
        realm.is_ending = false;
    if (realm.is_ending)
        return RunEnded{};
    core::Temporarily deeper{realm.depth, realm.depth + 1};
    const core::KeptDate same_date;
    JSAutoRealm entered{realm.context, realm.global};
    JS::RootedValue result{realm.context};
    if (Value value; work(&result) && realm.take(result, value))
        return value;
    if (!realm.is_ending)
        return realm.take_error();
    JS_ClearPendingException(realm.context);
    return RunEnded{};
}

// What a script declares with `let`, `const` or `class` is no property of the global object, and there is
// nothing before its declaration is reached.
bool find_global(Realm& realm, std::string_view name, JS::MutableHandleValue held)
{
    JSContext* context = realm.context;
    JS::RootedId key{context};
    JS::RootedObject declared{context, JS_GlobalLexicalEnvironment(realm.global)};
    auto has = [&](JS::HandleObject scope) {
        bool exists = false;
        return JS_HasOwnPropertyById(context, scope, key, &exists) && exists &&
               JS_GetPropertyById(context, scope, key, held) && !held.isMagic();
    };
    return key_of(context, name, &key) && (has(declared) || has(realm.global));
}

} // namespace

std::unique_ptr<Engine> Engine::create(Corbex& host, ScriptObject& globals, Names member_names)
{
    if (JSContext* context = this_context().get()) {
        auto realm = std::make_unique<Realm>(host, std::move(member_names));
        if (realm->start(globals))
            return std::make_unique<Engine>(std::move(realm));
        JS_ClearPendingException(context);
    }
    core::error_text(core::translate("No se pudo iniciar el intérprete de scripts"));
    return nullptr;
}

Engine::Engine(std::unique_ptr<Realm> realm)
    : realm_(std::move(realm))
{
}

Engine::~Engine() = default;

Evaluation Engine::evaluate(std::string_view text, std::string_view file)
{
    return enter(*realm_, [&](JS::MutableHandleValue result) { return realm_->run(text, file, result); });
}

std::optional<Value> Engine::variable(std::string_view name)
{
    JSContext* context = realm_->context;
    JSAutoRealm entered{context, realm_->global};
    JS::RootedValue held{context};
    if (Value value; find_global(*realm_, name, &held) && realm_->take(held, value))
        return value;
    JS_ClearPendingException(context);
    return std::nullopt;
}

// A function in a block that was not entered has a name, but is not there.
Evaluation Engine::call(std::string_view name)
{
    return enter(*realm_, [&](JS::MutableHandleValue result) {
        JSContext* context = realm_->context;
        JS::RootedValue function{context};
        return !find_global(*realm_, name, &function) ||
               JS_TypeOfValue(context, function) != JSTYPE_FUNCTION ||
               JS_CallFunctionValue(context, realm_->global, function, JS::HandleValueArray::empty(), result);
    });
}

void Engine::end_run()
{
    realm_->is_ending = true;
}

} // namespace script
