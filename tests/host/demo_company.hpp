#pragma once

#include "database/engine.hpp"
#include "temporary_folder.hpp"

#include <string>

namespace host {

// A root folder with a fresh company database: company 1 is registered, not active yet.
class DemoCompany {
public:
    explicit DemoCompany(database::EngineType engine = database::EngineType::sqlite);
    explicit DemoCompany(const std::string& mariadb); // the connection text of a database that tests share

    const std::string& root() const { return folder_.path; }
    const std::string& connection() const { return connection_; }
    std::string access_token() const;
    void execute(const std::string& statement) const; // prepares data, past the service
    std::string value(const std::string& query) const;
    void add_setting(const std::string& line) const;

private:
    void write_settings() const;

    TemporaryFolder folder_;
    std::string connection_;
};

} // namespace host
