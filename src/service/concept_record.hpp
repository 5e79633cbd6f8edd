#pragma once

#include "service/api_common.hpp"

#include <string>

namespace service {

// What commands write of a concept: the row that every customer, employee or user has in table con.
struct ConRecord {
    int ide = 0;
    int tip = 0;
    std::string cod = {};
    std::string res = {}; // one line; an empty one leaves what is stored
    int est = -1;         // the state; below 0 as for est
    std::string tex = {};

    // Choose the numbering series of a new concept. Without one the series' code may also be a
    // template, "EMP<ano2>.", behind which the numbers go on.
    std::string serie = {};
    int cladef = 0;
    int seresp = 0;
};

ConRecord read_concept(ApiCommon& api, int id);

// Changes the concept with the record's id, else the one with its type and code, else makes a new
// one, in the current company. Answers the id.
int save_concept(ApiCommon& api, const ConRecord& record);

} // namespace service
