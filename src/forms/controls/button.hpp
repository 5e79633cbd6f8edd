#pragma once

#include "forms/controls/captioned.hpp"

namespace forms {

// Type code B: a push button (P), a check box (C), a radio button (R) or the tab of a notebook (N). Its
// caption is "'text':'image':'hint'". A press is reported with the check state.
class CvenB : public Captioned {
public:
    CvenB(Cvencon& parent, int id, std::string_view options, std::string_view caption);

    Role role() const override;
    std::optional<std::string> kept_value() const override;
    Cveni* find_by_accelerator(char32_t letter) override;
    void enable(bool enabled) override;
    void measure() override;

protected:
    int handle_message(EventMessage& event) override;

private:
    enum class Frame { none, always, when_hovered, styled, flat };

    void read_options(const OptionReader& option) override;
    OptionLetters option_letters() const override;
    void read_caption(std::string_view caption);
    void set_caption(std::string_view text);
    int handle_setting(EventMessage& event);
    void set_checked(bool checked);
    void begin_press(EventMessage& event);
    void end_press(EventMessage& event);
    bool end_other_entry();
    void complete_press(EventMessage& release);
    int handle_key(EventMessage& event);
    void flash();
    void focus_sibling(bool backwards);

    // button_hint.cpp
    void begin_hover();
    void count_hover();
    void end_hover();
    std::string hint_text() const;

    // button_painting.cpp
    bool looks_pressed() const { return pressed_by_ != 0 || is_flashing_; }
    bool has_mark() const { return frame_ == Frame::none && (kind == 'C' || kind == 'R'); }
    void paint();
    void paint_face(Cdibdc& context);
    void paint_tab(Cdibdc& context);
    void paint_mark(Cdibdc& context);
    void paint_image(Cdibdc& context, Rect area);
    void paint_caption(Cdibdc& context, Rect area);

    std::string image_;
    std::string hint_;
    Size image_size_{16, 16};
    Frame frame_ = Frame::always;
    int frame_style_ = 0;
    int activity_ = 2;
    int lookup_field_ = 0;
    bool takes_focus_ = true;
    bool cancels_ = false;
    bool follows_caption_ = false;
    bool reserves_image_ = false;
    bool is_grey_at_rest_ = false;
    bool is_drawn_by_form_ = false;
    bool has_arrow_ = false;

    bool checked_ = false;
    int pressed_by_ = 0; // the message of the mouse button that is down
    bool is_flashing_ = false;
    bool caption_is_cut_ = false;
    int hover_ticks_ = 0; // 0 while the mouse is elsewhere
};

} // namespace forms
