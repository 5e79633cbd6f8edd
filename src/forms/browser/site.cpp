#include "forms/browser/site.hpp"

#include "core/error_record.hpp"
#include "core/text/collation.hpp"
#include "core/translation/translation.hpp"

namespace forms {

using namespace core;

namespace {

// A window is not told when one of its ancestors is moved or hidden.
constexpr int placing_timer = -2;
constexpr int placing_milliseconds = 100;
constexpr int focus_timer = -3;

} // namespace

bool OleSite::create_object(std::string_view class_id)
{
    close_object();
    if (!same_in_any_case(class_id, web_browser))
        error_printf("%s (%s)", translate("No se puede incrustar el objeto"), class_id);
    else if (host_)
        view_ = this_desktop().presenter().create_browser(host_->top());
    if (view_) {
        host_->set_timer(placing_timer, placing_milliseconds, [this] { set_object_rects(); });
        // Not at once: a field that reports its text then may close the view.
        view_->on_focus = [host = host_] {
            host->set_timer(focus_timer, 0, [host] {
                host->kill_timer(focus_timer);
                host->set_focus();
            });
        };
    }
    set_object_rects();
    return view_ != nullptr;
}

void OleSite::close_object()
{
    for (int timer : {placing_timer, focus_timer})
        if (host_)
            host_->kill_timer(timer);
    view_.reset();
}

// The page lies over all windows, so that what its containers hide has to be cut off.
void OleSite::set_object_rects()
{
    if (!view_ || !host_)
        return;
    const Point top = host_->top().rect().corner();
    auto in_top = [&](const Window& window) {
        return window.client_area().moved(window.to_screen({}) - top);
    };
    Rect visible = host_->is_visible() ? in_top(*host_) : Rect{};
    for (const Window* around = host_->parent(); around; around = around->parent())
        visible = visible.intersected(in_top(*around));
    view_->place(in_top(*host_), visible);
}

void OleSite::focus(bool has_it)
{
    if (view_)
        view_->focus(has_it);
}

} // namespace forms
