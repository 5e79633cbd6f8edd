#pragma once

#include "canvas/types.hpp"
#include "grid/numbering.hpp"
#include "grid/rules/condition.hpp"

#include <optional>
#include <string>
#include <vector>

namespace grid {

struct Span {
    int left = 0;
    int right = 0;

    int width() const { return right - left; }
    bool operator==(const Span&) const = default;
};

struct HeaderColumn {
    std::string caption;
    std::string icon; // drawn in its place
    Span span;        // scrolled: the first heading begins at the origin
    int width = 0;    // pixels where the headings scroll, else a proportion; 0 hides it
    int weight = 0;   // its width by definition
    bool initially_hidden = false;
    bool expandable = false;
    bool suppressed = false; // by the window: the user cannot bring it back
    bool link = false;
    canvas::Colour text_colour = 0; // 0: that of the control
    int first_field = 0;            // the positions, from 1, that a heading of groups covers
    int last_field = 0;
    std::vector<FilterSetting> filters;

    void set_caption_and_icon(std::string_view text);
    bool is_shown() const { return width != 0; }
    bool is_offered() const { return !suppressed && !caption.empty() && !caption.starts_with('_'); }
    bool has_filter() const { return !filters.empty(); }
};

// What lies under the pointer: a heading, or the border at its right.
struct HeadingHit {
    Position position;
    bool is_border = false;

    bool operator==(const HeadingHit&) const = default;
};

// Widths that the user has never fitted to the control, or that were stored for other columns, are
// stretched to it once.
struct Fitting {
    bool requested = false;
    bool mismatched = false;
    bool done = false;
};

// The headings of a list: their order, widths and edges.
class Headings {
public:
    static constexpr int widest = 1'000'000;

    bool scrolls = false;      // else they share the width of the control
    int fixed = 0;             // so many at the left do not scroll
    int room = 0;              // the width of the control
    bool room_is_final = true; // until then widths are only shown fitted
    Fitting fitting;

    // "'Caption',·>width,first-last,link ...": the dot hides it at first, ">" marks it as expandable.
    static std::vector<HeaderColumn> read(std::string_view text);
    void define(std::vector<HeaderColumn> columns);

    int count() const { return static_cast<int>(order_.size()); }
    bool has(Position position) const { return position.is_among(count()); }
    std::vector<Position> positions() const;
    const HeaderColumn& operator[](Position position) const; // an empty one where there is none
    HeaderColumn* find(Position position);
    std::vector<HeaderColumn>& defined() { return columns_; }
    const std::vector<HeaderColumn>& defined() const { return columns_; }

    // For each position the index among the defined ones.
    const std::vector<int>& order() const { return order_; }
    int index_at(Position position) const { return has(position) ? order_[position.value] : 0; }
    Position position_of(int index) const;               // -1 without it
    void order_by_rank(const std::vector<int>& numbers); // any numbers, one for each position
    void restore_order();
    bool is_in_defined_order() const;
    void move(Position from, Position before);

    // Widths change first; the edges follow with the next arranging.
    void set_width(Position position, std::int64_t width);
    void set_weighted_width(Position position, int unit);
    void resize(Position position, int pixels);
    void show(Position position);
    void share_room(int unit); // by their weights
    void arrange(int origin);
    void arrange() { arrange(origin_); }
    void hide_narrow_ones();
    void align_to(const Headings& grouped);

    int origin() const { return origin_; } // 0, or less when scrolled
    int extent() const
    {
        return (*this)[Position{count() - 1}].span.right - (has(Position{0}) ? origin_ : 0);
    }
    int fixed_width() const;
    bool is_fixed(Position position) const { return position.value < fixed; }
    Span placed(Position position) const;  // in the control, also where it passes under the fixed ones
    Span visible(Position position) const; // without that part
    std::optional<Position> position_at(int x) const;
    std::optional<HeadingHit> hit_test(int x) const;
    std::string group_of(Position grouped) const; // the caption of the heading that covers it

private:
    std::int64_t total_width() const;
    bool awaits_fitting() const { return fitting.requested || fitting.mismatched; }
    void fit();
    void take_widths_from_edges();

    std::vector<HeaderColumn> columns_;
    std::vector<int> order_;
    int origin_ = 0;
};

} // namespace grid
