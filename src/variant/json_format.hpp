#pragma once

#include "variant/format.hpp"

namespace vti {

// JSON as the clients of this system know it: an empty value is "", a boolean 1 or 0, a date a
// text of digits, and "/" is written "\/". A text whose top level is an array is read into the
// member "json-array".
class JsonFormat : public Format {
public:
    void write_to(const ibundle& document, std::string& text) const override;
    std::string write_value(const ivariant& value) const;

    bool booleans_as_numbers = true;

protected:
    int parse(std::string_view text, ibundle& document) const override; // 1 when nothing was read

private:
    void append_bundle(const ibundle& document, std::string& text) const;
    void append_array(const ivarray& array, std::string& text) const;
    void append_value(const ivariant& value, std::string& text) const;
};

} // namespace vti
