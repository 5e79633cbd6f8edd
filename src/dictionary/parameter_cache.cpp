#include "dictionary/parameter_cache.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/audit_log.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/company_parameters.hpp"
#include "dictionary/store_all.hpp"

#include <utility>

namespace dictionary {

using namespace core;

// A code that the table of parameters lacks is a mistake in the program. Nobody is to count on its 0.
std::string ParameterCache::usual_value(std::string_view code)
{
    if (std::optional<std::string> usual = parameter_default(code))
        return *std::move(usual);
    error_printf("%s (%s)", translate("Parámetro desconocido"), code);
    database_.count_failed_read();
    return {};
}

// What was read in a transaction that has been undone.
void ParameterCache::forget_undone()
{
    if (std::exchange(stamp_, database_.stamp()) != database_.stamp())
        values_.clear();
}

// The value of the row, or what the given function says when there is none.
template <typename Default>
std::string ParameterCache::find_parameter(std::string_view code, Default otherwise)
{
    if (code.empty() || !database_.is_open())
        return std::string{otherwise()};
    forget_undone();
    std::string key = str_lower(code);
    if (auto known = values_.find(key); known != values_.end())
        return known->second;

    std::vector<std::string> values;
    if (database_.query_lists(
            {"select dat from cab where cod=? and emp=?", code, database_.current_company()}, values) != 0)
    {
        database_.count_failed_read();
        return std::string{otherwise()}; // not read is not absent: the next call asks again
    }
    return values_[key] = values.size() == 1 ? values.front() : std::string{otherwise()};
}

int ParameterCache::get_parameter_int(std::string_view code)
{
    return text_to_int(find_parameter(code, [&] { return usual_value(code); }));
}

double ParameterCache::get_parameter_double(std::string_view code)
{
    return text_to_double(find_parameter(code, [&] { return usual_value(code); }));
}

std::string ParameterCache::get_parameter_text(std::string_view code)
{
    return find_parameter(code, [&] { return usual_value(code); });
}

int ParameterCache::get_parameter_int_or(std::string_view code, int otherwise)
{
    return text_to_int(find_parameter(code, [&] { return int_to_text_grouped(otherwise); }));
}

std::string ParameterCache::get_parameter_text_or(std::string_view code, std::string_view otherwise)
{
    return find_parameter(code, [&] { return otherwise; });
}

Status ParameterCache::get_parameter_long_text(std::string_view code, std::string& text)
{
    text.clear();
    if (code.empty())
        return Status::done;
    TableDefinition cab = database_.table("cab");
    const Read<int> id = cab.find_id_by_keys(database_.current_company(), code);
    Cvar value;
    if (!id || !cab.read_column(*id, "datbin", value))
        return Status::failed;
    text = core::as_utf8(value.text());
    return Status::done;
}

Status ParameterCache::renew(const std::vector<std::string>& codes)
{
    Statement query{"select cod,dat from cab where emp=?", database_.current_company()};
    for (std::string_view before = " and cod in ("; const std::string& code : codes) {
        query.add(before).add("?", code);
        before = ",";
    }
    database::ValueRows rows;
    if (database_.query_values(query.add(")"), rows) != 0)
        return Status::failed;
    forget_undone();
    for (const std::string& code : codes)
        values_[str_lower(code)] = usual_value(code);
    for (auto& row : rows)
        values_[str_lower(row[0].to_text())] = row[1].to_text();
    return Status::done;
}

int ParameterCache::get_database_int(std::string_view code, int otherwise)
{
    std::string value = get_database_text(code);
    return value.empty() ? otherwise : text_to_int(value);
}

std::string ParameterCache::get_database_text(std::string_view code)
{
    Cvar value;
    if (database_.query_scalar({"select dat from cab where emp=? and cod=?", whole_database, code}, value) !=
        0)
        database_.count_failed_read();
    return value.to_text();
}

Status ParameterCache::set_parameter(std::string_view code, std::string_view value, int company, Audit audit)
{
    if (code.empty())
        return Status::done;
    if (company == current_company)
        company = database_.current_company();
    values_.erase(str_lower(code));

    return store_all(database_, [&]() -> Status {
        TableDefinition cab = database_.table("cab");
        Read<int> id = cab.find_id_by_keys(company, code);
        if (id && *id == 0)
            id = cab.create_record({{"emp", company}, {"cod", code}});
        if (!id || !cab.write_column(*id, "dat", value))
            return Status::failed;
        return audit == Audit::write ? write_audit_row(code, value, company) : Status::done;
    });
}

Status ParameterCache::set_database_parameter(std::string_view code, int value)
{
    return set_parameter(code, int_to_text_grouped(value), whole_database);
}

Status ParameterCache::write_audit_row(std::string_view code, std::string_view value, int company)
{
    std::string text = text_printf("%s<=%s", company == whole_database ? "[CONFIGBD]" : "", value);
    return AuditLogger{database_}.log(
        {.operation = AuditOperation::parameter_change, .table = "cab", .code = code, .description = text});
}

void ParameterCache::clear()
{
    values_.clear();
    settings_ = {};
}

} // namespace dictionary
