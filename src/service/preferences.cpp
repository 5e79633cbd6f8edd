#include "service/preferences.hpp"

#include "core/text/text.hpp"
#include "service/cab_record.hpp"
#include "variant/json_format.hpp"
#include "variant/text_utilities.hpp"

namespace service {

namespace {

constexpr std::string_view preferences_code = "ital_pref";

} // namespace

vti::ibundle read_session_config(ApiCommon& api, std::string_view application, std::string_view user)
{
    std::string text =
        api.query_string({"select config from wsses where app = ? and lower(usu) = lower(?) and tip = 401",
                          application, user});
    vti::ibundle document;
    if (vti::JsonFormat{}.read(text, document) != 0)
        throw property_invalid_exception("config");
    return document;
}

vti::ibundle read_preferences(ApiCommon& api, std::string_view application)
{
    vti::ibundle document = read_cab(api, api.database().current_company(), preferences_code).read_json();
    const vti::ibundle* preferences = document.find_bundle(application);
    return preferences ? *preferences : vti::ibundle{};
}

void write_preferences(ApiCommon& api, std::string_view application, const vti::ibundle& preferences)
{
    change_cab_document(api, api.database().current_company(), preferences_code, [&](CabRecord& record) {
        vti::ibundle document = record.read_json();
        document[application] = preferences;
        record.write_json(document);
    });
}

void split_to_set(std::set<std::string>& options, std::string_view list)
{
    for (const std::string& option : dutil::split(list, "|"))
        options.insert(core::str_trim(option));
}

} // namespace service
