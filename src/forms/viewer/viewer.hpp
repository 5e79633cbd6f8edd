#pragma once

#include "forms/control.hpp"
#include "forms/viewer/view.hpp"

namespace forms {

// Type code G: a window on a world that its form draws, through `get_interface<CvenGL>()` (kind L) or
// `get_interface<CvenGD>()` (kind D); kind S is a bare surface. The text colour is that of the paper, the
// back colour that of its surround.
class CvenG : public Cveni {
public:
    std::optional<Colour> gradient_end; // of the surround

    CvenG(Cvencon& parent, int id, std::string_view options, std::string_view caption = {});

    Role role() const override { return Role::drawing; }
    void measure() override;

protected:
    int handle_message(EventMessage& event) override;
    std::vector<Interface*> lent_interfaces() override { return {view_.get()}; }

private:
    friend class DrawingView;

    void show_in(int control, std::string_view text);

    int focus_mode_ = 1;
    bool zooms_ = true;
    bool hides_idle_bars_ = true;
    bool has_bar_[2] = {};
    int coordinates_id_ = 0;
    int scale_id_ = 0;
    bool is_passive_ = false;
    bool forwards_values_ = false;
    std::unique_ptr<DrawingView> view_;
};

} // namespace forms
