/*
 * Keeps a font as a FontRecord and makes from it the canvas::Font that is used for measuring.
 * from_text fills the record and discards the made font; alta, alta_size and alta_device make it
 * again, at the record's height, at a given size or for a device. A change to the record alone
 * therefore does not reach made_ until one of them runs. modify and derive apply a string of
 * letters before that, and the setters at the end act on the context in owner_, if there is one.
 */
#include "drawing/font.hpp"

#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "drawing/context.hpp"

#include <cmath>

namespace drawing {

using namespace core;

namespace {

constexpr int normal_weight = 400;
constexpr int bold_weight = 700;
constexpr std::uint8_t fixed_pitch_modern = 0x31;
constexpr int longest_face = 30;
constexpr std::string_view blank_font = "-11,0,0,0,400,0,0,0,0,3,2,1,34,Arial,0,80";

canvas::Font font_of(const FontRecord& record, int height)
{
    // The two low bits of the pitch byte decide: 0x31 leaves 1 and is fixed, 34 leaves 2 and is
    // not.
    return {.face = record.face,
            .height = height,
            .width = record.width,
            .escapement = record.escapement,
            .weight = record.weight,
            .italic = record.italic != 0,
            .underline = record.underline != 0,
            .strike_out = record.strike_out != 0,
            .fixed_pitch = (record.pitch_and_family & 3) == 1};
}

// What follows the first occurrence of a letter. A letter at the end gives an empty rest, which
// still differs from nullopt for an absent one.
std::optional<std::string_view> behind(std::string_view letters, char letter)
{
    std::size_t position = letters.find(letter);
    return position == letters.npos ? std::nullopt : std::optional{letters.substr(position + 1)};
}

// Each letter is searched for on its own, so their order does not matter: in "cn0" the c turns
// italic on, as no 0 follows it directly, and the n sets weight 400.
void apply_letters(FontRecord& record, std::string_view letters)
{
    if (auto rest = behind(letters, 'n'))
        record.weight = rest->starts_with('0') ? normal_weight : bold_weight;
    for (auto [letter, flag] :
         {std::pair{'c', &record.italic}, {'u', &record.underline}, {'a', &record.strike_out}})
        if (auto rest = behind(letters, letter))
            *flag = !rest->starts_with('0');
    if (behind(letters, 'f')) {
        record.pitch_and_family = fixed_pitch_modern;
        record.face.clear();
    }
    if (auto rest = behind(letters, 'i'))
        record.escapement = record.orientation = canvas::saturated(10LL * text_to_int_plain(*rest));
    if (auto rest = behind(letters, 'w'))
        record.width = text_to_int_plain(*rest);
}

// For a size of 80, p+2 gives 100, p-2 gives 60, p12 gives 120 and p0 leaves 80.
int resized(std::int64_t size, std::string_view letters)
{
    std::string_view rest = behind(letters, 'p').value_or("");
    bool grows = rest.starts_with('+');
    std::int64_t change = 10LL * text_to_int_plain(rest.substr(grows));
    return canvas::saturated(grows || change <= 0 ? size + change : change);
}

// Its lines have always been set one pixel closer.
int tightening(const canvas::Font& font)
{
    return font.face == "Calibri";
}

} // namespace

Cdibfon::Cdibfon(std::string_view record_text)
{
    from_text(record_text);
    alta();
}

Cdibfon& Cdibfon::operator=(const Cdibfon& other)
{
    // owner_ is not assigned: a font keeps its own context, and a copy starts without one.
    record = other.record;
    made_ = other.made_;
    is_made_ = other.is_made_;
    return *this;
}

void Cdibfon::alta()
{
    made_ = font_of(record, record.height);
    is_made_ = true;
}

void Cdibfon::libera()
{
    made_ = {};
    is_made_ = false;
}

void Cdibfon::alta_size(int size, const FontRecord* from)
{
    if (from)
        record = *from;
    else if (record.height == 0)
        from_text(blank_font);
    record.size = size;
    record.height = -double_to_int(size * 1.3);
    alta();
}

void Cdibfon::alta_device(const Cdibdc& context)
{
    alta();
    // Tenths of a point become points, then pixels by way of 25.4 millimetres and 72 points to the
    // inch: size 80 at 4 pixels per millimetre gives -11. Only made_ changes, and a scale of 0 or
    // 1 leaves the record's height.
    if (double scale = context.pixels_per_millimetre(); std::abs(scale) > 1e-5 && std::abs(scale - 1) > 1e-5)
        made_.height = -double_to_int(record.size / 10.0 * scale * 25.4 / 72);
}

void Cdibfon::modify(std::string_view letters)
{
    if (!is_made_) {
        if (!owner_)
            return;
        record = {.weight = made_.weight, .face = made_.face, .colour = record.colour, .size = record.size};
    }
    apply_letters(record, letters);
    // From the height that was made, so that bold on paper keeps its size.
    const int height = resized(std::abs(1LL * made_.height), letters);
    // The sign is kept and the size is at least 1: from -11, p-2 gives 11 - 20 = -9 and so -1. A
    // height of 0 stays 0 unless the letters raise it.
    record.height = made_.height == 0 && height <= 0 ? 0 : (made_.height < 0 ? -1 : 1) * std::max(1, height);
    alta();
}

// Unlike modify, which works on the pixels of the made font, this starts from the source's record
// and changes its size in tenths of a point.
int Cdibfon::derive(const Cdibfon& source, std::string_view letters)
{
    if (!owner_)
        return error_text("Cdibfon");
    record = source.record;
    apply_letters(record, letters);
    record.size = resized(record.size, letters);
    alta_device(*owner_);
    return 0;
}

std::string Cdibfon::describe() const
{
    return text_printf("%s %d%s%s%s%s", record.face, record.size / 10,
                       record.weight == bold_weight ? "N" : "", record.italic ? "C" : "",
                       record.underline ? "S" : "", record.strike_out ? "T" : "");
}

std::string Cdibfon::to_text() const
{
    const FontRecord& r = record;
    return text_printf("%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%s,%s,%d,%g", r.height, r.width, r.escapement,
                       r.orientation, r.weight, +r.italic, +r.underline, +r.strike_out, +r.character_set,
                       +r.output_precision, +r.clipping_precision, +r.quality, +r.pitch_and_family, r.face,
                       format_color(r.colour), r.size, r.extra);
}

void Cdibfon::from_text(std::string_view text)
{
    libera();
    std::vector<std::string> fields = split_to_list(text, ',', Trim::both_sides);
    // A shorter text is padded with empty fields and a longer one cut, so the indexes below stay
    // in range; blank_font, for one, has 16 fields.
    fields.resize(17);
    auto number = [&](int field) { return text_to_int_plain(fields[field]); };
    auto byte = [&](int field) { return static_cast<std::uint8_t>(number(field)); };
    // Filled by position, so the order must follow both the members of FontRecord and the fields
    // that to_text writes.
    record = {number(0),
              number(1),
              number(2),
              number(3),
              number(4),
              byte(5),
              byte(6),
              byte(7),
              byte(8),
              byte(9),
              byte(10),
              byte(11),
              byte(12),
              str_left(fields[13], longest_face),
              parse_color(fields[14]),
              number(15),
              text_to_double_plain(fields[16])};
}

int Cdibfon::character_height() const
{
    return read_metrics().height() - tightening(made_);
}

int Cdibfon::line_height() const
{
    return read_metrics().line_height() - tightening(made_);
}

void Cdibfon::set_text_color(Colour colour)
{
    // Goes to the context alone; the colour in the record stays as it is.
    if (owner_)
        owner_->text_colour = colour;
}

void Cdibfon::set_background_mode(Background mode)
{
    if (owner_)
        owner_->background = mode;
}

void Cdibfon::set_character_extra(int pixels)
{
    if (owner_)
        owner_->character_extra = pixels;
}

} // namespace drawing
