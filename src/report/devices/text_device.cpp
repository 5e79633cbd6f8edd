#include "core/settings/state.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"
#include "report/devices/devices.hpp"
#include "report/devices/file_device.hpp"
#include "richtext/rtf.hpp"

namespace report {

using drawing::Alignment;

namespace {

// Takes a line off a text, or as much of it as a cell of that many characters holds.
std::string take_line(std::string_view& text, int width)
{
    const std::size_t end = text.find_first_of("\r\n");
    const std::size_t most = width > 2 ? core::character_position(text, width - 2) : text.npos;
    const std::string line{text.substr(0, std::min(end, most))};
    text.remove_prefix(line.size());
    if (line.size() == end)
        text.remove_prefix(text.starts_with("\r\n") ? 2 : 1);
    return line;
}

std::string padded(const std::string& line, int width, Alignment alignment)
{
    const int spare = std::max(0, width - 1 - static_cast<int>(core::character_count(line)));
    const int before = alignment == Alignment::right    ? spare
                       : alignment == Alignment::centre ? std::max(0, spare - 1) / 2
                                                        : 0;
    return std::string(before, ' ') + line + std::string(spare - before, ' ');
}

bool is_quoted_whole(std::string_view line)
{
    if (line.size() < 2 || !line.starts_with('"') || !line.ends_with('"'))
        return false;
    const std::string_view inside = line.substr(1, line.size() - 2);
    for (std::size_t quote = inside.find('"'); quote != inside.npos; quote = inside.find('"', quote + 2))
        if (!inside.substr(quote).starts_with("\"\""))
            return false;
    return true;
}

// Only what would shift the columns is quoted. A quote counts at the very start of a field alone.
std::string delimited_field(const std::string& line, int width, Alignment alignment)
{
    const bool has_separator = line.find(';') != line.npos;
    if (is_quoted_whole(line))
        return padded(line, width, has_separator ? Alignment::left : alignment);
    if (!has_separator && !line.starts_with('"'))
        return padded(line, width, alignment);
    std::string field = "\"";
    for (char character : padded(line, width, alignment))
        field.append(character == '"' ? 2 : 1, character);
    return field + '"';
}

// A rich text without its marks; of a table each value, on a line of its own.
std::string plain_text(const BandCell& cell)
{
    if (!cell.table)
        return cell.has_value() ? richtext::rtf_to_text(cell.text) : ""; // a picture has only a file's name
    std::string lines;
    for (const BandRow& row : cell.table->rows)
        for (const BandCell& inner : row.cells)
            if (const std::string text = plain_text(inner); !text.empty())
                lines += (lines.empty() ? "" : "\r\n") + text;
    return lines;
}

// Other programs read the columns by byte position, so a character is one byte, unless some would be lost.
std::string file_bytes(const std::string& text)
{
    const std::string bytes = core::utf8_to_ansi(text);
    const bool is_whole = std::ranges::count(bytes, '?') == std::ranges::count(text, '?');
    return is_whole ? bytes : "\xEF\xBB\xBF" + text;
}

// Values between ";", or columns of fixed width.
class CimpTXT : public EndlessDevice {
public:
    using EndlessDevice::EndlessDevice;

    int inicia() override { return begin_endless_file(is_delimited_ ? "csv" : "txt"); }

    int termina() override
    {
        write(file_bytes(text_));
        return EndlessDevice::termina();
    }

private:
    int tabla(int, int, BandRow& row) override
    {
        std::vector<std::string_view> rests;
        for (BandCell& cell : row.cells)
            rests.push_back(cell.text = plain_text(cell));
        do {
            bool last_wrote = false;
            for (std::size_t cell = 0; cell < rests.size(); ++cell)
                last_wrote = write_cell_line(row.cells[cell].box, rests[cell]);
            if (last_wrote && !is_delimited_)
                text_ += "\r\n";
        } while (!std::ranges::all_of(rests, &std::string_view::empty));
        text_ += "\r\n";
        return 0;
    }

    bool write_cell_line(const BoxModifiers& cell, std::string_view& rest)
    {
        const int characters_per_line = is_delimited_ ? 240 : 120;
        const int width = area.right > 0 ? bounded(1LL * cell.width * characters_per_line / area.right) : 0;
        const Alignment alignment{int{cell.horizontal}};
        const std::string line = take_line(rest, width);
        text_ += is_delimited_ ? ";" + delimited_field(line, width, alignment)
                               : " " + padded(line, width, alignment);
        return !line.empty();
    }

    std::string text_;
    const bool is_delimited_ = core::state_get_int("imprime", "txtxls", 1) != 0;
};

} // namespace

std::unique_ptr<Cimp> new_text_device(Cimppag& host, const DocumentOptions& options)
{
    return std::make_unique<CimpTXT>(host, options);
}

} // namespace report
