#pragma once

#include "drawing/geometry.hpp"
#include "forms/interfaces.hpp"
#include "forms/menu.hpp"

namespace forms {

class CvenG;
using drawing::Vertex;
using drawing::WorldRect;

// The part of a world that a viewer shows, and the way between the world's coordinates and the device's.
// The form draws into `dc` whenever the viewer reports a `value` (1 while printing). Rectangles keep the
// direction of y that `set_extents` was given.
class DrawingView : public Interface {
public:
    enum Fit { whole = -1, real_size, full_width, full_height, client_size };
    enum class RealSize { offered, none };
    enum class Start { real_size, whole };
    enum class History { remember, forget };
    enum class Print { drawing, dump, ask };

    WorldRect full_extents() const { return full_; }
    WorldRect extents() const { return extents_; }
    WorldRect view_rect() const { return view_; }
    Rect device_rect() const { return device_; } // the paper
    Rect client_rect() const { return client_; }
    Cdibdc& dc() { return other_context_ ? *other_context_ : screen_; }
    int scale() const; // 1 : N, when the world is in metres

    double to_world_x(int x) const;
    double to_world_y(int y) const;
    Vertex to_world_point(Point point) const { return {to_world_x(point.x), to_world_y(point.y)}; }
    WorldRect to_world_rect(Rect area) const;
    double to_world_length(int length) const;
    int to_device_x(double x) const;
    int to_device_y(double y) const;
    Point to_device_point(Vertex point) const { return {to_device_x(point.x), to_device_y(point.y)}; }
    Rect to_device_rect(WorldRect area) const;
    int to_device_length(double length) const;

    // Around the extents and around the rectangle given for them; negative ones are percent.
    void set_margins(int view_margin, int extents_margin);
    void set_grid(double step_x, double step_y) { grid_ = {step_x, step_y}; }
    void set_extents(WorldRect area, RealSize real_size = RealSize::offered, Start start = Start::real_size);
    void fit(int mode);
    void zoom_to(WorldRect area, int aspect_mode = 0, History history = History::remember);
    void zoom_by(double factor); // below 1 comes closer
    void zoom_back();

    // These answer 0, or 1 when nothing was drawn.
    int draw_rect(WorldRect area, bool as_line = false);
    int draw_text(WorldRect area, std::string_view text, int horizontal, int vertical, int format = 0);
    int print(Print how); // 0, or the printer's error

    Cmenu& menu(); // of its commands, for a form that shows it

protected:
    enum class Numbers { whole, real };

    DrawingView(CvenG& owner, Numbers numbers);

private:
    friend class CvenG;

    double rounded(double value) const;
    WorldRect rounded(WorldRect area) const;
    WorldRect with_margin(WorldRect area, int margin) const;
    WorldRect paper() const { return is_whole_ ? extents_ : full_; }
    WorldRect with_aspect(WorldRect area, int mode) const;
    WorldRect of_client_size(WorldRect area) const;
    Rect paper_on_client() const;
    void update_mapping();
    void keep_view_inside();
    void update_scroll_bars();

    // view_events.cpp
    int handle_event(EventMessage& event);
    int scroll_view(Axis axis, const EventMessage& event);
    int handle_key(int pressed);
    int run_command(int command);
    void show_coordinates(Point point);
    void zoom_with_band(Point start);

    // view_painting.cpp
    void paint();
    void paint_world();
    void paint_grid();
    void invert_band();
    int print_on(Cdibdc& printer, Rect area, Print how);
    static void configure_printer();

    CvenG& owner_;
    bool is_whole_;
    int view_margin_ = -2;
    int extents_margin_ = 0;
    Vertex grid_{};
    bool is_valid_ = false;
    bool has_real_size_ = true;
    WorldRect extents_, full_, view_;
    Rect device_, client_;
    Cdibdc screen_;
    Cdibdc* other_context_ = nullptr;
    bool is_printing_ = false;
    bool is_updating_bars_ = false;
    int pending_fit_ = real_size;
    std::vector<WorldRect> zoom_stack_;
    std::optional<Rect> band_;
    Cmenu menu_;
};

// The view of a viewer of kind D.
class CvenGD : public DrawingView {
public:
    explicit CvenGD(CvenG& owner)
        : DrawingView(owner, Numbers::real)
    {
    }
};

// That of kind L, whose world has only whole numbers, and a border inside its paper.
class CvenGL : public DrawingView {
public:
    explicit CvenGL(CvenG& owner)
        : DrawingView(owner, Numbers::whole)
    {
    }
};

} // namespace forms
