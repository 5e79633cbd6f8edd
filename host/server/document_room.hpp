#pragma once

#include <chrono>
#include <condition_variable>
#include <cstddef>
#include <list>
#include <mutex>
#include <string_view>

namespace host {

// Read into memory, a document takes many times its text, and whoever sends it need not have a key. So all
// share a room, where large ones wait in order until they fit, but not for ever. Small ones do not notice.
class DocumentRoom {
public:
    explicit DocumentRoom(std::chrono::seconds longest_wait)
        : longest_wait_(longest_wait)
    {
    }

    void close(); // whoever waits is refused, from now on

    // Of one document, from before it is read until nothing is left of it.
    class Place {
    public:
        Place(DocumentRoom& room, std::string_view text);
        ~Place();
        Place(const Place&) = delete;
        Place& operator=(const Place&) = delete;

        bool is_given() const { return is_given_; }

    private:
        friend DocumentRoom;

        DocumentRoom& room_;
        std::size_t bytes_;
        bool is_given_;
        std::condition_variable called_;
    };

private:
    void call_next();

    std::chrono::seconds longest_wait_;
    std::mutex mutex_;
    std::list<Place*> waiting_;
    std::size_t taken_ = 0;
    std::chrono::steady_clock::time_point next_trim_;
    bool is_closed_ = false;
};

} // namespace host
