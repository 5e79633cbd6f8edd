#pragma once

#include "business/works/coefficients.hpp"
#include "business/works/work_currencies.hpp"
#include "business/works/work_prices.hpp"
#include "database/records/lookup_cache.hpp"

#include <map>
#include <span>
#include <unordered_map>

namespace business {

using core::Status;
// Columns of a work (obr). Members of records are called like the columns.
struct WorkRecord {
    int ide = 0;
    int ambact = 0, fasact = 0;   // scope and phase that are worked on
    int ambact2 = 0, fasact2 = 0; // and those that are shown beside them
    bool modoob = false;          // cost mode: items of every kind have costs
    bool tipimp = false;          // costs are charged to chapters
    bool coecalact = false;       // coefficients are formulas
    int decc = 0, deci = 0;       // decimals of quantities and amounts,
    int decp = 0;                 // of prices
    int decpc = 0;                // and, with decpc_usa, of cost prices
    bool decpc_usa = false;
    int decr = 0;                        // of yields
    int decmu = 0, decmd = 0, decms = 0; // and of measurements
    int tipmedpar = 0;
    std::string mascap; // pattern of the codes of chapters
};

// An item of a work's budget (obrparpar). Chapters hold items, down to the leaves, which have prices.
struct WorkItem {
    int ide = 0;
    int padide = 0; // its chapter
    int tip = 0;    // 1: a leaf
    std::string cod, res, tex;
    int tipcos = 0;             // 0 cost, 1 and 2 income, 3 without a price in cost mode
    int ctride = 0, expide = 0; // works contract and its file
    std::string codcoecal;      // by which the formulas of coefficients know it
    int tipfor = 0;             // in cost mode its formula (obrparfor) stands in formul
    std::string formul, forinc;
    bool is_expanded = false; // as the user left it,
    int mreide = 0;           // in this row of obrparmre

    // What no rule asks for, but people see
    int proide = 0, prvide = 0, caaide = 0, tcaide = 0, taride = 0;
    int coside = 0, cosindide = 0, parcoside = 0, parvenide = 0, obrepiide = 0, obrcalide = 0, obrtraide = 0;
    int fecini = 0, fecfin = 0;
    int tipcon = 0, tipvis = 0, tipmed = 0, tipdismen = 0, comrep = 0;
    bool comple = false, haydes = false, summed = false;
    double porcen = 0;
    std::string unimed, numord, codobruni, texcar;

    bool is_leaf() const { return tip == 1; }
};

// A work in memory: its items as the user may see them and the scope that the user works in.
//
//     Work work{database};
//     if (work.load_work(id) != 0)
//         return -1;
//     for (const WorkItem& item : work.items)
class Work : public WorkRecord {
public:
    explicit Work(CompanyDatabase& database)
        : database_(database)
        , cache_(database)
    {
    }
    Work(const Work&) = delete; // its scope knows it

    Status load_work(int id);

    CompanyDatabase& database() const { return database_; }
    database::LookupCache& cache() { return cache_; }
    int price_decimals() const;

    WorkScope scope{*this};
    WorkScope second_scope{*this};
    WorkCurrencies currencies;
    bool obr_coedef = false;     // parameters of the company: items without a contract have the coefficients
    bool obr_segtotinc = false;  // of the work; what was incurred is followed up
    std::vector<WorkItem> items; // in the order of their codes

    // The tree of items (work_items.cpp), which are named by their positions: -1 is none.
    int find_item(int id) const;
    int find_chapter_by_code(std::string_view code) const; // "01.02.03" belongs to "01.02"
    std::span<const int> item_children(int item) const;
    Status item_leaf_descendants(int item, std::vector<int>& leaves, int depth = 0) const;

    // An amount of an item with the coefficients of its contract, or else of the work.
    core::Read<double> apply_item_coefficients(const WorkItem& item, double amount, int decimals);
    // Whether plain prices and amounts are shown with them too, and whether that has changed any.
    enum class ItemCoefficients { off, on, applied };
    ItemCoefficients item_coefficients = ItemCoefficients::off;

private:
    Status load_parameters();
    Status load_record(int id);
    Status load_scope(WorkScope& slot, std::string_view suffix, int scope_id, int phase);
    Status load_items();
    Status load_formulas();
    bool shows(const WorkItem& item) const;
    void connect_items();

    CompanyDatabase& database_;
    database::LookupCache cache_;
    std::unordered_map<int, int> positions_; // of items, by id
    std::unordered_map<std::string, int> positions_by_code_;
    std::unordered_map<int, std::vector<int>> children_;         // positions, by the chapter's id
    std::map<std::pair<int, int>, CoefficientSet> coefficients_; // by contract and decimals
};

} // namespace business
