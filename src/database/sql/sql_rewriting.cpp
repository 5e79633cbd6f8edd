#include "database/sql/sql_rewriting.hpp"

#include "core/text/text.hpp"
#include "database/sql/sql_writer.hpp"

namespace database {

namespace {

using Kind = SqlToken::Kind;

// What an engine calls MID and LEN; an empty name stays as it was written.
struct FunctionNames {
    std::string_view mid;
    std::string_view len;
};

FunctionNames function_names(EngineType engine)
{
    switch (engine) {
    case EngineType::access:
        return {};
    case EngineType::oracle:
        return {" SUBSTR", " LENGTH"};
    case EngineType::mysql:
        return {" SUBSTR", " CHAR_LENGTH"}; // LENGTH counts bytes there
    case EngineType::mariadb:
        return {"SUBSTRING", "CHAR_LENGTH"};
    case EngineType::sqlite:
        return {"SUBSTRING", "LENGTH"};
    default:
        return {"SUBSTRING", ""};
    }
}

// Most statements call nothing of interest: look before each parenthesis, without cutting the
// text into tokens.
bool calls_function_of_access(std::string_view text)
{
    constexpr std::string_view names[] = {"mid", "len", "concat", "memo_a_texto"};
    for (std::size_t open = text.find('('); open != std::string_view::npos; open = text.find('(', open + 1)) {
        std::size_t end = open;
        while (end > 0 && core::is_blank(text[end - 1]))
            --end;
        std::size_t begin = end;
        while (begin > 0 && ado::is_name_character(text[begin - 1]))
            --begin;
        for (std::string_view name : names)
            if (ado::equal_names(text.substr(begin, end - begin), name))
                return true;
    }
    return false;
}

class Rewriter {
public:
    Rewriter(const Statement& source, const SqlTokens& tokens, EngineType engine)
        : tokens_(tokens)
        , out_(source, tokens)
        , engine_(engine)
        , names_(function_names(engine))
    {
    }

    Statement rewrite()
    {
        if (engine_ == EngineType::sqlite && tokens_.is_word(0, "update"))
            update_statement();
        else
            text(tokens_.all());
        return out_.take();
    }

private:
    // SQLite wants the columns that it sets without their table.
    void update_statement()
    {
        std::size_t set = tokens_.find_word(tokens_.all(), "set");
        SqlRange rest{set + 1, tokens_.find_word({set, tokens_.size()}, "where")};
        text({0, std::min(rest.first, tokens_.size())});
        while (!rest.empty()) {
            if (tokens_.is_symbol(rest.first + 1, '.') && tokens_.is_symbol(rest.first + 3, '='))
                rest.first += 2;
            std::size_t next = std::min(tokens_.find_symbol(rest, ',') + 1, rest.last);
            text({rest.first, next});
            rest.first = next;
        }
        text({rest.last, tokens_.size()});
    }

    void text(SqlRange range)
    {
        std::size_t copied = range.first;
        for (std::size_t i = range.first; i < range.last; ++i) {
            if (!tokens_.is_kind(i, Kind::word) || !tokens_.is_kind(i + 1, Kind::open))
                continue;
            out_.copy({copied, i});
            copied = i;
            if (tokens_.is_word(i, "mid"))
                copied = rename(i, names_.mid);
            else if (tokens_.is_word(i, "len"))
                copied = rename(i, names_.len);
            else if (tokens_.is_word(i, "concat"))
                copied = concat(i);
            else if (tokens_.is_word(i, "memo_a_texto"))
                copied = memo_as_text(i);
            if (copied > i)
                i = copied - 1;
        }
        out_.copy({copied, range.last});
    }

    // Answers from where on the text is still to be written; so do the others.
    std::size_t rename(std::size_t function, std::string_view name)
    {
        if (name.empty())
            return function;
        out_.write(name);
        if (!is_mysql(engine_)) // which wants its functions right before the parenthesis
            out_.copy_blanks(function);
        return function + 1;
    }

    // CONCAT(a, b, ...) takes a null for an empty text.
    std::size_t concat(std::size_t function)
    {
        switch (engine_) {
        case EngineType::access:
            return join_texts(function, "(", "&", ")");
        case EngineType::mysql:
        case EngineType::mariadb:
            return join_texts(function, "CONCAT_WS('',", ",", ")");
        case EngineType::sqlite:
            return join_texts(function, "(IFNULL(", ",'')||IFNULL(", ",''))");
        case EngineType::oracle:
            return join_two_by_two(function);
        default:
            return function;
        }
    }

    std::size_t join_texts(std::size_t function, std::string_view begin, std::string_view between,
                           std::string_view end)
    {
        SqlRange rest{function + 2, tokens_[function + 1].link};
        for (std::string_view before = begin; !rest.empty(); before = between) {
            std::size_t comma = tokens_.find_symbol(rest, ',');
            out_.write(before);
            text({rest.first, comma});
            rest.first = comma + 1;
        }
        return end_call(function, end);
    }

    // CONCAT(a,CONCAT(b,c))
    std::size_t join_two_by_two(std::size_t function)
    {
        SqlRange rest{function + 2, tokens_[function + 1].link};
        std::string end;
        for (std::size_t comma; (comma = tokens_.find_symbol(rest, ',')) < rest.last; rest.first = comma + 1)
        {
            out_.write("CONCAT(");
            text({rest.first, comma});
            out_.write(",");
            end += ")";
        }
        text(rest);
        return end_call(function, end);
    }

    // MEMO_A_TEXTO(memo, length)
    std::size_t memo_as_text(std::size_t function)
    {
        switch (engine_) {
        case EngineType::access:
        case EngineType::mysql:
        case EngineType::mariadb:
            return rename(function, "LEFT");
        case EngineType::sqlite:
            return memo_as_text(function, "SUBSTR(", ",1,", ")");
        case EngineType::sql_server:
        case EngineType::local_db:
            return memo_as_text(function, "CAST(", " AS VARCHAR(", "))");
        case EngineType::oracle: // memos are bytes there, of which a statement takes 2000
            return memo_as_text(function, "SUBSTR(UTL_RAW.CAST_TO_VARCHAR2(DBMS_LOB.SUBSTR(", ",2000,1)),1,",
                                ")");
        default:
            return function;
        }
    }

    std::size_t memo_as_text(std::size_t function, std::string_view begin, std::string_view between,
                             std::string_view end)
    {
        std::size_t close = tokens_[function + 1].link;
        std::size_t comma = tokens_.find_symbol({function + 2, close}, ',');
        if (comma == close)
            return function;
        out_.write(begin);
        text({function + 2, comma});
        out_.write(between);
        out_.copy_blanks(comma);
        text({comma + 1, close});
        return end_call(function, end);
    }

    std::size_t end_call(std::size_t function, std::string_view text)
    {
        std::size_t close = tokens_[function + 1].link;
        out_.write(text);
        out_.copy_blanks(close);
        return close + 1;
    }

    const SqlTokens& tokens_;
    SqlWriter out_;
    EngineType engine_;
    FunctionNames names_;
};

bool is_empty(const Cvar& value)
{
    return value.type() == Cvar::Type::text && value.text().empty();
}

// Oracle takes an empty text for null, which equals nothing: what is compared with one asks for
// null instead.
class EmptyTexts {
public:
    explicit EmptyTexts(const Statement& source)
        : source_(source)
        , tokens_(source.text)
        , out_(source, tokens_)
    {
    }

    Statement compare_as_null()
    {
        if (!tokens_.is_well_formed())
            return source_;
        SqlRange assigned = assignments();
        for (std::size_t i = 0; i < tokens_.size();) {
            if (i == assigned.first && !assigned.empty()) { // up to the "=" of the next one
                std::size_t comma = tokens_.find_symbol(assigned, ',');
                std::size_t value = std::min(tokens_.find_symbol({i, comma}, '=') + 1, comma);
                out_.copy({i, value});
                i = value;
                assigned.first = std::min(comma + 1, assigned.last);
            } else {
                i = comparison(i);
            }
        }
        return out_.take();
    }

private:
    SqlRange assignments() const
    {
        if (!tokens_.is_word(0, "update"))
            return {};
        std::size_t set = tokens_.find_word(tokens_.all(), "set");
        return {set + 1, tokens_.find_word({set, tokens_.size()}, "where")};
    }

    bool is_empty_text(std::size_t index) const
    {
        if (tokens_.is_kind(index, Kind::literal))
            return tokens_.text(index).size() == 2;
        return tokens_.is_kind(index, Kind::marker) && tokens_[index].link < source_.values.size() &&
               is_empty(source_.values[tokens_[index].link]);
    }

    // Answers from where on the text is still to be written.
    std::size_t comparison(std::size_t i)
    {
        bool is_unequal = tokens_.is_symbol(i, '<') && tokens_.is_symbol(i + 1, '>');
        std::size_t operand = i + (is_unequal ? 2 : 1);
        if ((is_unequal || tokens_.is_symbol(i, '=')) && is_empty_text(operand)) {
            out_.write(is_unequal ? " IS NOT NULL" : " IS NULL");
            out_.copy_blanks(operand);
            return operand + 1;
        }
        if (tokens_.is_word(i, "coalesce") && tokens_.is_kind(i + 1, Kind::open)) {
            std::size_t behind = tokens_.next(i + 1);
            if (tokens_.is_word(behind, "in"))
                return copy_with_blanks({i, tokens_.next(behind + 1)});
            if (tokens_.is_word(behind, "not") || tokens_.is_word(behind, "like"))
                return copy_with_blanks({i, behind});
        }
        bool is_other = tokens_.is_symbol(i, '<') || tokens_.is_symbol(i, '>') || tokens_.is_symbol(i, '!');
        std::size_t next = i + (is_other && tokens_.is_symbol(i + 1, '=') ? 2 : 1); // "<=" is no "="
        out_.copy({i, next});
        return next;
    }

    // A blank stands for the empty text where one expression is compared with several.
    std::size_t copy_with_blanks(SqlRange range)
    {
        for (std::size_t i = range.first; i < range.last; ++i)
            if (is_empty_text(i)) {
                out_.write("' '");
                out_.copy_blanks(i);
            } else {
                out_.copy({i, i + 1});
            }
        return range.last;
    }

    const Statement& source_;
    SqlTokens tokens_;
    SqlWriter out_;
};

bool has_empty_text(const Statement& statement)
{
    return statement.text.find("''") != std::string::npos || std::ranges::any_of(statement.values, is_empty);
}

} // namespace

Statement rewrite_sql_dialect(Statement statement, EngineType engine)
{
    if (engine == EngineType::oracle && has_empty_text(statement))
        statement = EmptyTexts{statement}.compare_as_null();
    bool sets_columns = engine == EngineType::sqlite &&
                        ado::equal_names(std::string_view{statement.text}.substr(0, 6), "update");
    if (!sets_columns && !calls_function_of_access(statement.text))
        return statement;
    SqlTokens tokens{statement.text};
    if (!tokens.is_well_formed())
        return statement;
    return Rewriter{statement, tokens, engine}.rewrite();
}

bool is_data_statement(std::string_view statement)
{
    for (std::string_view keyword : {"select", "insert", "delete", "update"})
        if (ado::equal_names(statement.substr(0, 6), keyword))
            return true;
    return false;
}

} // namespace database
