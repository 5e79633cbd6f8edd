#pragma once

#include "richtext/layout.hpp"
#include "richtext/rtf.hpp"

namespace report {

// An RTF value, set in lines at the width of its cell.
struct RichValue {
    richtext::RichDocument document;
    richtext::RichLayout layout;

    RichValue(std::string_view rtf, const drawing::Cdibdc& context, int width)
        : document(richtext::read_rtf(rtf))
        , layout(document, context, width)
    {
    }
};

// The lines of it that one cell shows.
struct RichPart {
    std::shared_ptr<const RichValue> value;
    richtext::Position from;
    richtext::Position to;
};

} // namespace report
