#include "report/devices/file_device.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/translation/translation.hpp"
#include "print/documents.hpp"

#include <cerrno>

namespace report {

namespace {

constexpr std::size_t buffer_size = 64 * 1024;
constexpr int endless = 99'999'999;
constexpr int most_names = 100;
constexpr int most_attempts = 5;

int cannot_write(std::string_view path)
{
    return core::error_sys(core::text_printf("%s (%s)", core::translate("Al crear archivo"), path));
}

// LibreOffice marks what it has open, and would show that again instead of the new file. A crash may leave
// marks behind, so those names come last.
std::vector<std::string> names_to_try(std::string_view extension)
{
    std::vector<std::string> names{core::text_printf("defecto.%s", extension)};
    for (int number = 1; number < most_names; ++number)
        names.push_back(core::text_printf("defecto%d.%s", number, extension));
    std::stable_partition(names.begin(), names.end(), [](std::string_view name) {
        return !core::file_exists(core::temp_path(core::text_printf(".~lock.%s#", name)));
    });
    names.resize(most_attempts);
    return names;
}

} // namespace

int FileDevice::begin_file(std::string_view extension)
{
    if (job_.open(drawing::PrinterMode::measure) != 0)
        return -1;
    take_paper();
    for (const std::string& name : names_to_try(extension)) {
        core::Cerror_mute another_may_do;
        path_ = core::temp_path(name);
        if (!core::file_is_locked(path_) && claim_.create(core::temp_path("." + name + ".lock")) == 0 &&
            file_.open(path_))
            return 0;
    }
    return cannot_write(path_);
}

void FileDevice::write(std::string_view bytes)
{
    buffer_ += bytes;
    if (buffer_.size() >= buffer_size)
        flush();
}

void FileDevice::flush()
{
    if (!failure_ && !file_.write(buffer_))
        failure_ = errno;
    buffer_.clear();
}

int FileDevice::end_file()
{
    flush();
    if (failure_)
        errno = *failure_;
    return !failure_ && file_.commit() ? 0 : cannot_write(path_);
}

int EndlessDevice::begin_endless_file(std::string_view extension)
{
    if (begin_file(extension) != 0)
        return -1;
    area = {0, 0, area.width(), endless};
    set_band_widths(0);
    return 0;
}

int EndlessDevice::termina()
{
    if (end_file() != 0)
        return -1;
    print::open_document(path_);
    return 0;
}

} // namespace report
