#include "core/text/numbers.hpp"
#include "script/engine/realm.hpp"

#include <js/Conversions.h>
#include <js/ErrorReport.h>
#include <js/Exception.h>
#include <js/PropertyAndElement.h>
#include <js/Realm.h>

namespace script {

namespace {

constexpr auto unspecified_failure = static_cast<std::int32_t>(0x80004005); // the number that scripts know

bool get_description(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    JS::RootedObject error{context};
    return arguments.computeThis(context, &error) &&
           JS_GetProperty(context, error, "message", arguments.rval());
}

bool set_description(JSContext* context, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    JS::RootedObject error{context};
    arguments.rval().setUndefined();
    return arguments.computeThis(context, &error) &&
           JS_SetProperty(context, error, "message", arguments.get(0));
}

// These run code of the script, which may fail in turn: that gives no text.
std::string as_text(JSContext* context, JS::HandleValue value)
{
    std::string text = value.isUndefined() ? "" : text_of(context, JS::ToString(context, value));
    JS_ClearPendingException(context);
    return text;
}

std::string property_text(JSContext* context, JS::HandleObject object, const char* name)
{
    JS::RootedValue value{context};
    JS_GetProperty(context, object, name, &value);
    JS_ClearPendingException(context);
    return as_text(context, value);
}

} // namespace

bool Realm::extend_errors()
{
    JS::RootedObject errors{context, JS::GetRealmErrorPrototype(context)};
    return errors && JS_DefineProperty(context, errors, "description", get_description, set_description, 0) &&
           JS_DefineProperty(context, errors, "number", unspecified_failure, 0);
}

ScriptError Realm::take_error()
{
    JS::ExceptionStack thrown{context};
    JS::ErrorReportBuilder builder{context};
    if (!JS_IsExceptionPending(context) || !JS::StealPendingExceptionStack(context, &thrown) ||
        !builder.init(context, thrown, JS::ErrorReportBuilder::NoSideEffects))
    {
        JS_ClearPendingException(context);
        return {.description = "out of memory"};
    }
    const JSErrorReport& report = *builder.report();
    ScriptError error{.line = static_cast<int>(report.lineno) - 1, .column = static_cast<int>(report.column)};
    // Only the parser, which also quotes the line, counts its columns from 0.
    if (!report.linebuf())
        --error.column;
    locate(report.filename ? report.filename : "", error);

    if (thrown.exception().isObject()) {
        JS::RootedObject object{context, &thrown.exception().toObject()};
        error.source = property_text(context, object, "name");
        error.description = unmarked(property_text(context, object, "description"));
    }
    if (error.description.empty())
        error.description = as_text(context, thrown.exception());
    if (error.description.empty() && report.message()) // with the stack used up, nothing else can be asked
        error.description = report.message().c_str();
    return error;
}

// From a place in a marked text to the one that the user wrote. An error in a text made by the script lies
// in a file such as "3 line 12 > eval": that line is quoted.
void Realm::locate(std::string_view file, ScriptError& error) const
{
    constexpr std::string_view made_at = " line ";
    if (std::size_t line = file.find(made_at); line != file.npos) {
        error.line = core::text_to_int_plain(file.substr(line + made_at.size())) - 1;
        error.column = 0;
    }
    error.line = std::max(error.line, 0);
    error.column = std::max(error.column, 0);
    const auto number = static_cast<std::size_t>(core::text_to_int_plain(file));
    if (file.empty() || number >= texts_.size())
        return;
    const auto& [marked, text_file] = texts_[number];
    error.file = text_file;
    error.line_text = marked->source_line(error.line);
    error.column = marked->source_column(error.line, error.column);
}

} // namespace script
