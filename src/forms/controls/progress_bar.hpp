#pragma once

#include "forms/control.hpp"

namespace forms {

// Type code W: a row of cells that grows as its position goes from 1 to 100.
class CvenW : public Cveni {
public:
    CvenW(Cvencon& parent, int id, std::string_view options, std::string_view caption = {});

    void reset(); // until the first, it shows nothing
    void set_position(int position);
    int cell_count() const;
    void measure() override { set_inner_size(-1, -1); }

protected:
    int handle_message(EventMessage& event) override;

private:
    bool has_range_ = false;
    int position_ = 0;
};

} // namespace forms
