#pragma once

#include <concepts>
#include <optional>
#include <utility>

namespace core {

// After any failure the reason is in the last-error record.

// The answer to "may this be done?" or "may this be accepted?": refused by a rule, or the question
// could not be asked.
enum class [[nodiscard]] Verdict{allowed, refused, failed};

// The answer of a step: `if (!write(row)) return Status::failed;`. One that a rule ends has failed too,
// unless its callers go on after a refusal: then it answers a Verdict. The 0 or -1 of a lower floor becomes
// one by itself, so that `return error_text(reason);` ends such a step.
class [[nodiscard]] Status {
public:
    static const Status done, failed;

    constexpr Status(std::same_as<int> auto result)
        : is_done_{result == 0}
    {
    }
    explicit constexpr operator bool() const { return is_done_; }
    constexpr bool operator==(const Status&) const = default;
    bool operator==(std::same_as<int> auto) const = delete; // `if (!write(row))`

private:
    bool is_done_;
};
inline constexpr Status Status::done{0};
inline constexpr Status Status::failed{-1};

// Of what no rule can refuse.
constexpr Verdict verdict_after(Status status)
{
    return status ? Verdict::allowed : Verdict::failed;
}

// Of a step that goes on only when it is allowed.
constexpr Status status_after(Verdict verdict)
{
    return verdict == Verdict::allowed ? Status::done : Status::failed;
}

// Lets a function that runs steps, to store them or undo them, run a change that may be refused.
template <typename Run, typename Change>
Verdict verdict_through(Run run, Change change)
{
    Verdict verdict = Verdict::failed;
    const Status status = run([&] {
        verdict = change();
        return status_after(verdict);
    });
    return verdict == Verdict::refused ? verdict : verdict_after(status);
}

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

    // Not of yes and no: `if (has_lines)` would be true also when the answer is no.
    explicit operator bool() const requires(!std::same_as<Value, bool>) { return was_read(); }
    bool was_read() const { return value_.has_value(); }
    operator Status() const { return value_ ? Status::done : Status::failed; }
    // These throw after a failure that nobody asked about.
    const Value& operator*() const& { return value_.value(); }
    Value&& operator*() && { return std::move(value_).value(); }
    const Value* operator->() const { return &value_.value(); }

private:
    Read() = default;

    std::optional<Value> value_;
};

} // namespace core
