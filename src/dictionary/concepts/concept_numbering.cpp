#include "dictionary/concepts/concept_numbering.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "database/schema/ddl.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_type_rules.hpp"

#include <algorithm>
#include <cmath>

namespace dictionary {

using namespace core;

namespace {

constexpr int usual_width = 4;
constexpr int document_width = 6;
constexpr int longest_code = 24;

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
Status lock_series(CompanyDatabase& database, int series)
{
    return database.execute_sql({"update sercon set tam=tam where ide=?", series});
}

// The numbers that stand behind a prefix in a column of con.
class Numbers {
public:
    Numbers(CompanyDatabase& database, std::string_view column, std::string_view prefix)
        : Numbers(database, column, character_count(prefix),
                  {text_printf("%s between ? and ?", column), std::string{prefix} + '0',
                   std::string{prefix} + std::string(longest_code, '9')})
    {
        highest_ = text_printf("MID(max(%s),%d,99)", column, start_ + 1); // an index knows it
    }

    // Behind the characters of a mask, "R__" for R23 and R24.
    static Numbers behind_mask(CompanyDatabase& database, std::string_view column, std::string_view mask)
    {
        Numbers numbers{database,
                        column,
                        character_count(mask),
                        {text_printf("%s like ?", column), std::string{mask} + '%'}};
        numbers.has_any_width_ = true;
        return numbers;
    }

    Numbers& only(const Statement& condition)
    {
        condition_.add(condition);
        return *this;
    }

    // The next one with so many digits; behind 999 comes 1000.
    Status next(int digits, std::string& number) const
    {
        if (has_any_width_)
            return next_of_any_width(digits, number);
        std::string last;
        for (;; ++digits) {
            Cvar highest;
            Statement query{text_printf("select %s from con where ", highest_)};
            query.add(condition_).add(text_printf(" and LEN(%s)=?", column_), start_ + digits);
            if (database_.query_scalar(query, highest) != 0)
                return Status::failed;
            if (!highest.is_empty())
                last = highest.to_text();
            if (highest.is_empty() || !str_is_all_char(last, '9'))
                break;
        }
        number = last.empty() ? std::string(digits - 1, '0') + '1' : str_increment_number(last);
        return Status::done;
    }

    // Series that follow each other may have numbers of another width, which texts would order wrongly.
    Status next_of_any_width(int digits, std::string& number) const
    {
        Cvar highest;
        Statement query{text_printf("select max(%s+0) from con where ", number_)};
        if (database_.query_scalar(query.add(condition_), highest) != 0)
            return Status::failed;
        // The day may stand in front of the number: more digits than an int holds
        number = text_printf("%0*d", digits, std::llround(highest.to_double()) + 1);
        return Status::done;
    }

    // Of the longest one; stays when there is none.
    Status count_digits(int& digits) const
    {
        Cvar length;
        Statement query{text_printf("select max(LEN(%s)) from con where ", number_)};
        if (database_.query_scalar(query.add(condition_), length) != 0)
            return Status::failed;
        if (length.to_int() != 0)
            digits = length.to_int();
        return Status::done;
    }

private:
    Numbers(CompanyDatabase& database, std::string_view column, std::size_t start, Statement condition)
        : database_(database)
        , column_(column)
        , number_(text_printf("MID(%s,%d,99)", column, start + 1))
        , highest_(text_printf("max(%s)", number_))
        , start_(static_cast<int>(start))
        , condition_(std::move(condition))
    {
        condition_.add(" and " + only_digits(number_, database.engine_type()));
    }

    CompanyDatabase& database_;
    std::string column_;
    std::string number_;
    std::string highest_;
    int start_;
    Statement condition_;
    bool has_any_width_ = false;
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
Status find_series(CompanyDatabase& database, int type, std::string_view name, Series& series)
{
    for (std::string_view column : {"cod", "res"}) {
        database::ValueRows rows;
        if (database.query_values({text_printf("select ide,emp,cod,tam,tipemp,masnue from sercon "
                                               "where tip=? and %s=? order by ide",
                                               column),
                                   type, name},
                                  rows) != 0)
            return Status::failed;
        if (rows.empty())
            continue;
        auto distance = [&](auto& row) {
            int company = row[1].to_int();
            return company == database.current_company() ? 0 : company == 0 ? 1 : 2;
        };
        auto& row = *std::ranges::min_element(rows, {}, distance);
        series = {row[0].to_int(), row[2].to_text(), row[3].to_int(), row[4].to_bool(), row[5].to_text()};
        return Status::done;
    }
    return Status::done;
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

    Status next_of_series(const Series& series, std::string& code)
    {
        std::string prefix = str_is_all_char(series.code, '0') ? "" : expand(series.code);
        std::string mask = prefix.empty() ? "" : expand(series.mask);
        Numbers numbers =
            mask.empty() ? Numbers{database_, "cod", prefix} : Numbers::behind_mask(database_, "cod", mask);
        numbers.only(series.counts_all_companies ? type_ : type_and_company_);
        return lock_series(database_, series.id)
                   ? write_next(prefix, numbers, series.width > 0 ? series.width : usual_width, code)
                   : Status::failed;
    }

    // Goes on behind the highest code that begins with a text; "000" stands for all numbers.
    Status next_of_codes(std::string_view beginning, std::string& code)
    {
        std::string prefix = expand(beginning);
        int digits = 0;
        if (!lock_other_numbers(database_))
            return Status::failed;
        bool is_number = str_is_all_char(prefix, '0');
        if (is_number)
            digits = static_cast<int>(std::exchange(prefix, "").size());
        else if (!find_highest(prefix, digits))
            return Status::failed;
        Numbers numbers{database_, "cod", prefix};
        numbers.only(type_and_company_);
        if (is_number && !numbers.count_digits(digits))
            return Status::failed;
        return write_next(prefix, numbers, digits, code);
    }

private:
    std::string expand(std::string_view text) const { return expand_code_template(database_, text, values_); }

    static Status write_next(const std::string& prefix, const Numbers& numbers, int digits, std::string& code)
    {
        std::string number;
        if (!numbers.next(digits, number))
            return Status::failed;
        code = prefix + number;
        return Status::done;
    }

    // From the beginning of codes to all of the highest one but its number.
    Status find_highest(std::string& prefix, int& digits)
    {
        Statement query{
            text_printf("select max(cod) from con where cod>=? and MID(cod,1,%d)=?", character_count(prefix)),
            prefix, prefix};
        Cvar value;
        if (database_.query_scalar(query.add(type_and_company_), value) != 0)
            return Status::failed;
        std::string highest = value.to_text();
        std::size_t number = std::max(str_strip_trailing_digits(highest).size(), prefix.size());
        digits = highest.size() > number ? static_cast<int>(highest.size() - number) : usual_width;
        if (!highest.empty())
            prefix = highest.substr(0, number);
        return Status::done;
    }

    CompanyDatabase& database_;
    const CodeValues& values_;
    Statement type_;
    Statement type_and_company_;
};

// A company's sequence of document numbers begins behind the highest one in use.
Status create_document_sequence(CompanyDatabase& database, const std::string& sequence, int digits)
{
    std::string number = text_printf("MID(doc,LEN(doc)-%d,99)", digits - 1);
    Cvar highest;
    if (database.query_scalar(
            {text_printf("select max(%s) from con where emp=? and LEN(doc)>%d and "
                         "MID(doc,LEN(doc)-%d,1)='.' and %s",
                         number, digits, digits, only_digits(number, database.engine_type())),
             database.current_company()},
            highest) != 0)
        return Status::failed;
    return database.execute_sql(
        text_printf("create sequence %s start with %d %s", sequence, highest.to_int() + 1,
                    database.engine_type() == EngineType::oracle ? "nocache" : "no cache"));
}

Status next_of_document_sequence(CompanyDatabase& database, int digits, Cvar& number)
{
    EngineType engine = database.engine_type();
    std::string sequence =
        text_printf("%sCON_DOC_%d_seq", database::schema_prefix(engine), database.current_company());
    std::string next = engine == EngineType::oracle ? text_printf("select %s.nextval from dual", sequence)
                                                    : text_printf("select NEXT VALUE FOR %s", sequence);
    {
        Cerror_mute missing_at_first;
        if (database.query_scalar(next, number) == 0 && number.to_int() > 0)
            return Status::done;
    }
    return create_document_sequence(database, sequence, digits) ? database.query_scalar(next, number) : -1;
}

} // namespace

Status lock_other_numbers(CompanyDatabase& database)
{
    return database.execute_sql({"update con set tip=tip where ide=?", root_concept});
}

Status next_automatic_code(CompanyDatabase& database, int type, std::string_view code,
                           const CodeValues& values, AutomaticCode& next)
{
    next = {std::string{code}};
    std::size_t star = code.find('*');
    std::string_view name = trim_view(code.substr(0, star));
    if (star == code.npos || name.empty())
        return Status::done;
    Series series;
    if (!find_series(database, type, name, series))
        return Status::failed;
    next.series = series.id;
    CodeNumbering numbering{database, type, values};
    return series.id != 0 ? numbering.next_of_series(series, next.code)
                          : numbering.next_of_codes(name, next.code);
}

Status next_document_number(CompanyDatabase& database, std::string_view work, std::string& number)
{
    number.clear();
    if (work.empty() || database.settings().document_mode <= 0)
        return Status::done;
    std::string prefix = std::string{work} + '.';
    if (int digits = database.document_sequence_digits()) {
        Cvar next;
        if (!next_of_document_sequence(database, digits, next))
            return Status::failed;
        number = text_printf("%s%0*d", prefix, digits, next.to_int());
        return Status::done;
    }
    std::string next;
    if (!lock_other_numbers(database) ||
        !Numbers{database, "doc", prefix}.only(database.company_filter("con")).next(document_width, next))
        return Status::failed;
    number = prefix + next;
    return Status::done;
}

} // namespace dictionary
