#include "grid/exports/report_script.hpp"

#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/text/encoding.hpp"
#include "grid/exports/texts.hpp"
#include "report/host.hpp"

namespace grid {

namespace {

std::string script_path()
{
    return core::reports_path("campos.xjs");
}

} // namespace

bool has_export_script()
{
    return core::file_exists(script_path());
}

int run_export_script(const ExportTable& table, char separator, const std::function<void()>& before_it_runs)
{
    std::optional<std::string> declaration = script_declaration(table, separator);
    if (!declaration)
        return export_interrupted;
    std::string script;
    if (core::file_read(script_path(), script) != 0)
        return -1;
    before_it_runs();
    return report::run_report_script(core::as_utf8(script), *declaration, nullptr, script_path());
}

} // namespace grid
