#pragma once

#include "script/engine/marked_text.hpp"

namespace script {

// A text with its reads marked; one that this thread has met before is not parsed again. One with a syntax
// error stays as it is, for its run to tell. Null when the parser lacks the stack or the memory for it.
std::shared_ptr<const MarkedText> mark_reads(std::string_view text, const Names& member_names);

} // namespace script
