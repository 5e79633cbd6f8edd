#pragma once

#include "ado/driver.hpp"

#include <chrono>
#include <mutex>
#include <string>

namespace ado {

// Every other engine, through the ODBC driver manager.
class OdbcDriver final : public Driver {
public:
    explicit OdbcDriver(const std::string& text, std::chrono::seconds time_limit = {});
    ~OdbcDriver() override;

    int run(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows,
            const RowReceiver& receiver = {}) override;
    void begin() override;
    void commit() override;
    void rollback() override;
    bool in_transaction() const override { return in_transaction_; }
    void cancel() override;

    std::string property(std::string_view name) const override;
    char quote() const override { return quote_; }
    bool is_alive() override;

private:
    class Statement;
    void run(std::string_view sql);
    short set_autocommit(bool on);
    void prepare_mariadb();
    void disconnect();
    void check(short result, short kind, void* handle); // throws what the handle tells of a failure
    std::string information(unsigned short kind) const;

    std::string text_;
    std::chrono::seconds time_limit_;
    void* connection_ = nullptr;
    std::mutex running_; // against a cancel from another thread
    void* statement_ = nullptr;
    bool is_autocommit_ = true;
    bool in_transaction_ = false;
    std::string engine_;
    std::string kill_; // the statement that ends the running one
    char quote_ = '"';
};

} // namespace ado
