#pragma once

#include "forms/layout/options.hpp"

namespace forms {

// What a label and a button share: a caption whose font and alignment messages may change.
class Captioned : public Cveni {
protected:
    Captioned(Cvencon& parent, int id, char type, int alignment);

    int handle_message(EventMessage& event) override;
    virtual void read_options(const OptionReader& option); // what they do not name stays as it is
    virtual OptionLetters option_letters() const = 0;
    drawing::Cdibfon font(std::string_view own_letters = {}) const;
    int alignment() const { return alignment_; }

    // Its width, and its height without the room between lines.
    Size caption_size(const drawing::Cdibfon& font) const;

private:
    int font_number_ = 1;
    int alignment_;
    std::string font_letters_;
};

} // namespace forms
