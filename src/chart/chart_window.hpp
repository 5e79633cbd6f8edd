#pragma once

#include "chart/chart_control.hpp"
#include "forms/dialogs/progress.hpp"
#include "forms/form.hpp"

namespace chart {

// The chart of a query: a surface or a flat chart, as the user likes and the engines allow.
class Cchart : public forms::Cven {
public:
    struct Titles {
        std::string title, x, y, z;
    };

    Cdibgrf data;
    Titles titles;

    Cchart(); // shown, unless there are no windows

    void load_data(); // after a change of the two above
    [[nodiscard]] int save_image(std::string_view path);
    CvenCH* control(); // null where no engine draws

    int handle_event(forms::EventMessage& event) override;

private:
    std::string layout_text() const;
    void init_controls();
    void take_options();
    void save_as();

    bool shows_surface_;
};

// Asks for patience for as long as it lives.
class Ccargando : public forms::Cven {
public:
    Ccargando();

private:
    std::optional<forms::WaitClock> clock_;
};

} // namespace chart
