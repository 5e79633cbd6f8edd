#pragma once

#include <concepts>
#include <optional>
#include <utility>

namespace core {

// After any failure the reason is in the last-error record.

// The answer to "may this be done?" or "may this be accepted?": refused by a rule, or the question
// could not be asked.
enum class [[nodiscard]] Verdict{allowed, refused, failed};

// The answer of a step that no rule can refuse: `if (!write(row)) return Status::failed;`. The 0 or -1 of
// a lower floor becomes one by itself, so that `return error_text(reason);` ends such a step.
class [[nodiscard]] Status {
public:
    static const Status done, failed;

    constexpr Status(std::same_as<int> auto result)
        : is_done_{result == 0}
    {
    }
    explicit constexpr operator bool() const { return is_done_; }
    constexpr bool operator==(const Status&) const = default;

    // For those who still pass on 0 or -1
    constexpr operator int() const { return is_done_ ? 0 : -1; }
    constexpr bool operator==(std::same_as<int> auto result) const { return is_done_ == (result == 0); }

private:
    bool is_done_;
};
inline constexpr Status Status::done{0};
inline constexpr Status Status::failed{-1};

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
    operator Status() const { return value_ ? Status::done : Status::failed; }
    const Value& operator*() const& { return *value_; }
    Value&& operator*() && { return *std::move(value_); }
    const Value* operator->() const { return &*value_; }

private:
    Read() = default;

    std::optional<Value> value_;
};

// For those who still tell a failure by an id of -1
inline int id_or_failure(const Read<int>& id)
{
    return id ? *id : -1;
}

} // namespace core
