#include "database/sql/sql_select.hpp"

namespace database {

namespace {

using Kind = SqlToken::Kind;

class SelectParser {
public:
    SelectParser(const SqlTokens& tokens, SqlRange range)
        : tokens_(tokens)
        , position_(range.first + 1)
        , last_(range.last)
    {
    }

    SelectParts parse()
    {
        read_flags();
        clause_->first = position_;
        while (position_ < last_ && !tokens_.is_kind(position_, Kind::close))
            if (clause_ == &parts_.united || (!read_keyword() && !read_count()))
                position_ = tokens_.next(position_);
        clause_->last = parts_.last = position_;
        return parts_;
    }

private:
    void read_flags()
    {
        for (;;) {
            if (tokens_.is_word(position_, "distinct")) {
                parts_.distinct = true;
                ++position_;
            } else if (tokens_.is_word(position_, "top") && is_count(position_ + 1)) {
                take_count(parts_.limit, 1);
            } else {
                return;
            }
        }
    }

    bool read_keyword()
    {
        if (clause_ == &parts_.columns && is_word("from"))
            return begin_clause(parts_.from, 1);
        if (clause_ == &parts_.from && is_word("where"))
            return begin_clause(parts_.where, 1);
        if (clause_ == &parts_.where && is_word("order") && tokens_.is_word(position_ + 1, "by"))
            return begin_clause(parts_.order_by, 2);
        return is_word("union") && begin_clause(parts_.united, 1);
    }

    // "limit 5", "offset 10 rows", "fetch next 5 rows only"
    bool read_count()
    {
        bool is_offset = is_word("offset");
        bool is_fetch = is_word("fetch") && tokens_.is_word(position_ + 1, "next");
        std::size_t keywords = is_fetch ? 2 : 1;
        if (!(is_offset || is_fetch || is_word("limit")) || !is_count(position_ + keywords))
            return false;
        begin_clause(parts_.unknown, 0);
        take_count(is_offset ? parts_.offset : parts_.limit, keywords);
        while (is_word("rows") || is_word("only"))
            ++position_;
        parts_.unknown.first = position_;
        return true;
    }

    bool begin_clause(SqlRange& clause, std::size_t keywords)
    {
        clause_->last = position_;
        position_ += keywords;
        clause_ = &clause;
        clause_->first = position_;
        return true;
    }

    void take_count(SqlRange& count, std::size_t keywords)
    {
        std::size_t first = position_ + keywords;
        position_ = tokens_.next(first);
        count = {first, position_};
        if (tokens_.is_kind(first, Kind::open)) // "top (5)"
            count = {first + 1, position_ - 1};
    }

    bool is_word(std::string_view keyword) const { return tokens_.is_word(position_, keyword); }

    // Columns may be named like the keywords: only a number behind them makes them count.
    bool is_count(std::size_t index) const
    {
        return tokens_.is_kind(index, Kind::number) || tokens_.is_kind(index, Kind::marker) ||
               tokens_.is_kind(index, Kind::open);
    }

    const SqlTokens& tokens_;
    std::size_t position_;
    std::size_t last_;
    SelectParts parts_;
    SqlRange* clause_ = &parts_.columns;
};

} // namespace

SelectParts parse_select(const SqlTokens& tokens, SqlRange range)
{
    return SelectParser{tokens, range}.parse();
}

} // namespace database
