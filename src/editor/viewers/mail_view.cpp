#include "editor/viewers/mail_view.hpp"

#include "drawing/interface_style.hpp"
#include "editor/fonts.hpp"
#include "editor/viewers/attachments.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/edit/field_keys.hpp"

namespace editor {

using namespace forms;

namespace {

enum : int {
    subject_id = 3,
    body_id = 4,
    sender_id = 11,
    to_id,
    copies_id,
    date_id = 21,
    list_button,
    icon_button
};

constexpr int text_font = 5;

std::string mail_layout()
{
    return core::text_printf(
        "1  3:Sl2,,,::m\n"
        "1,TH  10:TV,,-6:0,:0:0 20:TV,,-4:m:0,:0:0\n"
        "10,T  Sl0,%s,6x 11:ESl1a0f0B1b0,,:m\n"
        "10,T  Sl0,%s,6x 12:ESl0a0f0B1b0,,:m\n"
        "10,T  Sl0,%s,6x 13:ESl0a0f0B1b0,,:m\n"
        "20  21:Sl0j2,,:m:m\n"
        "20  Sl0\n"
        "20,T,,:0:0  S 23:BPb0f0,:'¡¡02051616LIBROS':%s,:m 22:BPb0l0f0j2e1,%s:'!K3ICONOS16',:m:m\n"
        "1  SH,,,:m:m\n"
        "1  4:MAILBODY,,,:0:0",
        label("De:"), label("Para:"), label("CC:"), label("Datos adjuntos"), label("Datos adjuntos"));
}

} // namespace

CvenMAILBODY::CvenMAILBODY(Cvencon& parent, int id, std::string_view, std::string_view)
    : Cveni(parent, id, 'M', 'A')
    , text_(create_window<TextWindow>(TextWindow::Style{}))
{
    text_.read_only = true;
}

int CvenMAILBODY::load(std::string_view path)
{
    std::optional<StoredMail> read = path.empty() ? StoredMail{} : read_mail(path);
    const int result = read ? 0 : -1;
    mail_ = std::move(read).value_or(StoredMail{});
    text_.set_document(
        richtext::plain_document(mail_.body, format_of(drawing::interface_font(text_font).record)));
    return result;
}

void CvenMAILBODY::measure()
{
    set_inner_size(-1, -1);
    tab_stop = TabStop::always;
}

int CvenMAILBODY::handle_message(EventMessage& event)
{
    if (event.message == message::application)
        return load(event.text());
    if (event.message == message::key_down && is_key_for_the_form(event.wparam, FieldLines::several) &&
        tell_parent(event) == handled)
        return 0;
    return default_processing(event);
}

CvenMAIL::CvenMAIL(Cvencon& parent, int id, std::string_view, std::string_view)
    : Compound(parent, id, 'M', body_id)
{
    create_content("TV", mail_layout(), 4);
    body_ = &dynamic_cast<CvenMAILBODY&>(*main_part());
    show_fields();
}

void CvenMAIL::show_fields()
{
    const StoredMail& mail = body_->mail();
    content->set_child_text(subject_id, mail.subject);
    content->set_child_text(sender_id, mail.sender);
    content->set_child_text(to_id, mail.to);
    content->set_child_text(copies_id, mail.copies);
    content->set_child_text(date_id, mail.date);
    content->show_child(list_button, !mail.attachments.empty());
    content->show_child(icon_button, !mail.attachments.empty());
}

int CvenMAIL::handle_event(EventMessage& event)
{
    if (event.message != message::value || (event.id != list_button && event.id != icon_button))
        return Compound::handle_event(event);
    show_attachments(*content->get_child_hwnd(list_button), body_->mail().attachments);
    return handled;
}

int CvenMAIL::handle_message(EventMessage& event)
{
    if (event.message != message::application)
        return Compound::handle_message(event);
    const int result = body_->load(event.text());
    show_fields();
    return result;
}

} // namespace editor
