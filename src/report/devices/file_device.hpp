#pragma once

#include "core/files/file_stream.hpp"
#include "platform/file.hpp"
#include "report/device.hpp"

namespace report {

// A device that writes a file for another program: "defecto" in the folder of temporary files, or
// "defecto1" and so on while that is in use.
class FileDevice : public Cimp {
public:
    using Cimp::Cimp;

protected:
    [[nodiscard]] int begin_file(std::string_view extension); // and takes the measures of the paper
    void write(std::string_view bytes);                       // a failure shows at the end
    [[nodiscard]] int end_file();

    template <typename... Arguments>
    void print(core::PrintfFormat<Arguments...> format, const Arguments&... arguments)
    {
        write(core::text_printf(format, arguments...));
    }

    std::string path_;

private:
    void flush();

    core::Cfil claim_; // keeps other runs off the name
    platform::Replacement file_;
    std::string buffer_;
    std::optional<int> failure_; // the system's number for it
};

// For programs that know no pages: rows follow each other without headers, footers or heights.
class EndlessDevice : public FileDevice {
public:
    using FileDevice::FileDevice;

    int measure(Cbanda&) override { return 0; }
    int termina() override; // ends the file and opens it for the user

protected:
    [[nodiscard]] int begin_endless_file(std::string_view extension);
};

} // namespace report
