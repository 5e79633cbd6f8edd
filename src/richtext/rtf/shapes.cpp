#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "richtext/rtf/reader.hpp"

namespace richtext {

namespace {

using Kind = RtfToken::Kind;

// What the open group of a shape says before the shapes and the text in it, with the word that begins those.
std::string_view own_part(RtfTokens tokens)
{
    const std::string_view rest = tokens.rest();
    const std::size_t start = tokens.position();
    for (int depth = 1; depth > 0;) {
        const RtfToken token = tokens.next();
        if (token.kind == Kind::end ||
            (token.kind == Kind::word && core::is_one_of(token.text, "shp", "shpgrp", "shptxt")))
            break;
        depth += (token.kind == Kind::open) - (token.kind == Kind::close);
    }
    return rest.substr(0, tokens.position() - start);
}

int property_of(std::string_view shape, std::string_view name, int otherwise)
{
    constexpr std::string_view value = "\\sv ";
    const std::size_t place = shape.find("{\\sn " + std::string{name} + "}");
    const std::size_t start = place == shape.npos ? place : shape.find(value, place);
    return start == shape.npos ? otherwise : core::text_to_int_plain(shape.substr(start + value.size()));
}

double length_of(std::string_view shape, std::string_view from, std::string_view to)
{
    return std::max(1.0, 1.0 * property_of(shape, to, 0) - property_of(shape, from, 0));
}

// A connector is one too.
bool is_line(std::string_view shape)
{
    constexpr int line = 20, first_connector = 32, last_connector = 40;
    const int type = property_of(shape, "shapeType", 0);
    return type == line || (type >= first_connector && type <= last_connector);
}

} // namespace

// The places of its shapes count in units of its own.
void RtfReader::begin_shape_group()
{
    const std::string_view own = own_part(tokens_);
    frame = {};
    shape_group_ = {length_of(own, "groupLeft", "groupRight"), length_of(own, "groupTop", "groupBottom")};
}

// Its text and picture are read. Lines are kept as they came; other shapes would cover words that have moved.
void RtfReader::begin_shape()
{
    const Destination around = std::exchange(group.destination, Destination::nowhere);
    const std::string_view own = own_part(tokens_);
    if (around == Destination::nowhere && shape_group_) {
        shape_ = {length_of(own, "relLeft", "relRight") / shape_group_->width,
                  length_of(own, "relTop", "relBottom") / shape_group_->height};
    } else {
        frame = {};
        shape_ = {};
        shape_group_.reset();
    }
    if (around == Destination::body && is_line(own)) {
        const std::string_view rest = tokens_.skip_group();
        close_group();
        if (!rest.empty())
            add_unseen("{\\shp " + std::string{rest});
        return;
    }
    const Colour colour = property_of(own, "fillColor", canvas::white) & canvas::white;
    if (colour != canvas::white && property_of(own, "fFilled", 1) != 0)
        shape_fill_ = colour;
    else
        shape_fill_.reset();
    const bool lies_behind_words = own.find("\\shpfblwtxt1") != own.npos;
    has_lost_ground_ |= lies_behind_words && own.find("\\shptxt") == own.npos;
}

// Its paragraphs come before the one in which it stands, on the same page and in the same cell.
void RtfReader::begin_text_box()
{
    if (!object.object.empty()) // which is kept whole
        return skip_group();
    if (!anchor_) {
        end_hidden_text();
        anchor_ = Anchor{outer_groups_.size(), std::exchange(paragraph_, {}),
                         std::exchange(has_bullet, false), group.in_table, shape_fill_};
    }
    if (group.paragraph.begins_page) {
        section_begins_page = true;
        for (Group& outer : outer_groups_)
            outer.paragraph.begins_page = false;
    }
    group.paragraph = {};
    group.ground = {};
    group.in_table = group.in_inner_table = false;
    group.destination = Destination::body;
}

void RtfReader::end_text_box()
{
    group.destination = Destination::body;
    end_hidden_text();
    if (!paragraph_.empty())
        end_paragraph(Ending::paragraph);
    paragraph_ = std::move(anchor_->paragraph);
    has_bullet = anchor_->has_bullet;
    anchor_.reset();
}

} // namespace richtext
