/*
 * Opens a company database with a time limit added to its connection text. While the opening
 * lasts, trace texts that contain the translated word "AVISO" are copied to the thread's log.
 */
#include "service/company_opening.hpp"

#include "ado/time_limit.hpp"
#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "service/settings.hpp"
#include "variant/logger.hpp"

#include <utility>

namespace service {

namespace {

class WarningsToLog {
public:
    WarningsToLog()
        : before_(core::set_trace_output([](std::string_view text) {
            if (text.find(core::translate("AVISO")) != text.npos)
                vti::Logger::of_thread().failure(core::str_trim(text)); // the default level shows no warnings
        }))
    {
    }
    ~WarningsToLog() { core::set_trace_output(std::move(before_)); }
    WarningsToLog(const WarningsToLog&) = delete;
    WarningsToLog& operator=(const WarningsToLog&) = delete;

private:
    core::TraceOutput before_;
};

} // namespace

core::Status open_company(dictionary::CompanyDatabase& database, const std::string& connection_text)
{
    // Must live until the opening returns: its destructor puts the earlier trace output back, also
    // when the opening throws.
    WarningsToLog warnings;
    return database.open_company_database(ado::with_time_limit(connection_text, longest_silence));
}

} // namespace service
