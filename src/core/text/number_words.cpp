#include "core/text/number_words.hpp"

#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"

#include <array>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <utility>

namespace core {

namespace {

// "UN" and "VEINTIUN" stand before a masculine noun, "UNO" and "VEINTIUNO" alone.
enum class Form { alone, before_noun };

constexpr std::array<std::string_view, 30> units = {
    "",           "",           "DOS",        "TRES",         "CUATRO",      "CINCO",      "SEIS",
    "SIETE",      "OCHO",       "NUEVE",      "DIEZ",         "ONCE",        "DOCE",       "TRECE",
    "CATORCE",    "QUINCE",     "DIECISEIS",  "DIECISIETE",   "DIECIOCHO",   "DIECINUEVE", "VEINTE",
    "",           "VEINTIDOS",  "VEINTITRES", "VEINTICUATRO", "VEINTICINCO", "VEINTISEIS", "VEINTISIETE",
    "VEINTIOCHO", "VEINTINUEVE"};
constexpr std::array<std::string_view, 10> tens = {"",          "",        "",        "TREINTA", "CUARENTA",
                                                   "CINCUENTA", "SESENTA", "SETENTA", "OCHENTA", "NOVENTA"};
constexpr std::array<std::string_view, 10> hundreds = {
    "",         "CIENTO",    "DOSCIENT",  "TRESCIENT", "CUATROCIENT",
    "QUINIENT", "SEISCIENT", "SETECIENT", "OCHOCIENT", "NOVECIENT"};

class Words {
public:
    explicit Words(Gender gender)
        : gender_(gender)
    {
    }

    void add(std::string_view word) { text_.append(translate(word)).append(" "); }

    // Below a million.
    void add_group(int number, Form form)
    {
        int thousands = number / 1000;
        if (thousands == 1 && language_is_english()) {
            text_ += "ONE THOUSAND ";
        } else if (thousands > 0) {
            if (thousands > 1)
                add_below_thousand(thousands, Form::before_noun); // MIL is one
            add("MIL");
        }
        add_below_thousand(number % 1000, form);
    }

    // Millions and billions are masculine, whatever they count.
    void add_scale(int number, std::string_view one, std::string_view many)
    {
        if (number == 0)
            return;
        Gender gender = std::exchange(gender_, Gender::masculine);
        add_group(number, Form::before_noun);
        gender_ = gender;
        add(number == 1 ? one : many);
    }

    std::string text() const { return str_rtrim(text_); }

private:
    void add_below_thousand(int number, Form form)
    {
        if (number == 100 && language_is_english()) {
            text_ += "ONE HUNDRED ";
        } else if (number == 100) {
            add("CIEN");
        } else {
            if (number >= 200)
                add(std::string{hundreds[number / 100]} + (gender_ == Gender::feminine ? "AS" : "OS"));
            else if (number > 100)
                add(hundreds[1]);
            if (number % 100 != 0)
                add(below_hundred(number % 100, form));
        }
    }

    std::string below_hundred(int number, Form form) const
    {
        std::string_view one = gender_ == Gender::feminine ? "UNA" : form == Form::before_noun ? "UN" : "UNO";
        if (number == 1)
            return std::string{one};
        if (number == 21)
            return "VEINTI" + std::string{one};
        if (number < 30)
            return std::string{units[number]};
        std::string word{tens[number / 10]};
        return number % 10 == 0 ? word : word + " Y " + below_hundred(number % 10, form);
    }

    Gender gender_;
    std::string text_;
};

// The decimals are the digits behind the point.
std::string number_to_words(std::int64_t whole, std::string_view decimals, Gender gender)
{
    constexpr std::int64_t million = 1'000'000;
    Words words(gender);
    words.add_scale(static_cast<int>(whole / million / million), "BILLON", "BILLONES");
    words.add_scale(static_cast<int>(whole / million % million), "MILLON", "MILLONES");
    words.add_group(static_cast<int>(whole % million), decimals.empty() ? Form::before_noun : Form::alone);
    if (!decimals.empty()) {
        if (whole == 0)
            words.add("CERO");
        words.add("CON");
        for (std::size_t zeros = decimals.find_first_not_of('0'); zeros > 0; --zeros)
            words.add("CERO");
        words.add_group(text_to_int_plain(decimals), Form::before_noun);
    }
    return words.text();
}

} // namespace

std::string int_to_words(int value, Gender gender)
{
    return number_to_words(std::abs(std::int64_t{value}), {}, gender);
}

std::string double_to_words(double value, int decimals, Gender gender)
{
    constexpr int most_decimals = 6;
    if (decimals < 0) { // those that the number holds
        decimals = most_decimals;
        const double step = std::nextafter(std::abs(value), HUGE_VAL) - std::abs(value);
        while (decimals > 0 && 2 * step > std::pow(10, -decimals)) // or rounding would make up a last one
            --decimals;
    }
    decimals = std::min(decimals, most_decimals);
    value = std::abs(round_to_decimals(decimals, value));
    if (!(value < 1e18))
        return "********";
    std::string printed = text_printf("%.*f", decimals, value);
    std::string_view digits = std::string_view{printed}.substr(printed.size() - decimals);
    return number_to_words(std::strtoll(printed.c_str(), nullptr, 10),
                           digits.substr(0, digits.find_last_not_of('0') + 1), gender);
}

} // namespace core
