#include "richtext/colouring/syntaxes.hpp"

namespace richtext {

namespace {

using canvas::rgb;
using Rules = Syntax::Rules;
using Colours = decltype(Syntax::colours);

// The source editor's words.
constexpr std::string_view all_sql_words =
    "action add all any are allocate alter and as asc at avg absolute abs alias begin between by binary "
    "blob boolean cascade case cast chr char char_length character_length constraint constraints count "
    "create connection concat charindex column date day dec delete desc distinct double drop distinctrow "
    "default exec execute exists else end false float for foreign found from get group having identity in "
    "index initially inner insert int integer into is isnull instr join key lower left like lpad ltrim "
    "length len match max min module mod month mid nchar not null nullif numeric nvl on option or order "
    "position precision preserve primary procedure public patindex real references relative right "
    "rollback rows row rowid rownum round rpad rtrim replace select set size smallint some coalesce "
    "substring substr static sign sum table then to trim true time top to_char to_date to_number union "
    "unique update upper value values varchar varchar2 when where whenever with";
constexpr std::string_view all_script_words =
    "array abstract boolean break byte byvalue case cast catch char class const comment continue date "
    "debugger default delete do double else enum export extends eval false final finally float for "
    "function future generic goto if implements import in inner instanceof int interface label labeled "
    "long math NaN native new null number operator outer package private protected prototype public rest "
    "return short static string super switch synchronized this throw throws transient true try typeof var "
    "void volatile while with";
constexpr std::string_view source_host_names =
    "campo col cabpie_modo cabpie_tamcab cabpie_tampie cubo director diaedita diapregunta diainforma "
    "diaavisa diaerror DEBUG dibgrf error erro excel_desactivado fecha fechavalida fechahora fecdia "
    "fecmes fecano fecsemdia fecmesdias fecdianombre fecmesnombre fecdias fecagrega formato filcamino "
    "global grafico hora horaactual horas hoy hor inter incluir informes impdiartf impresor letra lc "
    "linea notepad prin prinl publico pagina pag pagreal red rtf2tex salir subtabla trabajo temporal "
    "tabla ver write writeline winejecuta windatos windatosimp win2dos xx x1 x2 yy y1 y2 y";
constexpr std::string_view handheld_words =
    "BEGIN END HOJAGASTOS PARTETRAB HOJAGASTOSOK PARTETRABOK HOJAGASTOSERROR PARTETRABERROR SIZEERROR "
    "config_central";

// Those of rich editors and listings.
constexpr std::string_view sql_words =
    "select from where order group by distinct distinctrow top in not any all as desc and or like count "
    "exists max min avg sum inner join right left on null";
constexpr std::string_view script_words =
    "Array break case catch class continue const Date debugger default delete do else enum export extends "
    "eval false finally for function if in import Math NaN new null Number prototype return String super "
    "switch this throw try true typeof var void while with";
constexpr std::string_view rich_host_names =
    "orbex error salir fecha fecdia fecmes fecano fecsemdia fecdianombre fecmesnombre fecdias salida "
    "write writeline incluir hoy letra formato inter publico director trabajo temporal red lc winejecuta "
    "windatos notepad diaedita diapregunta diainforma diaavisa diaerror DEBUG app impresor destino campo "
    "linea pagina tabla global subtabla grafico raya hor ver pag xx yy x1 x2 y1 y2 y base ejecutar "
    "panrotcrea panauxcrea pannuecrea panvenlee manvenlee panbusqueda dbdao archivo tabnum busca ejecuta "
    "actual tip2tab defecto deci decp decc decm decr decd fori forp forc form forr ford importa tabcod "
    "tabres crea creasino filnum camnum camcod camres camtip campof campov final siguiente coeci coeac "
    "fasact fasant fassig faspri fasult fasnum ambact ambant ambsig ambpri ambult ambnum descompuestos";
constexpr std::string_view listing_script_words =
    "Array break case catch class continue const Date debugger default delete do else enum export extends "
    "eval false finally for function if in import Math NaN new null Number parseInt parseFloat prototype "
    "return String super switch this throw try true typeof var void while with";
constexpr std::string_view listing_host_names =
    "orbex error erro salir fecha fecdia fecmes fecano fecsemdia fecmesdia fecdianombre fecmesnombre "
    "fecdias write writeline incluir hoy letra formato inter publico director trabajo temporal filcamino "
    "red rtf2tex lc winejecuta windatos notepad diaedita diapregunta diainforma diaavisa diaerror DEBUG "
    "app impresor destino base screjecuta panrotcrea panauxcrea pannuecrea panvenlee manvenlee "
    "panbusqueda pandibuja panlinea panabre";

constexpr std::nullopt_t none = std::nullopt;
constexpr Colour green = rgb(0, 128, 0), red = rgb(255, 0, 0), dark_red = rgb(224, 0, 0);
constexpr Colour blue = rgb(0, 0, 255), navy = rgb(0, 0, 128), purple = rgb(128, 0, 128);

// Plain, identifier, comment, number, string, keyword, host name.
constexpr Colours sql_colours{none, rgb(0, 160, 0), green, dark_red, dark_red, navy, purple};
constexpr Colours script_colours{none, none, green, dark_red, dark_red, blue, purple};
constexpr Colours handheld_colours{none, none, blue, none, none, dark_red, none};
constexpr Colours rich_colours{none, none, green, red, red, blue, blue};

} // namespace

const Syntax* source_syntax(int language)
{
    static const Syntax sql{Rules::sql_editor, WordList{all_sql_words, WordList::Case::any}, {}, sql_colours};
    static const Syntax script{Rules::editor, WordList{all_script_words}, WordList{source_host_names},
                               script_colours};
    static const Syntax handheld{Rules::editor, WordList{handheld_words}, {}, handheld_colours};
    return language == 1 ? &sql : language == 3 ? &script : language == 4 ? &handheld : nullptr;
}

const Syntax* rich_syntax(int language)
{
    static const Syntax syntaxes[] = {
        {Rules::editor, WordList{sql_words, WordList::Case::any}, {}, rich_colours},
        {Rules::editor, WordList{script_words}, {}, rich_colours},
        {Rules::editor, WordList{script_words}, WordList{rich_host_names}, rich_colours},
        {Rules::editor, {}, {}, rich_colours},
    };
    return language >= 1 && language <= std::ssize(syntaxes) ? &syntaxes[language - 1] : nullptr;
}

const Syntax& listing_syntax(Listing listing)
{
    static const Syntax syntaxes[] = {
        {Rules::listing, WordList{listing_script_words}, WordList{listing_host_names}},
        {Rules::listing, WordList{sql_words, WordList::Case::any}},
        {Rules::listing},
    };
    return syntaxes[static_cast<int>(listing)];
}

} // namespace richtext
