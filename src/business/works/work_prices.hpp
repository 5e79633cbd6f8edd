#pragma once

#include "business/works/work_scopes.hpp"

namespace business {

using core::Status;
class Work;
struct WorkItem;

// What an item of a work costs in a scope and phase (obrparpre). Members are called like the columns.
struct WorkItemPrice {
    int ide = 0;
    int paride = 0;    // the item
    double can = 0;    // quantity
    double canedi = 0; // and what was edited beside it
    double pre = 0;
    bool haymed = false, haydes = false; // has measurements, has a breakdown
    std::string planif;                  // its parts by month: "0.25|0.5|1", "100$|250$" or "2c|3c"
    double totinc = 0, totinc2 = 0;      // incurred
    double coepas = 0;                   // from cost to sale
    double varest = 0;                   // estimated variation, 0.1 for 10 %
    bool tipdes = false;                 // left out of the scope
    int marseg = 0;                      // mark
    double impcoe = 0, impOcoe = 0;      // certified with coefficients: in this phase, from the beginning

    // What the last phase before that has the item came to
    double antcan = 0, antcanedi = 0, antpre = 0, anttotinc = 0;
};

// In what a work is seen: one of its scopes, in a phase or version, with the prices of the items there.
class WorkScope {
public:
    explicit WorkScope(Work& work)
        : work_(work)
    {
    }

    void clear() { set(0, 0, 0); }
    void set(int id, int type, int phase);
    int id() const { return id_; }
    int phase() const { return phase_; }
    const ScopeClass& rules() const { return scope_class(type_); }

    // The prices are read when they are first needed: call this before the others.
    Status read_prices();
    const WorkItemPrice* find_price(int item) const; // null: it has none
    int position_of(const WorkItemPrice& price) const { return static_cast<int>(&price - prices_.data()); }
    // The item gets the price that was planned for it (phase 0), and the quantity so far. Null after an
    // error.
    [[nodiscard]] const WorkItemPrice* create_price(const WorkItem& item);

private:
    Status read_rows(int item, std::vector<WorkItemPrice>& prices) const;
    Status add_planned(const WorkItem& item, database::ColumnValues& values) const;
    Status add_done(const WorkItem& item, database::ColumnValues& values) const;

    Work& work_;
    int id_ = 0;
    int type_ = 0; // class
    int phase_ = 0;
    bool is_read_ = false;
    std::vector<WorkItemPrice> prices_; // by item
};

} // namespace business
