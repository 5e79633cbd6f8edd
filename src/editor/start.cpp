/*
 * Fills the table of controls that forms can create with the editors and viewers, and gives
 * scripts their two RTF services, so neither has to know these classes.
 */
#include "editor/start.hpp"

#include "editor/rich_text_control.hpp"
#include "editor/rtf_preview.hpp"
#include "editor/viewers/mail_view.hpp"
#include "editor/viewers/xml_view.hpp"
#include "forms/upper_rooms.hpp"
#include "script/services.hpp"

namespace editor {

void start_editors()
{
    forms::UpperRooms& rooms = forms::upper_rooms();
    rooms.source_editor = source_editor_type();
    rooms.rich_text = rich_text_type();
    rooms.xml_view = {forms::make_control<CvenXML>, "shows an XML file"};
    rooms.mail = {forms::make_control<CvenMAIL>, "shows a stored mail"};
    rooms.mail_body = {forms::make_control<CvenMAILBODY>, "the text of a stored mail"};

    script::rtf_services().show = [](std::string_view file) { return show_rtf_preview(file); };
    // The script's yes or no becomes an Afterwards value, and the last number is accepted but
    // ignored. The result of the conversion goes back to the script unchanged.
    script::rtf_services().to_pdf = [](std::string_view rtf_file, std::string_view pdf_file, bool open, int) {
        return convert_rtf_to_pdf(rtf_file, pdf_file, open ? Afterwards::open : Afterwards::nothing);
    };
}

} // namespace editor
