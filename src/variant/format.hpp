#pragma once

#include "variant/bundle.hpp"

#include <map>
#include <string>
#include <string_view>

namespace vti {

class Path;

// Documents as texts. Reading adds to what a bundle holds, writing to what a text holds.
class Format {
public:
    virtual ~Format() = default;

    // 0 when the text was read. One that is not valid UTF-8 is taken as Windows-1252.
    int read(std::string_view text, ibundle& document) const;
    virtual void write_to(const ibundle& document, std::string& text) const = 0;
    std::string write(const ibundle& document) const;

    int read_file(const Path& path, ibundle& document) const; // 1 when there is none
    // Makes missing folders. When it fails, the old file stays; -1 with the recorded error.
    int write_file(const ibundle& document, const Path& path) const;

    // Members by key that are written under another name.
    std::map<std::string, std::string, std::less<>> names;

protected:
    virtual int parse(std::string_view text, ibundle& document) const = 0; // valid UTF-8
    std::string_view name_of(std::string_view key) const;
};

} // namespace vti
