#include "desktop/display.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/system/library_environment.hpp"
#include "core/translation/translation.hpp"
#include "desktop/sliding.hpp"
#include "desktop/top_view.hpp"
#include "platform/path.hpp"

#include <clocale>
#include <map>

namespace desktop {

using namespace window;

namespace {

// In the order of `Cursor`.
constexpr const char* cursor_names[] = {"default",     "text",       "wait",      "pointer",     "crosshair",
                                        "not-allowed", "ew-resize",  "ns-resize", "nwse-resize", "all-scroll",
                                        "col-resize",  "row-resize", "grab",      "copy",        "move"};

Rect work_area(GdkMonitor* monitor)
{
    GdkRectangle area;
    gdk_monitor_get_workarea(monitor, &area);
    return Rect::at({area.x, area.y}, {area.width, area.height});
}

class GtkPresenter : public Presenter {
public:
    GtkPresenter() { canvas::set_clipboard(clipboard_.get()); }
    ~GtkPresenter() override { canvas::set_clipboard(nullptr); }

    void update_window(Window& top) override
    {
        if (top.is_shown() || find(&top))
            view_of(top).update();
        set_cursor(this_desktop().cursor()); // a new window has none yet
    }
    void remove_window(Window& top) override { views_.erase(&top); }

    void present(Window& top, Rect changed) override
    {
        if (TopView* view = find(&top); view && !changed.empty())
            gtk_widget_queue_draw_area(GTK_WIDGET(view->layout()), changed.left, changed.top, changed.width(),
                                       changed.height());
    }

    void slide(Window& top, Slide slide) override
    {
        if (slide.way == Slide::Way::out)
            slide_likeness_out(top, slide);
        else
            start_slide(GTK_WIDGET(view_of(top).window()), top.rect().size(), slide);
    }

    // Not what already has the focus: two forms that open at once would take it from each other for ever.
    void activate(Window& top) override
    {
        if (TopView* view = find(&top); view && !view->has_focus())
            gtk_window_present(view->window());
    }

    // Long work does not keep the mouse from other programs.
    void set_capture(Window* top) override
    {
        GdkSeat* seat = gdk_display_get_default_seat(display_);
        if (TopView* view = find(top); view && top->is_shown() && this_desktop().cursor() != Cursor::wait)
            gdk_seat_grab(seat, view->surface(), GDK_SEAT_CAPABILITY_ALL_POINTING, true, nullptr, nullptr,
                          nullptr, nullptr);
        else
            gdk_seat_ungrab(seat);
    }

    void set_cursor(Cursor cursor) override
    {
        const Owned<GdkCursor> shape{
            gdk_cursor_new_from_name(display_, cursor_names[static_cast<int>(cursor)])};
        for (const auto& [top, view] : views_)
            if (view->surface())
                gdk_window_set_cursor(view->surface(), shape.get());
        gdk_display_flush(display_);
    }

    void beep() override { gdk_display_beep(display_); }

    Rect screen() override
    {
        Rect all;
        for (int i = 0; i < gdk_display_get_n_monitors(display_); ++i)
            all = all.united(work_area(gdk_display_get_monitor(display_, i)));
        return all;
    }
    Rect primary_screen() override
    {
        GdkMonitor* primary = gdk_display_get_primary_monitor(display_);
        return primary ? work_area(primary) : screen();
    }

    std::int64_t now() override { return g_get_monotonic_time() / 1000; }
    void wait(int milliseconds) override
    {
        wait_for_toolkit(milliseconds);
        poll();
    }
    void poll() override
    {
        constexpr int most_rounds = 100; // a busy web page always has more
        for (int round = 0; round < most_rounds && g_main_context_iteration(nullptr, false); ++round) {
        }
    }

    bool choose_file(FileChooser& chooser) override
    {
        return run_chooser(chooser, window_of(chooser.owner.get()));
    }
    bool choose_font(FontChooser& chooser) override
    {
        return run_chooser(chooser, window_of(chooser.owner.get()));
    }
    bool choose_colour(ColourChooser& chooser) override
    {
        return run_chooser(chooser, window_of(chooser.owner.get()));
    }
    bool choose_printer(PrinterChooser& chooser) override
    {
        return run_chooser(chooser, window_of(chooser.owner.get()));
    }
    std::unique_ptr<BrowserView> create_browser(Window& top) override
    {
        return create_web_view(view_of(top).layout());
    }

private:
    TopView* find(Window* top)
    {
        auto found = views_.find(top);
        return found == views_.end() ? nullptr : found->second.get();
    }
    GtkWindow* window_of(Window* top) { return find(top) ? find(top)->window() : nullptr; }
    TopView& view_of(Window& top)
    {
        if (!find(&top))
            views_.emplace(&top, std::make_unique<TopView>(top, window_of(top.owner())));
        return *find(&top);
    }

    GdkDisplay* display_ = gdk_display_get_default();
    std::unique_ptr<canvas::Clipboard> clipboard_ = create_clipboard();
    std::map<Window*, std::unique_ptr<TopView>> views_;
};

} // namespace

void wait_for_toolkit(int milliseconds)
{
    const guint alarm =
        milliseconds == Presenter::for_ever
            ? 0
            : g_timeout_add(
                  milliseconds, [](gpointer) -> gboolean { return G_SOURCE_CONTINUE; }, nullptr);
    g_main_context_iteration(nullptr, true);
    if (alarm != 0)
        g_source_remove(alarm);
}

std::unique_ptr<Presenter> open_display()
{
    gtk_disable_setlocale(); // numbers are read and written alike on every machine
    std::setlocale(LC_MESSAGES, "");
    gdk_set_allowed_backends("x11");
    if (!gtk_init_check(nullptr, nullptr)) {
        core::error_text(core::translate("No se puede abrir la pantalla"));
        return nullptr;
    }
    if (const std::string& icon = core::library_environment().icon_path; core::file_exists(icon))
        gtk_window_set_default_icon_from_file(platform::system_path(icon).c_str(), nullptr);
    return std::make_unique<GtkPresenter>();
}

} // namespace desktop
