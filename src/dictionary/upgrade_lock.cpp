#include "dictionary/upgrade_lock.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"

#include <cerrno>
#include <filesystem>
#include <map>
#include <random>
#include <thread>
#include <utility>

namespace dictionary {

using core::Verdict;
using database::EngineType;

namespace {

// One for each: a database whose upgrade hangs must not keep another from its own.
std::mutex& mutex_of(const database::Database& database)
{
    static std::mutex of_map;
    static std::map<std::string, std::mutex> mutexes;
    std::lock_guard lock{of_map};
    return mutexes[database.connection_text()];
}

// These names hold for a whole server, and are short. The nodes of a cluster keep such locks to themselves.
constexpr std::string_view mysql_lock_name = "concat('upgrade ',md5(database()))";

Verdict ask(database::Database& database, const database::Statement& query, std::string_view when_taken)
{
    core::Cvar answer;
    if (database.query_scalar(query, answer) != 0)
        return Verdict::failed;
    return answer.to_text() == when_taken ? Verdict::allowed : Verdict::refused;
}

// Nobody finds it before all may read it: an administrator's must keep the service waiting, too.
bool make_lock_file(const std::string& path)
{
    using enum std::filesystem::perms;
    const std::string aside = core::text_printf("%s-%08x", path, std::random_device{}());
    std::error_code error;
    if (!platform::File{}.open(aside, platform::OpenMode::create_new))
        return false;
    std::filesystem::permissions(aside, owner_read | group_read | others_read, error);
    std::filesystem::create_hard_link(aside, path, error);
    if (error && error != std::errc::file_exists) // file systems without links have no rights either
        platform::File{}.open(path, platform::OpenMode::create_new);
    platform::remove_file(aside);
    return true;
}

} // namespace

UpgradeLock::UpgradeLock(database::Database& database)
    : database_(database)
    , of_this_process_(mutex_of(database), std::defer_lock)
    , row_(database)
{
}

Status UpgradeLock::take()
{
    auto tell = [&, is_told = false]() mutable {
        if (!std::exchange(is_told, true))
            core::trace_printf("%s: %s: %s\n", core::translate("AVISO"),
                               core::translate("Se espera a que otro termine de actualizar la base de datos"),
                               database_.descriptor_text(database::DescriptorUser::shown));
    };
    if (!of_this_process_.try_lock()) {
        tell();
        of_this_process_.lock();
    }
    Verdict verdict;
    while ((verdict = try_to_take()) == Verdict::refused) {
        tell();
        std::this_thread::sleep_for(std::chrono::milliseconds{100});
    }
    return core::status_after(verdict);
}

// The connection lives on, among the idle ones.
UpgradeLock::~UpgradeLock()
{
    core::Cerror_mute keep_the_reason;
    if (beside_.is_open())
        platform::remove_file(path_beside());
    if (is_mysql(database_.engine_type()) && !database_.is_on_cluster())
        database_.query_int(core::text_printf("select release_lock(%s)", mysql_lock_name));
    else if (database_.engine_type() == EngineType::sql_server)
        std::ignore =
            database_.execute_sql("exec sp_releaseapplock 'upgrade','Session'"); // or with the session
}

// Not the database itself: closing it again would drop the locks of the engine. One in memory has no file.
std::string UpgradeLock::path_beside() const
{
    std::error_code error;
    const std::filesystem::path file =
        std::filesystem::canonical(database_.connection_property("Current Catalog"), error);
    return error ? "" : file.string() + "-upgrade";
}

Verdict UpgradeLock::try_to_take_file()
{
    const std::string path = path_beside();
    if (path.empty() || (!platform::file_status(path) && !make_lock_file(path)))
        return Verdict::allowed;
    if (!beside_.open(path, platform::OpenMode::read, platform::Sharing::exclusive))
        return errno == EWOULDBLOCK || errno == ENOENT ? Verdict::refused : Verdict::allowed;
    if (beside_.is_at(path))
        return Verdict::allowed;
    beside_.close(); // who had it has removed it meanwhile
    return Verdict::refused;
}

Verdict UpgradeLock::try_to_take()
{
    switch (database_.engine_type()) {
    case EngineType::sqlite:
        return try_to_take_file();
    case EngineType::mysql:
    case EngineType::mariadb:
        if (database_.is_on_cluster())
            return row_.try_to_take();
        return ask(database_, core::text_printf("select get_lock(%s,0)", mysql_lock_name), "1");
    case EngineType::sql_server:
        if (database_.execute_sql("exec sp_getapplock 'upgrade','Exclusive','Session',0") != 0)
            return Verdict::failed;
        return ask(database_, "select applock_mode('public','upgrade','Session')", "Exclusive");
    case EngineType::oracle:
        return row_.try_to_take();
    default:
        return Verdict::allowed;
    }
}

} // namespace dictionary
