#pragma once

#include "ado/cluster_session.hpp"
#include "ado/driver.hpp"

#include <chrono>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace ado {

// Every other engine, through the ODBC driver manager.
class OdbcDriver final : public Driver {
public:
    // A cluster has a text for each node: the first one that is ready serves.
    explicit OdbcDriver(std::vector<std::string> texts, std::chrono::seconds time_limit = {});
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
    int run_once(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows,
                 const RowReceiver& receiver);
    void refuse_longer_than_server_takes(std::string_view sql, std::span<const Cvar> values) const;
    int define(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows);
    void connect_to_any();
    void connect(const std::string& text);
    bool was_undone() const;
    std::optional<bool> ask_another_node(const LostCommit& commit);
    short set_autocommit(bool on);
    void prepare_mariadb();
    void disconnect();
    bool is_connected() const;
    void check(short result, short kind, void* handle); // throws what the handle tells of a failure
    std::string information(unsigned short kind) const;

    std::vector<std::string> texts_;
    std::string text_; // of the connection
    std::chrono::seconds time_limit_;
    void* connection_ = nullptr;
    std::chrono::steady_clock::time_point connected_;
    std::mutex running_; // against a cancel from another thread
    void* statement_ = nullptr;
    bool is_autocommit_ = true;
    mutable bool in_transaction_ = false;
    bool has_lost_node_ = false;
    std::unique_ptr<ClusterSession> cluster_; // none on a single server
    std::string engine_;
    std::string kill_; // the statement that ends the running one
    char quote_ = '"';
    std::size_t longest_statement_ = 0; // in bytes, with its values; 0 where there is no such limit
};

} // namespace ado
