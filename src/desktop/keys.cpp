#include "desktop/toolkit.hpp"

namespace desktop {

namespace key = window::key;

namespace {

struct Key {
    int code;
    guint symbols[3];
};
constexpr Key keys[] = {
    {key::backspace, {GDK_KEY_BackSpace}},
    {key::tab, {GDK_KEY_Tab, GDK_KEY_ISO_Left_Tab, GDK_KEY_KP_Tab}},
    {key::enter, {GDK_KEY_Return, GDK_KEY_KP_Enter, GDK_KEY_ISO_Enter}},
    {key::shift, {GDK_KEY_Shift_L, GDK_KEY_Shift_R}},
    {key::control, {GDK_KEY_Control_L, GDK_KEY_Control_R}},
    {key::alt, {GDK_KEY_Alt_L, GDK_KEY_Alt_R}},
    {key::caps_lock, {GDK_KEY_Caps_Lock}},
    {key::escape, {GDK_KEY_Escape}},
    {key::space, {GDK_KEY_space, GDK_KEY_KP_Space}},
    {key::page_up, {GDK_KEY_Page_Up, GDK_KEY_KP_Page_Up}},
    {key::page_down, {GDK_KEY_Page_Down, GDK_KEY_KP_Page_Down}},
    {key::end, {GDK_KEY_End, GDK_KEY_KP_End}},
    {key::home, {GDK_KEY_Home, GDK_KEY_KP_Home}},
    {key::left, {GDK_KEY_Left, GDK_KEY_KP_Left}},
    {key::up, {GDK_KEY_Up, GDK_KEY_KP_Up}},
    {key::right, {GDK_KEY_Right, GDK_KEY_KP_Right}},
    {key::down, {GDK_KEY_Down, GDK_KEY_KP_Down}},
    {key::insert, {GDK_KEY_Insert, GDK_KEY_KP_Insert}},
    {key::del, {GDK_KEY_Delete, GDK_KEY_KP_Delete}},
    {key::menu, {GDK_KEY_Menu}},
    {key::multiply, {GDK_KEY_KP_Multiply}},
    {key::add, {GDK_KEY_KP_Add}},
    {key::subtract, {GDK_KEY_KP_Subtract}},
    {key::decimal, {GDK_KEY_KP_Decimal}},
    {key::divide, {GDK_KEY_KP_Divide}},
};

} // namespace

int key_of(guint symbol)
{
    if (symbol < 0x80 && g_ascii_isalnum(symbol))
        return g_ascii_toupper(static_cast<char>(symbol));
    if (symbol >= GDK_KEY_F1 && symbol <= GDK_KEY_F24)
        return key::function(static_cast<int>(symbol - GDK_KEY_F1) + 1);
    if (symbol >= GDK_KEY_KP_0 && symbol <= GDK_KEY_KP_9)
        return key::keypad_0 + static_cast<int>(symbol - GDK_KEY_KP_0);
    for (const Key& known : keys)
        if (symbol != 0 && std::ranges::count(known.symbols, symbol) > 0)
            return known.code;
    return gdk_keyval_to_unicode(symbol) != 0 ? key::other : 0;
}

window::Modifiers modifiers_of(guint state)
{
    return {.shift = (state & GDK_SHIFT_MASK) != 0,
            .control = (state & GDK_CONTROL_MASK) != 0,
            .alt = (state & GDK_MOD1_MASK) != 0,
            .caps_lock = (state & GDK_LOCK_MASK) != 0};
}

} // namespace desktop
