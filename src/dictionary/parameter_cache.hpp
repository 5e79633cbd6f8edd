#pragma once

#include "core/verdict.hpp"
#include "dictionary/company_settings.hpp"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace dictionary {

class CompanyDatabase;
using core::Status;

// The configuration of a company database: table cab, one row for each parameter and company.
// A value is read once and then remembered until it is renewed or a transaction is undone; codes count in any
// letter case. One that cannot be read counts as absent, and the database counts it.
class ParameterCache {
public:
    explicit ParameterCache(CompanyDatabase& database)
        : database_(database)
    {
    }

    // Parameters of the current company. Without a row some have a built-in value, the others
    // are 0 or empty.
    int get_parameter_int(std::string_view code);
    double get_parameter_double(std::string_view code);
    std::string get_parameter_text(std::string_view code);
    // The caller says what holds without a row. Whoever asks first decides for all.
    int get_parameter_int_or(std::string_view code, int otherwise);
    std::string get_parameter_text_or(std::string_view code, std::string_view otherwise);
    Status get_parameter_long_text(std::string_view code, std::string& text); // read anew each time
    // Reads these again, in one query: what others have changed since counts from now on.
    Status renew(const std::vector<std::string>& codes);

    // Parameters of the database as a whole, read anew each time.
    int get_database_int(std::string_view code, int otherwise = 0);
    std::string get_database_text(std::string_view code);

    static constexpr int current_company = -1;
    static constexpr int whole_database = -99;
    enum class Audit { skip, write };
    Status set_parameter(std::string_view code, std::string_view value, int company = current_company,
                         Audit audit = Audit::write);
    Status set_database_parameter(std::string_view code, int value);

    const CompanySettings& settings() const { return settings_; }
    Status load_settings(); // forgets what is remembered first
    void clear();

private:
    std::string usual_value(std::string_view code);
    void forget_undone();
    template <typename Default>
    std::string find_parameter(std::string_view code, Default otherwise);
    Status load_hidden_natures();
    Status write_audit_row(std::string_view code, std::string_view value, int company);

    CompanyDatabase& database_;
    CompanySettings settings_;
    std::map<std::string, std::string> values_; // by the code in lower case
    std::uint64_t stamp_ = 0;                   // of the database when they were read
};

} // namespace dictionary
