#pragma once

#include "service/api_common.hpp"

namespace commands {

// What an internet user may do in the clients' applications stands in his employee ("poremp"), his
// resource ("apptalmov") and the contacts of suppliers with his login ("dorcannet").

// Takes over an application's settings: {"codigo": "poremp", "opciones": "V1|N1", "configuracion": {}}.
// Other applications have nothing to set.
void apply_application(service::ApiCommon& api, int user, const vti::ibundle& application);

// Takes his access to the applications from the employee and the resource.
void clean_applications(service::ApiCommon& api, int user);

} // namespace commands
