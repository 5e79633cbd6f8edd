#include "editor/viewers/xml_view.hpp"

#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "exchange/xml/xml_document.hpp"
#include "forms/dialogs.hpp"

namespace editor {

using namespace forms;
using exchange::Cxmlnodo;

namespace {

constexpr int list_id = 2;
constexpr int longest_row = 200;

void add_row(std::vector<OutlineRow>& rows, int level, std::string text)
{
    std::erase_if(text, [](char byte) { return byte == '\r' || byte == '\n'; });
    rows.push_back({.text = core::str_left(text, longest_row), .level = level});
}

bool is_text(const Cxmlnodo& node)
{
    return core::is_one_of(node.node_type(), exchange::XmlNodeType::text, exchange::XmlNodeType::cdata);
}

// The parser limits how deep elements lie.
void add_rows(std::vector<OutlineRow>& rows, int level, const Cxmlnodo& node)
{
    const std::size_t own = rows.size();
    add_row(rows, level,
            std::ranges::any_of(node.children(), is_text) ? node.name() + " = " + node.value() : node.name());
    for (const auto& [name, value] : node.attributes())
        add_row(rows, level + 1, name + " = " + value);
    for (const Cxmlnodo& child : node.children())
        if (!is_text(child))
            add_rows(rows, level + 1, child);
    rows[own].expanded = rows[own].has_children = rows.size() > own + 1;
}

} // namespace

std::string CvenXML::Outline::row_icon(int row) const
{
    const OutlineRow& shown_row = row_at(row);
    return !shown_row.has_children ? "¡¡03031010BAR10" : shown_row.expanded ? "¡00BAR1" : "¡¡02001616LIBROS";
}

CvenXML::CvenXML(Cvencon& parent, int id, std::string_view, std::string_view)
    : Compound(parent, id, 'X', list_id)
{
    create_content("TV", "1 2:LMoX1f1n1H1");
    list_ = &dynamic_cast<CvenL&>(*main_part());
    outline_.emplace(*content).draws_texts = true;
}

int CvenXML::load(std::string_view path)
{
    exchange::Cxml document{exchange::XmlKind::invoice}; // it may be one, and comes from outside
    if (document.load(path) != 0)
        return -1;
    outline_->reset();
    outline_->offset = 0;
    list_->window().set_bar(Axis::horizontal, {});
    for (const Cxmlnodo& node : document.children())
        add_rows(outline_->rows, 1, node);
    outline_->fill(outline_->rows, Outline::all_rows, Outline::Refresh::nothing);
    list_->set_count(static_cast<int>(outline_->shown.size()), -1, 0);
    return 0;
}

std::string CvenXML::shown_text() const
{
    std::string text;
    for (const OutlineRow& row : outline_->shown)
        text.append(text.empty() ? "" : "\r\n").append(row.text);
    return text;
}

void CvenXML::draw_row(const DrawItem& item)
{
    item.context->font.modify(outline_->row_at(item.row).level == 1 ? "n1" : "n0");
    CellRequest request{.row = item.row,
                        .field = list_id + 1,
                        .context = item.context,
                        .cell = item.area,
                        .selected = item.selected};
    outline_->draw_row(request);

    Window& list = list_->window();
    window::ScrollBar bar = list.bar(Axis::horizontal);
    bar.maximum = std::max(bar.maximum, request.min_width + outline_->offset);
    bar.page = list.client().width();
    if (bar != list.bar(Axis::horizontal))
        list.set_bar(Axis::horizontal, bar);
}

int CvenXML::handle_event(EventMessage& event)
{
    if (const auto* item = event.record<DrawItem>()) {
        draw_row(*item);
        return handled;
    }
    if (event.message == message::key_down)
        return Compound::handle_event(event);
    return outline_ && outline_->handle_event(event) == handled ? handled : pass_on;
}

int CvenXML::handle_message(EventMessage& event)
{
    if (event.message != message::application)
        return Compound::handle_message(event);
    if (load(event.text()) == 0)
        return 0;
    if (event.has_text()) {
        const std::string reason = core::text_printf("%s: %s", event.text(), core::last_error().message);
        show_error(window(), reason);
        core::error_text(reason);
    }
    return -1;
}

} // namespace editor
