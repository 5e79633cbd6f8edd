#pragma once

#include "canvas/canvas.hpp"

namespace canvas {

// Keeps origin, clip and mode for the canvases that apply them to each thing they draw.
class StatefulCanvas : public Canvas {
public:
    Device device() const override { return device_; }
    void save() override { saved_.push_back(state_); }
    void restore() override
    {
        if (saved_.empty())
            return;
        state_ = saved_.back();
        saved_.pop_back();
    }
    void clip(Rect area) override { state_.clip = visible(area); }
    void move_origin(Point by) override { state_.origin = placed(by); }
    void set_inverting(bool inverting) override { state_.inverting = inverting; }

protected:
    struct State {
        Rect clip; // in the device's own coordinates
        Point origin = {};
        bool inverting = false;
    };

    StatefulCanvas(const Device& device, Rect clip)
        : device_(device)
        , state_{clip}
    {
    }

    const State& state() const { return state_; }
    Point placed(Point point) const { return Rect::at(point, {}).moved(state_.origin).corner(); }
    Rect visible(Rect area) const { return area.moved(state_.origin).intersected(state_.clip); }

private:
    Device device_;
    State state_;
    std::vector<State> saved_;
};

} // namespace canvas
