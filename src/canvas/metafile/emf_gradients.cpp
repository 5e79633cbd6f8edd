/*
 * Finds the gradients that a metafile builds from plain shapes: a run of shapes in XOR, a black
 * shape over them, then the same run in XOR again. The second run cancels the first outside the
 * black shape and leaves its colours inside. GradientFinder gets the records in order, follows the
 * mix mode and the selected brush, and marks the records of a complete series by their index. A
 * series that breaks off leaves no marks.
 */
#include "canvas/metafile/emf_player.hpp"

namespace canvas {

namespace {

bool fills_a_shape(Emf kind)
{
    return (kind >= Emf::ellipse && kind <= Emf::pie) || kind == Emf::polygon || kind == Emf::poly_polygon ||
           kind == Emf::polygon_16 || kind == Emf::poly_polygon_16;
}

class GradientFinder {
public:
    GradientSteps steps;

    void visit(std::size_t record, Emf kind, std::string_view fields)
    {
        if (kind == Emf::mix_mode)
            set_xor(core::little_endian_at<std::int32_t>(fields, 0) == emf::mix_xor);
        follow_brush(kind, fields);
        if (!fills_a_shape(kind))
            return;
        // The index is valid because shape_ is set only when colours_ has entries, and repeated_
        // goes back to 0 on reaching their count.
        if (is_xor_ && shape_ && fields == colours_[repeated_].fields)
            return repeat(record);
        if (!is_xor_ && has_black_brush_ && !shape_ && !colours_.empty()) {
            shape_ = record;
            return;
        }
        forget();
        if (is_xor_)
            colours_.push_back({record, fields});
    }

private:
    // What was inverted before, with no shape after it, belongs to no gradient.
    void set_xor(bool is_xor)
    {
        if (is_xor && !is_xor_ && !shape_)
            colours_.clear();
        is_xor_ = is_xor;
    }

    // Black alone takes the colours as they are. Any other shape between two of them is no gradient.
    void follow_brush(Emf kind, std::string_view fields)
    {
        const auto object = core::little_endian_at<std::int32_t>(fields, 0);
        switch (kind) {
        case Emf::create_brush:
            // Reads style and colour together as eight bytes; both have to be 0.
            brushes_[object] = core::little_endian_at<std::int64_t>(fields, 4) == 0; // plain and black
            break;
        case Emf::create_mono_brush:
        case Emf::create_pattern_brush:
            brushes_[object] = false;
            break;
        case Emf::delete_object:
            // The number may be given next to a pen, which must not pass for a brush.
            brushes_.erase(object);
            break;
        case Emf::select_object:
            // Other objects are selected by the same record; they are missing from brushes_ and
            // leave the brush as it was.
            if (const auto brush = brushes_.find(object); brush != brushes_.end())
                has_black_brush_ = brush->second;
            break;
        case Emf::save:
            saved_.push_back(has_black_brush_);
            break;
        case Emf::restore:
            if (!saved_.empty()) {
                has_black_brush_ = saved_.back();
                saved_.pop_back();
            }
            break;
        default:
            break;
        }
    }

    struct Colour {
        std::size_t record;
        std::string_view fields;
    };

    void repeat(std::size_t record)
    {
        // With colours at records 5, 6 and 7 and the shape at 10, repeats at 12 and 13 are merely
        // counted. The one at 14 marks 5 to 7, 10 and itself.
        if (++repeated_ < colours_.size())
            return;
        for (const Colour& colour : colours_)
            steps[colour.record] = GradientStep::first_colour;
        steps[*shape_] = GradientStep::shape;
        steps[record] = GradientStep::last_colour;
        forget();
    }

    void forget()
    {
        // A run in XOR that has no shape yet keeps its colours, and visit adds the next one to
        // them.
        if (shape_ || !is_xor_)
            colours_.clear();
        shape_.reset();
        repeated_ = 0;
    }

    std::vector<Colour> colours_; // by XOR, one after another
    std::optional<std::size_t> shape_;
    std::size_t repeated_ = 0;
    bool is_xor_ = false;
    std::map<int, bool> brushes_ = {{emf::stock_object, false},     {emf::stock_object + 1, false},
                                    {emf::stock_object + 2, false}, {emf::stock_object + 3, false},
                                    {emf::stock_object + 4, true},  {emf::stock_object + 5, false}};
    bool has_black_brush_ = false;
    std::vector<bool> saved_;
};

} // namespace

GradientSteps find_gradients(std::string_view emf)
{
    GradientFinder finder;
    std::size_t record = 0;
    // The index also counts records that the finder ignores, so a step must be looked up by the
    // same count.
    for_each_record(emf,
                    [&](Emf kind, RecordFields& fields) { finder.visit(record++, kind, fields.rest()); });
    return std::move(finder.steps);
}

} // namespace canvas
