#pragma once

#include "service/api_common.hpp"

#include <string>

namespace service {

// One row of table cab, where a company keeps its parameters: the web service's settings, keys
// and preferences among them.
struct CabRecord {
    int ide = 0;
    int emp = 0; // the company; -99 for the whole database
    std::string cod;
    std::string dat;
    std::string datant; // the value before
    std::string datbin; // here always a JSON document

    static CabRecord from_bundle(const vti::ibundle& bundle);
    vti::ibundle to_bundle() const;

    // The document; throws when there is one that cannot be read, so that nobody writes over it.
    vti::ibundle read_json() const;
    void write_json(const vti::ibundle& document);
    void merge_json(const vti::ibundle& additions); // what is there stays
    core::Cvar stored_document() const;             // as column datbin takes it; throws when it is too large
};

CabRecord read_cab(ApiCommon& api, int company, std::string_view code); // without a row: an empty one
// Writes the row of its ide, else the one of its code and company, else a new one.
void save_cab(ApiCommon& api, CabRecord& record);
// Reads the row, lets it be changed and stores its document and nothing else, all under one lock.
// A row that is missing comes with ide 0, and is made.
CabRecord change_cab_document(ApiCommon& api, int company, std::string_view code,
                              const std::function<void(CabRecord&)>& change);

} // namespace service
