#pragma once

#include "variant/format.hpp"

namespace vti {

// XML: an element is a member, equal neighbours are an array, attributes stay with their value.
// Text between elements is a member without a name. Nothing outside the text is ever loaded.
class XmlFormat : public Format {
public:
    void write_to(const ibundle& document, std::string& text) const override;

protected:
    // Throws std::runtime_error with a report when the text is no XML. The report quotes the text.
    int parse(std::string_view text, ibundle& document) const override;

private:
    void append_member(std::string_view name, const avariant& value, std::string& text) const;
    void append_content(std::string_view name, const ivariant& value, std::string& text) const;
};

} // namespace vti
