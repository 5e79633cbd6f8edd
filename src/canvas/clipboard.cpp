/*
 * Keeps a clipboard for each thread: its own until set_clipboard lends another, which must outlive
 * its use here.
 */
#include "canvas/clipboard.hpp"

namespace canvas {

namespace {

thread_local Clipboard own_clipboard;
thread_local Clipboard* desktop_clipboard = nullptr;

} // namespace

Clipboard& clipboard()
{
    return desktop_clipboard ? *desktop_clipboard : own_clipboard;
}

void set_clipboard(Clipboard* clipboard)
{
    desktop_clipboard = clipboard;
}

} // namespace canvas
