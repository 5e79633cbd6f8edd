/*
 * Stands in for a person at the screen: it installs callbacks as the program's user interface,
 * notes the texts shown and gives the answers that a test has set beforehand.
 */
#pragma once

#include "core/user_interface.hpp"
#include "database/transaction_scope.hpp"

#include <gtest/gtest.h>

#include <utility>

namespace business {

// Answers what the rules ask while it lives, and sees to it that no question waits under a lock.
class UserAtScreen {
public:
    explicit UserAtScreen(const database::Database& database)
        : database_(database)
    {
        // Mode and interface belong to the whole program, so two of these should not live at once.
        // The callbacks hold this object's address.
        core::set_no_window_mode(false);
        core::set_user_interface({
            .show_message = [this](const core::Message& message) { return see(message.text), button; },
            .ask_text = [this](auto, std::string_view text, auto) { return see(text), typed; },
            .choose_from_list =
                [this](auto, const std::vector<core::Choice>& choices) {
                    for (const core::Choice& choice : choices)
                        see(choice.text);
                    return chosen;
                },
            .refresh_windows = [this] { ++refreshes; },
        });
    }
    ~UserAtScreen()
    {
        core::set_user_interface({});
        core::set_no_window_mode(had_no_windows_);
    }

    std::string seen() { return std::exchange(seen_, {}); } // since the last time: "one|another"

    // Answers given until changed; an empty typed or chosen means that nothing was entered or
    // picked.
    int button = 0;
    std::optional<std::string> typed;
    std::optional<std::size_t> chosen;
    int refreshes = 0;

private:
    void see(std::string_view text)
    {
        // A question inside a transaction would hold its locks until somebody answers.
        EXPECT_FALSE(database::TransactionScope::is_open(database_)) << text;
        seen_.append(seen_.empty() ? "" : "|").append(text);
    }

    const database::Database& database_;
    // Read before the constructor's body changes the mode, so the destructor can restore it.
    bool had_no_windows_ = core::no_window_mode();
    std::string seen_;
};

} // namespace business
