#include "forms/browser/html_editor.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/system/help.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/text_search.hpp"
#include "forms/browser/site.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/edit/html_markup.hpp"

namespace forms {

using namespace core;

namespace {

constexpr int host_id = 700;
constexpr int loading_timer = 133;
constexpr int not_saved = 1;

constexpr std::pair<std::string_view, std::string_view> editor_pages[] = {
    {"bin/tinymce", "examples/editorVT.html"}, {"bin/nicedit", "demos/editorVT.html"}};

constexpr std::string_view preview_page = R"(<html>
<style type="text/css">
body {
margin: 0 auto 0 auto;
font-family: Verdana, Arial, Tahoma, "Trade Gothic", "Trebuchet MS", sans-serif;
font-size: 11px;
max-width: 1010px;
min-width: 1000px;
background-attachment: fixed;
}
</style>
<body>
<div style="background-color: #FFFFFF">
%s
</div>
</body>
</html>
)";

std::string installed_editor()
{
    for (auto [folder, page] : editor_pages)
        if (const std::string path = path_inside(library_environment().program_folder, folder);
            folder_exists(path))
            return path + "/" + std::string{page};
    return {};
}

// The two characters of CR LF or LF CR are one break.
std::string with_breaks(std::string_view text)
{
    std::string html;
    char open_break = 0;
    for (char c : text) {
        const bool is_break = (c == '\r' || c == '\n') && (open_break == 0 || open_break == c);
        html += is_break ? "<br>" : "";
        html += c;
        open_break = is_break ? c : 0;
    }
    return open_break != 0 ? html : html + "<br>";
}

class Cdiaexplorador : public Cven {
public:
    Cdiaexplorador(std::string& html, bool editable)
        : html_(html)
        , page_(installed_editor())
        , editable_(editable)
    {
    }

    int run(WindowRef owner)
    {
        const std::string layout = "1,TH 100:SB,'¡¡05031616BAR3',18,18  Sl2j0," + label("Vista previa") +
                                   ",:m\n1,TV,,,:m 900:TVb1m\n900  700:G,,:0:0:100x,:0:0:16z\n1,THl0,,,:m  " +
                                   buttons();
        if (create(owner_window(owner), "Pm4s1", "diaexplorador", layout) != 0)
            return not_saved;
        set_title(translate("Vista previa"));
        site_.emplace(*get_child_hwnd(host_id));
        if (site_->create_object() && page_.empty()) {
            site_->view()->show_html(text_printf(preview_page, with_breaks(html_)), "file:///",
                                     window::BrowserView::Scripts::forbidden);
        } else if (site_->view()) {
            site_->view()->navigate(page_);
            window().set_timer(loading_timer, 100, [this] { hand_over_text(); });
        }
        return run_modal();
    }

    int handle_event(EventMessage& event) override
    {
        if (event.id == host_id && event.message == message::size && site_)
            site_->set_object_rects();
        if (event.id == host_id && site_ &&
            (event.message == message::set_focus || event.message == message::kill_focus))
            site_->focus(event.message == message::set_focus);
        if (event.message != message::value)
            return pass_on;
        if (event.id == first_button + (page_.empty() ? 1 : 2)) {
            show_help(general_help);
            return handled;
        }
        return event.id == first_button && !page_.empty() ? save() : answer_with(not_saved);
    }

private:
    std::string buttons() const
    {
        if (page_.empty() || !editable_)
            return page_.empty() ? "1000:PC PA" : "1001:PC PA";
        return "1000:B," + label("Guardar cambios") + ":'¡>0BAR1' B," + label("Cancelar cambios") +
               ":'¡G0BAR2' PA";
    }

    // Tried until the page has loaded.
    void hand_over_text()
    {
        has_text_ = site_->view()->call("SETHTML", html_).has_value();
        if (has_text_)
            window().kill_timer(loading_timer);
    }

    // An editor that never got the text would answer an empty one.
    int save()
    {
        const std::optional<std::string> edited =
            has_text_ ? site_->view()->call("GETHTML", {}) : std::nullopt;
        if (!edited) {
            show_error(window(), translate("Sin editor"));
            return answer_with(not_saved);
        }
        html_ = *edited;
        return answer_with(0);
    }

    std::string& html_;
    std::string page_;
    bool editable_;
    bool has_text_ = false;
    std::optional<OleSite> site_;
};

} // namespace

int edit_html_field(WindowRef owner, std::string& html, bool editable)
{
    std::string text = html;
    if (control_held() && shift_held() && editable) { // the source editor would change a read-only field
        if (ask_multiline_text(translate("Editar campo en HTML"), text) != 0)
            return error_text(translate("Cancelada la edición"));
        html = text;
        return 0;
    }
    std::string folder = html_images_folder();
    const bool has_images =
        !folder.empty() && str_find(text, images_placeholder, CompareMode::ignore_case) != text.npos;
    folder += folder.ends_with('/') ? "" : "/";
    if (has_images)
        text = str_replace(text, images_placeholder, folder);
    if (const int answer = Cdiaexplorador{text, editable}.run(owner); answer != 0)
        return answer;
    if (has_images)
        for (const std::string attribute : {"href=\"", "src=\""})
            text = str_replace(text, attribute + folder, attribute + std::string{images_placeholder});
    html = text;
    return 0;
}

} // namespace forms
