/*
 * Offers the parameter checks as constants that pair a function with the text describing what it
 * takes. Whoever declares a parameter picks one, calls accepts with the value and can show
 * description as it stands. A new check needs a declaration here and its definition in
 * validators.cpp.
 */
#pragma once

#include "variant/value.hpp"

#include <string_view>

namespace service {

// Whether a parameter's value is acceptable, and how the interface description says so.
// None of them throws; lengths count characters.
struct Validator {
    // A plain function pointer: functions and lambdas without captures fit, so a check cannot
    // carry data of its own.
    bool (*accepts)(const vti::ivariant& value);
    // Does not own its text, which has to outlive the validator. String literals do.
    std::string_view description;
};

// Their initializers are constant expressions, so they are ready before constants in other files
// are initialized dynamically and may be copied there.
extern const Validator accepts_any;
extern const Validator accepts_past_date;
extern const Validator accepts_date;
extern const Validator accepts_time;
extern const Validator accepts_boolean;
extern const Validator accepts_one_char;
extern const Validator accepts_empty_or_one_char;
extern const Validator accepts_not_null;
extern const Validator accepts_nonempty_array;
extern const Validator accepts_nonempty_text;
extern const Validator accepts_number;
extern const Validator accepts_positive;
extern const Validator accepts_non_negative;
extern const Validator accepts_text48;
extern const Validator accepts_empty_or_number;
extern const Validator accepts_object;
extern const Validator accepts_array;
extern const Validator accepts_email;
extern const Validator accepts_empty_or_email;
extern const Validator accepts_password;
extern const Validator accepts_mail_app_code;
extern const Validator accepts_unchecked_binary;
extern const Validator accepts_sql_free;
extern const Validator accepts_sql_free_nonempty;
// Two numbers are the least and greatest length, one alone is the greatest: 1_255 refuses an empty
// text, 255 takes it.
extern const Validator accepts_sql_free_1_255;
extern const Validator accepts_sql_free_255;
extern const Validator accepts_sql_free_1_128;
extern const Validator accepts_sql_free_128;
extern const Validator accepts_sql_free_1_48;
extern const Validator accepts_sql_free_48;
extern const Validator accepts_sql_free_1_24;
extern const Validator accepts_sql_free_24;
extern const Validator accepts_sql_free_1_16;
extern const Validator accepts_sql_free_16;
extern const Validator accepts_cif;
extern const Validator accepts_dni;
extern const Validator accepts_nie;
extern const Validator accepts_nif;
extern const Validator accepts_dni_or_nie;
extern const Validator accepts_visa;
extern const Validator accepts_five_digits;
extern const Validator accepts_month;
extern const Validator accepts_year;
extern const Validator accepts_day;
extern const Validator accepts_weekday_letter;

} // namespace service
