#include "script/engine/source_pass.hpp"

#include "script/engine/context.hpp"

#include <js/Array.h>
#include <js/CallAndConstruct.h>
#include <js/PropertyAndElement.h>

#include <algorithm>
#include <unordered_map>

namespace script {

namespace {

constexpr std::size_t most_remembered_bytes = 16 << 20;

// Answers the line, column and text of each insertion, one after the other. Only the ends of member
// expressions and calls are used: the parser has `(a || b).pag` begin inside the parenthesis.
constexpr std::string_view finder_source = R"js(
(function (text, nameList, readMark, evalMark) {
    const names = new Set(nameList.split(" "));
    const naming = new Set(["id", "params", "rest", "param", "label", "key", "name", "meta", "callee"]);
    const assigning = new Set(["AssignmentExpression", "ForInStatement", "ForOfStatement"]);
    const patternParts = new Set(["ArrayPattern", "ObjectPattern", "Property", "SpreadExpression"]);
    const isMember = node => node.type == "MemberExpression" || node.type == "OptionalMemberExpression";
    const lineEnd = /\r\n|[\n\r\u2028\u2029]/g;
    const insertions = [];
    const insert = (place, what) => insertions.push(place.line - 1, place.column, what);

    // Whether a part of a node names something (a callee, a target, a label) and so is not read.
    function isKept(node, field, nodeIsKept) {
        if (naming.has(field) || node.shorthand)
            return true;
        if (field == "property")
            return !node.computed;
        if (field == "left")
            return assigning.has(node.type);
        if (node.type == "UpdateExpression" || node.operator == "delete")
            return true;
        if (node.operator == "typeof")
            return node.argument.type == "Identifier";
        return nodeIsKept && patternParts.has(node.type);
    }

    let lines;
    function opensArguments(place) {
        lines ??= text.split(lineEnd);
        return /^\s*\(/.test(Array.from(lines[place.line - 1]).slice(place.column).join(""));
    }

    function mark(node, kept, constructed) {
        if (node.type == "CallExpression" && node.callee.name == "eval" && opensArguments(node.callee.loc.end)) {
            insert(node.callee.loc.end, "(" + evalMark);
            insert(node.loc.end, ")");
        }
        if (kept)
            return;
        if (node.type == "Identifier" && names.has(node.name) && node.name != "eval") {
            insert(node.loc.start, (constructed ? "(" : "") + readMark + "("); // not `new $read(y).Thing`
            insert(node.loc.end, constructed ? "))" : ")");
        }
        if (isMember(node) && !node.computed && names.has(node.property.name) && node.object.type != "Super")
            insert(node.loc.end, readMark);
    }

    // No recursion: a sum of thousands of texts is a tree as deep.
    const pending = [];
    function add(part, kept, constructed) {
        if (Array.isArray(part))
            part.forEach(element => add(element, kept, constructed));
        else if (part?.type)
            pending.push([part, kept, constructed]);
    }

    // Hides the semicolon of the `}; else` at which the parser has stopped, if it has at one.
    function hideSemicolon(error) {
        const gap = /(\}\s*);(?:\s|\/\/.*[\r\n]|\/\*(?:[^*]|\*(?!\/))*\*\/)*(?=(?:else|catch|finally|while)\b)/g;
        const starts = [0, ...Array.from(text.matchAll(lineEnd), end => end.index + end[0].length)];
        const lineStart = starts[error.lineNumber - 1];
        const stop = lineStart + Array.from(text.slice(lineStart, starts[error.lineNumber]))
                                     .slice(0, error.columnNumber).join("").length;
        const found = Array.from(text.matchAll(gap)).filter(one => one.index <= stop).pop();
        if (!found || stop > found.index + found[0].length)
            return false;
        const semicolon = found.index + found[1].length;
        const line = starts.filter(start => start <= semicolon).length;
        const column = Array.from(text.slice(starts[line - 1], semicolon)).length;
        insert({line, column}, "/*");
        insert({line, column: column + 1}, "*/");
        text = text.slice(0, semicolon) + " " + text.slice(semicolon + 1);
        return true;
    }

    for (let again = true; again;) {
        try {
            add(Reflect.parse(text, {source: "script"}), false, false); // unnamed, its errors tell no place
            again = false;
        } catch (error) {
            if (!(error instanceof SyntaxError))
                throw error;
            again = hideSemicolon(error);
        }
    }
    while (pending.length > 0) {
        const [node, kept, constructed] = pending.pop();
        mark(node, kept, constructed);
        for (const field in node)
            if (typeof node[field] == "object" && field != "loc")
                add(node[field], isKept(node, field, kept),
                    field == "callee" ? node.type == "NewExpression" : field == "object" && constructed);
    }
    return insertions;
}))js";

// Works in a realm of its own, which no script can have changed.
class SourcePass {
public:
    std::shared_ptr<const MarkedText> mark(MarkedText text)
    {
        auto known = remembered_.find(text.source);
        if (known != remembered_.end() && known->second->names == text.names)
            return known->second;
        if (!start() || !find_insertions(text)) {
            JS_ClearPendingException(context_);
            return nullptr;
        }
        std::ranges::sort(text.insertions, {}, [](auto& one) { return std::pair{one.line, one.column}; });
        return remember(std::make_shared<const MarkedText>(std::move(text)));
    }

private:
    bool start()
    {
        if (finder_.isObject())
            return true;
        JS::RootedObject global{context_, this_context().new_global()};
        if (!global)
            return false;
        JSAutoRealm entered{context_, global};
        return JS_InitReflectParse(context_, global) && run_text(context_, finder_source, "pass", &finder_);
    }

    bool find_insertions(MarkedText& text)
    {
        JSAutoRealm entered{context_, &finder_.toObject()};
        std::string names;
        for (const std::string& name : text.names)
            names += name + ' ';
        JS::RootedValueVector arguments{context_};
        for (std::string_view given : {std::string_view{text.source}, {names}, {read_mark}, {eval_mark}})
            if (JSString* string = new_string(context_, given);
                !string || !arguments.append(JS::StringValue(string)))
                return false;
        JS::RootedValue found{context_};
        return JS::Call(context_, JS::UndefinedHandleValue, finder_, arguments, &found) &&
               read_insertions(found, text.insertions);
    }

    bool read_insertions(JS::HandleValue found, std::vector<Insertion>& insertions)
    {
        JS::RootedObject list{context_, &found.toObject()};
        JS::RootedValue line{context_}, column{context_}, text{context_};
        std::uint32_t length = 0;
        if (!JS::GetArrayLength(context_, list, &length))
            return false;
        for (std::uint32_t i = 0; i < length; i += 3) {
            if (!JS_GetElement(context_, list, i, &line) || !JS_GetElement(context_, list, i + 1, &column) ||
                !JS_GetElement(context_, list, i + 2, &text))
                return false;
            insertions.push_back({static_cast<int>(line.toNumber()), static_cast<int>(column.toNumber()),
                                  text_of(context_, text.toString())});
        }
        return true;
    }

    std::shared_ptr<const MarkedText> remember(std::shared_ptr<const MarkedText> text)
    {
        remembered_bytes_ += sizeof *text + text->source.size() + text->insertions.size() * sizeof(Insertion);
        if (remembered_bytes_ > most_remembered_bytes) {
            remembered_.clear();
            remembered_bytes_ = 0;
        }
        remembered_.erase(text->source); // its key lies in the old one
        return remembered_[text->source] = text;
    }

    JSContext* context_ = this_context().get();
    JS::PersistentRootedValue finder_{context_};
    std::unordered_map<std::string_view, std::shared_ptr<const MarkedText>> remembered_;
    std::size_t remembered_bytes_ = 0;
};

} // namespace

std::shared_ptr<const MarkedText> mark_reads(std::string_view text, const Names& member_names)
{
    MarkedText marked{std::string{text}, names_to_mark(text, member_names), {}};
    if (marked.names.empty() && !has_semicolon_after_brace(text))
        return std::make_shared<const MarkedText>(std::move(marked));
    thread_local SourcePass pass;
    return pass.mark(std::move(marked));
}

} // namespace script
