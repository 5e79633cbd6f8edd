#pragma once

#include "canvas/images/image_file.hpp"
#include "richtext/rtf.hpp"

#include <ostream>
#include <random>

namespace richtext {

inline std::string rtf_of(std::string_view body)
{
    return R"({\rtf1\ansi\deff0{\fonttbl{\f0 Arial;}{\f1\fcharset204 Times New Roman;}{\f2\fcharset2 Symbol;})"
           R"({\f3 Symbol;}{\f4\fcharset2 Wingdings;}{\f5\fcharset2 Wingdings 2;}})"
           R"({\colortbl;\red255\green0\blue0;\red220\green220\blue220;\red0\green0\blue128;)"
           R"(\red255\green255\blue255;}\fs20 )" +
           std::string{body} + "}";
}

inline RichDocument document_of(std::string_view body)
{
    return read_rtf(rtf_of(body));
}

inline std::string red_picture(int twips_wide, int twips_high)
{
    const canvas::Bitmap red{{4, 4}, canvas::pixel_of(canvas::rgb(255, 0, 0))};
    const std::string png = canvas::encode_image(red, "png").value();
    return "{\\pict\\pngblip\\picwgoal" + std::to_string(twips_wide) + "\\pichgoal" +
           std::to_string(twips_high) + "\\bin" + std::to_string(png.size()) + " " + png + "}";
}

inline std::string sample_with_everything()
{
    return rtf_of(
        R"(\paperw11906\pgwsxn11906\facingp\titlepg{\header\pard\f1\cf1 Cabecera\par}\pard\qc\sa120\cbpat2{\b\caps\fs32 Presupuesto n\'ba 7}\par )"
        R"(\pard\qj\fi360 Se\'f1ora {\i Pe\'f1a}: el {\ul importe} es de {\cf1 1.234,50 \u8364?}, {\strike\highlight1 no 999}, )"
        R"(por 40 m{\super 2} de CO{\dn5 2} en una obra que es bastante larga de describir y que sigue en otra )"
        R"(l\'ednea.\line Firmado.\par\pard\fi-360\li720{\pntext\f2\'b7\tab}Primero\par{\pntext\f2\'b7\tab}Segundo\par )"
        R"(\pard\tqc\tx2500\tqr\tldot\tx5000\sl360\slmult1 Total\tab centro\tab 12,00\par )"
        R"(\trowd\trhdr\trgaph70\clbrdrt\brdrs\brdrw15\clbrdrl\brdrs\clbrdrb\brdrdot\brdrcf1\clcbpat2\cellx2000)"
        R"(\clvertalc\clbrdrt\brdrs\clbrdrb\brdrs\clbrdrr\brdrs\cellx5000)"
        R"(\pard\intbl Uno\par dos\par tres\cell\pard\intbl\qr Derecha\cell\row\pard )" +
        red_picture(600, 300) + R"({\object\objemb{\*\objdata 0102}{\result )" + red_picture(300, 300) +
        R"(}} junto\page\pard\pagebb\ri400 \u-10179?\u-8704? {\f1\'c4\'e0}\par)");
}

// Seeded, so that a failure comes back.
struct Dice {
    std::mt19937 engine{20240229};
    int below(int limit) { return static_cast<int>(engine() % limit); }
    template <typename Item, std::size_t count>
    const Item& one_of(const Item (&items)[count])
    {
        return items[below(count)];
    }
};

inline void PrintTo(const Paragraph& paragraph, std::ostream* out)
{
    *out << '"' << paragraph.text() << "\" in " << paragraph.runs.size() << " runs"
         << (paragraph.row ? ", in a row" : "");
}

inline void PrintTo(Position position, std::ostream* out)
{
    *out << position.paragraph << ':' << position.character;
}

} // namespace richtext
