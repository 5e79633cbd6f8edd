#include "commands/cab_records.hpp"

#include "core/text/characters.hpp"
#include "service/cab_record.hpp"
#include "service/call.hpp"
#include "service/company_keys.hpp"
#include "variant/json_format.hpp"

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

constexpr HttpParam code{"cod", "código", text, required, "Código del registro", accepts_nonempty_text};
constexpr HttpParam company{"emp",    "Número empresa",       integer,
                            optional, "Número de la empresa", accepts_number};
constexpr Undeclared any_company{company.name}; // declared only where rows are written
constexpr Undeclared row_id{"ide"};
constexpr Undeclared own_key{"apiKey"}; // of the credentials

// Where a database keeps companies apart, each has its own rows and those of all, under 0 and -99.
void refuse_other_company(const Call& call, int company)
{
    const int own = call.database().current_company();
    if (own != 0 && company > 0 && company != own)
        throw not_authorized_exception();
}

// The service's own rows, "sw_auth_keys" and others, hold keys. They are under the company's number
// also where the database holds one company and all else is under 0.
int company_of_row(const Call& call)
{
    bool is_of_service = core::str_lower(call.text(code)).starts_with("sw_");
    const int company =
        call.integer(any_company, is_of_service ? call.company() : call.database().current_company());
    refuse_other_company(call, company);
    return company;
}

// Tells the service's own rows from all others; those of another company are refused. Engines find
// them also by other spellings, with accents or blanks at the end, so the engine is asked.
bool is_row_of_service(Call& call, int id)
{
    vti::ivariant company =
        call.read_value({"select emp from cab where ide = ? and (cod like 'sw!_%' escape '!' "
                         "or cod in ('sw_auth_keys', 'sw_wso_par'))",
                         id});
    if (!company.is_null() && company.to_long() != call.company())
        throw not_authorized_exception();
    return !company.is_null();
}

constexpr HttpParam read_parameters[] = {code};

void read(Call& call)
{
    CabRecord record = read_cab(call, company_of_row(call), call.text(code));
    if (is_row_of_service(call, record.ide)) {
        vti::ibundle document = record.read_json();
        if (document.find_bundle("my_auth_keys")) {
            document.child_bundle("my_auth_keys").erase("private_key");
            record.write_json(document);
        }
    }
    call.reply().data() = record.to_bundle();
}

constexpr HttpParam value{"dat", "Dato", text, optional, "Valor del campo del dato", accepts_any};
constexpr HttpParam former_value{"datant", "Dato anterior",           text,
                                 optional, "Valor del dato anterior", accepts_any};
constexpr HttpParam document{"datbin", "Dato binario",           binary,
                             optional, "Valor del dato binario", accepts_any};

constexpr HttpParam put_parameters[] = {
    code, company, value, former_value, document,
};

// Who writes back what was read does not have the private key: it stays.
void keep_private_key(CabRecord& record, const CabRecord& stored)
{
    vti::ibundle old_document, document = record.read_json();
    vti::JsonFormat{}.read(stored.datbin, old_document); // what cannot be read holds none
    std::string key = old_document.get_string("my_auth_keys.private_key", {}, '.');
    if (key.empty())
        return;
    vti::ibundle& keys = document.child_bundle("my_auth_keys");
    if (keys.get_string("private_key").empty())
        keys["private_key"] = key;
    record.write_json(document);
}

// The row that keeps the companies of a database apart is no company's to change.
void refuse_separation_row(Call& call, int id)
{
    if (call.query_long(
            {"select count(*) from cab where ide = ? and emp = ? and lower(rtrim(cod)) = 'emp_multiples'", id,
             dictionary::ParameterCache::whole_database}) != 0)
        throw not_authorized_exception();
}

CabRecord stored_row(Call& call)
{
    if (int id = call.integer(row_id); id != 0) {
        vti::ibundle row = call.read_row({"select * from cab where ide = ?", id});
        if (row.empty())
            throw record_not_found_exception(call.text(code));
        return CabRecord::from_bundle(row);
    }
    return read_cab(call, company_of_row(call), call.text(code));
}

// What the request leaves out of a row that is there stays as it is.
void save_row(Call& call, const CabRecord& record)
{
    database::ColumnValues values{{"cod", record.cod}};
    const std::pair<const HttpParam&, core::Cvar> optional_columns[] = {
        {company, record.emp},
        {value, record.dat},
        {former_value, record.datant},
        {document, record.stored_document()},
    };
    for (const auto& [column, given] : optional_columns)
        if (call.has(column))
            values.set(column.name, given);
    call.save_record("cab", record.ide, values);
}

void put(Call& call)
{
    CabRecord record = CabRecord::from_bundle(call.parameters());
    record.emp = company_of_row(call);
    call.in_transaction([&] {
        // A key that was withdrawn while the request waited must not write itself back.
        if (company_of_key(call, call.text(own_key)) != call.company())
            throw not_authorized_exception();
        const CabRecord stored = stored_row(call);
        refuse_other_company(call, stored.emp);
        record.ide = stored.ide;
        refuse_separation_row(call, record.ide);
        bool was_of_service = is_row_of_service(call, record.ide);
        if (was_of_service && call.has(document))
            keep_private_key(record, stored);
        if (record.ide == 0)
            save_cab(call, record);
        else
            save_row(call, record);
        refuse_separation_row(call, record.ide);
        if (is_row_of_service(call, record.ide)) {
            std::string key =
                call.query_string({"select dat from cab where ide = ? and cod = 'sw_wso_par'", record.ide});
            check_new_key(call, key, call.company());
        } else if (was_of_service) { // under another code the private key would be a value like any other
            throw not_authorized_exception();
        }
    });
}

} // namespace

const Command read_cab_record{
    .title = "Localiza un registro de la tabla cab",
    .description = "Registro completo de la tabla cab",
    .parameters = read_parameters,
    .data = ReplyData::none,
    .execute = read,
};

const Command put_cab_record{
    .title = "Agrega o actualiza un resgitro de la tabla cab",
    .description = "Agrega o actualiza un registro de la tabla cab",
    .parameters = put_parameters,
    .data = ReplyData::none,
    .execute = put,
};

} // namespace commands
