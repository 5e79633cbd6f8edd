#pragma once

#include "forms/control.hpp"

namespace forms {

// Type code O. Its container gets the scroll messages; the thumb moves only by `message::set_value`.
class CvenO : public Cveni {
public:
    CvenO(Cvencon& parent, int id, std::string_view options, std::string_view caption = {});

    const window::ScrollBar& range() const { return range_; }
    void set_range(window::ScrollBar range);

    void enable(bool enabled) override { window().enable(enabled); }
    void measure() override;

protected:
    int handle_message(EventMessage& event) override;

private:
    Axis axis() const { return kind == 'V' ? Axis::vertical : Axis::horizontal; }
    void ask_to_scroll(int code, int position);

    window::ScrollBar range_;
};

} // namespace forms
