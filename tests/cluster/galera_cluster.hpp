#pragma once

#include "temporary_folder.hpp"

#include <array>
#include <string>
#include <sys/types.h>

// Three MariaDB servers on the loopback address that are one cluster, gone with the program.
class GaleraCluster {
public:
    static constexpr int nodes = 3;

    GaleraCluster();
    ~GaleraCluster();
    GaleraCluster(const GaleraCluster&) = delete;
    GaleraCluster& operator=(const GaleraCluster&) = delete;

    // Of a host that goes to this node first, and to the others when it is lost.
    std::string connection(int first_node, const std::string& database) const;
    // The same for who wants to see all that any node has stored.
    std::string up_to_date_connection(const std::string& database, int first_node = 0) const;

    void signal(int node, int number);
    void end(int node); // without warning
    void start(int node);
    void wait_until_synced(int node) const;

private:
    enum class Begin { alone, with_others };
    void start(int node, Begin begin);
    [[noreturn]] void serve(int node, Begin begin) const;

    TemporaryFolder folder_;
    std::array<pid_t, nodes> processes_{};
};
