#pragma once

#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace core {

// A value of the expression language: a whole number, a real one, a text or nothing yet.
struct ExpressionValue {
    std::variant<std::monostate, int, double, std::string> data;
    int decimals = -1; // with which a real number is shown; -1: as many as it has

    char type() const { return "\0ids"[data.index()]; }
    int to_int() const;       // of a number
    double to_double() const; // of a number
};

// Evaluates the formulas that people write: "(a+b)*1,21", "if(x>5;x;0)", "t{2;2}" and "t=1;2;3;4".
// One owner keeps a context, its variables and its settings; a derived class adds names and
// functions. Calls answer 0, or an error that is recorded.
class Cexp {
public:
    // The decimal sign and what separates the values of a list.
    enum class Notation { local, point_and_comma, point_and_colon };

    Notation notation = Notation::local;
    bool creates_variables = true; // a new name is a variable, not an error
    bool counts_from_one = false;  // the first element of an array
    bool strict = false;           // no conversions between texts and numbers, few functions
    double quotient_by_zero = 0;
    std::string* trace = nullptr; // receives a line for each text

    Cexp() = default;
    virtual ~Cexp() = default;
    Cexp(const Cexp&) = delete;
    Cexp& operator=(const Cexp&) = delete;

    // Evaluates a text and leaves its values on the stack, the last one on top.
    int tokenize_expression(std::string_view text);

    int evaluate_expression_int(std::string_view text, int& result);
    int evaluate_double(std::string_view text, double& result);
    int evaluate_text(std::string_view text, std::string& result);

    void push_int(int value) { push({value}); }
    void push_double(double value, int decimals = -1) { push({value, decimals}); }
    void push_text(std::string value) { push({std::move(value)}); }
    void push(ExpressionValue value);

    // Positions count from the bottom, negative ones from the top. A value that cannot be
    // converted is an error and stays.
    int count() const { return static_cast<int>(stack_.size()); }
    int pop(int index = -1);
    int pop_bool(bool& value, int index = -1);
    int pop_int(int& value, int index = -1);
    int pop_double(double& value, int index = -1, int* decimals = nullptr);
    int pop_text(std::string& value, int index = -1);
    char stack_type(int index = -1) const; // i, d or s; 0 without a value

    void clear();
    void clear_variables() { variables_.clear(); }
    void clear_stack() { stack_.clear(); }
    int find_variable(std::string_view name) const; // its position + 1
    bool has_value(std::string_view name) const;

    // Calls a function with the topmost values, which its result replaces.
    int call_expression_function(std::string_view name, int values);

    double read_number(std::string_view text) const; // in this notation

protected:
    // Asked for functions that the language lacks and for every name before it is a variable.
    // They push a value and answer 0, or 1 when the name is not theirs, or an error. They may
    // evaluate further texts in this context.
    virtual int extra_function(std::string_view name, int values);
    virtual int resolve_name(std::string_view name);

private:
    friend class ExpressionParser;

    struct Variable {
        std::string name;
        ExpressionValue value;
        std::vector<int> sizes; // of an array
        std::vector<ExpressionValue> elements;
    };

    // A value keeps the variable or element that it comes from, so that it can be assigned to.
    struct Entry {
        ExpressionValue value;
        std::string name;
        std::vector<int> indexes;
    };

    Variable* variable(std::string_view name); // found or created; null after an error
    Variable* find(std::string_view name);
    int find_element(const Variable& array, const std::vector<int>& indexes, int& position) const;

    Entry* entry(int index);
    int get_bool(const Entry& entry, bool& value) const;
    int get_int(const Entry& entry, int& value) const;
    int get_double(const Entry& entry, double& value, int* decimals) const;
    int get_text(const Entry& entry, std::string& value) const;
    int convert(ExpressionValue& value, char type) const;
    int wrong_type(const Entry& entry) const;

    void add_trace(std::string_view text, int error);
    std::string describe(const Entry& entry);

    std::vector<Variable> variables_;
    std::vector<Entry> stack_;
    int depth_ = 0; // of nested values, through hooks too
    bool in_hook_ = false;
};

} // namespace core
