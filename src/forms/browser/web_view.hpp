#pragma once

#include "forms/browser/site.hpp"
#include "forms/control.hpp"

namespace forms {

// Type code WEBV: a web page. The text of a `message::application` is an address to go to; with a wparam
// from `first_event` on, that message is for the form.
class CvenWebV2 : public Cveni {
public:
    static constexpr int first_event = 100;
    static constexpr int show_error_text = 1095;

    CvenWebV2(Cvencon& parent, int id, std::string_view options, std::string_view caption = {});

    void measure() override;

protected:
    int handle_message(EventMessage& event) override;

private:
    OleSite site_;
};

} // namespace forms
