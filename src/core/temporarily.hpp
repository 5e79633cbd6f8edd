#pragma once

namespace core {

// Gives a variable another value for as long as it lives.
template <typename Value>
class Temporarily {
public:
    Temporarily(Value& variable, Value value)
        : variable_(variable)
        , before_(variable)
    {
        variable_ = value;
    }
    ~Temporarily() { variable_ = before_; }
    Temporarily(const Temporarily&) = delete;
    Temporarily& operator=(const Temporarily&) = delete;

private:
    Value& variable_;
    Value before_;
};

} // namespace core
