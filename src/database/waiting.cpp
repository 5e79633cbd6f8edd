#include "database/waiting.hpp"

#include "ado/connection.hpp"
#include "core/progress.hpp"
#include "core/system/stopwatch.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"

#include <future>
#include <optional>

namespace database {

using namespace core;
using namespace std::chrono_literals;
using std::chrono::milliseconds;

namespace {

constexpr milliseconds poll_interval = 10ms;
constexpr milliseconds unnoticed_wait = 100ms;
constexpr milliseconds progress_interval = 200ms;

class WaitingUser {
public:
    WaitingUser(ado::Connection& connection, Interruption how)
        : connection_(connection)
        , how_(how)
    {
    }

    bool has_given_up() const { return has_given_up_; }

    void attend(milliseconds waited)
    {
        if (!has_given_up_)
            has_given_up_ =
                how_ == Interruption::by_escape ? presses_escape(waited) : interrupts_progress(waited);
        // Again and again: the statement may not have reached the engine yet.
        if (has_given_up_ && waited >= next_cancel_) {
            next_cancel_ = waited + progress_interval;
            connection_.cancel();
        }
    }

private:
    bool presses_escape(milliseconds waited)
    {
        if (waited < unnoticed_wait)
            return false;
        if (!wait_cursor_)
            wait_cursor_ = user_interface().show_wait_cursor();
        if (!user_interface().escape_pressed())
            return false;
        notice_.emplace(translate("Interrumpiendo"));
        progress_text(translate("Interrumpiendo... por favor espere"));
        return true;
    }

    bool interrupts_progress(milliseconds waited)
    {
        if (waited < next_progress_)
            return false;
        next_progress_ = waited + progress_interval;
        return progress_printf("%s : %s", translate("Tiempo transcurrido"), stopwatch_.elapsed_text()) != 0;
    }

    ado::Connection& connection_;
    Interruption how_;
    Stopwatch stopwatch_;
    milliseconds next_progress_ = progress_interval;
    milliseconds next_cancel_ = 0ms;
    bool has_given_up_ = false;
    std::shared_ptr<void> wait_cursor_;
    std::optional<ProgressScope> notice_;
};

} // namespace

void wait_for(const std::function<void()>& work, const Meanwhile& meanwhile)
{
    const auto start = std::chrono::steady_clock::now();
    std::future<void> working = std::async(std::launch::async, work);
    while (working.wait_for(poll_interval) != std::future_status::ready) {
        auto waited = std::chrono::duration_cast<milliseconds>(std::chrono::steady_clock::now() - start);
        if (waited >= unnoticed_wait)
            user_interface().keep_windows_alive();
        meanwhile(waited);
    }
    working.get();
}

bool is_interrupted(ado::Connection& connection, Interruption how, const std::function<void()>& work)
{
    WaitingUser user{connection, how};
    try {
        wait_for(work, [&](milliseconds waited) { user.attend(waited); });
    } catch (const ado::Error&) {
        if (!user.has_given_up())
            throw;
    }
    return user.has_given_up();
}

} // namespace database
