#pragma once

#include "core/translation/translation.hpp"
#include "forms/form.hpp"

// What the forms of this wing share.
namespace forms {

constexpr int first_button = 1000;
constexpr std::string_view list_help = "taliro/listaSelec.htm";
constexpr std::string_view general_help = "taliro/sintema.htm";

// A text of the system, translated and quoted as a caption.
inline std::string label(std::string_view text, std::string_view suffix = {})
{
    return quote_caption(core::translate(text, suffix));
}

// Ends the modal form; for its handler to return.
inline int answer_with(int answer)
{
    this_desktop().answer = answer;
    return handled;
}

void keep_on_top(Cven& form);

} // namespace forms
