#pragma once

#include "editor/compound.hpp"
#include "editor/text_window.hpp"
#include "editor/viewers/mail_file.hpp"

namespace editor {

// Both show the mail whose path an `application` message brings, and nothing without a path. They answer 0,
// or -1 with the reason.

// Type code MAILBODY: the text of the message.
class CvenMAILBODY : public forms::Cveni {
public:
    CvenMAILBODY(forms::Cvencon& parent, int id, std::string_view options, std::string_view caption);

    const StoredMail& mail() const { return mail_; }
    int load(std::string_view path);
    void measure() override;

protected:
    int handle_message(forms::EventMessage& event) override;

private:
    TextWindow& text_;
    StoredMail mail_;
};

// Type code MAIL: also its subject, people, date and attachments.
class CvenMAIL : public Compound {
public:
    CvenMAIL(forms::Cvencon& parent, int id, std::string_view options, std::string_view caption);

    int handle_event(forms::EventMessage& event) override;

protected:
    int handle_message(forms::EventMessage& event) override;

private:
    void show_fields();

    CvenMAILBODY* body_ = nullptr;
};

} // namespace editor
