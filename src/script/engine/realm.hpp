#pragma once

#include "script/engine.hpp"
#include "script/engine/context.hpp"
#include "script/engine/marked_text.hpp"

#include <deque>
#include <unordered_map>

namespace script {

// The world of one host inside the interpreter. What answers false leaves an exception pending, unless the
// run is ending.
class Realm {
public:
    JSContext* const context = this_context().get();
    JS::PersistentRootedObject global{context};
    int depth = 0; // of runs inside members
    bool is_ending = false;

    Realm(Corbex& host, Names member_names);
    ~Realm();
    bool start(ScriptObject& globals);
    static Realm& current(JSContext* context);

    // Texts (realm.cpp).
    bool run(std::string_view text, std::string_view file, JS::MutableHandleValue result);
    std::shared_ptr<const MarkedText> prepare(std::string_view text);

    // Values (values.cpp).
    bool take(JS::HandleValue from, Value& to, int nesting = 0);
    bool give(const Value& from, JS::MutableHandleValue to);

    // Objects of the host (host_objects.cpp).
    JSObject* wrap(std::shared_ptr<ScriptObject> object);
    std::shared_ptr<ScriptObject> unwrap(JSObject* wrapper) const; // null for any other object
    bool define_member(JS::HandleObject wrapper, JS::HandleId key, bool& found);
    bool call_member(std::size_t binding, const JS::CallArgs& arguments);
    static bool is_member(const JS::Value& value);

    // What scripts know of older interpreters (older_members.cpp).
    bool add_older_members();

    // Errors (errors.cpp).
    bool extend_errors();
    ScriptError take_error();

private:
    struct Binding {
        ScriptObject& object;
        int member;
        std::string name;
    };

    struct Text {
        std::shared_ptr<const MarkedText> marked;
        std::string file;
    };

    bool take_elements(JS::HandleObject array, Value& to, int nesting);
    bool give_elements(const Value::Array& elements, JS::MutableHandleValue to);
    bool define_hidden_getter(const std::string& name);
    void locate(std::string_view file, ScriptError& error) const;

    Corbex& host_;
    Names member_names_;
    std::vector<Text> texts_; // the interpreter has their numbers as file names

    // What scripts were given lives as long as the realm, each object in one wrapper.
    std::vector<std::shared_ptr<ScriptObject>> objects_;
    std::unordered_map<const ScriptObject*, std::uint32_t> object_numbers_;
    JS::PersistentRootedObject wrappers_{context};
    std::deque<Binding> bindings_;
};

// A native function that carries a value, which `carried_by` answers while it runs.
JSObject* new_function(JSContext* context, JSNative native, JS::HandleValue carried);
const JS::Value& carried_by(const JS::CallArgs& arguments);

} // namespace script
