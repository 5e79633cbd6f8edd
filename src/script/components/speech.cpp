#include "script/components/speech.hpp"

#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "platform/process.hpp"

#include <algorithm>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

namespace script {

namespace {

constexpr char program[] = "espeak-ng";
constexpr char first_voice[] = "es";
constexpr std::size_t longest_voice_list = 1 << 20;

using Voices = std::map<std::string, std::string>; // from a name to its file

std::string voice_key(std::string_view name)
{
    std::string key = core::str_lower(name);
    std::ranges::replace(key, ' ', '_');
    return key;
}

std::optional<Voices> list_voices()
{
    enum Column : std::size_t { priority, language, gender, name, file };
    const auto listing =
        platform::output_of(std::vector<std::string>{program, "--voices"}, {}, longest_voice_list);
    if (!listing)
        return std::nullopt;
    Voices voices;
    for (const std::string& line :
         core::split_lines(listing->substr(listing->find('\n') + 1))) // less its heading
        if (auto columns = core::split_to_list(core::str_collapse_blanks(line), ' '); columns.size() > file)
            voices.emplace(voice_key(columns[name]), columns[file]);
    return voices;
}

class Speaker {
public:
    struct Utterance {
        std::string text;
        std::string voice;
    };

    void add(Utterance utterance)
    {
        std::lock_guard guard{lock_};
        waiting_.push_back(std::move(utterance));
        if (!std::exchange(is_speaking_, true))
            thread_ = std::jthread{[this] { speak_all(); }};
    }

private:
    std::optional<Utterance> next()
    {
        std::lock_guard guard{lock_};
        is_speaking_ = !waiting_.empty();
        if (!is_speaking_)
            return std::nullopt;
        Utterance first = std::move(waiting_.front());
        waiting_.pop_front();
        return first;
    }

    // The text is the program's input, so that nothing in it can be an option.
    void speak_all()
    {
        while (auto utterance = next()) {
            platform::Process process;
            const std::string command[] = {program, "-b", "1", "-v", utterance->voice, "--stdin"};
            if (process.start(command, {}, utterance->text))
                process.wait();
        }
    }

    std::mutex lock_;
    std::deque<Utterance> waiting_;
    bool is_speaking_ = false;
    std::jthread thread_;
};

} // namespace

int speak_text(std::string_view text, std::string_view voice)
{
    static const std::optional<Voices> voices = list_voices();
    static Speaker speaker;
    if (!voices)
        return -1;
    const auto chosen = voices->find(voice_key(voice));
    if (!text.empty())
        speaker.add({std::string{text}, chosen == voices->end() ? first_voice : chosen->second});
    return 0;
}

} // namespace script
