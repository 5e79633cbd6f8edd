/*
 * Pairs checks of a parameter's value with a Spanish description of what they take, and holds the
 * pairs in named constants. The checks build on each other: is_number, length and is_sql_free look
 * at one property, and the templates around them add limits that are fixed at compile time. Each
 * combination is therefore an ordinary function, whose address a Validator can hold. No check
 * keeps anything between calls, so they can run in whatever order.
 */
#include "service/validators.hpp"

#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "variant/bundle.hpp"
#include "variant/text_checks.hpp"

#include <climits>
#include <cstdlib>

namespace service {

namespace {

using vti::ivariant;

// Measures what to_string makes of the value, so a value that is no text has a length too.
std::size_t length(const ivariant& value)
{
    return core::character_count(value.to_string());
}

// Null is ruled out here, so the checks that begin with this one need no test of their own for it.
bool is_number(const ivariant& value)
{
    return !value.is_null() && value.is_numeric_text();
}

// Numbers beyond 32 bits are no number that any parameter takes.
template <int least, int most>
bool is_number_between(const ivariant& value)
{
    // Has to come before the conversion: strtoll gives 0 for a text without digits, which a range
    // that includes 0 would take.
    if (!is_number(value))
        return false;
    // A number too long even for 64 bits comes back as the largest or smallest long long, which
    // still lies outside every range of int. With <1, 12>, "12" passes, and "13" and "99999999999"
    // do not.
    long long number = std::strtoll(value.to_string().c_str(), nullptr, 10);
    return number >= least && number <= most;
}

// Both limits are included. Null is refused even where least is 0, while an empty text then
// passes: <0, 48> means a text that may be empty but has to be there.
template <std::size_t least, std::size_t most>
bool has_length(const ivariant& value)
{
    if (value.is_null())
        return false;
    std::size_t characters = length(value);
    return characters >= least && characters <= most;
}

// Older clients rely on these being refused; what protects the database are bound values.
bool is_sql_free(const ivariant& value)
{
    if (value.is_null())
        return false;
    // The fragments below are in lower case, so the text is brought to it first and "UPDATE" is
    // found as well.
    std::string text = core::str_lower(value.to_string());
    // Fragments are found inside words too: "Reunion" is refused because it contains "union". An
    // empty text contains none of them and passes.
    for (std::string_view fragment : {"update", "insert", "delete", "--", "'", ";", "#", "/*", "union"})
        if (text.find(fragment) != std::string::npos)
            return false;
    return true;
}

// The length is tested first, so a text that is too long is not searched. Whether an empty text
// passes depends on least alone.
template <std::size_t least, std::size_t most>
bool is_short_sql_free(const ivariant& value)
{
    return has_length<least, most>(value) && is_sql_free(value);
}

bool is_past_date(const ivariant& value)
{
    // Keeps negative numbers, and those that do not fit an int, away from the conversion to a
    // date.
    if (!is_number_between<0, INT_MAX>(value))
        return false;
    // As numbers of the form yyyymmdd, dates compare in the order of the calendar: 20240131 is
    // less than 20240201. Equal dates pass.
    return vti::idate::from_yyyymmdd(value.to_long()).yyyymmdd() <= vti::idate{}.yyyymmdd();
}

bool is_zero(const ivariant& value)
{
    return is_number_between<0, 0>(value);
}

// Looks at the form alone: a number of eight characters, or zero in whatever length, which counts
// as a date too.
bool is_date(const ivariant& value)
{
    return is_number(value) && (length(value) == 8 || is_zero(value));
}

// Five characters are enough because a time sent as a number loses its leading zero: 09:30:00
// arrives as 93000, and 10:30:00 as 103000. Zero passes in whatever length.
bool is_time(const ivariant& value)
{
    return is_number(value) && (length(value) == 5 || length(value) == 6 || is_zero(value));
}

bool is_boolean(const ivariant& value)
{
    std::string text = core::str_lower(value.to_string());
    return core::is_one_of(text, "true", "false", "0", "1");
}

// Blanks around the address do not count, because the check sees the trimmed text.
bool is_email(const ivariant& value)
{
    return !value.is_null() && dutil::is_email(core::str_trim(value.to_string()));
}

// Four groups of four digits that begin with a 4, with or without hyphens.
bool is_visa(const ivariant& value)
{
    std::string text = value.to_string();
    // An empty text passes as no card given, but null is refused.
    if (text.empty())
        return !value.is_null();
    int digits = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // A hyphen may only stand between complete groups: not first, not after the last digit,
        // not within a group and not after another hyphen. In "4111-1111-1111-1111" they come at
        // 4, 8 and 12 digits. The test for no digits also protects text[i - 1], as it ends the
        // condition when i is 0.
        if (text[i] >= '0' && text[i] <= '9')
            ++digits;
        else if (text[i] != '-' || digits == 0 || digits == 16 || digits % 4 != 0 || text[i - 1] == '-')
            return false;
    }
    // No text that gets here begins with a hyphen, so text[0] is the first digit.
    return digits == 16 && text[0] == '4';
}

// Gives a check of plain text the signature that Validator needs. The check is a template argument
// because a captured one could not become a function pointer.
template <bool (*check)(std::string_view)>
bool passes(const ivariant& value)
{
    return !value.is_null() && check(value.to_string());
}

} // namespace

// These constants can be used from other files only because the header declares them extern:
// without that, a const at namespace scope stays private to its file.
const Validator accepts_any{[](const ivariant&) { return true; }, "Cualquier valor"};
const Validator accepts_past_date{is_past_date, "Fecha formato aaaammdd. No permite días futuros"};
const Validator accepts_date{is_date, "Fecha formato aaaammdd"};
const Validator accepts_time{is_time, "Hora formato hhmmss"};
const Validator accepts_boolean{is_boolean, "Valor booleano. true, false, o 0, 1"};
const Validator accepts_one_char{has_length<1, 1>, "Un sólo caracter"};
// Has no test for null, unlike has_length<0, 1>: null is judged by the text that it converts to.
const Validator accepts_empty_or_one_char{[](const ivariant& value) { return length(value) <= 1; },
                                          "Vacío o un sólo caracter"};
const Validator accepts_not_null{[](const ivariant& value) { return !value.is_null(); },
                                 "El valor no puede ser nulo"};
// A single value is a list of one, see list_in.
const Validator accepts_nonempty_array{[](const ivariant& value) {
                                           // Null when the value is no array. An array has to have
                                           // an element, whatever that holds; other values must
                                           // not be empty text.
                                           const vti::ivarray* array = value.get_if<vti::ivarray>();
                                           return array ? !array->empty() : !value.is_empty_text();
                                       },
                                       "Vector con al menos un elemento"};
// SIZE_MAX stands for no upper limit.
const Validator accepts_nonempty_text{has_length<1, SIZE_MAX>, "Valor de texto no vacío"};
const Validator accepts_number{is_number_between<INT_MIN, INT_MAX>, "Cualquier valor numérico"};
const Validator accepts_positive{is_number_between<1, INT_MAX>, "Valor numérico positivo mayor que 0"};
const Validator accepts_non_negative{is_number_between<0, INT_MAX>,
                                     "Valor numérico positivo mayor o igual que 0"};
const Validator accepts_text48{has_length<0, 48>, "Texto  de máximo 48 caracteres"};
// An empty text is no number, so it is let through before accepts_number is asked. A change to the
// range of accepts_number applies here too.
const Validator accepts_empty_or_number{
    [](const ivariant& value) { return value.is_empty_text() || accepts_number.accepts(value); },
    "Vacío o cualquier valor numérico"};
const Validator accepts_object{[](const ivariant& value) { return value.is<vti::ibundle>(); },
                               "Estructura de datos"};
const Validator accepts_array{[](const ivariant&) { return true; }, "Array de datos"};
const Validator accepts_email{is_email, "Correo electrónico"};
const Validator accepts_empty_or_email{
    [](const ivariant& value) { return !value.is_null() && (value.is_empty_text() || is_email(value)); },
    "user@example.com. Permite entradas vacías"};
const Validator accepts_password{has_length<6, SIZE_MAX>, "Contraseña de 6 caracteres"};
const Validator accepts_mail_app_code{
    [](const ivariant& value) { return value.to_string() == "MWKRWMIIRZBNRX"; },
    "Código de la aplicación de correo"};
const Validator accepts_unchecked_binary{is_sql_free, "No se chequea. Campo binario"};

// Sets no limit to the length and takes empty text. The constants below add limits to the same
// check.
const Validator accepts_sql_free{is_sql_free, "No se permiten caracteres, ni sentencias sql"};
const Validator accepts_sql_free_nonempty{is_short_sql_free<1, SIZE_MAX>,
                                          "No se permiten caracteres, ni sentencias sql, ni texto vacío"};
const Validator accepts_sql_free_1_255{
    is_short_sql_free<1, 255>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 255 caracteres, ni textos vacíos"};
const Validator accepts_sql_free_255{
    is_short_sql_free<0, 255>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 255 caracteres"};
const Validator accepts_sql_free_1_128{
    is_short_sql_free<1, 128>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 128 caracteres, ni textos vacíos"};
const Validator accepts_sql_free_128{
    is_short_sql_free<0, 128>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 128 caracteres"};
const Validator accepts_sql_free_1_48{
    is_short_sql_free<1, 48>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 48 caracteres, ni textos vacíos"};
const Validator accepts_sql_free_48{
    is_short_sql_free<0, 48>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 48 caracteres"};
const Validator accepts_sql_free_1_24{
    is_short_sql_free<1, 24>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 28 caracteres, ni textos vacíos"};
const Validator accepts_sql_free_24{
    is_short_sql_free<0, 24>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 28 caracteres"};
const Validator accepts_sql_free_1_16{
    is_short_sql_free<1, 16>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 16 caracteres, ni textos vacíos"};
const Validator accepts_sql_free_16{
    is_short_sql_free<0, 16>,
    "No se permiten caracteres, ni sentencias sql, ni textos superiores a 16 caracteres"};

const Validator accepts_cif{passes<dutil::check_cif>, "Formato CIF. A0000000"};
const Validator accepts_dni{passes<dutil::check_dni>, "Formato DNI. 0000000A"};
const Validator accepts_nie{passes<dutil::check_nie>, "Formato NIE. A0000000A"};
const Validator accepts_nif{passes<dutil::check_nif>,
                            "Formato NIF. DNI(0000000A), NIE(A0000000A) o CIF(A0000000) son válidos"};
// Either form is enough, and null fails both.
const Validator accepts_dni_or_nie{
    [](const ivariant& value) { return passes<dutil::check_nie>(value) || passes<dutil::check_dni>(value); },
    "Formato DNI(0000000A) o NIE(A0000000A)"};
const Validator accepts_visa{is_visa, "Formato VISA. (0000 0000 0000 0000)"};
// Judges the text and not a number, so leading zeros count: "01001" has its five digits.
const Validator accepts_five_digits{
    [](const ivariant& value) { return length(value) == 5 && dutil::is_decimal_text(value.to_string()); },
    "Cinco Dígitos. 00000"};
const Validator accepts_month{is_number_between<1, 12>, "Valores de números enteros entre 1 y 12"};
const Validator accepts_year{is_number_between<1900, 2500>, "Valores de números enteros entre 1900 y 2500"};
const Validator accepts_day{is_number_between<1, 31>, "Valores de números enteros entre 1 y 31"};
// Only the first character is looked at, and weekday_of_letter tells by a negative result that it
// is no weekday. The test for empty text comes first, as there would be no letter to look up.
const Validator accepts_weekday_letter{[](const ivariant& value) {
                                           std::string text = value.to_string();
                                           return !text.empty() &&
                                                  vti::idate::weekday_of_letter(text[0]) >= 0;
                                       },
                                       "Letra del día de la semana L M X J V S D"};

} // namespace service
