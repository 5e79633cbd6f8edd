#include "database/password_scrambling.hpp"

#include <algorithm>
#include <charconv>

namespace database {

// Mirrors every byte, which turns the printable characters into one another.
std::string password_unscramble_1(std::string_view bytes)
{
    constexpr int mirror = ' ' + '~';
    std::string password{bytes};
    for (char& byte : password)
        byte = static_cast<char>(mirror - byte);
    return password;
}

// Two letters stand for one byte in hexadecimal: "a" for 0 to "j" for 9, "r" for A to "w" for F.
std::string password_unscramble_2(std::string_view letters)
{
    constexpr int offset = 'a' - '0';
    std::string password;
    for (std::size_t at = 0; at < letters.size(); at += 2) {
        char digits[2] = {'0', '0'};
        int count = 0;
        for (char letter : letters.substr(at, 2))
            digits[count++] = static_cast<char>(std::clamp(letter, 'a', 'z') - offset);
        unsigned char byte = 0;
        std::from_chars(digits, digits + 2, byte, 16);
        if (byte != 0)
            password += static_cast<char>(byte);
    }
    return password;
}

} // namespace database
