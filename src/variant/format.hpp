#pragma once

#include "variant/bundle.hpp"

#include <map>
#include <string>
#include <string_view>

namespace vti {

// Documents as texts. Reading adds to what a bundle holds, writing to what a text holds.
class Format {
public:
    virtual ~Format() = default;

    // 0 when the text was read.
    virtual int read(std::string_view text, ibundle& document) const = 0;
    virtual void write_to(const ibundle& document, std::string& text) const = 0;
    std::string write(const ibundle& document) const;

    // Members by key that are written under another name.
    std::map<std::string, std::string, std::less<>> names;

protected:
    std::string_view name_of(std::string_view key) const;
};

} // namespace vti
