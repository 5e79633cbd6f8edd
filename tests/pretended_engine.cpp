#include "pretended_engine.hpp"

#include "ado/connection_pool.hpp"
#include "ado/sql_tokens.hpp"
#include "ado/sqlite_driver.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <regex>
#include <sqlite3.h>
#include <utility>

using database::EngineType;

namespace {

int add_functions(sqlite3* connection, char**, const sqlite3_api_routines*)
{
    auto concat = [](sqlite3_context* context, int count, sqlite3_value** values) {
        std::string text;
        for (int i = 0; i < count; ++i)
            if (auto* part = reinterpret_cast<const char*>(sqlite3_value_text(values[i])))
                text += part;
        sqlite3_result_text(context, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
    };
    auto len = [](sqlite3_context* context, int, sqlite3_value** values) {
        if (auto* text = reinterpret_cast<const char*>(sqlite3_value_text(values[0])))
            sqlite3_result_int64(context, std::count_if(text, text + sqlite3_value_bytes(values[0]),
                                                        [](char c) { return (c & 0xC0) != 0x80; }));
    };
    sqlite3_create_function(connection, "concat", -1, SQLITE_UTF8, nullptr, concat, nullptr, nullptr);
    sqlite3_create_function(connection, "len", 1, SQLITE_UTF8, nullptr, len, nullptr, nullptr);
    return SQLITE_OK;
}

class PretendedEngine : public ado::Driver {
public:
    PretendedEngine(EngineType engine, const std::string& file)
        : engine_(engine)
        , file_(file)
        , driver_(file, ado::Connection::Missing::create)
    {
    }

    int run(std::string_view sql, std::span<const core::Cvar> values, ado::RowBuffer& rows,
            const ado::RowReceiver& receiver) override
    {
        std::string text{sql};
        std::vector<core::Cvar> bound{values.begin(), values.end()};
        bool is_of_the_test = text.find("sqlite_") != text.npos || text.find("pragma") != text.npos;
        constexpr std::size_t longest = 20'000; // regular expressions overflow the stack
        if (!is_of_the_test && text.size() < longest) {
            refuse_foreign_words(text);
            if (std::optional<std::string> answer = catalogue_query(text, !values.empty()))
                text = *answer;
            else if (std::optional<std::string> next = sequence_query(text))
                text = *next;
            else
                text = in_words_of_sqlite(text);
        }
        if (is_oracle())
            for (core::Cvar& value : bound)
                if (value.type() == core::Cvar::Type::text && value.text().empty())
                    value.clear();
        const int changed = text.empty() ? 0 : driver_.run(text, bound, rows, receiver);
        if (is_oracle() && !is_of_the_test)
            for (ado::Field& field : rows.fields) // quoted names keep their letters there
                if (sql.find('"' + field.name + '"') == sql.npos)
                    field.name = core::str_upper(field.name);
        return changed;
    }
    std::string property(std::string_view name) const override
    {
        if (name == "DBMS Name")
            return is_oracle() ? "Oracle" : "Microsoft SQL Server";
        return driver_.property(name);
    }

    void begin() override { driver_.begin(); }
    void commit() override { driver_.commit(); }
    void rollback() override { driver_.rollback(); }
    bool in_transaction() const override { return driver_.in_transaction(); }
    void cancel() override { driver_.cancel(); }
    char quote() const override { return driver_.quote(); }
    std::string settle() override { return driver_.settle(); }
    bool is_current(const std::string& stamp) override { return driver_.is_current(stamp); }
    bool is_alive() override { return driver_.is_alive(); }

private:
    void refuse_foreign_words(const std::string& text) const
    {
        const std::string_view lacking = is_oracle() ? "limit,ifnull,isnull,mid,len,substring,top,left"
                                                     : "limit,ifnull,mid,length,substr,mod,nvl";
        auto refuse = [&](std::string_view word) {
            throw ado::Error(ado::ErrorCode::bad_statement, property("DBMS Name"),
                             "unknown here: " + std::string{word});
        };
        ado::SqlTokens tokens{text};
        for (std::size_t i = 0; i < tokens.size(); ++i) {
            constexpr std::size_t longest_name = 30;
            if (is_oracle() && tokens.is_kind(i, ado::SqlToken::Kind::word) &&
                (tokens.is_word(i, "datetime") || tokens.text(i).size() > longest_name))
                refuse(tokens.text(i));
            bool is_call = tokens.is_kind(i + 1, ado::SqlToken::Kind::open);
            if ((is_call || tokens.is_kind(i + 1, ado::SqlToken::Kind::number)) &&
                core::text_list_contains(lacking, tokens.text(i)))
                refuse(tokens.text(i));
            if (is_oracle() && is_call && tokens.is_word(i, "concat")) {
                std::size_t end = tokens[i + 1].link;
                if (tokens.find_symbol({tokens.find_symbol({i + 2, end}, ',') + 1, end}, ',') != end)
                    refuse("concat of three");
            }
        }
    }

    static std::optional<std::string> catalogue_query(const std::string& text, bool of_one_table)
    {
        constexpr struct {
            std::string_view source, query;
        } catalogues[] = {
            {"information_schema.tables",
             "select t.name from sqlite_schema t where t.type='table' and t.name not "
             "like 'sqlite%'"},
            {"information_schema.columns", "select t.name, c.name, c.type from sqlite_schema t join "
                                           "pragma_table_info(t.name) c where t.type='table'"},
            {"sys.indexes",
             "select * from (select t.name as name, i.name as i, c.name as c, i.\"unique\", 0 from "
             "sqlite_schema t join "
             "pragma_index_list(t.name) i join pragma_index_info(i.name) c where t.type='table' and "
             "i.origin='c' union all select t.name, t.name||'_indide', c.name, 1, 1 from sqlite_schema t "
             "join "
             "pragma_table_info(t.name) c where t.type='table' and c.pk>0) t where 1=1"},
        };
        constexpr std::string_view of_oracle[] = {"from user_tables", "from user_tab_columns",
                                                  "from user_indexes"};
        for (std::size_t i = 0; i < std::size(catalogues); ++i)
            if (text.find(catalogues[i].source) != text.npos || text.find(of_oracle[i]) != text.npos)
                return std::string{catalogues[i].query} +
                       (of_one_table ? " and t.name=? collate nocase" : "");
        return {};
    }

    ado::Error no_such_sequence() const
    {
        const int number = is_oracle() ? 2289 : 208;
        return {ado::ErrorCode::other, property("DBMS Name"), "no such sequence", number};
    }

    // Sequences live here. One that nobody created goes on behind the rows of its table, for tests
    // make tables without them.
    std::optional<std::string> sequence_query(const std::string& text) const
    {
        static std::mutex mutex;
        static std::map<std::pair<std::string, std::string>, int> sequences;
        static const std::regex create{R"(create sequence (?:dbo\.)?(\w+) start with (\d+).*)", icase};
        static const std::regex drop{R"(drop sequence (\w+))", icase};
        static const std::regex next{
            R"(select (?:next value for (?:dbo\.)?(\w+)|(\w+)\.nextval from\s+dual)\s*)", icase};
        std::smatch found;
        std::lock_guard lock{mutex};
        if (std::regex_match(text, found, create)) {
            sequences[{file_, found[1]}] = std::stoi(found[2]);
            return "";
        }
        if (std::regex_match(text, found, drop)) {
            if (sequences.erase({file_, found[1]}) == 0)
                throw no_such_sequence();
            return "";
        }
        if (!std::regex_match(text, found, next))
            return {};
        std::string name = found[1].matched ? found[1] : found[2];
        if (auto sequence = sequences.find({file_, name}); sequence != sequences.end())
            return core::text_printf("select %d", sequence->second++);
        if (name.starts_with("CON_DOC_"))
            throw no_such_sequence();
        return "select coalesce(max(ide),0)+1 from " + name.substr(0, name.size() - 4);
    }

    std::string in_words_of_sqlite(std::string text) const
    {
        struct Rule {
            std::regex sent;
            const char* taken;
        };
        static const Rule of_both[] = {
            {std::regex{R"(^delete\s+(?!from\b)(\w+)(?=\s+where|$))", icase}, "delete from $1"},
            {std::regex{R"(offset (\d+) rows\s+fetch next (\d+) rows only)", icase}, "limit $2 offset $1"},
            {std::regex{R"(fetch next (\d+) rows only)", icase}, "limit $1"},
            {std::regex{R"(\border by (\w+\.res)\b)", icase}, "order by $1 collate people"},
        };
        static const Rule of_sql_server[] = {
            {std::regex{R"(\bdbo\.|\b(non)?clustered\b)", icase}, ""},
            {std::regex{R"(^drop index \w+\.)", icase}, "drop index "},
            {std::regex{R"(^exec sp_rename '(\w+)\.(\w+)', '(\w+)', 'COLUMN')", icase},
             "alter table $1 rename column $2 to $3"},
            {std::regex{R"(^save transaction )", icase}, "savepoint "},
            {std::regex{R"(^rollback transaction )", icase}, "rollback to savepoint "},
            {std::regex{R"(^select d\.name from sysobjects [^]*)", icase},
             "select 'CONSTRAINT DF' from pragma_table_info(?) where name=? collate nocase and dflt_value is "
             "not null"},
            {std::regex{R"(^exec sp_(get|release)applock [^]*)", icase}, ""},
            {std::regex{R"(^select applock_mode[^]*)", icase}, "select 'Exclusive'"},
            {std::regex{R"(^alter table \S+ (alter column|add constraint|drop constraint) [^]*)", icase}, ""},
            {std::regex{R"(not like '%\[\^0-9\]%')", icase}, "not glob '*[^0-9]*'"},
            {std::regex{R"(\bCAST\((\w+) AS VARCHAR\((\s*\d+)\)\))", icase}, "substr($1,1,$2)"},
        };
        static const Rule of_oracle[] = {
            {std::regex{R"(\s+from\s+dual\b)", icase}, ""},
            {std::regex{R"(\b(where|and)\s+rownum\s*<=\s*(\d+))", icase}, "limit $2"},
            {std::regex{R"(\b(where|and)\s+rownum\s*<\s*2)", icase}, "limit 1"},
            {std::regex{R"(not regexp_like\(([^]*),'\[\^0-9\]'\))", icase}, "$1 not glob '*[^0-9]*'"},
            {std::regex{R"(UTL_RAW\.CAST_TO_VARCHAR2\(DBMS_LOB\.SUBSTR\((\w+),2000,1\)\))", icase},
             "cast($1 as text)"},
            {std::regex{R"((VARCHAR\(\d+) char\))", icase}, "$1)"},
            {std::regex{"INTEGER DEFAULT 0 NOT NULL PRIMARY KEY", icase}, "INTEGER PRIMARY KEY"},
            {std::regex{R"(^select char_used from dba_tab_columns [^]*)", icase},
             "select 'C' where ? is not null and ? is not null"},
            {std::regex{R"(^alter table \S+ modify [^]*)", icase}, ""},
        };
        auto apply = [&](std::span<const Rule> rules) {
            for (const Rule& rule : rules)
                text = std::regex_replace(text, rule.sent, rule.taken);
        };
        static const std::regex set_column{R"((\bset|,)\s*\w+\.(\[?\w+\]?\s*=))", icase};
        if (ado::equal_names(std::string_view{text}.substr(0, 6), "update"))
            text = std::regex_replace(text, set_column, "$1 $2");
        apply(of_both);
        if (is_oracle()) {
            apply(of_oracle);
            return without_empty_texts(text);
        }
        apply(of_sql_server);
        return with_limits(text);
    }

    // "select top 1 a from t" is "select a from t limit 1".
    static std::string with_limits(std::string text)
    {
        for (;;) {
            ado::SqlTokens tokens{text};
            std::size_t top = 0;
            while (top < tokens.size() &&
                   !(tokens.is_word(top, "top") && tokens.is_kind(top + 1, ado::SqlToken::Kind::number)))
                ++top;
            if (top == tokens.size())
                return text;
            std::size_t end = top;
            while (end < tokens.size() && !tokens.is_kind(end, ado::SqlToken::Kind::close))
                end = tokens.next(end);
            text.insert(end < tokens.size() ? tokens[end].begin : text.size(),
                        " limit " + std::string{tokens.text(top + 1)});
            text.erase(tokens[top].begin, tokens[top + 1].end - tokens[top].begin);
        }
    }

    static std::string without_empty_texts(std::string text)
    {
        ado::SqlTokens tokens{text};
        std::string source = text;
        for (std::size_t i = tokens.size(); i-- > 0;)
            if (tokens.is_kind(i, ado::SqlToken::Kind::literal) && tokens[i].end - tokens[i].begin == 2)
                source.replace(tokens[i].begin, 2, "NULL");
        return source;
    }

    static constexpr auto icase = std::regex::icase;

    bool is_oracle() const { return engine_ == EngineType::oracle; }

    EngineType engine_;
    std::string file_;
    ado::SqliteDriver driver_;
};

} // namespace

std::string pretended_database(EngineType engine, const std::string& path)
{
    constexpr int most_connections = 16;
    std::string file = std::filesystem::weakly_canonical(path).string();
    auto open = [&] { return std::make_unique<PretendedEngine>(engine, file); };
    ado::ConnectionPool& pool = ado::ConnectionPool::instance();
    std::vector<std::unique_ptr<ado::Driver>> drivers;
    sqlite3_auto_extension(reinterpret_cast<void (*)()>(add_functions));
    while (drivers.size() < most_connections)
        drivers.push_back(pool.take(file, open));
    sqlite3_cancel_auto_extension(reinterpret_cast<void (*)()>(add_functions));
    for (std::unique_ptr<ado::Driver>& driver : drivers)
        pool.give(file, std::move(driver));
    return core::text_printf("Provider=%s;Driver=SQLite3 ODBC Driver;Database=%s",
                             engine == EngineType::oracle ? "OraOLEDB.Oracle" : "SQLOLEDB", path);
}
