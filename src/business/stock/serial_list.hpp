#pragma once

#include "business/stock/stock.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace business {

// The serial numbers or batches of a line, the newest first. Those of deliveries have a table and move
// their stock with every change; invoices only note them down in a text of the line (serdesdat).
// An operation that fails changes nothing.
class SerialList {
public:
    enum class Storage { table, line_text };
    SerialList(CompanyDatabase& database, int document_type, Storage storage = Storage::table,
               Owner owner = Owner::none);

    Status load(int line);
    Status add(SerialRecord serial);
    Status set_quantity(std::size_t index, double quantity);
    Status remove_all(); // of a table
    // For who changes the product or warehouse of the line: undone before, applied after.
    Status move_stock(SerialEffect effect) const;
    const std::vector<SerialRecord>& serials() const { return serials_; }

private:
    Status store(const std::function<Status()>& change) const;
    Status replace_text(std::vector<SerialRecord> serials);
    Status create_row(SerialRecord& serial) const;
    Status move_stock(const SerialRecord& serial, SerialEffect effect) const;

    CompanyDatabase& database_;
    int type_;
    Storage storage_;
    Owner owner_;
    std::optional<database::TableDefinition> table_; // none: the type keeps no serials
    int line_ = 0;
    std::vector<SerialRecord> serials_;
};

// One line for each: "A1|5.000000|20240131|text|code|code|".
std::string serials_to_text(const std::vector<SerialRecord>& serials);
std::vector<SerialRecord> serials_from_text(std::string_view text);

} // namespace business
