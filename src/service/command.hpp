#pragma once

#include "service/parameters.hpp"

#include <span>
#include <string_view>
#include <vector>

namespace service {

class Call;

// How a request shows that it may run a command.
enum class Credentials {
    none,          // nothing: only for activation, which the host serves to administrators
    key,           // the company's key in "apiKey", which also chooses the company
    key_or_token,  // the same, or an access token while no company is active
    encrypted_key, // the key, and the same encrypted with the company's public key
};

// What a reply's data are before the command fills them.
enum class ReplyData { none, object, array };

// One command of the web API: how it is described, what it reads and what it does.
struct Command {
    std::string_view title;
    std::string_view description;
    Parameters parameters = {};
    Parameters reply = {};
    ReplyData data = ReplyData::object;
    void (*execute)(Call& call) = nullptr;
    int version = 10;
    std::string_view configuration = "Variable DB.DATA en el archivo *.ini";
    std::vector<coded_exception> (*errors)() = nullptr; // those that its description names
};

struct CommandEntry {
    std::string_view name;
    Credentials credentials;
    const Command& command;
};

using Commands = std::span<const CommandEntry>;

const CommandEntry* find_command(Commands commands, std::string_view name); // in any letter case

} // namespace service
