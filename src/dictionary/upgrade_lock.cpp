#include "dictionary/upgrade_lock.hpp"

#include "core/error_record.hpp"

#include <cerrno>
#include <filesystem>
#include <thread>

namespace dictionary {

using database::EngineType;

namespace {

std::mutex upgrading;

// These names hold for a whole server, and are short.
constexpr std::string_view mysql_lock_name = "concat('upgrade ',md5(database()))";

} // namespace

UpgradeLock::UpgradeLock(database::Database& database)
    : database_(database)
    , of_this_process_(upgrading)
{
    core::Cerror_mute no_failure;
    while (!try_to_take())
        std::this_thread::sleep_for(std::chrono::milliseconds{100});
}

// The connection lives on, among the idle ones.
UpgradeLock::~UpgradeLock()
{
    core::Cerror_mute keep_the_reason;
    if (is_mysql(database_.engine_type()))
        database_.query_int(core::text_printf("select release_lock(%s)", mysql_lock_name));
    else if (database_.engine_type() == EngineType::sql_server)
        std::ignore =
            database_.execute_sql("exec sp_releaseapplock 'upgrade','Session'"); // or with the session
}

bool UpgradeLock::try_to_take()
{
    switch (database_.engine_type()) {
    case EngineType::sqlite: {
        // Not the file itself: closing it again would drop the locks of the engine.
        std::filesystem::path file = database_.connection_property("Current Catalog");
        return folder_.open(file.parent_path().string(), platform::OpenMode::read,
                            platform::Sharing::exclusive) ||
               errno != EWOULDBLOCK;
    }
    case EngineType::mysql:
    case EngineType::mariadb:
        return database_.query_text(core::text_printf("select get_lock(%s,0)", mysql_lock_name)) != "0";
    case EngineType::sql_server:
        return database_.execute_sql("exec sp_getapplock 'upgrade','Exclusive','Session',0") != 0 ||
               database_.query_text("select applock_mode('public','upgrade','Session')") != "NoLock";
    default:
        return true;
    }
}

} // namespace dictionary
