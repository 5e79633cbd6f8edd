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
    ~RunningHost()
    {
        clients_.reset(); // the host waits for those that may have more to say
        administration_.reset();
        end();
    }
    void end(); // as an operator does
    void signal(int number);

    httplib::Client& clients() { return *clients_; }
    httplib::Client& administration() { return *administration_; }
    int port() const { return port_; }

private:
    int process_ = 0;
    int port_ = 0;
    std::unique_ptr<httplib::Client> clients_;
    std::unique_ptr<httplib::Client> administration_;
};

} // namespace host
