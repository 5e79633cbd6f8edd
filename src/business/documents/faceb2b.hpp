#pragma once

#include "dictionary/company_database.hpp"

#include <string>
#include <vector>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

// A unit of a public administration that receives or issues an invoice.
struct FACeB2BUnit {
    std::string code;
    std::string name;
    std::string role;
};

// What an invoice tells the FACeB2B platform: its row in table conb2b.
struct FACeB2BData {
    int invoice = 0;
    int id = 0; // 0: the invoice has no row yet
    bool is_sent = false;
    std::string managing_body;
    std::string file_number; // of the contract
    std::string receiver_code, receiver_name;
    std::vector<FACeB2BUnit> receivers; // further ones
    std::vector<FACeB2BUnit> issuers;
};

Status load_faceb2b_data(CompanyDatabase& database, int invoice, FACeB2BData& data);
// Sends the invoice there, if its customer wants that, or no longer.
Status prepare_faceb2b_data(CompanyDatabase& database, FACeB2BData& data, bool send);
// Writes whether it is sent. A new row names the customer as the receiver.
Status save_faceb2b_data(CompanyDatabase& database, FACeB2BData& data, bool send);

// The invoice has another customer. The receiver that the former one brought goes with him; one typed by hand
// stays.
Status replace_faceb2b_customer(CompanyDatabase& database, int invoice, int former);

} // namespace business
