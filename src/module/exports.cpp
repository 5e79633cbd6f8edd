#include "business/line_rules.hpp"
#include "commands/table.hpp"
#include "core/dates/date.hpp"
#include "core/system/library_environment.hpp"
#include "core/user_interface.hpp"
#include "dictionary/database_version.hpp"
#include "service/module.hpp"
#include "service/response.hpp"
#include "upgrade/upgrade.hpp"
#include "variant/thread_results.hpp"

// The eight functions that a host calls, from many threads at once. Texts that they hand out stay
// with the calling thread until it calls freemem_method. No exception leaves them.

namespace {

using service::Request;

const std::string& version()
{
    static const std::string text{core::program_version};
    return text;
}

// Each request asks for it first: the first one of the process starts the library, and each sees
// the date of its own day.
const service::Module& module()
{
    static const service::Module it = [] {
        core::set_no_window_mode(true);
        core::library_start();
        business::install_line_rules();
        dictionary::set_database_upgrade(upgrade::upgrade_database);
        return service::Module{"VAREROZUR", "vtws-varerozur", version(), commands::all};
    }();
    core::process_date_renew();
    return it;
}

char* keep(std::string text)
{
    return vti::ThreadResults::instance().add(std::move(text)).data();
}

// For what nothing else has caught: memory that ran out, say.
std::string failure_reply()
{
    service::Response reply;
    reply.set_error(service::start_exception());
    return reply.envelope();
}

} // namespace

#define MODULE_EXPORT extern "C" __attribute__((visibility("default")))

MODULE_EXPORT int moduletype_method(int kind)
{
    return kind == 2;
}

MODULE_EXPORT const char* name_method()
{
    return keep(std::string{module().application});
}

MODULE_EXPORT const char* version_method()
{
    return keep(version());
}

MODULE_EXPORT bool accept_method(const Request* request)
try {
    return module().accept(*request);
} catch (...) {
    return false;
}

MODULE_EXPORT const char* info_method(const Request* request)
try {
    return keep(module().info(*request));
} catch (...) {
    return "";
}

MODULE_EXPORT bool execute_method(char** reply, const Request* request)
try {
    std::optional<std::string> text;
    try {
        text = module().execute(*request);
    } catch (...) {
        text = failure_reply();
    }
    if (text)
        *reply = keep(std::move(*text));
    return text.has_value();
} catch (...) {
    return false;
}

MODULE_EXPORT bool test_method(char** reply, const char* session, const char* head, const char* body,
                               const char* temporary_folder, const char* path, const char* command)
try {
    Request request{session, head, body, temporary_folder, path, command, ""};
    return execute_method(reply, &request);
} catch (...) {
    return false;
}

MODULE_EXPORT void freemem_method()
{
    vti::ThreadResults::instance().release();
}
