#include "core/text/scrambled_text.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"

#include <array>

namespace core {

namespace {

// These values are in every stored file. The first key is the one that is written.
constexpr std::array<std::string_view, 3> keys = {"TEXTO2023QX\r\n", "CLAVETEXT", "CLAVEDATO"};

struct Steps {
    unsigned char step;
    unsigned char growth;

    explicit Steps(std::string_view key)
    {
        int sum = 0;
        for (char c : key)
            sum += static_cast<signed char>(c);
        step = static_cast<unsigned char>(sum % 89 + 17);
        growth = static_cast<unsigned char>(sum % 31 + 5);
    }
    unsigned char next()
    {
        unsigned char current = step;
        step += growth;
        return current;
    }
};

} // namespace

void text_scramble(std::string& bytes, std::string_view key)
{
    if (key.empty())
        key = keys.front();
    Steps steps{key};
    for (char& byte : bytes)
        byte += steps.next();
    bytes.insert(0, key);
}

int text_unscramble(std::string& bytes, std::string_view key)
{
    for (std::string_view known : keys)
        if (key.empty() && bytes.starts_with(known))
            key = known;
    if (key.empty() || !bytes.starts_with(key))
        return error_text(translate("Clave incorrecta"));
    Steps steps{key};
    bytes.erase(0, key.size());
    for (char& byte : bytes)
        byte -= steps.next();
    return 0;
}

} // namespace core
