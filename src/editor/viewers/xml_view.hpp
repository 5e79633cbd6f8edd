#pragma once

#include "editor/compound.hpp"
#include "forms/lists/list.hpp"
#include "forms/lists/outline.hpp"

namespace editor {

// Type code XML: an outline of the file whose path an `application` message brings, a row for each element
// and attribute. The message answers 0, or -1 with the reason.
class CvenXML : public Compound {
public:
    CvenXML(forms::Cvencon& parent, int id, std::string_view options, std::string_view caption);

    int load(std::string_view path); // after a failure the rows stay
    int handle_event(forms::EventMessage& event) override;

protected:
    int handle_message(forms::EventMessage& event) override;
    std::string shown_text() const override; // its rows that are not folded away, one a line
    std::vector<forms::Interface*> lent_interfaces() override { return {list_}; }

private:
    struct Outline : forms::OwningTreeOutline {
        using OwningTreeOutline::OwningTreeOutline;
        std::string row_icon(int row) const override;
    };

    void draw_row(const forms::DrawItem& item);

    forms::CvenL* list_ = nullptr;
    std::optional<Outline> outline_;
};

} // namespace editor
