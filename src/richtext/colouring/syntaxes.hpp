#pragma once

#include "richtext/colouring.hpp"

namespace richtext {

const Syntax& listing_syntax(Listing listing);

} // namespace richtext
