#pragma once

#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/user_interface.hpp"
#include "script/host.hpp"
#include "temporary_folder.hpp"

namespace script {

// The value of a script in a new host; after a failure, "!" with its end state and the last error.
inline std::string outcome_of(std::string_view code, std::string_view file = {})
{
    Corbex host;
    if (host.create_script_engine() == 0 && host.run_script_text(code, file) == 0)
        return host.result.to_text();
    return core::text_printf("!%d %s", static_cast<int>(host.end_state), core::last_error().message);
}

struct Case {
    std::string code;
    std::string outcome; // or its beginning, followed by "…"
};

inline void expect_outcomes(std::initializer_list<Case> cases, std::string_view file = {})
{
    for (const auto& [code, expected] : cases) {
        const std::size_t cut = expected.find("…");
        EXPECT_EQ(outcome_of(code, file).substr(0, cut), expected.substr(0, cut)) << code;
    }
}

// A program without windows, in a folder of its own.
class ScriptTest : public testing::Test {
protected:
    TemporaryFolder home;

    ScriptTest()
    {
        for (const char* folder : {"Informes", "Temporales", "Configuraciones", "Parametros"})
            platform::create_folder(home / folder);
        core::set_no_window_mode(true);
        core::library_start(home / "obras");
        core::state_store().keep_in_memory();
    }
    ~ScriptTest() override { core::set_no_window_mode(false); }
};

} // namespace script
