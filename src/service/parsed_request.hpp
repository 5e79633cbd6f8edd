#pragma once

#include "service/request.hpp"
#include "variant/bundle.hpp"

#include <optional>
#include <string>
#include <string_view>

namespace service {

struct ParsedRequest {
    std::string command;
    int version = 0;
    vti::ibundle head;
    vti::ibundle parameters; // the body's "request.parameters"
};

// Nothing when the request is not meant for this application: both its head, when it names one,
// and its body must name it.
std::optional<ParsedRequest> parse_request(const Request& request, std::string_view application);

// The application that a request names in its head, else in its body; empty when none.
std::string application_of(const Request& request);

// Each value of a document takes fifty times the memory of its shortest text, and what XML declares
// may unfold without end. Strangers send bodies too, so this is asked before one is read.
bool is_of_modest_size(std::string_view body);

// JSON between braces or brackets, XML between angle brackets. False when the text is neither,
// or of no modest size.
bool read_body(std::string_view text, vti::ibundle& document);

} // namespace service
