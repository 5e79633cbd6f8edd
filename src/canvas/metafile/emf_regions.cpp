/*
 * Changes the clip and paints regions as the records ask. Rectangles from a record pass through
 * region_of() to become a region on the canvas, which goes either to fill() or to clip_to(). The
 * latter keeps state_.visible equal to the common part of clip and fixed_clip, and play() confines
 * the drawing of later records to that.
 */
#include "canvas/metafile/emf_player.hpp"

namespace canvas {

using Combination = Region::Combination;

namespace {

std::vector<Rect> read_region(RecordFields& fields)
{
    fields.take(32); // its header; the rectangles fill the rest of the record
    // Counted from the bytes that are there, so an incomplete rectangle at the end is left out.
    std::vector<Rect> pieces(fields.rest().size() / sizeof(Rect));
    std::ranges::generate(pieces, [&] { return fields.rect(); });
    return pieces;
}

} // namespace

// The records of clips, and those that paint a region.
bool EmfPlayer::use_region(Emf kind, RecordFields& fields)
{
    if (kind == Emf::intersect_clip || kind == Emf::exclude_clip) {
        clip_to(region_of({fields.rect()}, matrix_),
                kind == Emf::intersect_clip ? Combination::both : Combination::first_only);
    } else if (kind == Emf::select_clip_region) {
        const bool has_region = fields.code() != 0;
        const Combination how{fields.number()};
        // These regions are in pixels of the recording, so page and world do not apply. Without a
        // region the whole area stands in, which with Combination::second removes the clip.
        clip_to(has_region ? region_of(read_region(fields), to_canvas_) : area_, how);
    } else if (kind == Emf::move_clip && state_.clip != area_) {
        // A clip that is still the whole area stays where it is. The move is a direction, so the
        // offsets of the matrix are not added.
        const Point by = fields.point();
        clip_to(state_.clip.moved(rounded(transform_direction(matrix_, {1.0 * by.x, 1.0 * by.y}))),
                Combination::second);
    } else if (kind == Emf::fix_clip) {
        // What is visible stays the same, but later clips can only narrow it.
        state_.fixed_clip = state_.visible;
        state_.clip = area_;
    } else if (kind == Emf::fill_region || kind == Emf::paint_region) {
        fields.take(20); // bounds and size
        // The number of the brush stands before the region and must be read first. If it names no
        // brush, the selected one is used.
        const auto named =
            kind == Emf::fill_region ? std::get_if<Filling>(find_object(fields.code())) : nullptr;
        fill(region_of(read_region(fields), matrix_), named ? *named : state_.filling);
    } else {
        return false;
    }
    return true;
}

Region EmfPlayer::region_of(const std::vector<Rect>& pieces, const Matrix& placement) const
{
    std::vector<Contour> contours;
    for (Rect piece : pieces) {
        // All four corners are mapped, as a turned rectangle no longer follows the axes.
        // Normalising makes all contours run the same way, so that under the winding rule
        // overlapping pieces join and do not cancel.
        const auto [left, top, right, bottom] = piece.normalised();
        Point corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
        for (Point& corner : corners)
            corner = transform_point_int(placement, {1.0 * corner.x, 1.0 * corner.y});
        contours.push_back(contour_of(corners, {}));
    }
    return {contours, FillRule::winding, area_};
}

void EmfPlayer::clip_to(const Region& region, Combination how)
{
    // The value comes straight from the record and may be none of the enumeration.
    if (how < Combination::both || how > Combination::second)
        return;
    state_.clip = state_.clip.combined(region, how);
    state_.visible = state_.clip.combined(state_.fixed_clip, Combination::both);
    // With 1000 pieces in the clip and one in the fixed clip, the 3997th such record uses up the
    // four million. The count is not part of State, so restoring gives nothing back.
    pieces_left_ -= std::ssize(state_.clip.pieces()) + std::ssize(state_.fixed_clip.pieces());
    if (pieces_left_ < 0)
        for (Region* clip : {&state_.clip, &state_.fixed_clip, &state_.visible})
            *clip = clip->bounds();
}

} // namespace canvas
