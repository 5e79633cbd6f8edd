/*
 * Reads JSON into bundles and writes bundles as JSON. Reading lets the json.h parser build a tree,
 * then copies it into fresh containers and merges these into the document only when all went well.
 * The copying runs in the order of the text, because a Numbers object follows along in the same
 * text to read real numbers again. Writing estimates the length, reserves it and appends
 * everything to one string, with append_value choosing the form by the type held.
 */
#include "variant/json_format.hpp"

#include "core/text/encoding.hpp"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <iterator>
#include <json.h>
#include <memory>

namespace vti {

namespace {

// Real documents have a few levels; thousands would exhaust the stack.
constexpr int deepest_level = 200;

// Frees the whole tree on each way out of parse, also when a document is refused halfway.
struct JsonFree {
    void operator()(json_value* value) const { json_value_free(value); }
};

// The parser's own real numbers depend on those before them, so they are read again from the text.
class Numbers {
public:
    // Keeps only a view: the text must stay alive and unchanged while numbers are read.
    explicit Numbers(std::string_view text)
        : rest_(text)
    {
    }

    // Integers are merely counted, so a document without real numbers is never scanned a second
    // time.
    void pass() { ++passed_; }
    // Must be called in the order of the text, with pass called for each integer between. In
    // {"a":1,"b":2.5} the 1 leaves passed_ at 1; the call for b then takes "1" away, takes "2.5"
    // and returns 2.5.
    double next(double parsed)
    {
        for (; passed_ > 0; --passed_)
            take();
        std::string_view digits = take();
        std::from_chars(digits.data(), digits.data() + digits.size(), parsed); // beyond all range it stays
        return parsed;
    }

private:
    // Cuts the next number off the front of the rest. Digits inside quotes, in names as well as in
    // values, do not count.
    std::string_view take()
    {
        std::size_t start = 0;
        for (bool quoted = false; start < rest_.size(); ++start) {
            char c = rest_[start];
            if (!quoted && (c == '-' || (c >= '0' && c <= '9')))
                break;
            quoted = quoted != (c == '"');
            // The character behind a backslash is skipped, so that an escaped quote does not end
            // the string.
            start += c == '\\';
        }
        // The skip above can carry start one past the end, where remove_prefix would be undefined.
        rest_.remove_prefix(std::min(start, rest_.size()));
        std::string_view digits = rest_.substr(0, rest_.find_first_not_of("0123456789+-.eE"));
        rest_.remove_prefix(digits.size());
        return digits;
    }

    std::string_view rest_;
    std::size_t passed_ = 0;
};

bool read_value(const json_value& parsed, int level, Numbers& numbers, ivariant& value);

// When a name comes twice, both go to the same member and the later value stays.
bool read_members(const json_value& object, int level, Numbers& numbers, ibundle& bundle)
{
    for (const json_object_entry& member : object.u.object)
        if (!read_value(*member.value, level, numbers, bundle[member.name]))
            return false;
    return true;
}

bool read_elements(const json_value& parsed, int level, Numbers& numbers, ivarray& array)
{
    array.reserve(array.size() + parsed.u.array.length);
    for (const json_value* element : parsed.u.array)
        if (!read_value(*element, level, numbers, array.emplace_back()))
            return false;
    return true;
}

// False when it is nested too deeply.
bool read_value(const json_value& parsed, int level, Numbers& numbers, ivariant& value)
{
    // Members of the outermost object are at level 1, and each object or array adds one for what
    // it holds. A value at level 200 is still read, one at 201 makes the whole document fail.
    if (level > deepest_level)
        return false;
    switch (parsed.type) {
    case json_object:
        value = ibundle();
        return read_members(parsed, level + 1, numbers, value.get<ibundle>());
    case json_array:
        value = ivarray();
        return read_elements(parsed, level + 1, numbers, value.get<ivarray>());
    case json_integer:
        value = std::int64_t{parsed.u.integer};
        // Without this count the next real number would be read from the digits of this integer.
        numbers.pass();
        return true;
    case json_double:
        value = numbers.next(parsed.u.dbl);
        return true;
    case json_string:
        value = parsed.u.string.ptr;
        return true;
    case json_boolean:
        value = parsed.u.boolean != 0;
        return true;
    default:
        // A null still leaves its member or element in place, only without a value.
        value.clear();
        return true;
    }
}

// What follows the backslash of each escaped character; 'u' asks for its number, 0 for none.
constexpr std::array<char, 256> escapes = [] {
    std::array<char, 256> letters{};
    for (int control = 0; control < ' '; ++control)
        letters[control] = 'u';
    // These follow the loop because they replace the 'u' it gave them with their short forms.
    letters['\b'] = 'b';
    letters['\t'] = 't';
    letters['\n'] = 'n';
    letters['\f'] = 'f';
    letters['\r'] = 'r';
    for (char c : {'"', '\\', '/'})
        letters[c] = c;
    return letters;
}();

void append_quoted(std::string_view value, std::string& text)
{
    // Bytes of a database may be no text at all, and one of them would spoil the whole reply.
    std::string converted;
    if (!core::is_utf8(value))
        value = converted = core::ansi_to_utf8(value);
    text += '"';
    std::size_t written = 0;
    for (std::size_t i = 0; i < value.size(); ++i) {
        // Without the cast, a byte above 127 could be a negative index where char is signed.
        char escape = escapes[static_cast<unsigned char>(value[i])];
        if (!escape)
            continue;
        // Characters that need no escape are copied in whole runs, each when the next escape or
        // the end is reached.
        text.append(value, written, i - written);
        written = i + 1;
        text += '\\';
        text += escape;
        if (escape == 'u') {
            text += value[i] < 0x10 ? "000" : "001";
            text += "0123456789abcdef"[value[i] % 16];
        }
    }
    text.append(value, written);
    text += '"';
}

// Fills up with zeros on the left: the time 01:01:01 is the number 10101 and becomes "010101" at
// width 6. A number longer than the width is written whole. An empty date, whose number is 0,
// gives "00000000".
void append_digits(int number, int width, std::string& text)
{
    std::string digits = std::to_string(number);
    text += '"';
    text.append(std::max<int>(width - static_cast<int>(digits.size()), 0), '0');
    text += digits;
    text += '"';
}

void append_real(double number, std::string& text)
{
    // JSON has no form for infinity or NaN, so they are written like an empty value.
    if (!std::isfinite(number)) {
        text += "\"\"";
        return;
    }
    ivariant(number).append_to(text);
    // The parser refuses decimals behind more digits than 64 bits hold. There are none anyway.
    if (std::abs(number) >= 0x1p63)
        text.erase(text.rfind('.'));
}

std::size_t expected_length(const ivariant& value);

// About the length of a document as JSON. A text that grows by itself moves to fresh memory
// again and again, which costs more than all the writing.
std::size_t expected_length(const ibundle& document)
{
    std::size_t length = 2;
    // The 4 stands for two quotes, a colon and a comma. A member a with the text hello counts 1 +
    // 4 + 7, and 14 with the braces; {"a":"hello"} takes 13.
    for (const auto& [key, value] : document)
        length += key.size() + 4 + expected_length(value);
    return length;
}

std::size_t expected_length(const ivariant& value)
{
    std::size_t length = 10;
    if (const auto* text = value.get_if<std::string>())
        return text->size() + text->size() / 8 + 2;
    if (const auto* bundle = value.get_if<ibundle>())
        return expected_length(*bundle);
    if (const auto* array = value.get_if<ivarray>())
        for (const avariant& element : *array)
            length += expected_length(element) + 1;
    return length;
}

// The attribute excludes a member when it has no value or a true one; a false one keeps the
// member. Elements of arrays are not asked.
bool is_excluded(const avariant& value)
{
    const ivariant* excluded = value.find_attribute("excluded");
    return excluded && (excluded->is_null() || excluded->to_bool());
}

} // namespace

int JsonFormat::parse(std::string_view text, ibundle& document) const
{
    if (text.empty())
        return 0;
    std::unique_ptr<json_value, JsonFree> parsed(json_parse(text.data(), text.size()));
    Numbers numbers{text};
    if (parsed && parsed->type == json_object) {
        // Filled apart from the document, which therefore stays as it was when the nesting is too
        // deep.
        ibundle members;
        if (!read_members(*parsed, 1, numbers, members))
            return 1;
        for (auto& [key, value] : members)
            document[key] = std::move(value);
        return 0;
    }
    if (parsed && parsed->type == json_array) {
        ivarray elements;
        // Starts at level 2 because the array counts as a member of the document, the one it is
        // stored in.
        if (!read_elements(*parsed, 2, numbers, elements))
            return 1;
        std::ranges::move(elements, std::back_inserter(document.child_array("json-array")));
        return 0;
    }
    return 1;
}

std::string JsonFormat::write_value(const ivariant& value) const
{
    std::string text;
    append_value(value, text);
    return text;
}

void JsonFormat::write_to(const ibundle& document, std::string& text) const
{
    text.reserve(text.size() + expected_length(document));
    append_bundle(document, text);
}

void JsonFormat::append_bundle(const ibundle& document, std::string& text) const
{
    text += '{';
    bool is_first = true;
    for (const auto& [key, value] : document) {
        if (is_excluded(value))
            continue;
        // Excluded members leave no trace, so the comma depends on what was written and not on the
        // position in the bundle.
        if (!is_first)
            text += ',';
        is_first = false;
        append_quoted(name_of(key), text);
        text += ':';
        append_value(value, text);
    }
    text += '}';
}

void JsonFormat::append_value(const ivariant& value, std::string& text) const
{
    if (const auto* held = value.get_if<std::string>()) {
        append_quoted(*held, text);
    } else if (const auto* bundle = value.get_if<ibundle>()) {
        append_bundle(*bundle, text);
    } else if (const auto* array = value.get_if<ivarray>()) {
        append_array(*array, text);
    } else if (const auto* date = value.get_if<idate>()) {
        append_digits(date->yyyymmdd(), 8, text);
    } else if (const auto* time = value.get_if<itime>()) {
        append_digits(time->hhmmss(), 6, text);
    } else if (const auto* moment = value.get_if<icalendar>()) {
        append_quoted(moment->format("%Y-%m-%d %T"), text);
    } else if (const auto* real = value.get_if<double>()) {
        append_real(*real, text);
    } else if (const auto* boolean = value.get_if<bool>(); boolean && !booleans_as_numbers) {
        // With booleans_as_numbers set, a boolean passes this branch by and is left to those
        // below.
        text += *boolean ? "true" : "false";
    } else if (value.is_number()) {
        value.append_to(text);
    } else {
        append_quoted(value.to_string(), text);
    }
}

void JsonFormat::append_array(const ivarray& array, std::string& text) const
{
    text += '[';
    for (const avariant& element : array) {
        // The first element is known by its address, so the loop has to run over references, not
        // copies.
        if (&element != &array.front())
            text += ',';
        append_value(element, text);
    }
    text += ']';
}

} // namespace vti
