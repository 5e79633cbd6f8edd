#pragma once

#include "service/errors.hpp"
#include "service/validators.hpp"
#include "variant/bundle.hpp"

#include <optional>
#include <span>
#include <string_view>

namespace service {

enum class ParameterType {
    text,
    integer,
    positive_integer,
    decimal,
    boolean,
    object,
    array,
    date,
    time,
    binary,
    variant,
    none,
};

enum class Presence { optional, required };

// A request parameter that a command reads, or a field of its reply. Requests are checked
// against these, and the interface description is made of them.
struct HttpParam {
    std::string_view name; // also its path under the request's parameters
    std::string_view title;
    ParameterType type;
    Presence presence;
    std::string_view description;
    const Validator& validator;
    std::span<const HttpParam> members = {}; // of an object or of an array's elements; only described
};

using Parameters = std::span<const HttpParam>;

// A parameter that is read although no declaration of the command names it: clients count on it.
struct Undeclared {
    std::string_view name;
};

// Commands name what they read by its declaration.
struct ParameterName {
    std::string_view text;
    bool is_declared;

    constexpr ParameterName(const HttpParam& declared)
        : text(declared.name)
        , is_declared(true)
    {
    }
    constexpr ParameterName(Undeclared parameter)
        : text(parameter.name)
        , is_declared(false)
    {
    }
};

// The last failure of the list, if any; every one is logged.
std::optional<coded_exception> find_fault(const vti::ibundle& request, Parameters declared);
// Throws it.
void validate_parameters(const vti::ibundle& request, Parameters declared);

// Whether a parameter says nothing. Attributes of an empty element of XML say something that no command
// reads, unless they only describe it.
bool is_left_empty(const vti::avariant& value);

// A parameter that is a list. A single value serves for a list of one: XML does not tell them apart.
vti::ivarray list_in(const vti::ibundle& parameters, std::string_view name);

// A parameter that is yes or no, in any letter case, as accepts_boolean lets it pass.
bool flag_in(const vti::ibundle& parameters, std::string_view name, bool missing = false);

vti::ivarray describe_parameters(Parameters declared);
vti::ibundle describe_error(const coded_exception& error);

// The fields of an entry in a list's "orden" parameter.
extern const HttpParam order_parameters[2];
// The fields of a user in the commands that write users.
extern const HttpParam user_node_parameters[8];

} // namespace service
