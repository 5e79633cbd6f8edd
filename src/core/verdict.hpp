#pragma once

#include <optional>
#include <utility>

namespace core {

// After any failure the reason is in the last-error record.

// The answer to "may this be done?" or "may this be accepted?": refused by a rule, or the question
// could not be asked.
enum class [[nodiscard]] Verdict{allowed, refused, failed};

// The answer of a step that no rule can refuse.
enum class [[nodiscard]] Status{done, failed};

// What was read, and nothing only after a failure: "no row" is a value, such as an id of 0. There is
// no way to take a default for what could not be read, so it never decides what is written.
template <typename Value>
class [[nodiscard]] Read {
public:
    Read(Value value)
        : value_{std::move(value)}
    {
    }
    static Read failed() { return Read{}; }

    explicit operator bool() const { return value_.has_value(); }
    const Value& operator*() const& { return *value_; }
    Value&& operator*() && { return *std::move(value_); }
    const Value* operator->() const { return &*value_; }

private:
    Read() = default;

    std::optional<Value> value_;
};

} // namespace core
