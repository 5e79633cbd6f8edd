#pragma once

#include "forms/control.hpp"

namespace forms {

// Type code D: a bar that shares its container between the children before and after it. Its value is its
// place in hundredths of a percent, which is kept for the next time.
class CvenD : public Cveni {
public:
    static constexpr int whole = 10000; // as a value it only applies the place again
    static constexpr int moved = 532;   // the message to its container

    CvenD(Cvencon& parent, int id, std::string_view options, std::string_view caption = {});

    Role role() const override { return Role::splitter; }
    void measure() override;

protected:
    int handle_message(EventMessage& event) override;

private:
    enum class Style { grooved, plain, raised };

    void set_position(int position);
    void apply_position();
    void drag();
    void paint();

    int thickness_;
    Style style_;
    int position_;
    bool has_size_ = false;
};

// Type code N: only takes room.
class CvenN : public Cveni {
public:
    CvenN(Cvencon& parent, int id, std::string_view options = {}, std::string_view caption = {});

    Role role() const override { return Role::placeholder; }
    void measure() override { set_inner_size(2, 2); }
};

// Type code Z: a strip whose click takes the focus and gives it back, so that a field reports its text.
class CvenHOT : public Cveni {
public:
    CvenHOT(Cvencon& parent, int id, std::string_view options, std::string_view caption = {});

    void enable(bool enabled) override;
    void measure() override { set_inner_size(-1, 6); }

protected:
    int handle_message(EventMessage& event) override;

private:
    bool can_be_disabled_;
};

} // namespace forms
