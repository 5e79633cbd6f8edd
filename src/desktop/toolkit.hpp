#pragma once

#include "canvas/clipboard.hpp"
#include "window/desktop.hpp"
#include "window/presenter.hpp"

#include <gtk/gtk.h>

// What the files of this room share.
namespace desktop {

using canvas::Rect;

struct Unref {
    void operator()(gpointer object) const { g_object_unref(object); }
};
template <typename Object>
using Owned = std::unique_ptr<Object, Unref>;

// Frees a text of the toolkit.
inline std::string taken(char* text)
{
    const std::unique_ptr<char, decltype(&g_free)> owned{text, g_free};
    return text ? text : "";
}

// The handler, a lambda that captures nothing, gets `data` as its last argument.
template <typename Handler>
void connect(gpointer object, const char* signal, Handler handler, void* data)
{
    g_signal_connect_data(object, signal, reinterpret_cast<GCallback>(+handler), data, nullptr, {});
}

// Lets the toolkit work until something has happened, at most so long.
void wait_for_toolkit(int milliseconds);

int key_of(guint symbol); // 0 for one that forms do not know
window::Modifiers modifiers_of(guint state);

std::unique_ptr<canvas::Clipboard> create_clipboard();
std::unique_ptr<window::BrowserView> create_web_view(GtkLayout* host);

bool run_chooser(window::FileChooser& chooser, GtkWindow* owner);
bool run_chooser(window::FontChooser& chooser, GtkWindow* owner);
bool run_chooser(window::ColourChooser& chooser, GtkWindow* owner);
bool run_chooser(window::PrinterChooser& chooser, GtkWindow* owner);

} // namespace desktop
