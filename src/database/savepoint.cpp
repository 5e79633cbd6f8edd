#include "database/savepoint.hpp"

#include "core/error_record.hpp"
#include "database/database.hpp"

namespace database {

namespace {

bool is_sql_server(EngineType engine)
{
    return engine == EngineType::sql_server || engine == EngineType::local_db;
}

} // namespace

int Savepoint::set()
{
    if (scope_.begin_transaction() != 0)
        return -1;
    name_ += std::to_string(TransactionScope::depth(database_)); // MariaDB forgets the outer of two namesakes
    return database_.execute_sql(
        (is_sql_server(database_.engine_type()) ? "save transaction " : "savepoint ") + name_);
}

int Savepoint::release()
{
    // The others forget it by themselves.
    EngineType engine = database_.engine_type();
    if (engine == EngineType::sqlite && database_.execute_sql("release savepoint " + name_) != 0)
        return -1;
    return scope_.commit_transaction();
}

int Savepoint::go_back()
{
    bool is_done = database_.execute_sql((is_sql_server(database_.engine_type()) ? "rollback transaction "
                                                                                 : "rollback to savepoint ") +
                                         name_) == 0;
    database_.renew_stamp(); // what was read since may be gone
    return is_done ? release() : -1;
}

int change_wholly(Database& database, const std::function<int()>& change)
{
    Savepoint before{database, "whole"};
    if (before.set() != 0)
        return -1;
    if (change() == 0)
        return before.release();
    core::Cerror_mute keep_the_reason;
    std::ignore = before.go_back();
    return -1;
}

} // namespace database
