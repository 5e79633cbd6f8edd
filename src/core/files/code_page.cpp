/*
 * Changes bytes between the DOS and ANSI code pages by way of UTF-8. The two functions differ only
 * from ANSI to DOS, where text_in_code_page lets as_utf8 handle text that may already be UTF-8.
 */
#include "core/files/code_page.hpp"

#include "core/text/encoding.hpp"

namespace core {

std::string bytes_in_code_page(std::string_view bytes, CodePageChange change)
{
    if (change == CodePageChange::none)
        return std::string{bytes};
    return change == CodePageChange::dos_to_ansi ? utf8_to_ansi(dos_to_utf8(bytes))
                                                 : utf8_to_dos(ansi_to_utf8(bytes));
}

std::string text_in_code_page(std::string_view text, CodePageChange change)
{
    return change == CodePageChange::ansi_to_dos ? utf8_to_dos(as_utf8(std::string{text}))
                                                 : bytes_in_code_page(text, change);
}

} // namespace core
