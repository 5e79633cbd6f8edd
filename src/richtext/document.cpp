#include "richtext/document.hpp"

#include "core/text/characters.hpp"
#include "core/text/collation.hpp"

namespace richtext {

namespace {

int length_of(const Run& run)
{
    return static_cast<int>(core::character_count(run.text));
}

void append_plain(std::string& text, const Paragraph& paragraph, PageBreakText page_breaks,
                  std::string_view line_end)
{
    const std::size_t start = text.size();
    bool line_is_due = false; // behind a marker, unless the paragraph ends there anyway
    for (const Run& run : paragraph.runs) {
        for (char byte : run.picture ? std::string_view{} : run.text) {
            if (std::exchange(line_is_due, false))
                text += line_end;
            if (byte == line_break) {
                text += line_end;
            } else if (byte != page_break || page_breaks == PageBreakText::form_feed) {
                text += byte;
            } else {
                bool has_text = text.size() > start && !text.ends_with(line_end);
                if (page_breaks == PageBreakText::marker_line)
                    text.append(has_text ? line_end : "").append(page_marker);
                line_is_due = has_text || page_breaks == PageBreakText::marker_line;
            }
        }
    }
}

} // namespace

int Paragraph::length() const
{
    int total = 0;
    for (const Run& run : runs)
        total += length_of(run);
    return total;
}

std::string Paragraph::text() const
{
    std::string all;
    for (const Run& run : runs)
        all += run.text;
    return all;
}

const Run& Paragraph::run_at(int character) const
{
    for (const Run& run : runs)
        if ((character -= length_of(run)) < 0)
            return run;
    return runs.back();
}

void Paragraph::append(std::string_view text, const CharacterFormat& text_format)
{
    if (empty()) {
        runs.front().text = text;
        runs.front().format = text_format;
    } else if (!runs.back().picture && runs.back().format == text_format) {
        runs.back().text += text;
    } else if (!text.empty()) {
        runs.push_back({std::string{text}, text_format});
    }
}

void Paragraph::append(const Run& run)
{
    if (!run.picture)
        append(run.text, run.format);
    else if (empty())
        runs.front() = run;
    else
        runs.push_back(run);
}

void Paragraph::append(const Paragraph& source, int first, int end)
{
    for (auto run = source.runs.begin(); run != source.runs.end() && end > 0; ++run) {
        const int length = length_of(*run);
        if (first <= 0 && end >= length) {
            append(*run);
        } else if (first < std::min(length, end)) {
            std::size_t from = core::character_position(run->text, std::max(first, 0));
            std::size_t to = core::character_position(run->text, end);
            append(std::string_view{run->text}.substr(from, to - from), run->format);
        }
        first -= length;
        end -= length;
    }
}

RichDocument plain_document(std::string_view text, const CharacterFormat& format)
{
    RichDocument document{.paragraphs = {}};
    std::string line;
    auto end_line = [&] { document.paragraphs.push_back({.runs = {{std::exchange(line, {}), format}}}); };
    for (std::size_t position = 0; position < text.size();) {
        char32_t character = core::next_character(text, position);
        if (character == '\r' && text.substr(position).starts_with('\n'))
            ++position;
        if (character == '\r' || character == '\n')
            end_line();
        else if (character != 0)
            core::append_character(line, character);
    }
    end_line();
    return document;
}

std::string plain_text(const RichDocument& document, PageBreakText page_breaks, std::string_view line_end)
{
    std::string text;
    for (const Paragraph& paragraph : document.paragraphs) {
        append_plain(text, paragraph, page_breaks, line_end);
        if (&paragraph != &document.paragraphs.back())
            text += paragraph.ending == Ending::cell ? "\t" : line_end;
    }
    return text;
}

void read_page_markers(Paragraph& paragraph)
{
    constexpr std::string_view opening = page_marker.substr(0, page_marker.find(' ') + 1);
    for (Run& run : paragraph.runs) {
        std::string_view rest = run.text;
        std::string mended;
        for (std::size_t at; (at = rest.find(opening)) != rest.npos;) {
            bool is_marker = core::same_in_any_case(rest.substr(at, page_marker.size()), page_marker);
            mended.append(rest.substr(0, at)).append(is_marker ? std::string_view{&page_break, 1} : opening);
            rest.remove_prefix(at + (is_marker ? page_marker.size() : opening.size()));
        }
        if (!mended.empty())
            run.text = mended.append(rest);
    }
}

} // namespace richtext
