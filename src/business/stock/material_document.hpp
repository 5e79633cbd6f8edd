#pragma once

#include "business/confirmations.hpp"
#include "business/decimals.hpp"
#include "business/stock/material_documents.hpp"

#include <string>

namespace business {

// Members are called like the columns. Each type of document has some of them; the others stay empty.
struct MaterialHeader {
    int ide = 0;
    int tip = 0; // concept type
    std::string cod, res;
    int tipdoc = 0; // class of a warehouse document; of a rental report 1 for out, 2 for back
    int tip1 = 0, alm1 = 0, tip2 = 0,
        alm2 = 0; // where a warehouse document takes goods from and to, with their types
    int almide = 0, obride = 0, entide = 0, empide = 0,
        ctaide = 0; // warehouse, work, entity, employee, rental contract
    std::string tex;
    int empidetec = 0, empidesup = 0;                    // who makes and who approves a requisition,
    int fecemi = 0, fecrev = 0, fecplan = 0, fecpre = 0; // its dates
    int rev = 0, famide = 0;
    std::string cbswbs;
};

struct MaterialLine {
    int ide = 0, pos = 0;
    int proide = 0; // the product, with what it says of itself
    std::string procod, prores, fabref, codbar;
    int pronumser = 0, protipinv = 0;
    double can = 0, pre = 0, tot = 0;
    double serdes = 0; // quantity with serial numbers or batches
    std::string res, tex, cod2, dto, unimed;
    int almide = 0, obride = 0, nueusa = 0, lot = 0;
    double preven = 0, cancan = 0; // rentals: sale price, cancelled quantity,
    int ctaide = 0, tipven = 0, tipane = 0;
    bool fac = false;
    std::string usufuetip;
    std::string formul1, formul2, formul3, formul4; // formulas and their prices
    double pre1 = 0, pre2 = 0, pre3 = 0, pre4 = 0;
    double canaco = 0, canteo = 0, canbru = 0, kilom = 0; // consumption reports
    int paride = 0, cenide = 0, caaide = 0, reside = 0, natide = 0, dncide = 0, dncproide = 0;
    std::string sercod, texcom, ubi1, ubi2, ubi3, ubi4, ubi5; // inventories
    int serfec = 0, tipval = 0, tipman = 0;
    double calant = 0, calent = 0, calsal = 0, calpre = 0, modcan = 0, modpre = 0;
    int rev = 0, famide = 0, prvide = 0, fec = 0; // requisitions
    std::string cbswbs, ao, com, divcod;
    double divcam = 0, divpre = 0;
};

// What the company and the user may do with rental reports and contracts.
struct RentalOptions {
    bool uses_contracts = false; // cta_activo
    bool has_feature = false;    // [06], which the role counts for
    bool has_role = false;       // the one that cta_rolsalvaltip names
};

// A document about material in memory.
class MaterialDocument {
public:
    explicit MaterialDocument(CompanyDatabase& database, Owner owner = Owner::none)
        : database_(database)
        , owner_(owner)
    {
    }

    Status load(int id); // 0 makes it empty
    bool has_links(const MaterialLine& line) const;
    double passed_on(const MaterialLine& line) const; // what the lines that hold it come to
    Verdict delete_line(std::size_t index);

    MaterialHeader header;
    std::vector<MaterialLine> lines;
    std::vector<MaterialLink> links;
    RentalOptions rental;
    DocumentDecimals decimals; // of a consumption report, by its work

private:
    Status read_rental_options();
    Status read_header();
    Status read_work_decimals();
    Status read_lines();

    CompanyDatabase& database_;
    Owner owner_;
};

} // namespace business
