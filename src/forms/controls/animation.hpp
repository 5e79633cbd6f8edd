#pragma once

#include "canvas/images/clip.hpp"
#include "forms/control.hpp"

namespace forms {

// Type code AV: plays a clip over and over, in its middle. The colour of the clip's first pixel lets the
// background through.
class CAvi : public Cveni {
public:
    // Its messages answer 1, or 0 when there is no clip.
    static constexpr int open_clip = 1124; // text: the path of a file, which plays at once; none closes it
    static constexpr int play_clip = 1125;
    static constexpr int stop_clip = 1126;

    CAvi(Cvencon& parent, int id, std::string_view options = {}, std::string_view caption = {});

    void measure() override;

protected:
    int handle_message(EventMessage& event) override;

private:
    void open(std::string_view path);
    void play();
    void paint();

    std::optional<canvas::Clip> clip_;
};

} // namespace forms
