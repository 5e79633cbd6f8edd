#pragma once

#include "platform/process.hpp"
#include "temporary_folder.hpp"

#include <chrono>
#include <thread>
#include <vector>

// A server on the loopback address that is a text of Python. It writes its port into the file that is its
// last argument, and ends with the test: when that file is gone.
class PythonServer {
protected:
    PythonServer(const std::string& program, std::vector<std::string> arguments)
    {
        arguments.insert(arguments.begin(), {"/usr/bin/python3", "-c", program});
        arguments.push_back(control / "port");
        EXPECT_TRUE(process_.start(arguments));
        while (process_.is_running() && !platform::file_status(control / "port"))
            std::this_thread::sleep_for(std::chrono::milliseconds{10});
        address = "127.0.0.1:" + control.read("port");
    }
    ~PythonServer()
    {
        platform::remove_file(control / "port");
        process_.wait();
    }

    TemporaryFolder control;

public:
    std::string address;

private:
    platform::Process process_;
};

struct ServedFiles {
    TemporaryFolder files;
};

// A real FTP server with a folder of its own. "ana" with the password "se:creta" may do everything, others
// may look.
class FtpServer : public ServedFiles, public PythonServer {
public:
    explicit FtpServer(const std::string& encoding = "utf8")
        : PythonServer(program, {files.path, encoding})
        , proxy("http://127.0.0.1:" + control.read("port.proxy"))
    {
    }

    std::string proxy; // answers everything with a page that refuses it

private:
    static constexpr const char* program = R"(
import http.server, os, sys, threading
from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import FTPServer
folder, encoding, port_file = sys.argv[1:]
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
};

// A server that does what real ones do seldom: "links" lists thousands of them, "late" lets the answer to an
// upload wait, "idle" has ended the session when it is asked to delete; any other text is its listing.
class ScriptedFtpServer : public PythonServer {
public:
    explicit ScriptedFtpServer(const std::string& behaviour)
        : PythonServer(program, {behaviour})
    {
    }

private:
    static constexpr const char* program = R"python(
import os, socket, sys, threading, time
behaviour, port_file = sys.argv[1:]
listing = "".join(f"lrwxrwxrwx 1 a b 5 Jan 12 10:23 l{i} -> /x\r\n" for i in range(20000)) if behaviour == "links" else behaviour
answers = {"USER": "331 ok", "PASS": "230 ok", "PWD": '257 "/"', "DELE": "550 no such file"}
def serve(client):
    global behaviour
    say = lambda text: client.sendall(text.encode() + b"\r\n")
    say("220 ready")
    for line in client.makefile():
        word = line.split()[0]
        if word == "EPSV":
            data = socket.create_server(("127.0.0.1", 0))
            say(f"229 ok (|||{data.getsockname()[1]}|)")
        elif word in ("LIST", "STOR"):
            say("150 go")
            other = data.accept()[0]
            if word == "LIST": other.sendall(listing.encode())
            while word == "STOR" and other.recv(65536): pass
            other.close()
            time.sleep(0.5 if behaviour == "late" and word == "STOR" else 0)
            say("226 done")
        elif word == "DELE" and behaviour == "idle":
            behaviour = ""
            say("421 Timeout.")
            return client.close()
        else:
            say(answers.get(word, "200 ok"))
server = socket.create_server(("127.0.0.1", 0))
def accept():
    while True:
        threading.Thread(target=serve, args=(server.accept()[0],), daemon=True).start()
threading.Thread(target=accept, daemon=True).start()
with open(port_file + ".new", "w") as file:
    file.write(str(server.getsockname()[1]))
os.rename(port_file + ".new", port_file)
parent = os.getppid()
while os.path.exists(port_file) and os.getppid() == parent:
    time.sleep(0.02)
)python";
};
