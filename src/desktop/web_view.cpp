#include "core/settings/settings_store.hpp"
#include "core/text/encoding.hpp"
#include "desktop/toolkit.hpp"

#include <webkit2/webkit2.h>

namespace desktop {

namespace {

constexpr int longest_call_seconds = 10;

struct Call {
    bool is_done = false;
    std::optional<std::string> result;
};

// The caller may have given up: the call is shared with it.
void finish_call(GObject* view, GAsyncResult* outcome, gpointer shared)
{
    const std::unique_ptr<std::shared_ptr<Call>> call{static_cast<std::shared_ptr<Call>*>(shared)};
    const Owned<JSCValue> value{
        webkit_web_view_call_async_javascript_function_finish(WEBKIT_WEB_VIEW(view), outcome, nullptr)};
    if (value)
        (*call)->result = taken(jsc_value_to_string(value.get()));
    (*call)->is_done = true;
}

// Cookies, storage and cache go to the folder of the setting, else where the toolkit keeps them.
GtkWidget* create_widget()
{
    const std::string folder = core::users_store().get("dir_webview2");
    if (folder.empty())
        return webkit_web_view_new();
    const Owned<WebKitWebsiteDataManager> data{webkit_website_data_manager_new(
        "base-data-directory", folder.c_str(), "base-cache-directory", folder.c_str(), nullptr)};
    const Owned<WebKitWebContext> context{webkit_web_context_new_with_website_data_manager(data.get())};
    return webkit_web_view_new_with_context(context.get());
}

class WebView : public window::BrowserView {
public:
    explicit WebView(GtkLayout* host)
        : host_(host)
        , clip_(gtk_layout_new(nullptr, nullptr))
        , widget_(GTK_WIDGET(g_object_ref_sink(create_widget())))
    {
        gtk_layout_put(host, clip_, 0, 0);
        gtk_layout_put(GTK_LAYOUT(clip_), widget_.get(), 0, 0);
        gtk_widget_show(widget_.get());
        // Accelerated, a page is shifted down by as much as it reaches beyond the window.
        webkit_settings_set_hardware_acceleration_policy(webkit_web_view_get_settings(view()),
                                                         WEBKIT_HARDWARE_ACCELERATION_POLICY_NEVER);
        connect(
            widget_.get(), "load-changed",
            [](WebKitWebView*, WebKitLoadEvent event, WebView* self) {
                if (event == WEBKIT_LOAD_FINISHED && self->on_loaded)
                    self->on_loaded();
            },
            this);
        connect(
            widget_.get(), "focus-in-event",
            [](GtkWidget*, GdkEvent*, WebView* self) -> gboolean {
                if (self->on_focus)
                    self->on_focus();
                return false;
            },
            this);
    }
    ~WebView() override
    {
        g_signal_handlers_disconnect_by_data(widget_.get(), this);
        gtk_widget_destroy(is_open() ? clip_ : widget_.get());
    }

    void place(Rect area, Rect visible) override
    {
        if (!is_open())
            return;
        if (area_ != area || visible_ != visible) {
            area_ = area;
            visible_ = visible;
            gtk_layout_move(host_, clip_, visible.left, visible.top);
            gtk_widget_set_size_request(clip_, visible.width(), visible.height());
            gtk_layout_move(GTK_LAYOUT(clip_), widget_.get(), area.left - visible.left,
                            area.top - visible.top);
            gtk_widget_set_size_request(widget_.get(), area.width(), area.height());
        }
        gtk_widget_set_visible(clip_, !visible.empty());
    }

    void focus(bool has_it) override
    {
        if (is_open() && has_it)
            gtk_widget_grab_focus(widget_.get());
        else if (is_open() && gtk_widget_is_focus(widget_.get()))
            gtk_window_set_focus(GTK_WINDOW(gtk_widget_get_toplevel(widget_.get())), nullptr);
    }

    void navigate(std::string_view address) override
    {
        const std::string given{address};
        const Owned<GFile> file{g_file_new_for_path(given.c_str())};
        const std::string uri = g_uri_peek_scheme(given.c_str()) ? given : taken(g_file_get_uri(file.get()));
        if (prepare(Scripts::run))
            webkit_web_view_load_uri(view(), uri.c_str());
    }

    void show_html(std::string_view html, std::string_view base_address, Scripts scripts) override
    {
        if (prepare(scripts))
            webkit_web_view_load_html(view(), core::as_utf8(std::string{html}).c_str(),
                                      std::string{base_address}.c_str());
    }

    // Name and argument travel as values, never as a part of the script.
    std::optional<std::string> call(std::string_view function,
                                    std::optional<std::string_view> argument) override
    {
        if (!is_open() || webkit_web_view_is_loading(view()))
            return std::nullopt;
        GVariantDict values;
        g_variant_dict_init(&values, nullptr);
        g_variant_dict_insert(&values, "name", "s", std::string{function}.c_str());
        g_variant_dict_insert(&values, "text", "s",
                              core::as_utf8(std::string{argument.value_or("")}).c_str());
        const auto call = std::make_shared<Call>();
        webkit_web_view_call_async_javascript_function(
            view(),
            argument ? "return String(window[name](text) ?? '')" : "return String(window[name]() ?? '')", -1,
            g_variant_dict_end(&values), nullptr, nullptr, nullptr, finish_call,
            std::make_unique<std::shared_ptr<Call>>(call).release());
        const gint64 deadline = g_get_monotonic_time() + longest_call_seconds * G_USEC_PER_SEC;
        while (!call->is_done && g_get_monotonic_time() < deadline)
            wait_for_toolkit(100);
        return call->result;
    }

private:
    WebKitWebView* view() const { return WEBKIT_WEB_VIEW(widget_.get()); }
    bool is_open() const
    {
        return gtk_widget_get_parent(widget_.get()) != nullptr;
    } // its window may have closed

    bool prepare(Scripts scripts)
    {
        if (is_open())
            webkit_settings_set_enable_javascript(webkit_web_view_get_settings(view()),
                                                  scripts == Scripts::run);
        return is_open();
    }

    GtkLayout* host_;
    GtkWidget* clip_; // holds the part that shows
    Owned<GtkWidget> widget_;
    Rect area_, visible_;
};

} // namespace

std::unique_ptr<window::BrowserView> create_web_view(GtkLayout* host)
{
    return std::make_unique<WebView>(host);
}

} // namespace desktop
