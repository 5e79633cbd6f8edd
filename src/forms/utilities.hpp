#pragma once

#include "canvas/clipboard.hpp"
#include "forms/types.hpp"

namespace forms {

// Places (placement.cpp).
int screen_width(bool primary_only = false);
int screen_height(bool primary_only = false);
void move_window(Window& window, int x, int y, int width, int height);
void window_fit_to_screen(Window& top, Window* owner);     // centres it on its owner, or on the screen
void drag_window(Window& grip, const EventMessage& event); // a press resizes the top-level window
void set_window_opacity(Window& top, int alpha);

// The clipboard. Answers 0, or -1 with the reason.
int clipboard_get_text(std::string& text);
void clipboard_put(canvas::ClipboardContent content);

// Asks the form for a list to choose the focused field's value from, or else types "*" and Enter in place of
// its text. With `request_lookup` the focus returns to the field unless something was chosen.
void send_asterisk_enter();
void request_lookup();
int& last_list_answer();

// The hint of a control, just below a point in it. There is one at a time.
int show_hint(Window& window, std::string_view text, int x, int y);
void hide_hint();

unsigned hex_to_uint(std::string_view text);
std::string format_hex_width(unsigned value, int width);
Colour parse_hex_color(std::string_view text); // RRGGBB; 0 when it is shorter
Colour colour_from_number(int rrggbb);

// Rows from 0 as people count them: "1 4 / 20", or "(7) 12 / 20" for more than four.
std::string format_number_list(std::span<const int> rows, int total = 0);

bool text_in_list(std::string_view text, std::initializer_list<std::string_view> texts); // in any case
std::string new_document_guid();

} // namespace forms
