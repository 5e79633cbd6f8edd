#include "script/engine/context.hpp"

#include "core/text/encoding.hpp"
#include "core/text/number_separators.hpp"

#include <js/CharacterEncoding.h>
#include <js/CompilationAndEvaluation.h>
#include <js/Initialization.h>
#include <js/LocaleSensitive.h>
#include <js/SourceText.h>
#include <js/Stack.h>
#include <jsfriendapi.h>
#include <pthread.h>

#include <mutex>

namespace script {

namespace {

constexpr std::size_t stack_for_scripts = 512 * 1024;
constexpr std::size_t stack_for_members = 128 * 1024;
constexpr std::uint32_t no_heap_limit = 0xFFFFFFFF;
constexpr int realms_between_collections = 50;
constexpr std::uint32_t heap_worth_collecting = 32 << 20;

// Every use of a host's name passes here on its way to the object behind the global one. What that has
// already is no standard class, and the engine's search among those would be a third of a call.
bool resolve_global(JSContext* context, JS::HandleObject global, JS::HandleId key, bool* found)
{
    JS::RootedObject behind{context};
    bool is_known = false;
    if (!JS_GetPrototype(context, global, &behind) ||
        (behind && !JS_AlreadyHasOwnPropertyById(context, behind, key, &is_known)))
        return false;
    *found = false;
    return is_known || JS_ResolveStandardClass(context, global, key, found);
}

const JSClassOps global_operations = [] {
    JSClassOps operations = JS::DefaultGlobalClassOps;
    operations.resolve = resolve_global;
    return operations;
}();
constexpr JSClass global_class = {"global", JSCLASS_GLOBAL_FLAGS, &global_operations, nullptr, nullptr,
                                  nullptr};

// Without the shutdown the process crashes at its end. The contexts are gone by then: what belongs to a
// thread ends before what is static.
struct Library {
    const bool started = JS_Init();
    std::mutex lock; // the first context must be made alone

    ~Library()
    {
        if (started)
            JS_ShutDown();
    }
};

// The quota counts from the top of the stack, of which a sanitizer may have taken much.
std::size_t stack_quota()
{
    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0)
        return stack_for_scripts;
    void* bottom = nullptr;
    std::size_t size = 0;
    pthread_attr_getstack(&attributes, &bottom, &size);
    pthread_attr_destroy(&attributes);
    const std::size_t used =
        static_cast<char*>(bottom) + size - static_cast<char*>(__builtin_frame_address(0));
    return std::min(used + stack_for_scripts, size - std::min(stack_for_members, size / 2));
}

} // namespace

ThreadContext::ThreadContext()
{
    static Library library;
    std::lock_guard guard{library.lock};
    context_ = library.started ? JS_NewContext(no_heap_limit) : nullptr;
    if (!context_)
        return;
    JS_SetNativeStackQuota(context_, stack_quota());
    // Without a queue for them, a promise would crash.
    if (!js::UseInternalJobQueues(context_) || !JS::InitSelfHostedCode(context_))
        JS_DestroyContext(std::exchange(context_, nullptr));
}

ThreadContext::~ThreadContext()
{
    if (context_)
        JS_DestroyContext(context_);
}

// Without a language of its own a script writes amounts as `formato` does, and dates with the day first,
// whatever the environment says: at night there is none.
JSObject* ThreadContext::new_global()
{
    JS_SetDefaultLocale(JS_GetRuntime(context_), core::number_separators.decimal == '.' ? "en-GB" : "es-ES");
    return JS_NewGlobalObject(context_, &global_class, nullptr, JS::FireOnNewGlobalHook, JS::RealmOptions{});
}

// A realm that allocates no more never starts a collection by itself.
void ThreadContext::realm_closed()
{
    if (++closed_realms_ < realms_between_collections &&
        JS_GetGCParameter(context_, JSGC_BYTES) < heap_worth_collecting)
        return;
    closed_realms_ = 0;
    JS_GC(context_);
}

ThreadContext& this_context()
{
    thread_local ThreadContext context;
    return context;
}

JSString* new_string(JSContext* context, std::string_view text)
{
    const std::u16string wide = core::utf8_to_wide(text);
    return JS_NewUCStringCopyN(context, wide.data(), wide.size());
}

std::string text_of(JSContext* context, JSString* string)
{
    JSLinearString* linear = string ? JS_EnsureLinearString(context, string) : nullptr;
    if (!linear)
        return {};
    std::string text(JS::GetDeflatedUTF8StringLength(linear), '\0');
    JS::DeflateStringToUTF8Buffer(linear, mozilla::Span{text.data(), text.size()});
    return text;
}

bool key_of(JSContext* context, std::string_view name, JS::MutableHandleId key)
{
    JS::RootedString string{context, new_string(context, name)};
    return string && JS_StringToId(context, string, key);
}

bool run_text(JSContext* context, std::string_view text, const char* file, JS::MutableHandleValue result)
{
    const std::u16string wide = core::utf8_to_wide(text);
    JS::CompileOptions options{context};
    options.setFileAndLine(file, 1);
    JS::SourceText<char16_t> source;
    return source.init(context, wide.data(), wide.size(), JS::SourceOwnership::Borrowed) &&
           JS::Evaluate(context, options, source, result);
}

} // namespace script
