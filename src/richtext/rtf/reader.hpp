#pragma once

#include "richtext/rtf.hpp"
#include "richtext/rtf/tokens.hpp"

#include <map>
#include <utility>

namespace richtext {

constexpr std::size_t longest_face = 64;

// What is known while RTF is read. reader.cpp follows groups and texts and builds the document, with
// fields.cpp and shapes.cpp; the table in control_words.cpp says what each word changes here.
struct RtfReader {
    // Where the text of a group goes.
    enum class Destination { body, nowhere, fonts, colours, list_label, picture, object, property_name };
    enum class Script { normal, raised, lowered };

    struct Characters {
        int font = -1; // the document's default
        int size = 12 * twips_per_point;
        int colour = -1, marker = -1;
        int offset = 0;
        Script script = Script::normal;
        bool bold = false, italic = false, underline = false, strike_out = false, hidden = false,
             capitals = false;
    };

    // It may be a pattern: dots of another colour, which cover some hundredths of a percent.
    struct Ground {
        std::optional<Colour> colour = {}, dots = {};
        int covered = 0;
        std::optional<Colour> seen() const; // as one colour
    };

    // What a group takes over from the one around it, and gives back at its end.
    struct Group {
        Destination destination = Destination::body;
        Characters characters = {};
        ParagraphFormat paragraph = {};
        Ground ground = {}; // of the paragraph
        bool in_table = false;
        bool in_inner_table = false;
        int substitute_length = 1; // of what follows \u for readers that do not know it
        std::string property = {}; // of a shape, whose value this is
    };

    struct Font {
        std::string face = {};
        int character_set = 0;
        int code_page = 0;
        bool is_named = false;
    };

    struct PictureInProgress {
        Picture picture = {};
        canvas::Size own_size = {}; // pixels; of a metafile, hundredths of a millimetre
        canvas::Size percent = {100, 100};
        int half_byte = -1;
    };

    explicit RtfReader(std::string_view rtf);
    RichDocument read(const ReadingProgress& progress);

    void skip_group();
    void keep_group();
    void keep_word();
    void keep_footnote();
    void read_instruction();
    void add_unseen(std::string rtf);
    void begin_object();
    void begin_picture();
    void begin_shape_group();
    void begin_shape();
    void begin_text_box();
    void begin_fonts();
    void begin_colours();
    void add_text(std::string_view text);
    void add_unicode(int code);
    void add_page_break();
    void add_tab_stop(int position);
    void end_paragraph(Ending ending);
    void end_section();
    void begin_row();
    void define_cell(int right_edge);
    void end_row();
    void begin_inner_row();
    void end_inner_cell();
    std::optional<Colour> colour_at(int number) const;

    Group group;
    int code_page = 1252;
    int default_font = 0;
    std::map<int, Font> fonts;
    int colour_parts[3] = {-1, -1, -1}; // of the entry that is being read
    Tab next_tab;
    bool has_bullet = false;          // the label of the open paragraph was one
    bool section_begins_page = false; // before its first paragraph
    TableRow row;
    int row_width = 0;
    TableCell next_cell;
    Ground next_cell_ground;
    Border* border = nullptr; // of the next cell; null for those that are not shown
    PictureInProgress picture;
    canvas::Rect frame; // on the page, of the last shape or group of shapes
    Picture object;

private:
    // A table of the document, while an RTF text inside it (a report's cell) uses its own.
    template <typename Table>
    struct SetAside {
        std::size_t depth = 0; // of that text's group; 0 when nothing is set aside
        Table table = {};

        void take(Table& in_use, std::size_t text_depth)
        {
            if (depth != 0 || text_depth <= 1)
                return;
            depth = text_depth;
            table = std::exchange(in_use, {});
        }
        void give_back(Table& in_use, std::size_t depth_now)
        {
            if (depth_now >= depth)
                return;
            depth = 0;
            in_use = std::move(table);
        }
    };

    struct Extent {
        double width = 1, height = 1;
    };

    // A paragraph is put aside while the text box that stands in it is read.
    struct Anchor {
        std::size_t depth = 0; // of the box's group
        Paragraph paragraph = {};
        bool has_bullet = false;
        bool in_table = false;
        std::optional<Colour> fill = {}; // of the box
    };

    // A row of a table inside a cell becomes a paragraph there, with a tab stop for each further cell. It
    // keeps its ground, or each cell its own.
    struct InnerRow {
        std::size_t definition_end = 0; // behind the cells
        std::vector<int> right_edges = {};
        std::optional<Colour> shading = {};
        std::vector<std::optional<Colour>> grounds = {}; // when they differ
        std::size_t cell = 0;                            // the open one
        std::vector<Tab> tabs = {};
    };

    void take(const RtfToken& token);
    void take_word(const RtfToken& token);
    void take_text(std::string_view text);
    void flush_bytes();
    void open_group();
    void close_group();
    void add_to_body(std::string_view text, const CharacterFormat& format);
    void name_font(std::string_view text);
    void end_list_label();
    void end_hidden_text();
    void end_sign();
    void end_text_box();
    void drop_surplus_cells(std::size_t row_start, std::size_t definitions_used);
    void end_picture();
    void add_picture(Picture finished);
    bool in_table() const { return group.in_table || (anchor_ && anchor_->in_table); }
    std::optional<Colour> paragraph_ground() const;
    CharacterFormat character_format() const;
    const Font* current_font() const;
    int text_code_page() const;
    RichDocument finish();

    RtfTokens tokens_;
    RtfToken word_;
    std::vector<Group> outer_groups_;
    bool next_word_is_optional_ = false;
    int substitutes_left_ = 0;
    char16_t first_half_ = 0; // of a pair of surrogates
    std::string bytes_;       // of the code page; a character may take several
    std::string list_label_;
    std::string property_name_;
    Run hidden_; // since the last thing that was shown
    Run sign_;   // of a field, until its result begins to end
    std::vector<std::optional<Colour>> colours_;
    SetAside<std::map<int, Font>> outer_fonts_;
    SetAside<std::vector<std::optional<Colour>>> outer_colours_;
    bool needs_tables_ = false;
    int section_ = 0;
    std::optional<int> headed_section_;
    std::optional<Anchor> anchor_;      // of the open text box
    std::optional<Extent> shape_group_; // in its own units
    Extent shape_;                      // as a part of the frame
    std::optional<Colour> shape_fill_;
    bool has_lost_ground_ = false; // a shape on which words may have stood

    RichDocument document_{.paragraphs = {}};
    Paragraph paragraph_;
    std::optional<std::size_t> row_start_; // the first paragraph of the open row
    std::vector<TableCell> ended_cells_;
    std::size_t definitions_used_ = 0;
    bool row_begins_inside_ = false; // its first cell is one of an inner table
    bool row_ends_inside_ = false;
    InnerRow inner_row_;
};

using WordAction = void (*)(RtfReader& reader, int value);
WordAction find_control_word(std::string_view name); // null for one that means nothing here

} // namespace richtext
