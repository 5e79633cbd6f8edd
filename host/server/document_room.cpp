#include "document_room.hpp"

#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

namespace host {

namespace {

constexpr std::size_t whole_room = 256 << 20;
constexpr std::size_t small_document = 256 << 10;
constexpr std::size_t much_memory = 1 << 30; // more than the host needs at once
constexpr std::chrono::seconds between_trims{1};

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

std::size_t memory_of_process()
{
    std::size_t all = 0, resident = 0;
    std::ifstream{"/proc/self/statm"} >> all >> resident;
    return resident * ::sysconf(_SC_PAGESIZE);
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
    std::unique_lock lock{room_.mutex_};
    room_.taken_ -= bytes_;
    room_.call_next();
    const auto now = std::chrono::steady_clock::now();
    if (now < room_.next_trim_)
        return;
    room_.next_trim_ = now + between_trims;
    lock.unlock();
    // The heap keeps what is free between the memory of others. Getting it anew takes time, which ordinary
    // traffic is spared.
    if (memory_of_process() > much_memory)
        ::malloc_trim(0);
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
