#pragma once

#include "core/verdict.hpp"
#include "database/database.hpp"
#include "database/records/column_values.hpp"
#include "dictionary/concepts/subtype_catalogue.hpp"
#include "dictionary/parameter_cache.hpp"
#include "dictionary/user_security.hpp"

namespace dictionary {

using core::Read;
using core::Status;

using core::Cvar;
using database::ColumnValues;
using database::EngineType;
using database::Statement;
using database::TableDefinition;
using database::TableRecord;

// A company database: the tables of the dictionary, the parameters, the user and the company
// that is worked with. One serves one request on one thread, and making one costs nothing.
class CompanyDatabase : public database::Database {
public:
    CompanyDatabase();

    // Connects, checks the version that the database holds, brings an older one up to date and
    // loads the parameters.
    Status open_company_database(std::string_view connection_text);
    // The same for a user who has had it open and is told what goes wrong. He may be asked about an upgrade,
    // and gets into a database without a version by holding Ctrl and Shift.
    enum class Upgrade { skipped, allowed };
    Status reopen_database(std::string_view connection_text, Upgrade upgrade);
    // Makes all tables of a new company database in an open, empty one, with their first rows.
    Status create_company_database();
    int close() override;

    // One of the dictionary's tables by its name.
    TableDefinition table(std::string_view name) { return find_table(name).value(); }

    ParameterCache& parameters() { return parameters_; }
    const CompanySettings& settings() const { return parameters_.settings(); }
    SubtypeCatalogue& subtypes() { return subtypes_; }
    const UserSecurity& user() const { return user_; }

    // 0 when the database holds one company only.
    int current_company() const override { return is_multi_company() ? company_ : 0; }
    // Changes to a company and loads its parameters.
    Status set_current_company(int company);
    // " and (c.emp=? or c.emp=0)", to add to a condition on the table with this alias.
    enum class SharedRows { include, leave_out };
    Statement company_filter(std::string_view alias, SharedRows shared = SharedRows::include) const;

    Read<int> default_bank_type();

    // How the type of a concept is called here: some names depend on the company's business.
    std::string concept_type_name(int type) const;

    bool is_multi_company() const override { return settings().multiple_companies != 0; }
    bool uses_sequences() const override;
    bool uses_id_counter_table() const override;
    bool uses_decimal_columns() const override { return settings().uses_decimal_columns != 0; }
    int document_sequence_digits() const; // 0: document numbers come from no sequence
    int amount_decimals() const override { return settings().amount_decimals; }
    int price_decimals() const override { return settings().price_decimals; }
    int quantity_decimals() const override { return settings().quantity_decimals; }
    int second_amount_decimals() const override { return settings().second_amount_decimals; }
    bool is_system_table(std::string_view name) const override;
    bool is_auxiliary_table(std::string_view name) const override;
    // Some code tables keep rows of their own for each company.
    Statement code_condition(const TableRecord& table, std::string_view code) override;
    std::string record_caption(const TableRecord& table, int id) override;
    Status new_record_defaults(const TableRecord& table, int id, const ColumnValues& given) override;

private:
    Status check_version();
    Status check_table_names();
    Status wait_without_limit();
    Status check_version_on_reopen(Upgrade upgrade);
    Status run_initial_statements();

    ParameterCache parameters_{*this};
    SubtypeCatalogue subtypes_{*this};
    UserSecurity user_;
    int company_ = 0;
};

} // namespace dictionary
