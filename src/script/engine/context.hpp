#pragma once

// The interpreter links its rooted locals into a list, and out again; GCC sees only the first half.
#ifndef __clang__
#pragma GCC diagnostic ignored "-Wdangling-pointer"
#endif

#include <jsapi.h>

#include <string>
#include <string_view>

namespace script {

// What the interpreter keeps for a thread, from its first script to its end.
class ThreadContext {
public:
    ThreadContext();
    ~ThreadContext();
    ThreadContext(const ThreadContext&) = delete;
    ThreadContext& operator=(const ThreadContext&) = delete;

    JSContext* get() const { return context_; } // null when it could not start

    JSObject* new_global(); // in a realm of its own
    void realm_closed();

private:
    JSContext* context_ = nullptr;
    int closed_realms_ = 0;
};

ThreadContext& this_context();

// Those that answer null or false leave an exception pending, as all of the interpreter's do.
JSString* new_string(JSContext* context, std::string_view text);
std::string text_of(JSContext* context, JSString* string);
bool key_of(JSContext* context, std::string_view name, JS::MutableHandleId key);
bool run_text(JSContext* context, std::string_view text, const char* file, JS::MutableHandleValue result);

} // namespace script
