#include "core/text/characters.hpp"
#include "richtext/rtf/code_pages.hpp"
#include "richtext/rtf/reader.hpp"

#include <unordered_map>

namespace richtext {

namespace {

using Reader = RtfReader;
using Characters = Reader::Characters;
using Destination = Reader::Destination;
using Script = Reader::Script;
using canvas::PenStyle;

constexpr int twips_per_half_point = twips_per_point / 2;
constexpr int widest_border = 255;

int length(int twips)
{
    return std::clamp(twips, -longest_length, longest_length);
}

int half_points(int count, int least)
{
    return std::clamp(count, least, largest_font_size / twips_per_half_point) * twips_per_half_point;
}

template <bool Characters::*effect>
void switch_effect(Reader& reader, int value)
{
    reader.group.characters.*effect = value != 0;
}

template <int ParagraphFormat::*measure>
void set_measure(Reader& reader, int value)
{
    reader.group.paragraph.*measure = length(value);
}

// A choice goes to the one place that holds its type.
// clang-format off
void choose(Reader& reader, Destination choice) { reader.group.destination = choice; }
void choose(Reader& reader, Script choice) { reader.group.characters.script = choice; }
void choose(Reader& reader, Alignment choice) { reader.group.paragraph.alignment = choice; }
void choose(Reader& reader, Tab::Kind choice) { reader.next_tab.kind = choice; }
void choose(Reader& reader, Tab::Leader choice) { reader.next_tab.leader = choice; }
void choose(Reader& reader, TableCell::Anchor choice) { reader.next_cell.anchor = choice; }
void choose(Reader& reader, Border TableCell::*side) { reader.border = &(reader.next_cell.*side); }
void choose(Reader& reader, Picture::Kind choice) { reader.picture.picture.kind = choice; }
// clang-format on
void choose(Reader& reader, PenStyle choice)
{
    if (reader.border)
        reader.border->style = choice;
}

template <auto choice>
void select(Reader& reader, int)
{
    choose(reader, choice);
}

template <void (Reader::*step)()>
void call(Reader& reader, int)
{
    (reader.*step)();
}

template <int code_page>
void use_code_page(Reader& reader, int)
{
    reader.code_page = code_page;
}

template <int part>
void set_colour_part(Reader& reader, int value)
{
    reader.colour_parts[part] = std::clamp(value, 0, 255);
}

template <char16_t character>
void add(Reader& reader, int)
{
    std::string text;
    core::append_character(text, character);
    reader.add_text(text);
}

void set_character_set(Reader& reader, int value)
{
    if (reader.group.destination != Destination::fonts)
        return;
    Reader::Font& font = reader.fonts[reader.group.characters.font];
    font.character_set = value;
    font.code_page = code_page_of_character_set(value);
}

void reset_paragraph(Reader& reader, int)
{
    reader.group.paragraph = {};
    reader.group.ground = {};
    reader.group.in_table = reader.group.in_inner_table = false;
}

void begin_table_level(Reader& reader, int level)
{
    reader.group.in_inner_table = false;
    if (level > 1)
        reader.begin_inner_row();
}

void set_border_width(Reader& reader, int value)
{
    if (reader.border)
        reader.border->width = std::clamp(value, 0, widest_border);
}

void set_border_colour(Reader& reader, int value)
{
    if (reader.border)
        reader.border->colour = reader.colour_at(value).value_or(canvas::black);
}

struct ControlWords {
    std::string_view names; // separated by blanks
    WordAction action;
};

// clang-format off
constexpr ControlWords control_words[] = {
    // The document and its tables
    {"ansicpg",  [](Reader& r, int value) { r.code_page = value; }},
    {"mac",      use_code_page<10000>},
    {"pc",       use_code_page<437>},
    {"pca",      use_code_page<850>},
    {"deff",     [](Reader& r, int value) { r.default_font = value; }},
    {"fonttbl",  call<&Reader::begin_fonts>},
    {"fcharset", set_character_set},
    {"colortbl", call<&Reader::begin_colours>},
    {"red",      set_colour_part<0>},
    {"green",    set_colour_part<1>},
    {"blue",     set_colour_part<2>},
    {"paperw paperh pgwsxn pghsxn margl margr margt margb marglsxn margrsxn margtsxn margbsxn "
     "headery footery facingp titlepg", call<&Reader::keep_word>},
    {"header headerl headerr headerf footer footerl footerr footerf ftnsep", call<&Reader::keep_group>},
    {"footnote", call<&Reader::keep_footnote>},
    {"fldinst",  call<&Reader::read_instruction>},
    {"fldrslt",  [](Reader&, int) {}}, // which some mark as if readers might pass it over
    {"chftn",    [](Reader& r, int) { r.add_unseen("{\\chftn}"); }},
    {"stylesheet info filetbl listtable listoverridetable revtbl annotation xe tc "
     "nonshppict shprslt objdata", call<&Reader::skip_group>},

    // Characters
    {"uc",        [](Reader& r, int value) { r.group.substitute_length = std::clamp(value, 0, 8); }},
    {"u",         [](Reader& r, int value) { r.add_unicode(value); }},
    {"tab",       add<u'\t'>},
    {"line",      add<line_break>},
    {"page",      call<&Reader::add_page_break>},
    {"~",         add<u'\u00A0'>},
    {"_",         add<u'\u2011'>},
    {"emspace enspace qmspace", add<u' '>},
    {"emdash",    add<u'—'>},
    {"endash",    add<u'–'>},
    {"bullet",    add<u'•'>},
    {"lquote",    add<u'‘'>},
    {"rquote",    add<u'’'>},
    {"ldblquote", add<u'“'>},
    {"rdblquote", add<u'”'>},

    // Their format
    {"plain",      [](Reader& r, int) { r.group.characters = {}; }},
    {"f",          [](Reader& r, int value) { r.group.characters.font = value; }},
    {"fs",         [](Reader& r, int value) { r.group.characters.size = half_points(value, 1); }},
    {"cf",         [](Reader& r, int value) { r.group.characters.colour = value; }},
    {"highlight cb chcbpat", [](Reader& r, int value) { r.group.characters.marker = value; }},
    {"up",         [](Reader& r, int value) { r.group.characters.offset = half_points(value, 0); }},
    {"dn",         [](Reader& r, int value) { r.group.characters.offset = -half_points(value, 0); }},
    {"super",      select<Script::raised>},
    {"sub",        select<Script::lowered>},
    {"nosupersub", select<Script::normal>},
    {"b",          switch_effect<&Characters::bold>},
    {"i",          switch_effect<&Characters::italic>},
    {"caps",       switch_effect<&Characters::capitals>},
    {"v deleted",  switch_effect<&Characters::hidden>},
    {"strike striked", switch_effect<&Characters::strike_out>},
    {"ul uld uldash uldb ulth ulw ulwave", switch_effect<&Characters::underline>},
    {"ulnone",     [](Reader& r, int) { r.group.characters.underline = false; }},

    // Paragraphs
    {"par",      [](Reader& r, int) { r.end_paragraph(Ending::paragraph); }},
    {"sect",     call<&Reader::end_section>},
    {"sbknone",  [](Reader& r, int) { r.section_begins_page = false; }},
    {"pard",     reset_paragraph},
    {"ql",       select<Alignment::left>},
    {"qc",       select<Alignment::centre>},
    {"qr",       select<Alignment::right>},
    {"qj qd",    select<Alignment::justified>},
    {"li",       set_measure<&ParagraphFormat::left_indent>},
    {"ri",       set_measure<&ParagraphFormat::right_indent>},
    {"fi",       set_measure<&ParagraphFormat::first_line_indent>},
    {"sb",       set_measure<&ParagraphFormat::space_before>},
    {"sa",       set_measure<&ParagraphFormat::space_after>},
    {"sl",       set_measure<&ParagraphFormat::line_spacing>},
    {"slmult",   [](Reader& r, int value) { r.group.paragraph.spacing_is_multiple = value != 0; }},
    {"pagebb",   [](Reader& r, int value) { r.group.paragraph.begins_page = value != 0; }},
    {"cbpat",    [](Reader& r, int value) { r.group.ground.colour = r.colour_at(value); }},
    {"cfpat",    [](Reader& r, int value) { r.group.ground.dots = r.colour_at(value); }},
    {"shading",  [](Reader& r, int value) { r.group.ground.covered = value; }},
    {"tqc",      select<Tab::Kind::centre>},
    {"tqr",      select<Tab::Kind::right>},
    {"tqdec",    select<Tab::Kind::decimal>},
    {"tldot tlmdot", select<Tab::Leader::dots>},
    {"tlhyph",   select<Tab::Leader::hyphens>},
    {"tlul tlth", select<Tab::Leader::line>},
    {"tx",       [](Reader& r, int value) { r.add_tab_stop(length(value)); }},
    {"pntext listtext", select<Destination::list_label>},
    {"pn",       select<Destination::nowhere>},
    {"pnlvlblt", [](Reader& r, int) { r.has_bullet = true; }},

    // Tables
    {"trowd",     call<&Reader::begin_row>},
    {"trleft",    [](Reader& r, int value) { r.row.left_edge = length(value); }},
    {"trgaph trpaddl clpadl", [](Reader& r, int value) { r.row.padding = std::max(0, length(value)); }},
    {"trwWidth",  [](Reader& r, int value) { r.row_width = length(value); }},
    {"trrh",      [](Reader& r, int value) { r.row.height = length(value); }},
    {"trhdr",     [](Reader& r, int) { r.row.is_heading = true; }},
    {"clvertalt", select<TableCell::Anchor::top>},
    {"clvertalc", select<TableCell::Anchor::centre>},
    {"clvertalb", select<TableCell::Anchor::bottom>},
    {"clcbpat",   [](Reader& r, int value) { r.next_cell_ground.colour = r.colour_at(value); }},
    {"clcfpat",   [](Reader& r, int value) { r.next_cell_ground.dots = r.colour_at(value); }},
    {"clshdng",   [](Reader& r, int value) { r.next_cell_ground.covered = value; }},
    {"clbrdrt",   select<&TableCell::top>},
    {"clbrdrl",   select<&TableCell::left>},
    {"clbrdrb",   select<&TableCell::bottom>},
    {"clbrdrr",   select<&TableCell::right>},
    {"brdrt brdrl brdrb brdrr box chbrdr trbrdrt trbrdrl trbrdrb trbrdrr trbrdrh trbrdrv cldglu cldgll",
                  [](Reader& r, int) { r.border = nullptr; }},
    {"brdrs brdrth brdrdb brdrhair", select<PenStyle::solid>},
    {"brdrdot",   select<PenStyle::dot>},
    {"brdrdash",  select<PenStyle::dash>},
    {"brdrnone",  select<PenStyle::none>},
    {"brdrw",     set_border_width},
    {"brdrcf",    set_border_colour},
    {"cellx",     [](Reader& r, int value) { r.define_cell(length(value)); }},
    {"intbl",     [](Reader& r, int) { r.group.in_table = true; }},
    {"itap",      begin_table_level},
    {"cell",      [](Reader& r, int) { r.end_paragraph(Ending::cell); }},
    {"nestcell",  call<&Reader::end_inner_cell>},
    {"row",       call<&Reader::end_row>},

    // Pictures. Those that float on the page are shown where they are anchored.
    {"pict",      call<&Reader::begin_picture>},
    {"shppict",   [](Reader&, int) {}},
    {"shpgrp",    call<&Reader::begin_shape_group>},
    {"shp",       call<&Reader::begin_shape>},
    {"shpinst",   select<Destination::nowhere>},
    {"shpleft",   [](Reader& r, int value) { r.frame.left = length(value); }},
    {"shptop",    [](Reader& r, int value) { r.frame.top = length(value); }},
    {"shpright",  [](Reader& r, int value) { r.frame.right = length(value); }},
    {"shpbottom", [](Reader& r, int value) { r.frame.bottom = length(value); }},
    {"sn",        select<Destination::property_name>},
    {"shptxt",    call<&Reader::begin_text_box>},
    {"object",    call<&Reader::begin_object>},
    {"pngblip",   select<Picture::Kind::png>},
    {"jpegblip",  select<Picture::Kind::jpeg>},
    {"dibitmap",  select<Picture::Kind::dib>},
    {"emfblip",   select<Picture::Kind::emf>},
    {"wmetafile", select<Picture::Kind::wmf>},
    {"picw",      [](Reader& r, int value) { r.picture.own_size.width = value; }},
    {"pich",      [](Reader& r, int value) { r.picture.own_size.height = value; }},
    {"picwgoal",  [](Reader& r, int value) { r.picture.picture.size.width = value; }},
    {"pichgoal",  [](Reader& r, int value) { r.picture.picture.size.height = value; }},
    {"picscalex", [](Reader& r, int value) { r.picture.percent.width = value; }},
    {"picscaley", [](Reader& r, int value) { r.picture.percent.height = value; }},
};
// clang-format on

std::unordered_map<std::string_view, WordAction> actions_by_name()
{
    std::unordered_map<std::string_view, WordAction> actions;
    for (auto [names, action] : control_words) {
        for (std::size_t start = 0, end = 0; end != names.npos; start = end + 1) {
            end = names.find(' ', start);
            actions.emplace(names.substr(start, end - start), action);
        }
    }
    return actions;
}

} // namespace

WordAction find_control_word(std::string_view name)
{
    static const auto actions = actions_by_name();
    auto found = actions.find(name);
    return found == actions.end() ? nullptr : found->second;
}

} // namespace richtext
