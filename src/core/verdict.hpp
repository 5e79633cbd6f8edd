#pragma once

namespace core {

// The answer to "may this be done?" or "may this be accepted?". Unless it is allowed, the reason is
// in the last-error record: a rule that refuses it, or a question that could not be asked.
enum class [[nodiscard]] Verdict{allowed, refused, failed};

} // namespace core
