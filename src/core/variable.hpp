#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

namespace core {

// One typed value: a cell of a query's result, a value bound to a statement, a field to write.
class Cvar {
public:
    // The codes are visible in messages and stored layouts.
    enum class Type : std::uint8_t {
        empty = 0, // also a database's NULL
        short_integer = 2,
        integer = 3,
        single = 4,
        real = 5,
        date_time = 7, // days since 30 December 1899, the fraction is the time of day
        boolean = 11,
        character = 16,
        bytes = 17,
        date = 19, // yyyymmdd
        time = 23, // hhmmss
        text = 30,
    };

    Cvar() = default;
    Cvar(int value)
        : type_(Type::integer)
        , value_(value)
    {
    }
    Cvar(double value, int decimals = -1) { set_double(value, decimals); }
    Cvar(std::string value)
        : type_(Type::text)
        , value_(std::move(value))
    {
    }
    Cvar(std::string_view value)
        : Cvar(std::string{value})
    {
    }
    Cvar(const char* value)
        : Cvar(std::string{value})
    {
    }
    Cvar(bool) = delete; // a database has no one idea of a boolean: say 1 or 0

    void clear() { *this = {}; }
    void set_bool(bool value) { set(Type::boolean, value ? 1 : 0); }
    void set_char(char value) { set(Type::character, value); }
    void set_short(short value) { set(Type::short_integer, value); }
    void set_int(int value) { set(Type::integer, value); }
    void set_date(int yyyymmdd) { set(Type::date, yyyymmdd); }
    void set_time(int hhmmss) { set(Type::time, hhmmss); }
    void set_datetime(double days);
    void set_double(double value, int decimals); // -1 decimals: as many as needed
    void set_text(std::string value) { *this = Cvar(std::move(value)); }
    void set_bytes(std::string value);

    // Shown behind a real number, which is divided first unless the divisor is 0. At most four
    // characters.
    void set_unit(std::string_view unit, double divisor = 0);

    Type type() const { return type_; }
    bool is_empty() const { return type_ == Type::empty; }
    int decimals() const { return decimals_; }

    // Conversions never fail: what cannot be converted is 0 or the empty text. Texts are read
    // the way people write numbers ("1.234,5").
    int to_int() const;
    double to_double() const;
    bool to_bool() const { return to_int() != 0; }
    std::string to_text() const;                // numbers as they are printed without grouping
    const std::string& text() const;            // of a text or bytes as it is held, else empty
    int get_text_list(std::string& text) const; // the same, but a number is an error

    // For people, who see nothing where there is a zero. Shown values take their own decimals and
    // the display patterns of dates, edited ones all that they hold.
    enum class Form { shown, edited };
    enum class Digits { grouped, plain };
    std::string format(Form form = Form::shown, Digits digits = Digits::grouped) const;

    enum class Alignment { left = 0, right = 2 };
    Alignment default_alignment() const;

    bool operator==(const Cvar&) const = default;

private:
    struct Real {
        double value = 0;
        double divisor = 0;
        std::array<char, 16> unit{}; // four characters of UTF-8, filled up with zeros
        bool operator==(const Real&) const = default;
    };

    void set(Type type, int value);
    std::string format_real(Form form, Digits digits) const;

    Type type_ = Type::empty;
    std::int8_t decimals_ = -1;
    std::variant<std::monostate, int, Real, std::string> value_;
};

} // namespace core
