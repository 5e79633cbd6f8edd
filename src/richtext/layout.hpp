#pragma once

#include "richtext/layout/lines.hpp"

namespace drawing {
class Cdibdc;
}

namespace richtext {

// What an editor adds to the text.
struct Look {
    Colour text = canvas::black; // of characters that have no colour
    Range selection = {};
};

// A document set in lines, for cells, paper and the editor. Lengths are pixels. The document must outlive it.
//
//     RichLayout layout{document, context, width};
//     Position next = layout.fit(from, room, Progress::forced);
//     layout.draw(context, corner, from, next); // and on from `next`, until that is layout.end()
class RichLayout {
public:
    enum class Progress { optional, forced }; // forced: a first line is taken even when it is too high

    RichLayout(const RichDocument& document, const LayoutOptions& options);
    RichLayout(const RichDocument& document, const drawing::Cdibdc& context, int width);

    const LayoutOptions& options() const { return measures_.options(); }
    void reset(const LayoutOptions& options); // for other options, or when the whole document is another
    void changed(Change change);

    Position end() const { return {document_.count(), 0}; } // behind the last line, be it empty
    int width() const { return widest_; }                   // of the widest line or row that there has been
    int height(Position from = {}) const;
    int top_of(Position position) const; // of its line, from the top of the document

    // The first line that does not fit. A table row is split only when it is the first thing there; its
    // cells go on side by side, so that positions inside a row do not grow from page to page.
    Position fit(Position from, int height, Progress progress = Progress::optional) const;
    std::vector<Range> pages(int height) const; // none for an empty document

    // The lines from one position up to another, the first at the corner (layout/painting.cpp).
    void draw(drawing::Cdibdc& context, canvas::Point corner, Position from, Position to) const;
    void draw(canvas::Canvas& canvas, canvas::Point corner, Range lines, const Look& look = {}) const;

    // For editors (layout/caret.cpp), from the top left corner of the document.
    Range lines_between(int top, int bottom) const;
    canvas::Rect caret_at(Position position) const; // of no width
    Position position_at(canvas::Point point) const;
    Range line_at(Position position) const; // where the caret can stand in it
    int line_number(Position position) const;
    Position line_above(Position position, int x) const;
    Position line_below(Position position, int x) const;

private:
    // A block is a paragraph outside tables, or a row. Its paragraphs all know where it stands.
    struct Placed : SetParagraph {
        Length block_top = 0;
        Length block_height = 0;
    };
    struct Block {
        int first;
        int end;
    };
    // A line, and how much of its block's height goes with it when pages are cut.
    struct Strip {
        int paragraph;
        const Line* line;
        Length top;
        Length bottom;

        Position start() const { return {paragraph, line->first}; }
    };

    // A row, or a few lines of a paragraph: one of many pages need not be gone through for each of them.
    struct Stretch {
        std::vector<Strip> strips;
        Position next;
    };

    Block block_of(int paragraph) const;
    void place(Block block);
    Length place_row(Block block);
    std::vector<int> edges_of(const TableRow& row) const;
    Length total_height() const;
    const Line& line_of(Position position) const;
    std::vector<Strip> strips_of_row(Block block) const;
    Position start_of(Block block) const;
    Stretch stretch_at(Position from) const;
    template <typename Visit>
    void visit_stretches(Position from, Visit visit) const;
    Length exact_top_of(Position position) const;
    int paragraph_at(int y) const;
    Position position_in(int paragraph, const Line& line, int x) const;
    void draw_row(canvas::Canvas& canvas, const TableRow& row, int left, int top, int bottom) const;

    const RichDocument& document_;
    mutable Measures measures_;
    std::vector<Placed> placed_; // one for each paragraph
    double table_scale_ = 1;
    int widest_ = 0;
};

// Shows the strips of each stretch from a position on, until the visitor answers false.
template <typename Visit>
void RichLayout::visit_stretches(Position from, Visit visit) const
{
    while (from < end()) {
        Stretch stretch = stretch_at(from);
        if (!visit(std::span{stretch.strips}))
            return;
        from = stretch.next;
    }
}

} // namespace richtext
