#pragma once

#include "variant/format.hpp"

namespace vti {

// What tells one text of "name separator value" items from another. Where a line end ends an
// item, CR and LF both do.
struct KeyValueRules {
    char separator = ':';
    char terminator = '\n';
    bool trim = true;       // blanks around names and values
    bool keep_last = false; // a last item that nothing ends
    bool comments = false;  // between items: "//" to the line end and "/*" to "*/"
};

// Flat texts of settings. Keys are taken whole, values are texts, nothing is escaped. An item
// without a separator says nothing and is passed over.
class KeyValueFormat : public Format {
public:
    explicit KeyValueFormat(const KeyValueRules& rules = {})
        : rules_(rules)
    {
    }
    void write_to(const ibundle& document, std::string& text) const override;

protected:
    int parse(std::string_view text, ibundle& document) const override;

private:
    KeyValueRules rules_;
};

// The head lines of a request, "application: VAREROZUR".
struct HeaderFormat : KeyValueFormat {
    HeaderFormat()
        : KeyValueFormat({.separator = ':', .terminator = '\n', .keep_last = true})
    {
    }
};

// Session values, "a=1&b=2&". Every pair is written with its "&"; a last one without it was cut
// and is not read.
struct QueryFormat : KeyValueFormat {
    QueryFormat()
        : KeyValueFormat({.separator = '=', .terminator = '&', .trim = false})
    {
    }
};

struct IniFormat : KeyValueFormat {
    IniFormat()
        : KeyValueFormat({.separator = '=', .terminator = '\r', .keep_last = true, .comments = true})
    {
    }
};

} // namespace vti
