#pragma once

#include "platform/process.hpp"
#include "temporary_folder.hpp"

#include <chrono>
#include <thread>
#include <vector>

// A real FTP server on the loopback address with a folder of its own; it ends with the test.
// "ana" with the password "se:creta" may do everything, others may look.
class FtpServer {
public:
    explicit FtpServer(const std::string& encoding = "utf8")
    {
        const std::vector<std::string> command{"/usr/bin/python3", "-c",    program, files.path,
                                               control / "port",   encoding};
        EXPECT_TRUE(process_.start(command));
        while (process_.is_running() && !platform::file_status(control / "port"))
            std::this_thread::sleep_for(std::chrono::milliseconds{10});
        address = "127.0.0.1:" + control.read("port");
        proxy = "http://127.0.0.1:" + control.read("port.proxy");
    }
    ~FtpServer()
    {
        platform::remove_file(control / "port");
        process_.wait();
    }

    TemporaryFolder files;
    std::string address;
    std::string proxy; // answers everything with a page that refuses it

private:
    static constexpr const char* program = R"(
import http.server, os, sys, threading
from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import FTPServer
folder, port_file, encoding = sys.argv[1:]
if encoding != "utf8": # this library speaks nothing else by itself
    from pyftpdlib.filesystems import AbstractedFS
    format_list = AbstractedFS.format_list
    AbstractedFS.format_list = lambda *given: (line.decode().encode(encoding) for line in format_list(*given))
    FTPHandler.decode = lambda _, line: line.decode(encoding)
FTPHandler.authorizer = DummyAuthorizer()
FTPHandler.authorizer.add_user("ana", "se:creta", folder, perm="elradfmwMT")
FTPHandler.authorizer.add_user("luis@obras.es", "cl@ve", folder)
FTPHandler.authorizer.add_anonymous(folder)
FTPHandler.auth_failed_timeout = 0
import logging
logging.disable()
server = FTPServer(("127.0.0.1", 0), FTPHandler)
http.server.BaseHTTPRequestHandler.log_message = lambda *_: None
proxy = http.server.HTTPServer(("127.0.0.1", 0), http.server.BaseHTTPRequestHandler)
threading.Thread(target=proxy.serve_forever, daemon=True).start()
with open(port_file + ".proxy", "w") as file:
    file.write(str(proxy.server_port))
with open(port_file + ".new", "w") as file:
    file.write(str(server.address[1]))
os.rename(port_file + ".new", port_file)
parent = os.getppid()
while os.path.exists(port_file) and os.getppid() == parent:
    server.serve_forever(timeout=0.02, blocking=False, handle_exit=False)
)";

    TemporaryFolder control;
    platform::Process process_;
};
