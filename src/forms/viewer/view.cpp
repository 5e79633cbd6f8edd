#include "core/temporarily.hpp"
#include "core/text/numbers.hpp"
#include "forms/viewer/viewer.hpp"

#include <cmath>

namespace forms {

using core::double_to_int;
using namespace drawing;

namespace {

constexpr double smallest_extent = 1e-5;
constexpr int scroll_range = 9999;

bool has_area(WorldRect area)
{
    return std::abs(area.width()) >= smallest_extent && std::abs(area.height()) >= smallest_extent &&
           std::isfinite(area.width() * area.height());
}

double ratio(double length, double of)
{
    return of == 0 ? 0 : length / of;
}

// How far one axis of a view must move to be centred on the world, or to lie inside it.
double shift_into(double first, double last, double world_first, double world_last, double paper_length)
{
    if (std::abs(last - first) >= std::abs(paper_length))
        return (world_first + world_last - first - last) / 2;
    const double into = std::max(std::min(world_first, world_last) - std::min(first, last), 0.0);
    return std::min(into, std::max(world_first, world_last) - std::max(first, last));
}

} // namespace

DrawingView::DrawingView(CvenG& owner, Numbers numbers)
    : owner_(owner)
    , is_whole_(numbers == Numbers::whole)
    , screen_(owner.window())
{
}

double DrawingView::rounded(double value) const
{
    return is_whole_ ? double_to_int(value) : value;
}

WorldRect DrawingView::rounded(WorldRect area) const
{
    return {rounded(area.left), rounded(area.top), rounded(area.right), rounded(area.bottom)};
}

int DrawingView::scale() const
{
    return double_to_int(std::abs(view_.width()) / std::max(client_.width(), 1) *
                         screen_.pixels_per_millimetre() * 1000);
}

double DrawingView::to_world_x(int x) const
{
    return device_.width() == 0
               ? 0
               : full_.left + rounded((1.0 * x - device_.left) * full_.width() / device_.width());
}

double DrawingView::to_world_y(int y) const
{
    return device_.height() == 0
               ? 0
               : full_.top + rounded((1.0 * y - device_.top) * full_.height() / device_.height());
}

WorldRect DrawingView::to_world_rect(Rect area) const
{
    return {to_world_x(area.left), to_world_y(area.top), to_world_x(area.right), to_world_y(area.bottom)};
}

double DrawingView::to_world_length(int length) const
{
    const double exact = ratio(length * std::abs(paper().width()), std::abs(device_.width()));
    return is_whole_ ? std::trunc(exact) : exact;
}

int DrawingView::to_device_x(double x) const
{
    return full_.width() == 0
               ? 0
               : double_to_int(device_.left + (x - full_.left) * device_.width() / full_.width());
}

int DrawingView::to_device_y(double y) const
{
    return full_.height() == 0
               ? 0
               : double_to_int(device_.top + (y - full_.top) * device_.height() / full_.height());
}

Rect DrawingView::to_device_rect(WorldRect area) const
{
    return {to_device_x(area.left), to_device_y(area.top), to_device_x(area.right), to_device_y(area.bottom)};
}

int DrawingView::to_device_length(double length) const
{
    const double exact = ratio(length * std::abs(device_.width()), std::abs(paper().width()));
    return double_to_int(is_whole_ ? std::trunc(exact) : exact);
}

void DrawingView::set_margins(int view_margin, int extents_margin)
{
    view_margin_ = view_margin;
    extents_margin_ = extents_margin;
}

WorldRect DrawingView::with_margin(WorldRect area, int margin) const
{
    const double longer = std::max(std::abs(area.width()), std::abs(area.height()));
    const double across = margin >= 0 ? margin : rounded(-1.0 * margin * longer / 100);
    const double down = std::copysign(across, area.height());
    return {area.left - across, area.top - down, area.right + across, area.bottom + down};
}

void DrawingView::set_extents(WorldRect area, RealSize real_size, Start start)
{
    extents_ = rounded(area);
    has_real_size_ = real_size == RealSize::offered;
    is_valid_ = has_area(extents_);
    owner_.invalidate();
    if (!is_valid_)
        return;
    extents_ = with_margin(extents_, extents_margin_);
    full_ = with_margin(extents_, view_margin_);
    zoom_stack_.clear();
    view_ = {};
    pending_fit_ = Fit::real_size;
    client_ = owner_.window().client();
    fit(start == Start::whole ? whole : Fit::real_size);
    // The scroll bars of the view before may have gone meanwhile.
    if (start == Start::whole)
        fit(whole);
}

WorldRect DrawingView::with_aspect(WorldRect area, int mode) const
{
    return rounded(fit_drect_aspect(area, world_rect_of(client_), drawing::Fit{std::clamp(mode, -3, 1)}));
}

// One unit for each pixel.
WorldRect DrawingView::of_client_size(WorldRect area) const
{
    return {area.left, area.top, area.left + client_.width(),
            area.top + std::copysign(client_.height(), full_.height())};
}

void DrawingView::fit(int mode)
{
    if (!is_valid_)
        return;
    if (client_.empty()) {
        pending_fit_ = mode;
        return;
    }
    if (pending_fit_ != real_size)
        mode = std::exchange(pending_fit_, real_size);
    if (has_real_size_ && mode == real_size) {
        view_ = rounded(center_drect_on(of_client_size({}), paper()));
        if (!owner_.zooms_)
            view_ = of_client_size({view_.left, full_.top});
    } else {
        view_ = mode > 0 ? with_aspect(full_, -mode) : full_;
    }
    update_mapping();
}

void DrawingView::zoom_to(WorldRect area, int aspect_mode, History history)
{
    if (!is_valid_ || !has_area(area = rounded(area)))
        return;
    if (history == History::remember)
        zoom_stack_.push_back(view_);
    view_ = aspect_mode != 0 ? with_aspect(area, aspect_mode) : area;
    update_mapping();
}

void DrawingView::zoom_by(double factor)
{
    zoom_to(scale_drect(view_, factor));
}

void DrawingView::zoom_back()
{
    if (zoom_stack_.empty())
        return fit(whole);
    const WorldRect before = zoom_stack_.back();
    zoom_stack_.pop_back();
    zoom_to(before, 0, History::forget);
}

Rect DrawingView::paper_on_client() const
{
    return rect_from_doubles(map_drect_between(view_, world_rect_of(client_), paper()));
}

void DrawingView::update_mapping()
{
    if (!is_valid_ || client_.empty())
        return;
    if (!has_area(view_)) {
        view_ = full_;
        return fit(real_size);
    }
    view_ = owner_.zooms_ ? with_aspect(view_, 0) : of_client_size(view_);
    keep_view_inside();
    device_ = paper_on_client();
    if (!is_updating_bars_)
        update_scroll_bars();
    owner_.invalidate();
}

void DrawingView::keep_view_inside()
{
    const bool shows_all = std::abs(view_.width()) >= std::abs(paper().width()) &&
                           std::abs(view_.height()) >= std::abs(paper().height());
    if (shows_all && !has_real_size_ && owner_.zooms_) {
        view_ = with_aspect(full_, 0);
        return;
    }
    const double x = rounded(shift_into(view_.left, view_.right, full_.left, full_.right, paper().width()));
    const double y = rounded(shift_into(view_.top, view_.bottom, full_.top, full_.bottom, paper().height()));
    view_ = {view_.left + x, view_.top + y, view_.right + x, view_.bottom + y};
}

// A bar that comes or goes changes the client area, and so the mapping once more.
void DrawingView::update_scroll_bars()
{
    using window::ScrollBar;
    core::Temporarily updating{is_updating_bars_, true};
    const Rect part = rect_from_doubles(map_drect_between(full_, {0, 0, scroll_range, scroll_range}, view_));
    auto update = [&](Axis axis, int position, int length) {
        if (owner_.has_bar_[static_cast<int>(axis)])
            owner_.window().set_bar(axis, {.shown = owner_.hides_idle_bars_ ? ScrollBar::Shown::when_needed
                                                                            : ScrollBar::Shown::always,
                                           .maximum = scroll_range,
                                           .page = std::min(std::abs(length), scroll_range) + 1,
                                           .position = position});
    };
    update(Axis::horizontal, part.left, part.width());
    update(Axis::vertical, part.top, part.height());
}

} // namespace forms
