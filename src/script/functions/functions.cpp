#include "script/functions/functions.hpp"

#include "script/components/ftp_object.hpp"
#include "script/components/timer.hpp"

namespace script {

Functions built_in_functions()
{
    static const std::vector<Function> all = [] {
        std::vector<Function> joined;
        for (Functions table : {run_functions(), date_functions(), text_functions(), system_functions(),
                                window_functions(), component_functions()})
            joined.insert(joined.end(), table.begin(), table.end());
        return joined;
    }();
    return all;
}

void add_built_in_names(Names& names)
{
    add_names(names, built_in_functions());
    add_names(names, Ccronometro::members());
    add_names(names, Cgesftp::members());
}

} // namespace script
