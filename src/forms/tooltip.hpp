#pragma once

#include "forms/types.hpp"

namespace forms {

// A box with a few lines of text, above all windows. A line that holds the character 8 is bold. It is
// shown until it is destroyed.
class CvenTIP : public Window {
public:
    enum class Placement { ends_at_the_point, starts_at_the_point };

    static std::shared_ptr<CvenTIP> create(Window& owner, Colour background,
                                           Placement placement = Placement::starts_at_the_point);
    void show_text(std::string_view text, std::optional<Point> on_screen = {},
                   const drawing::Cdibfon* font = nullptr);
    int handle(EventMessage& event) override;

private:
    const canvas::Font& font_of(std::string_view line) const;

    Colour background_ = canvas::white;
    Placement placement_ = Placement::starts_at_the_point;
    canvas::Font font_{.face = "Arial"};
    std::vector<std::string> lines_;
    int line_height_ = 0;
    Point point_;
};

// A blank behind so many characters of a line begins a new one.
std::string with_long_lines_broken(std::string_view text, int longest_line = 100);

} // namespace forms
