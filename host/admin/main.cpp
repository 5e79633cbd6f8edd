// vtws-admin COMMAND ARGUMENTS: creates company databases and keeps them in shape.

#include "database_commands.hpp"
#include "service_commands.hpp"

#include "core/error_record.hpp"
#include "dictionary/database_version.hpp"
#include "upgrade/upgrade.hpp"

#include <algorithm>
#include <iostream>
#include <vector>

namespace {

struct Command {
    std::string_view name;
    std::string_view arguments; // as the usage shows them, one word each
    std::string_view purpose;
    int (*run)(admin::Arguments arguments); // 0, or a recorded error
};

constexpr Command commands[] = {
    {"create", "DATABASE", "makes a new database for one company", admin::create_database},
    {"create", "--companies DATABASE", "makes one that keeps several companies apart",
     admin::create_database_of_companies},
    {"check", "DATABASE",
     "brings it up to date, and its tables, columns and indexes in line with this program",
     admin::check_database},
    {"reindex", "DATABASE", "drops all indexes and makes them anew", admin::regenerate_indexes},
    {"company", "DATABASE NUMBER NAME", "adds a company, which can then be activated", admin::add_company},
    {"token-keys", "FOLDER", "makes the keys that sign access tokens and check them", admin::make_token_keys},
    {"token", "--key FILE --expires SECONDS", "prints an access token signed with the private key",
     admin::print_token},
};

int show_usage()
{
    std::cerr << "usage:\n";
    for (auto& command : commands)
        std::cerr << "  vtws-admin " << command.name << ' ' << command.arguments << "\n      "
                  << command.purpose << '\n';
    std::cerr << "\nDATABASE is a line such as \"/srv/company.db (SQLITE)\", or a whole connection string.\n";
    return 2;
}

} // namespace

int main(int count, char** words)
{
    std::vector<std::string> arguments(words + std::min(count, 2), words + count);
    auto command = std::ranges::find_if(commands, [&](const Command& known) {
        return count > 1 && known.name == words[1] &&
               std::ssize(arguments) == 1 + std::ranges::count(known.arguments, ' ');
    });
    if (command == std::end(commands))
        return show_usage();
    dictionary::set_database_upgrade(upgrade::upgrade_database);
    if (command->run(arguments) == 0)
        return 0;
    std::cerr << core::last_error().message << '\n';
    return 1;
}
