#include "service_commands.hpp"

#include "core/error_record.hpp"
#include "service/cryptography.hpp"

#include <algorithm>
#include <charconv>
#include <iostream>
#include <optional>

namespace admin {

using dictionary::CompanyDatabase;

namespace {

std::optional<int> whole_number(const std::string& text)
{
    int number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error == std::errc{} && end == text.data() + text.size())
        return number;
    core::error_text("not a whole number: " + text);
    return std::nullopt;
}

} // namespace

int add_company(Arguments arguments)
{
    std::optional<int> number = whole_number(arguments[1]);
    if (number && *number < 1)
        return core::error_text("companies are numbered from 1");
    if (arguments[2].empty())
        return core::error_text("a company needs a name");
    CompanyDatabase database;
    if (!number || !database.open_company_database(connection_string(arguments[0])))
        return -1;
    std::vector<int> numbers;
    if (database.query_int_list("select numemp from auxemp", numbers) != 0)
        return -1;
    if (std::ranges::count(numbers, *number) != 0)
        return core::error_text("company " + arguments[1] + " is there already");
    // The books of 7, 1007 and 2007 go when consolidation company 7 is deleted.
    const core::Read<int> consolidations = database::read_value<int>(
        database, {"select count(*) from c_emp where numdes=? and numdes<>0", *number % 1000});
    if (!consolidations)
        return -1;
    if (*consolidations != 0)
        return core::error_text("number " + arguments[1] + " belongs to a consolidation company");
    if (!numbers.empty() && !database.is_multi_company())
        return core::error_text(
            "this database is for one company: a second one would see the data of the first.\n"
            "\"vtws-admin create --companies\" makes a database for several.");
    const core::Read<int> created = database.table("auxemp").create_record(
        {{"cod", arguments[1]}, {"res", arguments[2]}, {"numemp", *number}, {"desact", 0}, {"fecbaj", 0}});
    return created ? 0 : -1;
}

int make_token_keys(Arguments arguments)
try {
    service::write_token_keys(arguments[0]);
    return 0;
} catch (const std::exception& error) {
    return core::error_text(error.what());
}

int print_token(Arguments arguments)
try {
    if (arguments[0] != "--key" || arguments[2] != "--expires")
        return core::error_text("token takes --key FILE --expires SECONDS");
    std::optional<int> seconds = whole_number(arguments[3]);
    if (!seconds)
        return -1;
    auto expires = std::chrono::system_clock::now() + std::chrono::seconds{*seconds};
    std::cout << service::make_access_token(arguments[1], expires) << '\n';
    return 0;
} catch (const std::exception& error) {
    return core::error_text(error.what());
}

} // namespace admin
