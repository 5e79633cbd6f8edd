/*
 * Feeds scripted steps to the desktop whenever its loop has nothing to do and calls wait. Time is
 * simulated: the clock stands still except when a wait step is being served, so a script runs
 * without real delays. Choosers take their answer from the front of the same queue. A step that
 * cannot be played clears the queue, and the next wait without a pending delay quits.
 */
#include "window/headless_presenter.hpp"

#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "window/script_steps.hpp"

namespace window {

using namespace core;

namespace {

bool take_word(std::string_view& line, std::string_view word)
{
    // Only a whole word counts, so "waiting" is not "wait". The word goes together with one
    // following space.
    if (!line.starts_with(word) || (line.size() > word.size() && line[word.size()] != ' '))
        return false;
    line.remove_prefix(std::min(word.size() + 1, line.size()));
    return true;
}

} // namespace

void HeadlessPresenter::add_steps(std::string_view lines)
{
    for (const std::string& line : split_to_list(lines, '\n'))
        if (!trim_view(line).empty())
            steps_.push_back({str_ltrim(line.ends_with('\r') ? line.substr(0, line.size() - 1) : line)});
}

void HeadlessPresenter::add_step(std::function<void()> step)
{
    steps_.push_back({{}, std::move(step)});
}

void HeadlessPresenter::wait(int milliseconds)
{
    // The clock advances no further than the caller asked, so timers fall due on the way: after
    // "wait 1000" from 0, calls with 400 give 400, 800 and 1000. Only then is the next step taken.
    if (now_ < waits_until_) {
        now_ = milliseconds == for_ever ? waits_until_ : std::min(waits_until_, now_ + milliseconds);
    } else if (!steps_.empty()) {
        take_step();
    } else {
        if (failure_.empty())
            on_end();
        this_desktop().quit();
    }
}

void HeadlessPresenter::update_window(Window& top)
{
    // Moving the window leads back here through tell_presenter; the comparison ends that round.
    if (top.frame().maximised && top.rect() != primary_screen())
        top.move(primary_screen());
}

void HeadlessPresenter::poll()
{
    if (steps_.empty() || !steps_.front().line.starts_with("meanwhile "))
        return;
    take_step();
    // Long work does not wait, so a "meanwhile wait" is over at once and the clock jumps to its
    // end.
    now_ = std::max(now_, waits_until_);
}

void HeadlessPresenter::take_step()
{
    // The step leaves the queue before it runs, because a chooser that it opens looks for its
    // "choose" line at the front, and an action may add steps.
    const Step step = std::move(steps_.front());
    steps_.pop_front();
    if (step.action) {
        step.action();
    } else if (!play(step.line)) {
        failure_ = "The step cannot be taken: " + step.line;
        steps_.clear();
    }
}

bool HeadlessPresenter::play(std::string_view line)
{
    take_word(line, "meanwhile");
    if (trim_view(line) == "list") {
        on_list();
        return true;
    }
    if (take_word(line, "load")) {
        const int id = text_to_int_plain(str_token(line, 0).value_or(""));
        return on_load(id, trim_view(line));
    }
    if (!take_word(line, "wait"))
        return play_input_step(line);
    waits_until_ = now_ + text_to_int_plain(line);
    return str_is_digits(trim_view(line));
}

std::optional<std::string> HeadlessPresenter::take_choice()
{
    // Another kind of step stays in the queue and the chooser counts as cancelled. A "choose"
    // without text is used up and cancels too.
    std::string_view line = steps_.empty() ? std::string_view{} : steps_.front().line;
    if (!take_word(line, "choose"))
        return std::nullopt;
    std::string choice = str_trim(line);
    steps_.pop_front();
    return choice.empty() ? std::nullopt : std::optional{choice};
}

bool HeadlessPresenter::choose_file(FileChooser& chooser)
{
    const std::optional<std::string> path = take_choice();
    chooser.path = path.value_or("");
    return path.has_value();
}

bool HeadlessPresenter::choose_font(FontChooser& chooser)
{
    const std::optional<std::string> font = take_choice();
    if (!font)
        return false;
    // Without a comma the whole text is the face, and the size stays as the chooser had it.
    const std::size_t comma = font->find(',');
    chooser.font.face = font->substr(0, comma);
    if (comma != font->npos)
        chooser.size = text_to_int_plain(font->substr(comma + 1));
    return true;
}

bool HeadlessPresenter::choose_colour(ColourChooser& chooser)
{
    const std::vector<int> parts = split_to_ints(take_choice().value_or(""));
    if (parts.size() != 3)
        return false;
    chooser.colour = canvas::rgb(parts[0], parts[1], parts[2]);
    return true;
}

bool HeadlessPresenter::choose_printer(PrinterChooser& chooser)
{
    const std::optional<std::string> printer = take_choice();
    chooser.printer = printer.value_or(chooser.printer);
    return printer.has_value();
}

} // namespace window
