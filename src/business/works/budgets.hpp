#pragma once

#include "business/decimals.hpp"
#include "business/record_fields.hpp"

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace business {

using core::Status;
using database::ColumnValues;
using database::Statement;
using dictionary::CompanyDatabase;

// A line of a purchase planning (table dncpro), or of the breakdown of an item's price, where codes
// stand instead of ids. Members are called like the columns.
struct BudgetLine {
    int ide = 0;
    int dncide = 0; // its planning
    int proide = 0;
    std::string proidecod; // code of the product
    std::string res, tex, com;
    double pre = 0, can = 0;
    std::string unimed, ord, cod2;
    int fec = 0;
    int paride = 0; // item of the work
    std::string natidecod, natideres, cenidecod, caaidecod, entidecod;

    int niv = 0;         // in the tree of lines
    bool nivpad = false; // has lines below it
    double canren = 0;   // for each unit of what is above it,
    int factip = 0;      // times faccan when this is set,
    double faccan = 0;
    std::string canrenniv; // and times those of the levels above: "2*3"
    int medfij = 0;        // fixed measurement
    std::string medfijdis;

    std::string divcod; // currency, its rate and the price in it
    double divcam = 0, divpre = 0;
    std::string divcodref; // the same of the reference price
    double divcamref = 0, divpreref = 0;

    int cla = 0; // class of the product, when it has another here
    int catproide = 0, catauxeleide = 0, dogide = 0, cnxide = 0; // characteristics
    std::string subnatres, prvres;
    int medparide = 0, medauxide = 0;
    int coside = 0, obrprvide = 0;
    int gpcide = 0; // group
    std::string gpcidecod, gpcideres;

    int comtip = 0;                   // 0 for the parts of the purchase
    std::string comcod;               // with this code
    int comaut = 0;                   // its quantity follows that of its parts
    int adjctride = 0, adjctrlin = 0; // contract that it was adjudicated to

    // What no rule asks for, but people see
    int pos = 0, nivconj = 0;
    double preref = 0, canref = 0, predis = 0, candis = 0, canfas = 0;
    int natide = 0, famide = 0, cenide = 0, caaide = 0, entide = 0, ambide = 0, fas = 0, almide = 0;
    std::string famidecod, famideres, fabref, codobrpro, codobruni, ao;
    bool tipman = false, haymed = false;
    int numedi = 0, reporiide = 0, rqsproide = 0;
    int rev = 0; // of its requisition
    std::string rqsres;
};

// A breakdown as it is stored: "~D|code|description|price|quantity|...", a record for each line.
std::vector<BudgetLine> parse_lines_text(std::string_view text);
std::string lines_to_text(std::span<const BudgetLine> lines);

// Of products whose prices follow from those of other lines.
inline constexpr int auxiliary_class = 13;

// In the currency of the work, and in another one when all that it is made of has that.
struct BudgetPrice {
    double value = 0;
    std::string currency = {};
    double rate = 0;
    double currency_value = 0;
};

// Which lines, and in which order; empty codes and -1 for all of them.
struct BudgetSelection {
    std::string natures = {}; // codes: "A*,B1"
    int edition = -1;
    int cost_types = -1;       // of their items, a bit for each
    std::string employee = {}; // who approves the requisition
    std::string requisition = {};
    std::string comparison = {}; // of offers
    int requisition_subtype = 0;
    bool by_product = false;    // rather than by position
    Statement condition = {""}; // a further one, on table dncpro
};

// Of a purchase planning (dnc); a breakdown has only a work.
struct BudgetHeader {
    int ide = 0;
    int obride = 0, cenide = 0, ambide = 0; // work, cost centre, scope
    std::string tex;
    bool modoob = false, comcodtip = false; // its work is in cost mode, has purchase codes
    int numedi = 0;                         // the edition that its work is at
};

// The lines of a purchase planning (type 36), of an item's part in it, or of the breakdown of an
// item's price. Changes are stored at once.
class Budget {
public:
    explicit Budget(CompanyDatabase& database)
        : database_(database)
        , cache_(database)
    {
    }

    Status load(int id, const BudgetSelection& selection = {});
    Status load_for_work(int work, int id, int item); // id 0: of all plannings
    // That of a row of obrparpre, or a text that stands for it.
    enum class Earlier { drop, keep }; // the lines that are here already
    Status load_breakdown(int work, int row, std::optional<std::string_view> text = {},
                          Earlier earlier = Earlier::drop);
    Status load_text(int work, std::string_view text); // a breakdown whose changes stay in memory
    core::Read<int> count_lines();                     // of the planning, whatever was selected
    bool has_current_edition() const;                  // any line
    bool line_has_children(std::size_t index) const;

    // The lines of a breakdown have only codes until their ids are asked for (budget_codes.cpp).
    Status find_ids(BudgetLine& line);

    Status save(BudgetLine& line, const ColumnValues& values);
    // Auxiliary means follow the prices of other lines.
    enum class Auxiliaries { refuse, allow };
    Status set_price(BudgetLine& line, const BudgetPrice& price,
                     Auxiliaries auxiliaries = Auxiliaries::refuse);
    Status set_quantity(BudgetLine& line, double quantity);
    Status recalculate_parents(); // nivpad of all lines
    Status delete_line(std::size_t index);
    Status delete_lines(); // all that were loaded

    Status product_class(const BudgetLine& line, int& product_class);
    double line_amount(const BudgetLine& line) const;
    enum class Levels { own, all }; // for a unit of the line above it, or of the item
    BudgetPrice yield_amount(const BudgetLine& line, Levels levels) const;

    // The price of one unit of the item, from all lines; those of auxiliary means are renewed first.
    // It may be raised by a percentage, or be the amount of all lines for a quantity of the item.
    Status compute_amounts(BudgetPrice& price, double percentage = 0, double quantity = 0);

    BudgetHeader header;
    std::vector<BudgetLine> lines;
    std::vector<BudgetLine> lines_apart; // the parts of purchases, where the work has purchase codes
    bool groups_products = false;        // a line then stands for several, and stays

private:
    Status begin(int work, int id = 0);
    Status read_lines(Statement condition);
    Status read_code(BudgetLine& line, std::string_view column); // of a column that holds an id
    Status store_change(const std::function<Status()>& change);
    Status write_row(const BudgetLine& line, const ColumnValues& values);
    Status write_breakdown();
    Status delete_range(std::size_t first, std::size_t end);
    Status price_auxiliaries(bool& has_auxiliaries);

    CompanyDatabase& database_;
    database::LookupCache cache_;
    DocumentDecimals decimals_;
    int amount_price_decimals_ = 0; // of prices that amounts are made of
    enum class Storage { rows, breakdown, memory };
    Storage storage_ = Storage::rows;
    int breakdown_ = 0;
    std::string breakdown_text_; // as it was last read or written
};

} // namespace business
