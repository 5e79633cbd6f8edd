#pragma once

#include "editor/compound.hpp"
#include "editor/source_editor.hpp"

namespace editor {

// Type code VRTF: an editor below a toolbar that formats its text. Option o0 forbids inserting pictures.
class CvenVRTF : public Compound {
public:
    CvenVRTF(forms::Cvencon& parent, int id, std::string_view options, std::string_view caption);

    forms::Role role() const override { return forms::Role::field; }
    bool takes_objects() const { return takes_objects_; }
    void enable(bool enabled) override;
    void commit_pending() override { editor_->commit_pending(); }
    int handle_event(forms::EventMessage& event) override;

protected:
    int handle_message(forms::EventMessage& event) override;
    std::vector<forms::Interface*> lent_interfaces() override { return {editor_}; }

private:
    CvenR* editor_ = nullptr;
    const bool takes_objects_;
    bool is_enabled_ = true;
};

bool takes_objects(const CvenR& editor); // it is that of such a control

forms::ControlType rich_text_type();

} // namespace editor
