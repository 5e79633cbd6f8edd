#pragma once

#include "forms/controls/captioned.hpp"

namespace drawing {
class Cimagen;
}

namespace forms {

// What `message::set_icon` may name besides an image reference.
namespace stock_icon {
constexpr std::string_view information = "information";
constexpr std::string_view warning = "warning";
constexpr std::string_view question = "question";
constexpr std::string_view error = "error";
} // namespace stock_icon

// Type code S: a label of one line (T) or several (M), a rule (H, V), an image reference (B), an icon (I),
// a cursor (C) or an image file (G).
class CvenS : public Captioned {
public:
    CvenS(Cvencon& parent, int id, std::string_view options, std::string_view caption);
    ~CvenS() override;

    Role role() const override { return Role::background; }
    void enable(bool enabled) override;
    void measure() override;

protected:
    int handle_message(EventMessage& event) override;

private:
    void read_options(const OptionReader& option) override;
    OptionLetters option_letters() const override;
    drawing::Cdibfon text_font() const { return font(is_bold_ ? "n1" : ""); }
    Size natural_size();
    Size measure_image_file();
    void paint();
    void paint_text(Cdibdc& context, Rect area);

    int margin_ = 0;
    bool follows_text_ = false;
    bool can_be_disabled_ = false;
    bool is_drawn_by_form_ = false;
    bool is_grip_ = false;
    bool is_link_ = false;
    bool is_bold_ = false;
    std::string icon_;
    std::unique_ptr<drawing::Cimagen> image_;
};

} // namespace forms
