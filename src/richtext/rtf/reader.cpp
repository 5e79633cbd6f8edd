#include "richtext/rtf/reader.hpp"

#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "richtext/rtf/code_pages.hpp"
#include "richtext/rtf/writer.hpp"

#include <cmath>
#include <numeric>

namespace richtext {

namespace {

using Kind = RtfToken::Kind;

constexpr std::size_t deepest_group = 500; // deeper ones are passed over
constexpr std::size_t most_tab_stops = 64;
constexpr std::size_t bytes_between_reports = 400 * 1024;

int shown_length(int wanted, int own, int percent, int units_per_inch)
{
    double length = wanted > 0 ? wanted : 1.0 * own * twips_per_inch / units_per_inch;
    return static_cast<int>(std::clamp<double>(length * percent / 100, 0, longest_length));
}

int length_in_frame(int length, double part)
{
    return static_cast<int>(std::clamp<double>(length * part, 1, longest_length));
}

void append_hex(RtfReader::PictureInProgress& target, std::string_view digits)
{
    for (char digit : digits) {
        const int value = hex_digit_value(digit);
        if (value >= 0 && target.half_byte < 0)
            target.half_byte = value;
        else if (value >= 0)
            target.picture.bytes += static_cast<char>(std::exchange(target.half_byte, -1) * 16 + value);
    }
}

} // namespace

RtfReader::RtfReader(std::string_view rtf)
    : tokens_(rtf)
{
}

RichDocument RtfReader::read(const ReadingProgress& progress)
{
    std::size_t next_report = bytes_between_reports;
    for (RtfToken token = tokens_.next(); token.kind != Kind::end; token = tokens_.next()) {
        take(token);
        if (token.kind == Kind::close && outer_groups_.empty())
            break;
        if (progress && tokens_.position() >= next_report) {
            if (!progress(tokens_.position()))
                break;
            next_report = tokens_.position() + bytes_between_reports;
        }
    }
    return finish();
}

void RtfReader::take(const RtfToken& token)
{
    if (token.kind == Kind::text)
        return take_text(token.text);
    if (token.kind == Kind::open || token.kind == Kind::close) {
        flush_bytes();
        substitutes_left_ = 0;
        next_word_is_optional_ = false;
        return token.kind == Kind::open ? open_group() : close_group();
    }
    if (substitutes_left_ > 0)
        --substitutes_left_;
    else if (token.kind == Kind::word)
        take_word(token);
    else if (token.kind == Kind::byte && token.value != 0 && token.value != '\r')
        bytes_ += static_cast<char>(token.value);
    else if (token.kind == Kind::binary && group.destination == Destination::picture)
        picture.picture.bytes += token.text;
}

void RtfReader::take_word(const RtfToken& token)
{
    flush_bytes();
    const bool is_optional = std::exchange(next_word_is_optional_, token.text == "*");
    word_ = token;
    if (WordAction action = find_control_word(token.text))
        action(*this, token.value);
    else if (is_optional)
        skip_group();
}

void RtfReader::take_text(std::string_view text)
{
    if (group.destination == Destination::picture)
        return append_hex(picture, text);
    for (std::size_t skipped = 0; substitutes_left_ > 0 && !text.empty(); --substitutes_left_, skipped = 0) {
        core::next_character(text, skipped);
        text.remove_prefix(skipped);
    }
    // The second byte of an Asian character may be a plain letter.
    if (!bytes_.empty() && !text.empty() && static_cast<unsigned char>(text.front()) < 0x80) {
        bytes_ += text.front();
        text.remove_prefix(1);
    }
    // In a font of signs a plain letter is one.
    if (!core::is_utf8(text) || (is_of_signs(text_code_page()) && core::character_count(text) == text.size()))
    {
        bytes_ += text;
    } else if (!text.empty()) {
        flush_bytes();
        add_text(text);
    }
}

void RtfReader::flush_bytes()
{
    if (bytes_.empty())
        return;
    add_text(code_page_to_utf8(bytes_, text_code_page()));
    bytes_.clear();
}

void RtfReader::open_group()
{
    if (outer_groups_.size() < deepest_group)
        outer_groups_.push_back(group);
    else
        tokens_.skip_group();
}

void RtfReader::close_group()
{
    if (outer_groups_.empty())
        return;
    if (!sign_.text.empty())
        end_sign();
    if (anchor_ && anchor_->depth == outer_groups_.size())
        end_text_box();
    const Destination ended = group.destination;
    Group outer = std::move(outer_groups_.back());
    outer_groups_.pop_back();
    if (outer_groups_.empty())
        return; // the last paragraph may still need its format
    group = std::move(outer);
    outer_fonts_.give_back(fonts, outer_groups_.size());
    outer_colours_.give_back(colours_, outer_groups_.size());
    if (ended == group.destination)
        return;
    if (ended == Destination::picture)
        end_picture();
    else if (ended == Destination::list_label)
        end_list_label();
    else if (ended == Destination::property_name)
        group.property = std::exchange(property_name_, {});
    else if (ended == Destination::object && !object.object.empty())
        add_picture(std::exchange(object, {}));
}

void RtfReader::skip_group()
{
    tokens_.skip_group();
    close_group();
}

// The line above the footnotes, and the margins of the first section that has any: what is written back is
// one section.
void RtfReader::keep_group()
{
    const std::string_view rest = tokens_.skip_group();
    const bool is_of_section = word_.text != "ftnsep";
    if (!rest.empty() && (!is_of_section || headed_section_.value_or(section_) == section_)) {
        if (is_of_section)
            headed_section_ = section_;
        document_.kept.groups.append("{\\").append(word_.text).append(" ").append(rest);
        needs_tables_ = true;
    }
    close_group();
}

// Words for the whole document, or for its first section.
void RtfReader::keep_word()
{
    if (document_.paragraphs.empty())
        document_.kept.groups.append("\\").append(word_.text).append(std::to_string(word_.value));
}

void RtfReader::keep_footnote()
{
    const std::string_view rest = tokens_.skip_group();
    close_group();
    if (rest.empty())
        return;
    add_unseen("{\\footnote " + std::string{rest});
    needs_tables_ = true;
}

// A raised one is written with the word for that: numbers of footnotes are made smaller by whoever shows
// them.
void RtfReader::add_unseen(std::string rtf)
{
    if (group.destination != Destination::body)
        return;
    const Script script = std::exchange(group.characters.script, Script::normal);
    if (script == Script::raised)
        rtf = "{\\super " + rtf + "}";
    add_picture({.kind = Picture::Kind::unseen, .object = std::move(rtf)});
    group.characters.script = script;
}

void RtfReader::end_hidden_text()
{
    if (hidden_.text.empty())
        return;
    const std::string rtf = "{\\v " + rtf_of_text(std::exchange(hidden_.text, {}), any_code_page) + "}";
    paragraph_.append({std::string{picture_character}, hidden_.format,
                       Picture{.kind = Picture::Kind::unseen, .object = rtf}});
}

void RtfReader::begin_fonts()
{
    group.destination = Destination::fonts;
    outer_fonts_.take(fonts, std::max<std::size_t>(outer_groups_.size(), 1) - 1);
}

void RtfReader::begin_colours()
{
    group.destination = Destination::colours;
    outer_colours_.take(colours_, std::max<std::size_t>(outer_groups_.size(), 1) - 1);
}

// The object is kept whole; it is read on only for the picture that it shows.
void RtfReader::begin_object()
{
    std::string_view rest = group.destination == Destination::body ? RtfTokens{tokens_}.skip_group() : "";
    if (rest.empty())
        return skip_group();
    object = {.size = {twips_per_inch / 2, twips_per_inch / 2}, .object = "{\\object " + std::string{rest}};
    group.destination = Destination::object;
    needs_tables_ = true;
}

// A shape also has pictures that fill its frame or its lines.
void RtfReader::begin_picture()
{
    if (!group.property.empty() && group.property != "pib")
        return skip_group();
    group.destination = Destination::picture;
}

void RtfReader::add_text(std::string_view text)
{
    if (group.destination == Destination::body) {
        add_to_body(text, character_format());
    } else if (group.destination == Destination::list_label) {
        list_label_ += text;
    } else if (group.destination == Destination::property_name) {
        property_name_ += text;
    } else if (group.destination == Destination::fonts) {
        name_font(text);
    } else if (group.destination == Destination::colours) {
        for (auto entries = std::ranges::count(text, ';'); entries > 0; --entries) {
            auto [red, green, blue] = colour_parts;
            colours_.emplace_back();
            if (std::max({red, green, blue}) >= 0)
                colours_.back() = canvas::rgb(std::max(red, 0), std::max(green, 0), std::max(blue, 0));
            std::ranges::fill(colour_parts, -1);
        }
    }
}

void RtfReader::add_to_body(std::string_view text, const CharacterFormat& format)
{
    if (group.characters.hidden) {
        hidden_.text += text;
        hidden_.format = format;
    } else {
        end_hidden_text();
        paragraph_.append(text, format);
    }
}

void RtfReader::name_font(std::string_view text)
{
    Font& font = fonts[group.characters.font];
    if (font.is_named)
        return;
    font.is_named = text.find(';') != text.npos;
    font.face = core::str_left(font.face.append(text.substr(0, text.find(';'))), longest_face);
    font.face = font.is_named ? core::str_trim(font.face) : core::str_ltrim(font.face);
    const int code_page_of_face = code_page_of_signs(font.face);
    if (font.is_named && font.code_page == western_code_page && code_page_of_face != 0)
        font.code_page = code_page_of_face;
}

void RtfReader::add_unicode(int code)
{
    constexpr char16_t bullet = 0xF0B7;
    substitutes_left_ = group.substitute_length;
    const auto unit = static_cast<char16_t>(code);
    if (unit == bullet)
        return add_text(sign_at(unit, symbol_code_page));
    const Font* font = current_font();
    const int code_page_of_face = font ? code_page_of_signs(font->face) : 0;
    const bool is_sign = (unit & 0xFF00) == 0xF000
                             ? code_page_of_face != 0 // of any character set
                             : unit >= ' ' && unit <= 0xFF && is_of_signs(text_code_page());
    if (is_sign)
        return add_text(sign_at(unit, code_page_of_face));
    std::u16string units{unit};
    if (char16_t first = std::exchange(first_half_, 0))
        units.insert(0, 1, first);
    if (unit >= 0xD800 && unit < 0xDC00)
        first_half_ = unit;
    else if (unit != 0 && unit != '\r')
        add_text(core::wide_to_utf8(units));
}

// Editors have stored a marker in front of a break, and one more at every load.
void RtfReader::add_page_break()
{
    std::string& text = paragraph_.runs.back().text;
    while (text.ends_with(page_marker))
        text.resize(text.size() - page_marker.size());
    if (text.empty() && paragraph_.runs.size() > 1)
        paragraph_.runs.pop_back();
    add_text({&page_break, 1});
}

void RtfReader::add_tab_stop(int position)
{
    std::vector<Tab>& tabs = group.paragraph.tabs;
    next_tab.position = position;
    if (tabs.size() < most_tab_stops)
        tabs.insert(std::ranges::upper_bound(tabs, position, {}, &Tab::position), next_tab);
    next_tab = {};
}

// A number stays as text; any other label is a bullet.
void RtfReader::end_list_label()
{
    const std::string label = std::exchange(list_label_, {});
    const std::string_view sign = core::trim_view(label);
    if (core::character_count(sign) == 1 && !core::str_is_digits(sign))
        has_bullet = true;
    else if (!sign.empty())
        add_text(label);
}

void RtfReader::end_picture()
{
    auto [read, own_size, percent, half_byte] = std::exchange(picture, {});
    read.size = {shown_length(read.size.width, own_size.width, percent.width, read.units_per_inch()),
                 shown_length(read.size.height, own_size.height, percent.height, read.units_per_inch())};
    if (!group.property.empty() && !frame.empty()) // it floats on the page
        read.size = {length_in_frame(frame.width(), shape_.width),
                     length_in_frame(frame.height(), shape_.height)};
    if (!object.object.empty()) {
        read.object = std::move(object.object);
        object = std::move(read);
    } else if (read.kind != Picture::Kind::unknown && !read.bytes.empty()) {
        add_picture(std::move(read));
    }
}

void RtfReader::add_picture(Picture finished)
{
    end_hidden_text();
    if (!group.characters.hidden)
        paragraph_.append({std::string{picture_character}, character_format(), std::move(finished)});
}

void RtfReader::end_paragraph(Ending ending)
{
    if (group.destination != Destination::body)
        return;
    end_hidden_text();
    if (ending == Ending::paragraph && !in_table())
        end_row();
    else if (!row_start_)
        row_start_ = document_.paragraphs.size();
    if (ending == Ending::cell) {
        if (ended_cells_.empty())
            row_begins_inside_ = group.in_inner_table;
        row_ends_inside_ = group.in_inner_table;
        int edge = ended_cells_.empty() ? row.left_edge : ended_cells_.back().right_edge;
        // Some define the whole row again behind an inner table.
        while (!ended_cells_.empty() && definitions_used_ < row.cells.size() &&
               row.cells[definitions_used_].right_edge <= edge)
            ++definitions_used_;
        TableCell undefined{.right_edge = std::min(edge + twips_per_inch, longest_length)};
        ended_cells_.push_back(definitions_used_ < row.cells.size() ? row.cells[definitions_used_]
                                                                    : undefined);
        ++definitions_used_;
    }
    if (paragraph_.empty())
        paragraph_.append("", character_format());
    read_page_markers(paragraph_);
    ParagraphFormat format = group.paragraph;
    format.bullet |= std::exchange(has_bullet, false);
    format.begins_page |= std::exchange(section_begins_page, false);
    format.shading = paragraph_ground();
    if (group.in_inner_table && !inner_row_.tabs.empty()) {
        format.alignment = Alignment::left;
        format.tabs = std::exchange(inner_row_.tabs, {});
        const auto has_ground = [&](const Run& run) { return run.format.marker == group.ground.seen(); };
        if (!std::ranges::all_of(paragraph_.runs, has_ground))
            format.shading = inner_row_.shading; // it was that of the last cell
    }
    // Its runs take no more room than they need, and the next paragraph has this one's to grow in.
    std::vector<Run>& runs = paragraph_.runs;
    document_.paragraphs.push_back(
        {{std::make_move_iterator(runs.begin()), std::make_move_iterator(runs.end())},
         std::move(format),
         {},
         ending});
    runs.assign(1, {});
}

// The next one begins a page, unless it says otherwise.
void RtfReader::end_section()
{
    if (!paragraph_.empty())
        end_paragraph(Ending::paragraph);
    ++section_;
    section_begins_page = !document_.paragraphs.empty();
}

void RtfReader::begin_row()
{
    row = {};
    row_width = 0;
    next_cell = {};
    next_cell_ground = {};
    definitions_used_ = 0;
}

void RtfReader::define_cell(int right_edge)
{
    next_cell.right_edge = right_edge;
    next_cell.shading = std::exchange(next_cell_ground, {}).seen();
    if (!next_cell.shading && anchor_)
        next_cell.shading = anchor_->fill;
    row.cells.push_back(std::exchange(next_cell, {}));
    border = nullptr;
}

// Cells are defined before, between or behind their texts. The rows of a table inside a cell become rows of
// the outer one, so that each cell keeps the definition that it had when it ended.
void RtfReader::end_row()
{
    const std::optional<std::size_t> start = std::exchange(row_start_, {});
    const std::size_t definitions_used = std::exchange(definitions_used_, 0);
    if (ended_cells_.empty())
        return;
    drop_surplus_cells(*start, definitions_used);
    const bool is_defined = row.cells.size() == ended_cells_.size();
    const int right_edge = ended_cells_.back().right_edge;
    const int left_edge = row_begins_inside_ && row_width > 0 ? right_edge - row_width : row.left_edge;
    const Shared<TableRow> ended = TableRow{std::max(left_edge, -longest_length), row.padding, row.height,
                                            is_defined ? row.cells : ended_cells_, row.is_heading};
    ended_cells_.clear();
    if (row_ends_inside_) { // the outer row may go on behind it
        begin_row();
        row.left_edge = right_edge;
    }

    std::size_t last = document_.paragraphs.size() - 1;
    while (document_.paragraphs[last].ending != Ending::cell)
        --last;
    document_.paragraphs[last].ending = Ending::row;
    for (std::size_t index = *start; index <= last; ++index)
        document_.paragraphs[index].row = ended;
}

// Behind an inner table some end more cells than there are.
void RtfReader::drop_surplus_cells(std::size_t row_start, std::size_t definitions_used)
{
    std::vector<Paragraph>& paragraphs = document_.paragraphs;
    auto ends_with_empty_cell = [&] {
        const std::size_t last = paragraphs.size() - 1;
        return last > row_start && paragraphs[last].empty() && paragraphs[last].ending == Ending::cell &&
               paragraphs[last - 1].ending == Ending::cell;
    };
    // Of a table three levels deep the inner definition may stand last, and is wider than the row.
    if (row.cells.empty() || row.cells.back().right_edge > ended_cells_.back().right_edge)
        return;
    std::size_t cells = ended_cells_.size();
    if (definitions_used != 0) // else the whole row is defined behind its cells
        cells = std::min(cells, definitions_used);
    for (; cells > row.cells.size() && ends_with_empty_cell(); --cells) {
        paragraphs.pop_back();
        ended_cells_.pop_back();
    }
}

// How its cells look stands behind them.
void RtfReader::begin_inner_row()
{
    group.in_inner_table = true;
    if (tokens_.position() < inner_row_.definition_end)
        return;
    inner_row_ = {};
    RtfTokens ahead = tokens_;
    RtfToken token = ahead.next();
    while (token.kind != Kind::end &&
           !(token.kind == Kind::word && core::is_one_of(token.text, "nesttableprops", "cell", "row")))
        token = ahead.next();
    std::vector<std::optional<Colour>>& grounds = inner_row_.grounds;
    const bool is_defined = token.text == "nesttableprops";
    for (Ground next; is_defined && !core::is_one_of(token.kind, Kind::close, Kind::end);
         token = ahead.next()) {
        if (token.text == "clcbpat")
            next.colour = colour_at(token.value);
        else if (token.text == "clcfpat")
            next.dots = colour_at(token.value);
        else if (token.text == "clshdng")
            next.covered = token.value;
        else if (token.text == "cellx") {
            inner_row_.right_edges.push_back(std::clamp(token.value, 0, longest_length));
            grounds.push_back(std::exchange(next, {}).seen());
        }
    }
    inner_row_.definition_end = ahead.position();
    if (!grounds.empty() && std::ranges::count(grounds, grounds.front()) == std::ssize(grounds)) {
        inner_row_.shading = grounds.front();
        grounds.clear();
    }
}

void RtfReader::end_inner_cell()
{
    const std::vector<int>& edges = inner_row_.right_edges;
    const std::size_t cell = inner_row_.cell;
    if (cell + 1 != edges.size())
        add_text("\t");
    ++inner_row_.cell;
    if (cell == 0 || cell >= edges.size())
        return;
    const ParagraphFormat& format = group.paragraph;
    const int left = std::clamp(edges[cell - 1] + format.left_indent, 0, longest_length);
    const int right = std::clamp(edges[cell] - format.right_indent, 0, longest_length);
    inner_row_.tabs.push_back(format.alignment == Alignment::right ? Tab{right, Tab::Kind::right}
                              : format.alignment == Alignment::centre
                                  ? Tab{std::midpoint(left, right), Tab::Kind::centre}
                                  : Tab{left});
}

std::optional<Colour> RtfReader::colour_at(int number) const
{
    return number >= 0 && number < std::ssize(colours_) ? colours_[number] : std::nullopt;
}

std::optional<Colour> RtfReader::Ground::seen() const
{
    constexpr double whole = 10'000;
    if (covered <= 0)
        return colour;
    const double share = std::min(covered / whole, 1.0);
    const Colour below = colour.value_or(canvas::white), above = dots.value_or(canvas::black);
    const auto mixed = [&](auto part_of) {
        return static_cast<int>(std::lerp(part_of(below), part_of(above), share));
    };
    return canvas::rgb(mixed(canvas::red_of), mixed(canvas::green_of), mixed(canvas::blue_of));
}

std::optional<Colour> RtfReader::paragraph_ground() const
{
    std::optional<Colour> ground = group.ground.seen();
    if (!ground && group.in_inner_table)
        ground = inner_row_.shading;
    return ground || !anchor_ || group.in_table ? ground : anchor_->fill; // a cell has its own
}

const RtfReader::Font* RtfReader::current_font() const
{
    auto found = fonts.find(group.characters.font);
    if (found == fonts.end())
        found = fonts.find(default_font);
    return found == fonts.end() ? nullptr : &found->second;
}

int RtfReader::text_code_page() const
{
    const Font* font = current_font();
    return font && font->code_page != 0 ? font->code_page : code_page;
}

CharacterFormat RtfReader::character_format() const
{
    const Characters& now = group.characters;
    CharacterFormat format{.size = now.size,
                           .colour = colour_at(now.colour),
                           .marker = colour_at(now.marker),
                           .offset = now.offset,
                           .bold = now.bold,
                           .italic = now.italic,
                           .underline = now.underline,
                           .strike_out = now.strike_out,
                           .capitals = now.capitals};
    if (const Font* font = current_font(); font && !font->face.empty())
        format.face = font->face;
    if (now.script != Script::normal) { // in half points, which is what can be written
        format.offset = now.script == Script::raised ? now.size / 30 * 10 : -now.size / 60 * 10;
        format.size = now.size - now.size / 30 * 10;
    }
    if (!format.marker && group.in_inner_table && inner_row_.right_edges.size() > 1)
        format.marker = group.ground.seen(); // the cells share a paragraph
    if (!format.marker && group.in_inner_table && inner_row_.cell < inner_row_.grounds.size())
        format.marker = inner_row_.grounds[inner_row_.cell];
    const bool may_have_lost_ground = (anchor_ || has_lost_ground_) && !in_table() && !paragraph_ground();
    if (may_have_lost_ground && format.needs_ground())
        format.colour.reset();
    return format;
}

RichDocument RtfReader::finish()
{
    flush_bytes();
    if (anchor_)
        end_text_box();
    end_hidden_text();
    end_row();
    group.destination = Destination::body;
    group.in_table = false;
    if (!paragraph_.empty() || document_.paragraphs.empty() || document_.paragraphs.back().row)
        end_paragraph(Ending::paragraph);
    if (needs_tables_) {
        document_.kept.code_page = code_page;
        document_.kept.colours = colours_;
        for (const auto& [number, font] : fonts)
            document_.kept.fonts[number] = {font.face, font.character_set};
    }
    return std::move(document_);
}

bool is_rtf(std::string_view text)
{
    return core::same_in_any_case(text.substr(0, 5), "{\\rtf");
}

RichDocument read_rtf(std::string_view rtf, const ReadingProgress& progress)
{
    return RtfReader{rtf}.read(progress);
}

std::string rtf_to_text(std::string_view text)
{
    return text.starts_with("{\\rtf") ? core::str_rtrim(plain_text(read_rtf(text))) : std::string{text};
}

} // namespace richtext
