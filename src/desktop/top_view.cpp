#include "desktop/top_view.hpp"

#include "core/text/encoding.hpp"
#include "desktop/sliding.hpp"
#include "window/file_drop.hpp"

namespace desktop {

using namespace window;

namespace {

constexpr int wanted_events = GDK_POINTER_MOTION_MASK | GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK |
                              GDK_SCROLL_MASK | GDK_LEAVE_NOTIFY_MASK;

// With its value; 0 for a button that forms do not know.
std::pair<int, int> mouse_message(const GdkEvent& event)
{
    constexpr int presses[] = {message::left_down, message::middle_down, message::right_down};
    constexpr std::pair<int, int> turns[] = {{message::wheel, 1},
                                             {message::wheel, -1},
                                             {message::horizontal_wheel, -1},
                                             {message::horizontal_wheel, 1}};
    if (event.type == GDK_MOTION_NOTIFY)
        return {message::mouse_move, 0};
    if (event.type == GDK_SCROLL)
        return event.scroll.direction < GDK_SCROLL_SMOOTH ? turns[event.scroll.direction] : std::pair{0, 0};
    const guint button = event.button.button - 1;
    return {button < std::size(presses) ? presses[button] + (event.type == GDK_BUTTON_RELEASE) : 0, 0};
}

// A disabled window hands the keys back to the dialog in front of it.
Window* window_for_keys(Window& focused)
{
    if (focused.is_enabled())
        return &focused;
    const auto& tops = this_desktop().windows();
    const auto dialog = std::find_if(tops.rbegin(), tops.rend(), [](const std::shared_ptr<Window>& top) {
        return top->is_shown() && top->is_enabled() && !top->frame().popup;
    });
    return dialog == tops.rend() ? nullptr : dialog->get();
}

} // namespace

TopView::TopView(Window& top, GtkWindow* owner)
    : top_(top)
    , widget_(gtk_window_new(top.frame().popup ? GTK_WINDOW_POPUP : GTK_WINDOW_TOPLEVEL))
    , layout_(gtk_layout_new(nullptr, nullptr))
    , input_method_(gtk_im_multicontext_new())
{
    gtk_window_set_transient_for(window(), owner);
    gtk_window_set_gravity(window(), GDK_GRAVITY_STATIC); // positions are those of the inside
    if (top.frame().tool || top.frame().modal)
        gtk_window_set_type_hint(window(), top.frame().tool ? GDK_WINDOW_TYPE_HINT_UTILITY
                                                            : GDK_WINDOW_TYPE_HINT_DIALOG);
    gtk_widget_add_events(widget_, wanted_events);
    gtk_widget_add_events(layout_, wanted_events);
    gtk_container_add(GTK_CONTAINER(widget_), layout_);
    gtk_widget_show(layout_);
    gtk_im_context_set_use_preedit(input_method_.get(), false);
    connect(
        layout_, "draw",
        [](GtkWidget*, cairo_t* cairo, TopView* view) -> gboolean {
            if (view->top_)
                draw_picture(view->widget_, cairo, view->top_->picture());
            return false;
        },
        this);
    connect(
        widget_, "event",
        [](GtkWidget*, GdkEvent* event, TopView* view) -> gboolean { return view->take_event(*event); },
        this);
    connect(
        input_method_.get(), "commit",
        [](GtkIMContext*, const char* text, TopView* view) { view->take_text(text); }, this);
    accept_files();
}

void TopView::accept_files()
{
    gtk_drag_dest_set(widget_, GTK_DEST_DEFAULT_ALL, nullptr, 0, GDK_ACTION_COPY);
    gtk_drag_dest_add_uri_targets(widget_);
    connect(
        widget_, "drag-data-received",
        [](GtkWidget*, GdkDragContext*, int x, int y, GtkSelectionData* data, guint, guint, TopView* view) {
            const std::unique_ptr<char*, decltype(&g_strfreev)> addresses{gtk_selection_data_get_uris(data),
                                                                          g_strfreev};
            for (char** address = addresses.get(); address && *address && view->top_; ++address)
                if (std::string path = taken(g_filename_from_uri(*address, nullptr, nullptr)); !path.empty())
                    drop_file(*view->top_, {x, y}, std::move(path));
        },
        this);
}

TopView::~TopView()
{
    for (gpointer object : std::initializer_list<gpointer>{widget_, layout_, input_method_.get()})
        g_signal_handlers_disconnect_by_data(object, this);
    gtk_im_context_set_client_window(input_method_.get(), nullptr);
    gtk_widget_destroy(widget_);
}

void TopView::update()
{
    const Rect before = std::exchange(rect_, top_->rect());
    const Size size{std::max(rect_.width(), 1), std::max(rect_.height(), 1)};
    gtk_window_set_title(window(), core::as_utf8(top_->text()).c_str());
    if (frame_ != top_->frame() || before.size() != rect_.size())
        update_frame(top_->frame());
    if (before.size() != rect_.size() && !frame_->maximised)
        gtk_window_resize(window(), size.width, size.height);
    if (before != rect_ && !frame_->maximised)
        gtk_window_move(window(), rect_.left, rect_.top);
    gtk_widget_set_visible(widget_, top_->is_shown());
}

void TopView::update_frame(const Frame& frame)
{
    const bool was_maximised = frame_ && frame_->maximised;
    frame_ = frame;
    gtk_window_set_decorated(window(), frame.caption);
    gtk_window_set_deletable(window(), frame.close_box);
    gtk_window_set_keep_above(window(), frame.topmost);
    gtk_widget_set_opacity(widget_, frame.opacity / 255.0);
    if (frame.maximised && !was_maximised) { // the place to which it returns
        gtk_window_resize(window(), std::max(rect_.width(), 1), std::max(rect_.height(), 1));
        gtk_window_move(window(), rect_.left, rect_.top);
    }
    if (frame.maximised != was_maximised)
        (frame.maximised ? gtk_window_maximize : gtk_window_unmaximize)(window());

    const Size fixed = frame.resizable ? frame.fixed_size : rect_.size();
    GdkGeometry limits{};
    limits.min_width = fixed.width > 0 ? std::max(rect_.width(), 1) : 1;
    limits.min_height = fixed.height > 0 ? std::max(rect_.height(), 1) : 1;
    limits.max_width = fixed.width > 0 ? limits.min_width : G_MAXSHORT;
    limits.max_height = fixed.height > 0 ? limits.min_height : G_MAXSHORT;
    gtk_window_set_geometry_hints(window(), nullptr, &limits,
                                  GdkWindowHints(GDK_HINT_MIN_SIZE | GDK_HINT_MAX_SIZE));
}

// A handler may close the window, and so free this view: whatever reaches one comes last.
bool TopView::take_event(GdkEvent& event)
{
    Desktop& desktop = this_desktop();
    if (!top_)
        return false;
    switch (event.type) {
    case GDK_KEY_PRESS:
    case GDK_KEY_RELEASE:
        return take_key(event.key);
    case GDK_BUTTON_PRESS:
        gtk_window_set_focus(window(), nullptr);
        [[fallthrough]];
    case GDK_BUTTON_RELEASE:
    case GDK_MOTION_NOTIFY:
    case GDK_SCROLL:
        take_mouse(event);
        return true;
    case GDK_LEAVE_NOTIFY:
        if (event.crossing.mode == GDK_CROSSING_NORMAL && event.crossing.detail != GDK_NOTIFY_INFERIOR)
            desktop.add_input({message::mouse_leave});
        return false;
    case GDK_DELETE:
        if (top_->is_enabled())
            top_->post(message::system_command, close_box);
        return true;
    case GDK_GRAB_BROKEN:
        if (!event.grab_broken.implicit && !event.grab_broken.grab_window)
            desktop.set_capture(nullptr);
        return false;
    case GDK_WINDOW_STATE:
        if (event.window_state.changed_mask & GDK_WINDOW_STATE_MAXIMIZED) {
            frame_->maximised = event.window_state.new_window_state & GDK_WINDOW_STATE_MAXIMIZED;
            top_->set_frame(Frame{*frame_});
        }
        // Some window managers minimise any window, and with a question its whole program.
        if (event.window_state.new_window_state & GDK_WINDOW_STATE_ICONIFIED && !top_->frame().minimise_box)
            gtk_window_deiconify(window());
        return false;
    case GDK_CONFIGURE:
        if (!frame_->popup) {
            rect_ = Rect::at({event.configure.x, event.configure.y},
                             {event.configure.width, event.configure.height});
            top_->move(rect_);
            make_room_for_title_bar();
        }
        return false;
    case GDK_FOCUS_CHANGE:
        has_focus_ = event.focus_change.in;
        gtk_im_context_set_client_window(input_method_.get(), surface());
        (event.focus_change.in ? gtk_im_context_focus_in : gtk_im_context_focus_out)(input_method_.get());
        // To a window of this program the desktop has turned already.
        if (!event.focus_change.in && desktop.active() == top_.get())
            desktop.activate(nullptr);
        else if (Window* wanted = event.focus_change.in ? window_for_keys(*top_) : nullptr;
                 wanted && desktop.active() != wanted)
            desktop.activate(wanted);
        return false;
    default:
        return false;
    }
}

// The window manager adds it, and so the last row of a form as high as the screen would lie below that.
void TopView::make_room_for_title_bar()
{
    const Rect screen = this_desktop().presenter().screen();
    if (!top_ || !surface() || has_made_room_ || rect_.bottom <= screen.bottom)
        return;
    GdkRectangle outer;
    gdk_window_get_frame_extents(surface(), &outer);
    if (const int beyond = outer.height - screen.height(); beyond > 0 && beyond < rect_.height()) {
        has_made_room_ = true;
        top_->move(Rect::at(rect_.corner(), {rect_.width(), rect_.height() - beyond}));
    }
}

// A web page that has the focus keeps its keys, but for those that end a form or press its buttons.
bool TopView::take_key(GdkEventKey& event)
{
    const int code = key_of(event.keyval);
    if (gtk_window_get_focus(window()) && code != key::escape &&
        !(code >= key::function(1) && code <= key::function(12)))
        return false;
    typed_.emplace();
    gtk_im_context_filter_keypress(input_method_.get(), &event);
    Input input{event.type == GDK_KEY_PRESS ? message::key_down : message::key_up, code,
                *std::exchange(typed_, {}), modifiers_of(event.state)};
    if (code == key::caps_lock)
        input.modifiers.caps_lock =
            gdk_keymap_get_caps_lock_state(gdk_keymap_get_for_display(gdk_display_get_default()));
    if (code == 0)
        take_text(input.text.c_str());
    else
        this_desktop().add_input(std::move(input));
    return true;
}

void TopView::take_text(const char* text)
{
    if (typed_)
        *typed_ += text;
    else if (*text != '\0')
        this_desktop().add_input({.message = message::character, .text = text});
}

void TopView::take_mouse(GdkEvent& event)
{
    double x = 0, y = 0;
    GdkModifierType state{};
    gdk_event_get_root_coords(&event, &x, &y);
    gdk_event_get_state(&event, &state);
    const bool no_button_down = event.type == GDK_MOTION_NOTIFY &&
                                !(state & (GDK_BUTTON1_MASK | GDK_BUTTON2_MASK | GDK_BUTTON3_MASK));
    if (const auto [number, value] = mouse_message(event); number != 0)
        this_desktop().add_input({number,
                                  value,
                                  {},
                                  modifiers_of(state),
                                  top_,
                                  {static_cast<int>(x), static_cast<int>(y)},
                                  no_button_down});
}

} // namespace desktop
