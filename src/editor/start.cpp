#include "editor/start.hpp"

#include "editor/rich_text_control.hpp"
#include "editor/rtf_preview.hpp"
#include "editor/viewers/mail_view.hpp"
#include "editor/viewers/xml_view.hpp"
#include "forms/upper_rooms.hpp"

namespace editor {

void start_editors()
{
    forms::UpperRooms& rooms = forms::upper_rooms();
    rooms.source_editor = forms::make_control<CvenR>;
    rooms.rich_text = forms::make_control<CvenVRTF>;
    rooms.xml_view = forms::make_control<CvenXML>;
    rooms.mail = forms::make_control<CvenMAIL>;
    rooms.mail_body = forms::make_control<CvenMAILBODY>;
}

} // namespace editor
