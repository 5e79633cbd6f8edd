#pragma once

#include "core/expression/expression.hpp"
#include "core/expression/expression_operator.hpp"
#include "core/expression/expression_tokens.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace core {

// Evaluates while it reads, in one pass. Parts whose value is not wanted are read all the same,
// skipping what they would do.
class ExpressionParser {
public:
    ExpressionParser(Cexp& context, std::string_view source, std::vector<Token> tokens);
    int run();

private:
    using Entry = Cexp::Entry;
    using Variable = Cexp::Variable;

    // What stands right of "=": the rest of the list, or one value as between the separators of
    // an "if".
    enum class Assigned { list, one };

    int list();
    int part(Assigned assigned);
    int binary(int loosest);
    int logical(const OperatorSign& sign, const Entry& left, bool& is_decided);
    int join(const OperatorSign& sign, const Entry& left, const Entry& right, std::string_view left_text,
             std::string_view right_text);
    int operand();
    int prefix(Operator code);
    int primary();
    int call(const std::string& word);
    int conditional();
    int declaration(const std::string& name, int first_value);
    int element(const std::string& name, int first_value);
    int word(const std::string& text);
    int name(const std::string& text);

    int assign(const Entry& target, int first_value, std::string_view text);
    int fill(Variable& array, int first_value, std::string_view text);
    int store(const Entry& target, ExpressionValue value);

    const Token& token() const { return tokens_[next_]; }
    bool is_next(TokenKind kind) const { return token().kind == kind; }
    const OperatorSign* next_operator() const;
    int close(char open);
    int unexpected();
    int missing_operand(std::string_view place, std::size_t start, std::size_t sign, int precedence);
    int strict_error(std::string_view message, std::string_view text) const;
    std::string_view source(std::size_t first, std::size_t last) const; // of the tokens before the last
    Entry take();
    void put(ExpressionValue value, std::string name = {}, std::vector<int> indexes = {});

    Cexp& context_;
    std::string_view source_;
    std::vector<Token> tokens_;
    std::size_t next_ = 0;
    bool is_skipping_ = false;
};

} // namespace core
