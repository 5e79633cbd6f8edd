#pragma once

#include "ado/connection.hpp"
#include "ado/connection_pool.hpp"
#include "ado/connection_text.hpp"

#include <memory>
#include <string>
#include <utility>

// A connection whose Nth call to the database fails, whatever the engine. The others work, as
// after a full disk or a lock that was waited for too long.
class FailingDriver : public ado::Driver {
public:
    // Puts itself around the idle connection that the next opening of this text gets, and closes
    // the others.
    static void insert(const std::string& connection_text)
    {
        ado::ConnectionText parts{connection_text};
        std::string target =
            parts.value({"Driver"}) == "MariaDB" ? connection_text : parts.value({"Database"});
        ado::ConnectionPool& pool = ado::ConnectionPool::instance();
        auto take_idle = [&]() -> std::unique_ptr<Driver> {
            try {
                return pool.take(target, nullptr);
            } catch (const std::bad_function_call&) { // none is left
                return nullptr;
            }
        };
        std::unique_ptr<Driver> wrapped = take_idle();
        if (!wrapped) { // it was too old to be handed out again
            ado::Connection fresh;
            fresh.open(connection_text);
            fresh.close();
            wrapped = take_idle();
        }
        while (take_idle())
            pool.give(target, nullptr);
        pool.give(target, std::make_unique<FailingDriver>(std::move(wrapped)));
    }

    static void fail_at(int call, int number_of_error = 0)
    {
        calls_left() = call;
        number() = number_of_error;
        undoes() = false;
    }
    // As a node of a cluster does: the call is well, but all that the transaction wrote before it is gone,
    // which only its end tells.
    static void undo_at(int call)
    {
        calls_left() = call;
        undoes() = true;
    }
    static bool has_failed() { return calls_left() == 0; }

    template <typename Work>
    static int calls_of(Work work)
    {
        constexpr int plenty = 1'000'000;
        fail_at(plenty);
        work();
        return plenty - std::exchange(calls_left(), -1);
    }

    explicit FailingDriver(std::unique_ptr<ado::Driver> driver)
        : driver_(std::move(driver))
    {
    }

    int run(std::string_view sql, std::span<const core::Cvar> values, ado::RowBuffer& rows,
            const ado::RowReceiver& receiver) override
    {
        count();
        return driver_->run(sql, values, rows, receiver);
    }
    void begin() override
    {
        is_undone_ = false;
        count();
        driver_->begin();
    }
    void commit() override
    {
        count();
        constexpr int deadlock = 1213;
        if (is_undone_)
            throw ado::Error(ado::ErrorCode::other, "MariaDB", "undone", deadlock);
        driver_->commit();
    }
    void rollback() override
    {
        is_undone_ = false;
        driver_->rollback();
    }
    bool in_transaction() const override { return driver_->in_transaction(); }
    void cancel() override { driver_->cancel(); }
    std::string property(std::string_view name) const override
    {
        if (name == "Transaction Undone")
            return is_undone_ ? "yes" : "";
        return name == "Cluster" && undoes() ? "yes" : driver_->property(name);
    }
    char quote() const override { return driver_->quote(); }
    std::string settle() override { return driver_->settle(); }
    bool is_current(const std::string& stamp) override { return driver_->is_current(stamp); }
    bool is_alive() override { return true; } // another would not fail

private:
    static int& calls_left()
    {
        static int calls = -1;
        return calls;
    }

    static int& number()
    {
        static int number = 0;
        return number;
    }

    static bool& undoes()
    {
        static bool undoes = false;
        return undoes;
    }

    void count()
    {
        if (calls_left() <= 0 || (undoes() && !driver_->in_transaction()) || --calls_left() != 0)
            return;
        if (!undoes())
            throw ado::Error(ado::ErrorCode::other, "test", "made to fail", number());
        is_undone_ = true;
        driver_->rollback();
        driver_->begin();
    }

    std::unique_ptr<ado::Driver> driver_;
    bool is_undone_ = false;
};
