#include "dictionary/concept_numbering.hpp"

#include "core/characters.hpp"
#include "core/error_record.hpp"
#include "core/text.hpp"
#include "database/ddl.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concept_type_rules.hpp"

#include <algorithm>

namespace dictionary {

using namespace core;

namespace {

constexpr int usual_width = 4;
constexpr int document_width = 6;
constexpr int longest_code = 24;
constexpr int root_concept = 1;

// Each engine asks in its own words whether a text has digits only.
std::string only_digits(std::string_view text, EngineType engine)
{
    switch (engine) {
    case EngineType::sqlite:
        return text_printf("%s not glob '*[^0-9]*'", text);
    case EngineType::mysql:
    case EngineType::mariadb:
        return text_printf("%s not regexp '[^0-9]'", text);
    case EngineType::oracle:
        return text_printf("not regexp_like(%s,'[^0-9]')", text);
    default:
        return text_printf("%s not like '%%[^0-9]%%'", text);
    }
}

// Whoever numbers next waits for the end of this transaction, and then sees its codes.
int lock_series(CompanyDatabase& database, int series)
{
    return database.execute_sql({"update sercon set tam=tam where ide=?", series});
}

int lock_other_numbers(CompanyDatabase& database)
{
    return database.execute_sql({"update con set tip=tip where ide=?", root_concept});
}

std::string behind(std::string_view prefix)
{
    return std::to_string(character_count(prefix) + 1);
}

// The highest number behind a prefix, for each number of digits.
class Counters {
public:
    // Of the rows that meet a condition; the numbers begin at a position, which is SQL.
    int read(CompanyDatabase& database, std::string_view column, const Statement& condition,
             std::string_view position)
    {
        std::string rest = text_printf("MID(%s,%s,99)", column, position);
        Statement query{text_printf("select max(%s) from con where ", rest)};
        query.add(condition)
            .add(" and " + only_digits(rest, database.engine_type()))
            .add(text_printf(" group by LEN(%s)", column));
        int result = database.query_lists(query, highest_);
        std::erase(highest_, "");
        return result;
    }

    int read_behind(CompanyDatabase& database, std::string_view column, std::string_view prefix,
                    const Statement& more)
    {
        std::string first = std::string{prefix} + '0';
        std::string last = std::string{prefix} + std::string(longest_code, '9');
        Statement condition{text_printf("%s between ? and ?", column), first, last};
        return read(database, column, condition.add(more), behind(prefix));
    }

    // The next one of that many digits; behind 999 comes 1000.
    std::string next_of_width(std::size_t width) const
    {
        std::string last;
        for (;; ++width) {
            auto found = std::ranges::find(highest_, width, &std::string::size);
            if (found != highest_.end())
                last = *found;
            if (found == highest_.end() || !str_is_all_char(last, '9'))
                break;
        }
        return last.empty() ? padded("1", width) : str_increment_number(last);
    }

    // The next one of all, whatever their digits.
    std::string next(std::size_t width) const
    {
        std::string last = "0";
        for (std::string_view counter : highest_) {
            counter.remove_prefix(std::min(counter.find_first_not_of('0'), counter.size() - 1));
            if (std::pair{counter.size(), counter} > std::pair{last.size(), std::string_view{last}})
                last = counter;
        }
        return padded(str_increment_number(last), width);
    }

    std::size_t most_digits() const
    {
        auto longest = std::ranges::max_element(highest_, {}, &std::string::size);
        return longest == highest_.end() ? 0 : longest->size();
    }

private:
    static std::string padded(std::string counter, std::size_t width)
    {
        if (counter.size() < width)
            counter.insert(0, width - counter.size(), '0');
        return counter;
    }

    std::vector<std::string> highest_;
};

struct Series {
    int id = 0;
    std::string code; // also the template of its codes
    int width = 0;
    bool counts_all_companies = false;
    std::string mask; // of the codes behind which it goes on, when not its own
};

// By its code or by its name. Companies may have series of the same name: theirs goes first, then
// the one that all share.
int find_series(CompanyDatabase& database, int type, std::string_view name, Series& series)
{
    for (std::string_view column : {"cod", "res"}) {
        database::ValueRows rows;
        if (database.query_values({text_printf("select ide,emp,cod,tam,tipemp,masnue from sercon "
                                               "where tip=? and %s=? order by ide",
                                               column),
                                   type, name},
                                  rows) != 0)
            return -1;
        if (rows.empty())
            continue;
        auto distance = [&](auto& row) {
            int company = row[1].to_int();
            return company == database.current_company() ? 0 : company == 0 ? 1 : 2;
        };
        auto& row = *std::ranges::min_element(rows, {}, distance);
        series = {row[0].to_int(), row[2].to_text(), row[3].to_int(), row[4].to_bool(), row[5].to_text()};
        return 0;
    }
    return 0;
}

class CodeNumbering {
public:
    CodeNumbering(CompanyDatabase& database, int type, const CodeValues& values)
        : database_(database)
        , values_(values)
        , type_{" and tip=?", type}
        , type_and_company_(type_)
    {
        using SharedRows = CompanyDatabase::SharedRows;
        type_and_company_.add(database.company_filter(
            "con", is_shared_by_companies(database, type) ? SharedRows::include : SharedRows::leave_out));
    }

    int next_of_series(const Series& series, std::string& code)
    {
        std::string prefix = str_is_all_char(series.code, '0') ? "" : expand(series.code);
        std::string mask = expand(series.mask);
        std::size_t width = series.width > 0 ? series.width : usual_width;
        const Statement& rows = series.counts_all_companies ? type_ : type_and_company_;
        Counters counters;
        if (lock_series(database_, series.id) != 0)
            return -1;
        if (mask.empty() || prefix.empty()) {
            if (counters.read_behind(database_, "cod", prefix, rows) != 0)
                return -1;
            code = prefix + counters.next_of_width(width);
        } else {
            Statement like{"cod like ?", mask + '%'};
            if (counters.read(database_, "cod", like.add(rows), behind(mask)) != 0)
                return -1;
            code = prefix + counters.next(width);
        }
        return 0;
    }

    // Goes on behind the highest code that begins with a text; "000" stands for all numbers.
    int next_of_codes(std::string_view beginning, std::string& code)
    {
        std::string prefix = expand(beginning);
        std::size_t width = 0;
        if (lock_other_numbers(database_) != 0)
            return -1;
        bool is_number = str_is_all_char(prefix, '0');
        if (is_number)
            width = std::exchange(prefix, "").size();
        else if (find_highest(prefix, width) != 0)
            return -1;
        Counters counters;
        if (counters.read_behind(database_, "cod", prefix, type_and_company_) != 0)
            return -1;
        if (is_number && counters.most_digits() != 0)
            width = counters.most_digits();
        code = prefix + counters.next_of_width(width);
        return 0;
    }

private:
    std::string expand(std::string_view text) const { return expand_code_template(database_, text, values_); }

    // From the beginning of codes to all of the highest one but its number.
    int find_highest(std::string& prefix, std::size_t& width)
    {
        Statement query{
            text_printf("select max(cod) from con where cod>=? and MID(cod,1,%d)=?", character_count(prefix)),
            prefix, prefix};
        Cvar value;
        if (database_.query_scalar(query.add(type_and_company_), value) != 0)
            return -1;
        std::string highest = value.to_text();
        std::size_t number = std::max(str_strip_trailing_digits(highest).size(), prefix.size());
        width = highest.size() > number ? highest.size() - number : usual_width;
        if (!highest.empty())
            prefix = highest.substr(0, number);
        return 0;
    }

    CompanyDatabase& database_;
    const CodeValues& values_;
    Statement type_;
    Statement type_and_company_;
};

// A company's sequence of document numbers begins behind the highest one in use.
int create_document_sequence(CompanyDatabase& database, const std::string& sequence, int digits)
{
    Statement numbered{text_printf("emp=? and LEN(doc)>%d and MID(doc,LEN(doc)-%d,1)='.'", digits, digits),
                       database.current_company()};
    Counters counters;
    if (counters.read(database, "doc", numbered, text_printf("LEN(doc)-%d", digits - 1)) != 0)
        return -1;
    const char* cache = database.engine_type() == EngineType::oracle ? "nocache" : "no cache";
    return database.execute_sql(
        text_printf("create sequence %s start with %s %s", sequence, counters.next(1), cache));
}

int next_of_document_sequence(CompanyDatabase& database, int digits, Cvar& number)
{
    EngineType engine = database.engine_type();
    std::string sequence =
        text_printf("%sCON_DOC_%d_seq", database::schema_prefix(engine), database.current_company());
    std::string next = text_printf(
        engine == EngineType::oracle ? "select %s.nextval from dual" : "select NEXT VALUE FOR %s", sequence);
    {
        Cerror_mute missing_at_first;
        if (database.query_scalar(next, number) == 0 && number.to_int() > 0)
            return 0;
    }
    return create_document_sequence(database, sequence, digits) == 0 ? database.query_scalar(next, number)
                                                                     : -1;
}

} // namespace

int next_automatic_code(CompanyDatabase& database, int type, std::string_view code, const CodeValues& values,
                        AutomaticCode& next)
{
    next = {std::string{code}};
    std::size_t star = code.find('*');
    std::string_view name = trim_view(code.substr(0, star));
    if (star == code.npos || name.empty())
        return 0;
    Series series;
    if (find_series(database, type, name, series) != 0)
        return -1;
    next.series = series.id;
    CodeNumbering numbering{database, type, values};
    return series.id != 0 ? numbering.next_of_series(series, next.code)
                          : numbering.next_of_codes(name, next.code);
}

int next_document_number(CompanyDatabase& database, std::string_view work, std::string& number)
{
    number.clear();
    if (work.empty() || database.settings().document_mode <= 0)
        return 0;
    std::string prefix = std::string{work} + '.';
    if (int digits = database.document_sequence_digits()) {
        Cvar next;
        if (next_of_document_sequence(database, digits, next) != 0)
            return -1;
        number = text_printf("%s%0*d", prefix, digits, next.to_int());
        return 0;
    }
    Counters counters;
    if (lock_other_numbers(database) != 0 ||
        counters.read_behind(database, "doc", prefix, database.company_filter("con")) != 0)
        return -1;
    number = prefix + counters.next(document_width);
    return 0;
}

} // namespace dictionary
