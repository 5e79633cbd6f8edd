#include "database/sql/sql_writer.hpp"

#include "core/text/text.hpp"

namespace database {

using core::is_blank;
using Kind = SqlToken::Kind;

SqlWriter::SqlWriter(const Statement& source, const SqlTokens& tokens)
    : source_(source)
    , tokens_(tokens)
{
    result_.text.reserve(source.text.size() + 32);
    result_.values.reserve(source.values.size());
}

void SqlWriter::copy(SqlRange range)
{
    if (range.empty())
        return;
    std::size_t begin = tokens_[range.first].begin;
    std::size_t end = range.last < tokens_.size() ? tokens_[range.last].begin : source_.text.size();
    result_.text.append(source_.text, begin, end - begin);
    if (source_.values.empty())
        return;
    for (std::size_t i = range.first; i < range.last; ++i)
        if (tokens_[i].kind == Kind::marker && tokens_[i].link < source_.values.size())
            result_.values.push_back(source_.values[tokens_[i].link]);
}

void SqlWriter::copy_blanks(std::size_t behind)
{
    std::size_t begin = tokens_[behind].end;
    std::size_t end = behind + 1 < tokens_.size() ? tokens_[behind + 1].begin : source_.text.size();
    result_.text.append(source_.text, begin, end - begin);
}

void SqlWriter::trim()
{
    while (!result_.text.empty() && is_blank(result_.text.back()))
        result_.text.pop_back();
}

void SqlWriter::begin_clause(std::string_view keyword)
{
    trim();
    if (!result_.text.empty())
        write(" ");
    write(keyword);
}

} // namespace database
