#include "document_room.hpp"

#include <algorithm>

namespace host {

namespace {

constexpr std::size_t whole_room = 256 << 20;
constexpr std::size_t small_document = 256 << 10;

// Roughly: a value takes much more than its text, and a document with too many is not read.
std::size_t memory_of(std::string_view text)
{
    constexpr std::size_t of_value = 220, most_values = 100'000;
    std::size_t values = 0;
    for (char mark : {',', '[', '{', '<', '='}) // searching for each takes far less time than looking at all
        for (std::size_t at = 0; (at = text.find(mark, at)) != text.npos; ++at)
            ++values;
    return std::min(2 * text.size() + of_value * std::min(values, most_values), whole_room);
}

} // namespace

DocumentRoom::Place::Place(DocumentRoom& room, std::string_view text)
    : room_(room)
    , bytes_(memory_of(text))
    , is_given_(bytes_ < small_document)
{
    if (is_given_)
        return;
    std::unique_lock lock{room.mutex_};
    room.waiting_.push_back(this);
    room.call_next();
    called_.wait_for(lock, room.longest_wait_, [&] { return is_given_ || room.is_closed_; });
    if (is_given_)
        return;
    room.waiting_.remove(this);
    room.call_next(); // smaller ones may have waited behind it
}

DocumentRoom::Place::~Place()
{
    if (bytes_ < small_document || !is_given_)
        return;
    std::lock_guard lock{room_.mutex_};
    room_.taken_ -= bytes_;
    room_.call_next();
}

void DocumentRoom::close()
{
    std::lock_guard lock{mutex_};
    is_closed_ = true;
    for (Place* place : waiting_)
        place->called_.notify_one();
}

// They have their room before they wake up: nobody waits for a thread that is slow to do so.
void DocumentRoom::call_next()
{
    for (; !waiting_.empty() && taken_ + waiting_.front()->bytes_ <= whole_room; waiting_.pop_front()) {
        Place& next = *waiting_.front();
        taken_ += next.bytes_;
        next.is_given_ = true;
        next.called_.notify_one();
    }
}

} // namespace host
