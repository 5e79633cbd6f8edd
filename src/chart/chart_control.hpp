#pragma once

#include "chart/engine.hpp"
#include "forms/control.hpp"
#include "forms/layout/options.hpp"

namespace chart {

// Type code U: a chart, flat with option g1 and else a surface; m0 has no menu. Its data comes as the
// record (a Cdibgrf*) of `message::application`, and is copied. It remembers how the user likes it drawn.
class CvenCH : public forms::Cveni {
public:
    CvenCH(forms::Cvencon& parent, int id, std::string_view options, std::string_view caption);

    void draw_data(const Cdibgrf& data);
    const EngineOptions& options() const { return engine_->options; }
    void set_options(const EngineOptions& options);
    const Engine& engine() const { return *engine_; }
    std::string value_label() const; // of the point under the mouse

    int draw(Cdibdc& context); // as large as the control
    int copy_to_clipboard();
    [[nodiscard]] int save_image(std::string_view path); // in the format of its extension

    void measure() override;

protected:
    int handle_message(forms::EventMessage& event) override;

private:
    void paint();
    void point_at(std::optional<DataPoint> point);
    void show_menu(Point point);
    void run_command(int command);
    void write_settings() const;

    const bool is_flat_;
    const bool has_menu_;
    const std::string settings_name_;
    std::unique_ptr<Engine> engine_;
    Cdibgrf data_; // as it was given
    std::optional<DataPoint> pointed_at_;
};

// Asks until the name has the extension of a picture; empty when cancelled.
std::string ask_for_image_file(forms::WindowRef owner);

forms::ControlType chart_type();

} // namespace chart
