#include "dictionary/concepts/code_template.hpp"

#include "core/dates/date.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/company_database.hpp"

namespace dictionary {

using namespace core;

namespace {

class TagValues {
public:
    TagValues(CompanyDatabase& database, const CodeValues& given)
        : database(database)
        , user(database.user())
        , given(given)
        , date(given.date != 0 ? given.date : date_today_cached())
        , work(given.work.empty() ? key("<OBR>") : given.work)
    {
    }

    std::string key(std::string_view tag, std::string_view terminators = ";") const
    {
        return key_value_of(given.keys, tag, terminators).value_or("");
    }

    std::string company_code() const
    {
        int company = database.current_company();
        if (company == 0)
            return "<" + translate("multiempresa") + ">";
        return database.query_text({"select cod from auxemp where numemp=?", company});
    }

    CompanyDatabase& database;
    const UserSecurity& user;
    const CodeValues& given;
    int date;
    std::string work;
};

std::string two_digits(int number)
{
    return text_printf("%02d", number % 100);
}

const std::string& first_of(const std::string& text, const std::string& otherwise)
{
    return text.empty() ? otherwise : text;
}

enum class Missing { marked, left_out };

struct Tag {
    std::string_view names;
    std::string (*value)(const TagValues& values, std::string_view name);
    Missing missing = Missing::marked;
};

constexpr Tag tags[] = {
    {"<EJE2>", [](auto& v, auto) { return two_digits(v.database.settings().fiscal_year); }},
    {"<EJE4>,<EJE>", [](auto& v, auto) { return std::to_string(v.database.settings().fiscal_year); }},
    {"<DIA>,<DDIA>", [](auto& v, auto) { return two_digits(v.date); }},
    {"<MES>,<DMES>", [](auto& v, auto) { return two_digits(v.date / 100); }},
    {"<AÑO2>,<DAÑO2>,<ANO2>,<DANO2>", [](auto& v, auto) { return two_digits(v.date / 10000); }},
    {"<AÑO4>,<AÑO>,<DAÑO4>,<DAÑO>,<ANO4>,<ANO>,<DANO4>,<DANO>",
     [](auto& v, auto) { return std::to_string(v.date / 10000); }},
    {"<DELO>", [](auto& v, auto) { return v.user.delegation_code(); }},
    {"<DEL>", [](auto& v, auto) { return first_of(v.given.delegation, v.user.delegation); }},
    {"<CODDEL>", [](auto& v, auto) { return v.given.delegation; }},
    {"<OBR>", [](auto& v, auto) { return first_of(v.work, v.user.work); }},
    {"<CODOBR>", [](auto& v, auto) { return v.work; }},
    {"<PRM>", [](auto& v, auto name) { return first_of(v.key(name, ";|"), v.user.work); }},
    {"<USU>", [](auto& v, auto) { return v.user.code; }},
    {"<EMP>,<EMPCOD>", [](auto& v, auto) { return v.company_code(); }, Missing::left_out},
    {"<EMPNUM>", [](auto& v, auto) { return int_to_text_grouped(v.database.current_company()); }},
    {"<CODCTR>,<NAT>,<FAM>,<PDP>,<ENTCOD>,<ENTCIF>", [](auto& v, auto name) { return v.key(name); }},
    {"<CODRES>,<CODCEN>", [](auto&, auto) { return std::string{}; }}, // nothing gives them a value yet
};

std::optional<std::string> tag_value(const TagValues& values, std::string_view name)
{
    auto tag = std::ranges::find_if(tags, [&](auto& known) { return text_list_contains(known.names, name); });
    if (tag == std::end(tags))
        return std::nullopt;
    std::string value = tag->value(values, name);
    return value.empty() && tag->missing == Missing::marked ? std::string{missing_code_value} : value;
}

} // namespace

std::string expand_code_template(CompanyDatabase& database, std::string_view code_template,
                                 const CodeValues& given)
{
    TagValues values{database, given};
    std::string code;
    std::string_view rest = code_template;
    for (std::size_t tag; (tag = rest.find('<')) != rest.npos;) {
        code += rest.substr(0, tag);
        rest.remove_prefix(tag);
        std::string_view name = rest.substr(0, rest.find('>') + 1);
        std::optional<std::string> value = tag_value(values, name);
        code += value.value_or("<"); // which then begins no tag
        rest.remove_prefix(value ? name.size() : 1);
    }
    return code.append(rest);
}

} // namespace dictionary
