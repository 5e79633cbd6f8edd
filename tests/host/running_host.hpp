#pragma once

#include "platform/process.hpp"
#include "temporary_folder.hpp"

#include <httplib.h>

#include <memory>
#include <string>

namespace host {

// The real host with the real module, on ports of its own, serving one settings folder.
class RunningHost {
public:
    explicit RunningHost(const std::string& root, std::vector<std::string> options = {});
    ~RunningHost() { end(); }
    void end(); // as an operator does
    void signal(int number);

    httplib::Client& clients() { return *clients_; }
    httplib::Client& administration() { return *administration_; }
    int port() const { return port_; }
    int administration_port() const { return administration_port_; }
    int process() const { return process_; }

private:
    int process_ = 0;
    int port_ = 0;
    int administration_port_ = 0;
    std::unique_ptr<httplib::Client> clients_;
    std::unique_ptr<httplib::Client> administration_;
};

} // namespace host
