#include "commands/cab_records.hpp"

#include "core/characters.hpp"
#include "service/cab_record.hpp"
#include "service/call.hpp"

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

constexpr HttpParam parameters[] = {
    {"cod", "código", text, required, "Código del registro", accepts_nonempty_text},
};

// The service's own rows hold keys: a company reaches only its own, and never its private key.
void protect(CabRecord& record, int company)
{
    if (!core::str_lower(record.cod).starts_with("sw_"))
        return;
    if (record.emp != company)
        throw not_authorized_exception();
    vti::ibundle document = record.read_json();
    if (vti::avariant* keys = document.find("my_auth_keys"); keys && keys->is<vti::ibundle>()) {
        keys->get<vti::ibundle>().erase("private_key");
        record.write_json(document);
    }
}

void read(Call& call)
{
    int company = call.integer("emp", call.database().current_company());
    CabRecord record = read_cab(call, company, call.text("cod"));
    protect(record, call.company());
    call.reply().data() = record.to_bundle();
}

} // namespace

const Command read_cab_record{
    .title = "Localiza un registro de la tabla cab",
    .description = "Registro completo de la tabla cab",
    .parameters = parameters,
    .data = ReplyData::none,
    .execute = read,
};

} // namespace commands
