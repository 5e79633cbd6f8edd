#pragma once

namespace database {

// The answer to "may this be done?". Unless it is allowed, the reason is in the last-error record:
// a rule that refuses it, or a question to the database that failed.
enum class [[nodiscard]] Verdict { allowed, refused, failed };

} // namespace database
