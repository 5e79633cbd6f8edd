#pragma once

#include "core/text/text_printf.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

#include <sys/stat.h>

// A print server of a test's own, whose default queue "obra" is stopped and so keeps its jobs. The client
// library reads its server's name once in each thread: print from a new thread or process.
class PrintServer {
public:
    PrintServer()
    {
        chmod(folder_.path.c_str(), 0755);
        folder_.write("cupsd.conf",
                      "Listen " + folder_ / "socket\n" +
                          "<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n");
        folder_.write("printers.conf", "<DefaultPrinter obra>\nDeviceURI file:///dev/null\nState Stopped\n"
                                       "Accepting Yes\n</DefaultPrinter>\n");
        std::string places = "FileDevice Yes\n";
        for (std::string key :
             {"CacheDir", "StateDir", "AccessLog", "ErrorLog", "PageLog", "Printcap", "RequestRoot"})
            places += key + " " + folder_ / key + "\n";
        folder_.write("cups-files.conf", places + "ServerRoot " + folder_.path + "\n");
        setenv("CUPS_SERVER", (folder_ / "socket").c_str(), 1);
        // It ends when this pipe does, also after a crash of the test.
        life_ = popen(
            ("cd " + folder_.path +
             "; /usr/sbin/cupsd -f -c $PWD/cupsd.conf -s $PWD/cups-files.conf & read end; kill $!; wait")
                .c_str(),
            "we");
        shell("for try in $(seq 300); do lpstat -p obra 2>&1 && break; sleep 0.1; done");
    }
    ~PrintServer()
    {
        pclose(life_);
        unsetenv("CUPS_SERVER");
    }

    std::string file_of_job(int number) const
    {
        return folder_ / core::text_printf("RequestRoot/d%05d-001", number);
    }

private:
    TemporaryFolder folder_;
    std::FILE* life_;
};
