#include "richtext/colouring.hpp"

namespace richtext {

namespace {

void colour(Paragraph& paragraph, const Syntax& syntax, ScanState& state)
{
    const std::string text = paragraph.text();
    if (text.empty())
        return;
    const std::vector<Run> runs = std::exchange(paragraph.runs, {Run{}});
    auto run = runs.begin();
    std::size_t used = 0; // of its bytes
    for (const Piece& piece : scan_line(text, syntax, state)) {
        for (std::string_view rest = piece.text; !rest.empty();) {
            Run part{std::string{rest.substr(0, run->text.size() - used)}, run->format, run->picture};
            part.format.colour = syntax.colours[static_cast<int>(piece.token)];
            paragraph.append(part);
            rest.remove_prefix(part.text.size());
            used += part.text.size();
            if (used == run->text.size()) {
                ++run;
                used = 0;
            }
        }
    }
}

} // namespace

Highlighter::Highlighter(RichDocument& document, const Syntax& syntax)
    : document_(document)
    , syntax_(syntax)
    , states_(1)
{
    changed({0, 1, document.count()});
}

// Goes on behind the change only while a comment that it opened or closed reaches.
void Highlighter::changed(Change change)
{
    ScanState state = states_[change.first];
    make_room(states_, change);
    for (int index = change.first; index < document_.count(); ++index) {
        if (index >= change.first + change.added && states_[index] == state)
            break;
        states_[index] = state;
        colour(document_.paragraphs[index], syntax_, state);
    }
}

} // namespace richtext
