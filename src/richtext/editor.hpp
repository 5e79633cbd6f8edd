#pragma once

#include "richtext/colouring.hpp"
#include "richtext/layout.hpp"

#include <functional>

namespace richtext {

struct Search {
    std::string text;
    bool matches_case = false;
    bool whole_words = false;
};

std::size_t size_of(std::span<const Paragraph> paragraphs); // bytes of text; a picture is a character

// A document that is being edited, with its selection, its layout, its colours and the way back. It knows no
// window: keys, mouse and scrolling are those of whoever shows it.
class RichEditor {
public:
    enum class Step { character, word };

    explicit RichEditor(const LayoutOptions& options = {.wraps = false});
    RichEditor(const RichEditor&) = delete;
    RichEditor& operator=(const RichEditor&) = delete;

    const RichDocument& document() const { return document_; }
    const RichLayout& layout() const { return layout_; }
    void set_document(RichDocument document); // with nothing to undo, and not modified
    void set_options(const LayoutOptions& options);
    void set_syntax(const Syntax* syntax);

    bool modified = false;               // by any edit since this was cleared
    int edits() const { return edits_; } // grows with each
    std::size_t size() const { return size_; }

    // The selection (editing/moving.cpp). Positions are kept inside the document.
    Position caret() const { return caret_; }
    Position anchor() const { return anchor_; }
    Range selection() const { return {std::min(anchor_, caret_), std::max(anchor_, caret_)}; }
    void select(Position anchor, Position caret);
    Position before(Position position, Step step = Step::character) const;
    Position after(Position position, Step step = Step::character) const;
    Range word_at(Position position) const;
    RichDocument selected() const;

    // Each takes the place of the selection. What is typed in one go is undone in one.
    void replace_selection(RichDocument fragment);
    void insert_text(std::string_view text);
    void type(char32_t character);                  // CR begins a paragraph
    void erase_before(Step step = Step::character); // or the selection
    void erase_after(Step step = Step::character);

    bool can_undo() const { return !history_.empty(); }
    void undo();
    void redo(); // what was undone, until the next edit

    // Formats (editing/formatting.cpp): those at the start of the selection. Without a selection, characters
    // change in the word around the caret or else for what is typed next.
    CharacterFormat character_format() const;
    const ParagraphFormat& paragraph_format() const;
    void change_characters(const std::function<void(CharacterFormat&)>& change);
    void change_paragraphs(const std::function<void(ParagraphFormat&)>& change);

    void toggle_char_effect(bool CharacterFormat::*effect);
    void toggle_char_offset(int offset); // back to the baseline when it is off it
    void toggle_para_bullets(int indent);
    void shift_first_line(int amount);
    void shift_paragraph(int amount);

    // Searching (editing/searching.cpp), inside paragraphs and up to the end.
    std::optional<Range> find(const Search& search, Position from) const;
    int replace_all(const Search& search, std::string_view replacement, Position from); // answers how many

private:
    struct Edit {
        Change change;
        std::vector<Paragraph> removed;
        Position anchor, caret;
    };

    void edit(int first, int count, std::vector<Paragraph> paragraphs);
    void take_back(std::vector<Edit>& edits, std::vector<Edit>& taken_back);
    std::vector<Paragraph> splice(int first, int count, std::vector<Paragraph> paragraphs);
    void replace(Range range, std::vector<Paragraph> fragment);
    void erase(Range range, const CharacterFormat& format);
    Position past_unseen(Position position, int direction) const;
    CharacterFormat typed_format() const;
    std::vector<Paragraph> paragraphs_of(Range range) const;

    RichDocument document_;
    RichLayout layout_;
    const Syntax* syntax_ = nullptr;
    std::optional<Highlighter> highlighter_;
    std::size_t size_ = 0;
    int edits_ = 0;

    Position anchor_, caret_;
    std::optional<CharacterFormat> next_format_;
    std::vector<Edit> history_, undone_;
    bool is_typing_ = false; // the last edit was a typed character, and the caret has stayed
};

} // namespace richtext
