#pragma once

#include "variant/dates.hpp"

#include <concepts>
#include <iosfwd>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <variant>

namespace vti {

class avariant;
class ibundle;
class ivarray;

// The bytes of a binary column and those of a memo.
struct ibinary {
    std::string bytes;
};
struct imemo {
    std::string bytes;
};

// Thrown for reading an empty value; one of another type throws a plain std::bad_cast.
struct empty_value : std::bad_cast {
    const char* what() const noexcept override { return "empty value"; }
};

// Orders keys without regard to the case of ASCII letters.
struct KeyOrder {
    using is_transparent = void;
    bool operator()(std::string_view left, std::string_view right) const noexcept;
};

// Owns a value on the heap and copies it along; serves types that are not complete yet.
template <typename T>
class Box {
public:
    Box() = default;
    explicit Box(T value)
        : value_(std::make_unique<T>(std::move(value)))
    {
    }
    Box(const Box& other)
        : value_(other ? std::make_unique<T>(*other) : nullptr)
    {
    }
    Box(Box&&) noexcept = default;
    Box& operator=(Box other) noexcept
    {
        value_ = std::move(other.value_);
        return *this;
    }
    explicit operator bool() const { return static_cast<bool>(value_); }
    T& operator*() const { return *value_; }
    T* operator->() const { return value_.get(); }

private:
    std::unique_ptr<T> value_;
};

template <typename T>
concept Boxed = std::same_as<T, ibundle> || std::same_as<T, ivarray> || std::same_as<T, avariant>;

template <typename T>
concept WholeNumber = std::integral<T> && !std::same_as<T, bool> && !std::same_as<T, char>;

// One value of a request or a reply: nothing, a text, a number, a date, a bundle, an array ...
// Every whole number is held as a std::int64_t, every real one as a double.
class ivariant {
public:
    ivariant() noexcept;
    template <std::same_as<bool> Boolean> // a pointer is none
    ivariant(Boolean value);
    ivariant(char value);
    ivariant(std::int64_t value);
    template <WholeNumber Number>
    ivariant(Number value)
        : ivariant(static_cast<std::int64_t>(value))
    {
    }
    ivariant(double value);
    ivariant(std::string value);
    ivariant(std::string_view value);
    ivariant(const char* value);
    ivariant(ibinary value);
    ivariant(imemo value);
    ivariant(icalendar value);
    ivariant(idate value);
    ivariant(itime value);
    ivariant(ibundle value);
    ivariant(ivarray value);

    ivariant(const ivariant& other);
    ivariant(ivariant&& other) noexcept;
    ivariant& operator=(const ivariant& other);
    ivariant& operator=(ivariant&& other) noexcept;
    ~ivariant();

    template <typename T>
    void set(T value)
    {
        *this = ivariant(std::move(value));
    }
    void set(avariant value); // holds it with its attributes, which a mere assignment leaves behind
    void clear();

    bool is_null() const { return value_.index() == 0; }
    template <typename T>
    bool is() const
    {
        return std::holds_alternative<Held<T>>(value_);
    }
    bool is_number() const;       // a boolean counts, a character does not
    bool is_numeric_text() const; // prints as an optional sign, digits and perhaps a point with digits
    bool is_empty_text() const;   // prints as nothing

    // The held value, or null when it is of another type.
    template <typename T>
    const T* get_if() const
    {
        const Held<T>* held = std::get_if<Held<T>>(&value_);
        if constexpr (Boxed<T>)
            return held ? &**held : nullptr;
        else
            return held;
    }
    template <typename T>
    T* get_if()
    {
        return const_cast<T*>(std::as_const(*this).template get_if<T>());
    }

    // The same, but another type throws.
    template <typename T>
    const T& get() const
    {
        if (const T* held = get_if<T>())
            return *held;
        fail();
    }
    template <typename T>
    T& get()
    {
        return const_cast<T&>(std::as_const(*this).template get<T>());
    }

    // Whatever is held, as a text. A real number has six decimals, a bundle looks like JSON
    // without being it: replies are written by JsonFormat.
    std::string to_string() const;
    void append_to(std::string& text) const; // the same at the end of a text
    // Reads a text as far as it is a number. Throws std::invalid_argument when it begins with
    // none, std::out_of_range beyond 32 bits.
    int to_long() const;
    // Knows "TRUE", "true", "1", "si", "verdadero" and their contraries.
    bool to_bool() const;

private:
    template <typename T>
    using Held = std::conditional_t<Boxed<T>, Box<T>, T>;

    [[noreturn]] void fail() const;

    std::variant<std::monostate, std::string, std::int64_t, double, bool, char, idate, itime, icalendar,
                 ibinary, imemo, Box<ibundle>, Box<ivarray>, Box<avariant>>
        value_;
};

// Prints an empty value as NULL.
std::ostream& operator<<(std::ostream& output, const ivariant& value);

// A value with named attributes: a member of a bundle or an element of an array. Only values read
// from XML have attributes, and those that a reply leaves out ("excluded").
class avariant : public ivariant {
public:
    using Attributes = std::map<std::string, ivariant, KeyOrder>;

    avariant() = default;
    using ivariant::ivariant;
    avariant(ivariant value)
        : ivariant(std::move(value))
    {
    }

    const Attributes& attributes() const;
    const ivariant* find_attribute(std::string_view name) const;
    void add_attribute(std::string_view name, ivariant value); // the first of a name stays

private:
    Box<Attributes> attributes_;
};

} // namespace vti
