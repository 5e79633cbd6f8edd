#pragma once

#include "desktop/toolkit.hpp"

namespace desktop {

// The toolkit's window for one of ours.
class TopView {
public:
    TopView(window::Window& top, GtkWindow* owner);
    ~TopView();
    TopView(const TopView&) = delete;
    TopView& operator=(const TopView&) = delete;

    GtkWindow* window() const { return GTK_WINDOW(widget_); }
    GtkLayout* layout() const { return GTK_LAYOUT(layout_); }
    GdkWindow* surface() const { return gtk_widget_get_window(widget_); }
    bool has_focus() const { return has_focus_; }
    void update();

private:
    void accept_files();
    void update_frame(const window::Frame& frame);
    void make_room_for_title_bar();
    bool take_event(GdkEvent& event);
    bool take_key(GdkEventKey& event);
    void take_mouse(GdkEvent& event);
    void take_text(const char* text);

    window::WindowRef top_;
    GtkWidget* widget_;
    GtkWidget* layout_;
    Owned<GtkIMContext> input_method_;
    std::optional<std::string> typed_; // while the input method looks at a key
    Rect rect_;                        // as the toolkit knows them
    std::optional<window::Frame> frame_;
    bool has_focus_ = false;     // the toolkit itself hears of it later
    bool has_made_room_ = false; // once: some window managers insist on a size
};

} // namespace desktop
