#pragma once

#include "forms/types.hpp"
#include "window/presenter.hpp"

namespace forms {

// Keeps one embedded view over a control's window. Without a screen there is none, and the window stays
// empty.
class OleSite {
public:
    static constexpr std::string_view web_browser = "{8856F961-340A-11D0-A96B-00C04FD705A2}";

    explicit OleSite(Window& host)
        : host_(host)
    {
    }
    ~OleSite() { close_object(); }
    OleSite(const OleSite&) = delete;
    OleSite& operator=(const OleSite&) = delete;

    // Whether it has a view now. A browser is the only class that can be embedded: others are an error.
    bool create_object(std::string_view class_id = web_browser);
    void close_object();
    void set_object_rects();
    void focus(bool has_it); // when its window gains or loses the focus
    window::BrowserView* view() const { return view_.get(); }

private:
    WindowRef host_;
    std::unique_ptr<window::BrowserView> view_;
};

} // namespace forms
