#pragma once

#include <string>

// A MariaDB server for one test program: started when a test first asks for a database, reached
// through a socket in its own temporary folder, gone with the program.
struct MariadbServer {
    // The connection text of a new, empty database.
    static std::string new_database(const std::string& name);

    static void signal(int number);
};
