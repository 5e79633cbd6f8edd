#pragma once

#include "service/api_common.hpp"

#include <map>
#include <string>

namespace service {

// What commands write of a concept: the row that every customer, employee or user has in table con.
struct ConRecord {
    int ide = 0;
    int emp = 0;
    int tip = 0;
    std::string cod = {};
    std::string res = {}; // one line; an empty one leaves what is stored
    int est = -1;         // the state; below 0 as for est
    std::string tex = {};
    vti::idate fecalt = {}; // when it was made: columns fec and hor
    vti::itime horalt = {};
    vti::idate fecbaj{vti::icalendar::epoch()}; // when it leaves; the first day of 1970 for never
    vti::icalendar tiemod = {};

    // Choose the numbering series of a new concept. Without one the series' code may also be a
    // template, "EMP<ano2>.", behind which the numbers go on.
    std::string serie = {};
    int cladef = 0;
    int seresp = 0;
    bool takes_document_defaults = false; // a new one is an order, an invoice or the like

    // Takes what a request says and keeps the rest. The keys name the fields that it calls otherwise.
    using Keys = std::map<std::string_view, std::string_view>;
    void from_bundle(const vti::ibundle& bundle, const Keys& keys = {});
    vti::ibundle to_bundle() const;
    std::string to_json_text() const;
    database::ColumnValues to_column_values() const;
    database::ColumnValues update_column_values() const; // those that a change writes
};

ConRecord read_concept(ApiCommon& api, int id);

// Changes the concept with the record's id, else the one with its type and code, else makes a new
// one, in the current company. Answers the id.
int save_concept(ApiCommon& api, const ConRecord& record);

} // namespace service
