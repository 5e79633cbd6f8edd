#pragma once

#include "service/errors.hpp"
#include "variant/bundle.hpp"

#include <string>
#include <string_view>

namespace service {

// A reply while it is made: status, version and data in one document, with the header lines that
// travel beside it. Its text is the envelope that the host opens.
class Response {
public:
    // Clients must not see SQL; whoever asks for information on the module may.
    enum class ErrorTexts { masked, plain };
    explicit Response(ErrorTexts error_texts = ErrorTexts::masked);

    void set_error(const coded_exception& status); // success, too, is a status
    std::string shown_text(const coded_exception& status) const;
    void set_version(int version);
    void set_version_name(std::string_view name);
    void set_version_code(int code);
    void set_command(std::string_view name);
    void set_head(std::string_view name, vti::ivariant value);
    void set_headers(); // those of a reply that a command gave

    // What the command answers; made when it is not there yet.
    vti::ibundle& data();
    vti::ivarray& data_array();

    const vti::ibundle& document() const { return document_; }
    std::string envelope() const;

private:
    vti::ivariant& member(std::string_view name);

    ErrorTexts error_texts_;
    vti::ibundle document_;
    vti::ibundle head_;
};

} // namespace service
