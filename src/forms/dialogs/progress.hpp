#pragma once

#include "forms/control.hpp"

// The one progress window of a thread. Work reaches it through core/progress.hpp.
namespace forms {

bool open_progress(std::string_view title, std::string_view text,
                   bool interruptible);        // false when there is one
bool progress_set_text(std::string_view text); // whether the work is to stop
int close_progress();                          // 1 when it was interrupted
void progress_wait_mode();                     // from now on it only asks for patience

// A clock that turns in a static control, which then gets its text back.
class WaitClock {
public:
    WaitClock(Cveni& owner, int control)
        : window_(owner.get_child_hwnd(control))
    {
    }
    ~WaitClock();
    WaitClock(const WaitClock&) = delete;
    WaitClock& operator=(const WaitClock&) = delete;

    void start();
    void tick();

private:
    WindowRef window_;
    std::optional<std::string> saved_text_;
    int frame_ = -1;
};

} // namespace forms
