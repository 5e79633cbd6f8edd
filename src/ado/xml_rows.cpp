/*
 * Turns a saved XML set of records into a RowBuffer. The schema is read first and the data after
 * it, because the rows are laid out by the columns found there and their attributes are looked up
 * by the columns' XML names. Each value is converted by the type of its column. A file that is
 * missing, cannot be parsed or describes no columns ends in the same error.
 */
#include "ado/xml_rows.hpp"

#include "ado/error.hpp"
#include "core/text/xml_parsing.hpp"
#include "core/translation/translation.hpp"
#include "platform/file.hpp"

#include <libxml/tree.h>

#include <charconv>
#include <functional>
#include <map>
#include <optional>

namespace ado {

namespace {

// Elements and attributes are known by their names alone: prefixes differ between writers.
std::string_view name_of(const xmlNode* node)
{
    return reinterpret_cast<const char*>(node->name);
}

using Attributes = std::map<std::string, std::string, std::less<>>;

// Of two attributes that differ only in their prefix the later one stays, except for "name".
Attributes attributes_of(const xmlNode* element)
{
    Attributes attributes;
    for (const xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
        std::unique_ptr<xmlChar, void (*)(void*)> value{
            xmlNodeGetContent(reinterpret_cast<const xmlNode*>(attribute)), xmlFree};
        std::string name = reinterpret_cast<const char*>(attribute->name);
        // The key has a space, which no XML name can contain, so it never meets a real attribute.
        if (attribute->ns && name == "name") // the real name of a column that XML cannot spell
            name = "column name";
        attributes[name] = value ? reinterpret_cast<const char*>(value.get()) : "";
    }
    return attributes;
}

// A null parent has no elements, which lets lookups be nested without checks between them. Text
// between the elements, such as line breaks, is passed over.
void for_each_element(const xmlNode* parent, const std::function<void(const xmlNode*)>& visit)
{
    for (const xmlNode* node = parent ? parent->children : nullptr; node; node = node->next)
        if (node->type == XML_ELEMENT_NODE)
            visit(node);
}

// Looks at direct children only, and the first of that name counts.
const xmlNode* find_element(const xmlNode* parent, std::string_view name)
{
    const xmlNode* found = nullptr;
    for_each_element(parent, [&](const xmlNode* element) {
        if (!found && name_of(element) == name)
            found = element;
    });
    return found;
}

DataType data_type(std::string_view name)
{
    constexpr std::pair<std::string_view, DataType> types[] = {
        {"i1", DataType::small_integer},
        {"i2", DataType::small_integer},
        {"ui1", DataType::small_integer},
        {"i4", DataType::integer},
        {"int", DataType::integer},
        {"boolean", DataType::boolean},
        {"dateTime", DataType::timestamp},
        {"date", DataType::date},
        {"bin.hex", DataType::long_binary},
        {"string", DataType::variable_wide_character},
        {"uuid", DataType::variable_wide_character},
        {"time", DataType::variable_wide_character},
    };
    for (const auto& [known, type] : types)
        if (name == known)
            return type;
    return DataType::real; // "r8", "number", "fixed.14.4", "ui4", "i8" ...
}

// Gives 0 when the attribute is missing, is no number or does not fit, as from_chars then leaves
// the number untouched. "12abc" gives 12.
int number_of(const Attributes& attributes, std::string_view name)
{
    int number = 0;
    if (auto found = attributes.find(name); found != attributes.end())
        std::from_chars(found->second.data(), found->second.data() + found->second.size(), number);
    return number;
}

// A saved row: its element, and before it the original one when it was changed before saving.
class RowReader {
public:
    RowBuffer rows;

    void read_column(const xmlNode* element)
    {
        Attributes attributes = attributes_of(element);
        // What merge finds already there it keeps, so the element's own attributes go before those
        // of its datatype.
        if (const xmlNode* type = find_element(element, "datatype"))
            attributes.merge(attributes_of(type));
        Field field;
        // The real name is for the caller. Rows use the plain one, which is why columns_ goes by
        // that.
        field.name = attributes.count("column name") ? attributes["column name"] : attributes["name"];
        field.type = data_type(attributes["type"]);
        field.size = number_of(attributes, "maxLength");
        field.is_long = attributes["long"] == "true" || field.type == DataType::long_binary;
        // A "string" marked as long ends here as long_wide_character; other types keep theirs and
        // only carry the mark.
        if (field.is_long && field.type == DataType::variable_wide_character)
            field.type = DataType::long_wide_character;
        field.base_table = attributes["basetable"];
        field.base_column = attributes["basecolumn"];
        // Must come before the field is added: the size is then the index of the new column, 0 for
        // the first.
        columns_[attributes["name"]] = rows.fields.size();
        rows.fields.push_back(std::move(field));
    }

    // Rows come out in the order of the document. Those within "insert" are found by calling this
    // again, and elements of other names are left out with all they contain.
    void read_rows(const xmlNode* parent)
    {
        for_each_element(parent, [&](const xmlNode* element) {
            if (name_of(element) == "row")
                add({element});
            else if (name_of(element) == "insert")
                read_rows(element);
            else if (name_of(element) == "update")
                add({find_element(find_element(element, "original"), "row"), find_element(element, "row")});
        });
    }

private:
    // Later elements overwrite earlier ones. With a=1 and b=2 in the original and b=3 in the
    // changed row, the result is 1 and 3. A null element adds nothing, attributes that are no
    // column are ignored, and a column without an attribute keeps an empty Cvar. One value per
    // column is always added, so the rows stay aligned.
    void add(std::initializer_list<const xmlNode*> elements)
    {
        std::vector<Cvar> values(rows.fields.size());
        for (const xmlNode* element : elements)
            for (const auto& [name, text] : element ? attributes_of(element) : Attributes{})
                if (auto column = columns_.find(name); column != columns_.end())
                    values[column->second] = value_of(rows.fields[column->second], text);
        for (const Cvar& value : values)
            rows.add(value);
    }

    static Cvar value_of(const Field& field, const std::string& text)
    {
        // The condition is all three comparisons together; any other text gives 0.
        if (field.type == DataType::boolean)
            return equal_names(text, "true") || text == "1" || text == "-1" ? 1 : 0;
        if (field.type != DataType::long_binary)
            return value_for(field, text);
        std::string bytes;
        // Two hexadecimal digits make a byte: "4A6F" becomes "Jo". A single digit left at the end
        // is dropped.
        for (std::size_t at = 0; at + 1 < text.size(); at += 2) {
            unsigned char byte = 0;
            std::from_chars(text.data() + at, text.data() + at + 2, byte, 16);
            bytes += static_cast<char>(byte);
        }
        return value_for(field, bytes);
    }

    std::map<std::string, std::size_t, std::less<>> columns_;
};

} // namespace

RowBuffer read_xml_rows(const std::string& path)
{
    std::optional<std::string> text = platform::read_file(path);
    core::XmlFault fault;
    core::XmlDocument document;
    if (text)
        document = core::parse_xml(*text, {.refuses_doctype = true}, fault);
    // Points into the document, which therefore has to live until the rows are read.
    const xmlNode* root = document ? xmlDocGetRootElement(document.get()) : nullptr;
    RowReader reader;
    for_each_element(find_element(find_element(root, "Schema"), "ElementType"), [&](const xmlNode* element) {
        if (name_of(element) == "AttributeType")
            reader.read_column(element);
    });
    // Failures before this point are not told apart: without a root the lookups find nothing and
    // no field is added.
    if (reader.rows.fields.empty())
        throw Error(ErrorCode::other, "ado",
                    core::translate_printf("No se pueden leer los registros del archivo: %s", path));
    reader.read_rows(find_element(root, "data"));
    // A member is not moved by itself on return, so without this the whole buffer would be copied.
    return std::move(reader.rows);
}

} // namespace ado
