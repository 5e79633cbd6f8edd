/*
 * Checks the arguments of a call against the forms that the function tables declare, and compares
 * names. Globals and MemberTable call has_form before they run an entry, and it leaves the test of
 * a single argument to is_of_kind.
 */
#include "script/object.hpp"

#include "core/text/collation.hpp"

namespace script {

namespace {

bool is_of_kind(const Value& value, char letter)
{
    switch (letter) {
    case 't':
        return value.is_text();
    case 'i':
        return value.is_integer();
    case 'n':
        return value.is_number();
    case 'b':
        return value.is_bool();
    case 'e':
        return value.is_empty();
    case 'd':
        return value.date() != nullptr;
    case 'a':
        return value.array() != nullptr;
    case 'o':
        return value.is<std::shared_ptr<ScriptObject>>();
    // Here "v" ends up, and so does a letter not listed above.
    default:
        return true;
    }
}

} // namespace

const Value& Call::operator[](std::size_t position) const
{
    static const Value nothing;
    return position < count() ? arguments[position] : nothing;
}

bool Call::has_form(std::string_view forms) const
{
    std::size_t taken = 0;
    bool fits = true;
    for (char letter : forms) {
        // With a text and an integer, "t|ti" fails at the bar, as one argument is taken of two;
        // the second form then starts afresh and fits.
        if (fits && (letter == '*' || (letter == '|' && taken == count())))
            return true;
        if (letter == '|') {
            taken = 0;
            fits = true;
        } else {
            // After a mismatch the short circuit stops the counting, so arguments is not read past
            // its end.
            fits = fits && taken < count() && is_of_kind(arguments[taken++], letter);
        }
    }
    return fits && taken == count();
}

bool is_same_name(std::string_view a, std::string_view b)
{
    return a.size() == b.size() && core::same_in_any_case(a, b);
}

} // namespace script
