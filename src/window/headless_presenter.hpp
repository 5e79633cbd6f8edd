#pragma once

#include "window/desktop.hpp"
#include "window/presenter.hpp"

#include <utility>

namespace window {

// Plays a script in place of a user, on a clock of its own. A step is taken whenever the queue is empty,
// and the end of the script is a quit. Ids are those of the topmost window (0 is that window itself),
// points lie in the control, and the middle is meant without one. "100.2" is control 2 inside 100.
//
//   click ID [X Y]         two without a wait between them are a double click
//   right-click ID [X Y]   also rightclick, middle-click and move; "ctrl+" and "shift+" may stand in front
//   menu TEXT              chooses that item of the open menu
//   drag ID X1 Y1 X2 Y2
//   wheel ID NOTCHES
//   key ctrl+shift+F2      tab, enter, escape, space, down, pageup, delete, a…
//   type TEXT
//   send ID MESSAGE WPARAM
//   away                   to another program and back
//   wait MILLISECONDS
//   choose PATH            answers the chooser that has just opened, which is else cancelled; a font is
//                          "FACE,TENTHS", a colour "RED,GREEN,BLUE", a printer its name
//   list                   calls `on_list`
//   load ID PATH           calls `on_load`
//   meanwhile STEP         is also taken by long work that lets messages through
class HeadlessPresenter : public Presenter {
public:
    std::function<void()> on_list = [] {};
    std::function<bool(int id, std::string_view path)> on_load = [](int, std::string_view) { return false; };
    std::function<void()> on_end = [] {}; // before the quit

    void add_steps(std::string_view lines);
    void add_step(std::function<void()> step);
    bool has_steps() const { return !steps_.empty(); }
    // Why a step could not be taken, which ended the script; forgotten once asked for.
    std::string take_failure() { return std::exchange(failure_, {}); }

    void update_window(Window& top) override;
    std::int64_t now() override { return now_; }
    void wait(int milliseconds) override;
    void poll() override;
    bool choose_file(FileChooser& chooser) override;
    bool choose_font(FontChooser& chooser) override;
    bool choose_colour(ColourChooser& chooser) override;
    bool choose_printer(PrinterChooser& chooser) override;

private:
    struct Step {
        std::string line;
        std::function<void()> action = {};
    };

    void take_step();
    bool play(std::string_view line);
    std::optional<std::string> take_choice();

    std::deque<Step> steps_;
    std::string failure_;
    std::int64_t now_ = 0;
    std::int64_t waits_until_ = 0;
};

} // namespace window
