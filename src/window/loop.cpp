#include "window/desktop.hpp"

#include "core/dates/date.hpp"
#include "window/presenter.hpp"

namespace window {

bool Desktop::run_until(const std::function<bool()>& done, const MessageFilter& filter)
{
    while (!quitting_) {
        free_remains();
        if (done())
            return true;
        if (dispatch_next(filter))
            continue;
        fire_timers(filter);
        pump_paint();
        if (posted_.empty() && inputs_.empty() && !quitting_ && !done()) {
            presenter_->wait(time_to_next_timer());
            core::process_date_renew(); // people leave their windows open overnight
        }
    }
    return false;
}

bool Desktop::track_mouse(Window& window, const Step& step)
{
    return capture_until(
        window, [this] { return buttons_ == 0; }, step);
}

bool Desktop::track_menu(Window& window, const Step& step)
{
    return capture_until(
        window, [] { return false; }, step);
}

bool Desktop::capture_until(Window& window, const std::function<bool()>& is_over, const Step& step)
{
    HandlerRunning running{window};
    if (!window.is_alive())
        return false;
    set_capture(&window);
    bool finished = false;
    run_until([&] { return finished || capture() != &window || is_over(); },
              [&](EventMessage& event) {
                  if (!message::is_mouse(event.message) && !message::is_key(event.message))
                      return false;
                  finished = finished || !step(event);
                  return true;
              });
    if (capture() == &window)
        set_capture(nullptr);
    return finished;
}

bool Desktop::dispatch_next(const MessageFilter& filter)
{
    if (!posted_.empty()) {
        EventMessage event = std::move(posted_.front());
        posted_.pop_front();
        dispatch(std::move(event), filter);
        return true;
    }
    if (inputs_.empty())
        return false;
    const Input input = std::move(inputs_.front());
    inputs_.pop_front();
    take_input(input, filter);
    return true;
}

void Desktop::dispatch(EventMessage event, const MessageFilter& filter)
{
    if (!event.window || (filter && filter(event)))
        return;
    if (Window* window = event.window.get())
        window->send(std::move(event));
}

// Each that is due fires once, however many it has missed. A tick may set and kill timers.
void Desktop::fire_timers(const MessageFilter& filter)
{
    std::erase_if(timers_, [](const Timer& timer) { return !timer.window; });
    const std::int64_t moment = now();
    for (;;) {
        auto due = std::ranges::find_if(timers_, [&](const Timer& timer) { return timer.due <= moment; });
        if (due == timers_.end())
            return;
        due->due = now() + due->interval;
        const Timer timer = *due;
        if (timer.window && timer.tick) {
            HandlerRunning running{*timer.window};
            timer.tick();
        } else {
            dispatch({.window = timer.window, .message = message::timer, .wparam = timer.id}, filter);
        }
    }
}

int Desktop::time_to_next_timer()
{
    if (timers_.empty())
        return Presenter::for_ever;
    return canvas::saturated(
        std::max<std::int64_t>(std::ranges::min(timers_, {}, &Timer::due).due - now(), 0));
}

void Desktop::pump(const MessageFilter& filter)
{
    presenter_->poll();
    while (dispatch_next(filter)) {
    }
    fire_timers(filter);
    pump_paint();
    free_remains();
}

void Desktop::pump_paint()
{
    for (const std::shared_ptr<Window>& top : std::vector{windows_})
        top->update();
}

void Desktop::pump_timers()
{
    fire_timers({});
}

void Desktop::pump_keys()
{
    presenter_->poll();
    auto take_first_key = [](auto& queue) {
        auto key =
            std::ranges::find_if(queue, [](const auto& next) { return message::is_key(next.message); });
        auto taken = key == queue.end() ? std::nullopt : std::optional{*key};
        if (taken)
            queue.erase(key);
        return taken;
    };
    for (;;) {
        if (std::optional<EventMessage> event = take_first_key(posted_))
            dispatch(*event, {});
        else if (std::optional<Input> input = take_first_key(inputs_))
            take_input(*input, {});
        else
            return;
    }
}

} // namespace window
