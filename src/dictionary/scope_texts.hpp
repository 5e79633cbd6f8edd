#pragma once

#include "core/translation/script_translation.hpp"

namespace dictionary {

// The names of the scopes of works are data, but come with the system and so have a dictionary.
inline std::string translate_scope_text(std::string_view text)
{
    return core::translate_text_block("_TAB_auxobramb", text);
}

} // namespace dictionary
