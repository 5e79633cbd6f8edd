#include "database/transaction_scope.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/com_error.hpp"
#include "database/database.hpp"

#include <utility>

namespace database {

using namespace core;

namespace {

void undo(ado::Connection& connection)
{
    try {
        connection.rollback();
    } catch (const ado::Error&) { // the reason is what came before
    }
}

// A cluster undoes one of two transactions that write the same row on different nodes, but hears nothing of
// rows that are only read or locked. So there each writes the same row as every other.
void meet_other_nodes(ado::Connection& connection)
{
    if (connection.property("Cluster").empty())
        return;
    try {
        connection.execute("update ver set verzup = case when verzup='1' then '0' else '1' end");
    } catch (const ado::Error&) {
        if (connection.cause() == ado::Cause::missing) // in a new or an old database
            return;
        undo(connection);
        throw;
    }
}

} // namespace

// A scope that nobody closed means that its work was interrupted: undo it, or the connection
// would hold its locks and swallow every later commit. The reason is already recorded.
TransactionScope::~TransactionScope()
{
    Cerror_mute keep_the_reason;
    rollback_transaction();
}

int TransactionScope::depth(const Database& database)
{
    return database.transaction_depth_;
}

int TransactionScope::begin_transaction()
{
    if (state_ == State::open)
        return 0;
    if (state_ == State::failed)
        return -1;
    connection_ = database_.connection();
    if (++database_.transaction_depth_ == 1 && connection_) {
        try {
            connection_->begin();
            meet_other_nodes(*connection_);
        } catch (const ado::Error& error) {
            report_com_error(error);
            reason_ = last_error().message;
            state_ = State::failed;
            return -1;
        }
    }
    state_ = State::open;
    return 0;
}

int TransactionScope::close(End end)
{
    State before = std::exchange(state_, State::idle);
    if (before == State::idle)
        return 0;
    std::shared_ptr<ado::Connection> connection = std::exchange(connection_, nullptr);
    bool still_connected = connection == database_.connection();
    if (still_connected)
        --database_.transaction_depth_;

    std::string operation = translate(end == End::commit ? "ADO: Al terminar la transacción (CommitTrans)"
                                                         : "ADO: Al abortar la transacción (RollBack)");
    if (before == State::failed)
        return error_printf("%s\n%s [%s]", last_error().message, operation, reason_);
    // Closing the connection undid the work.
    if (!still_connected)
        return end == End::commit ? error_text(operation) : 0;
    if (database_.transaction_depth_ > 0 || !connection)
        return 0;
    if (end == End::rollback)
        database_.renew_stamp();
    try {
        end == End::commit ? connection->commit() : connection->rollback();
        return 0;
    } catch (const ado::Error& error) {
        database_.renew_stamp();
        return report_ado_error(*connection, error);
    }
}

} // namespace database
