/*
 * Carries prices from the lines of a contract or an order into the budget lines they come from,
 * then recomputes the work items above those lines. DocumentPrices converts a price to the
 * currency of the work, and PlanningUpdate writes it and keeps the lines of one item loaded
 * between calls. apply_prices joins them: it reads document lines in batches and hands each row to
 * a callback that builds a NewPrice. Both objects need their begin before use, and it is called
 * inside store_all so that a repeated run starts from fresh state. The first failure or an
 * interruption by the user ends the whole run.
 */
#include "business/works/planned_prices.hpp"

#include "business/amounts.hpp"
#include "business/prices/tariffs.hpp"
#include "business/works/budgets.hpp"
#include "business/works/work_scopes.hpp"
#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_locks.hpp"
#include "dictionary/prices.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

// Keeps the list of ids in each query short, however many lines are asked for.
constexpr int ids_per_query = 100;

// What a line of a contract or an order says about the budget line that it comes from.
struct NewPrice {
    // The id of a row in dncpro.
    int budget_line;
    int item; // of the work, 0 for none
    double value;
    std::string description, text;
    // With contract 0 the budget line keeps the adjudication it has.
    int contract = 0, contract_line = 0; // to which the budget line is adjudicated
};

// Writes prices to budget lines and brings their items up to date. Calls to apply go faster when
// lines of the same item follow each other, since a change of item loads its lines again.
class PlanningUpdate {
public:
    PlanningUpdate(CompanyDatabase& database, int work, int budget)
        : database_(database)
        , work_(work)
        , budget_(budget)
        , item_lines_(database)
    {
    }

    Status begin()
    {
        loaded_item_ = 0; // an earlier run was undone, and others have written since
        // The price of an item is made of lines that another user may be pricing.
        Cvar has_purchase_codes;
        // The lock comes before the reads, so that what is read here holds for the rest of the
        // run.
        if (!lock_concepts(database_, {work_}) ||
            database_.query_scalar({"select comcodtip from obr where ide=?", work_}, has_purchase_codes) != 0)
            return Status::failed;
        has_purchase_codes_ = has_purchase_codes.to_bool();
        copies_texts_ = database_.parameters().get_parameter_int("obr_actplaniftex") != 0;
        const Read<int> scope = work_scope_of_class(database_, work_, cost_scope_class);
        if (scope)
            scope_ = *scope;
        // A scope that could not be read turns into a failed status here; a scope of 0 is a
        // success and only switches off the item prices.
        return scope;
    }
    int scope() const { return scope_; } // 0: items keep their prices

    // Parts of a purchase share the price of the line that has their code.
    Status apply(const NewPrice& price)
    {
        // The two lists run in parallel: items[i] is the item of lines[i].
        std::vector<int> lines{price.budget_line}, items{price.item};
        if (has_purchase_codes_) {
            std::vector<int> parts, part_items;
            // Finds the other lines of the same budget with the same code, as long as the code is
            // not empty. Sorting by item keeps lines of one item together, so its lines are loaded
            // once for all of them.
            if (database_.query_lists({"select p.ide,p.paride from dncpro p, dncpro l where l.ide=?"
                                       " and p.dncide=? and p.comtip=0 and p.comcod=l.comcod"
                                       " and p.comcod<>'' and p.ide<>l.ide order by p.paride",
                                       price.budget_line, budget_},
                                      parts, part_items) != 0)
                return Status::failed;
            lines.insert(lines.end(), parts.begin(), parts.end());
            items.insert(items.end(), part_items.begin(), part_items.end());
        }
        for (std::size_t i = 0; i < lines.size(); ++i) {
            // A line without an item has no item price to recompute, so its price is written
            // straight to the table.
            Status status = items[i] != 0
                                ? apply_to_item(items[i], lines[i], price)
                                : database_.table("dncpro").write_column(lines[i], "pre", price.value);
            if (!status)
                return Status::failed;
        }
        return Status::done;
    }

private:
    // Who wants to change one of them meanwhile waits.
    Status load_lines(int item)
    {
        // Changes no value but makes the database lock the rows. It has to precede the load, or
        // another user could change a line between reading and writing it.
        if (database_.execute_sql({"update dncpro set pre=pre where paride=?", item}) != 0 ||
            !item_lines_.load_for_work(work_, budget_, item))
            return Status::failed;
        // Set only after a successful load, so that a failed one is never taken for loaded lines.
        loaded_item_ = item;
        return Status::done;
    }

    Status apply_to_item(int item, int line_id, const NewPrice& price)
    {
        if (item != loaded_item_ && !load_lines(item))
            return Status::failed;
        auto line = std::ranges::find(item_lines_.lines, line_id, &BudgetLine::ide);
        // A line that is not among those loaded is passed over, yet the price of the item is still
        // recomputed.
        if (line != item_lines_.lines.end() && !apply_to_line(*line, price))
            return Status::failed;
        return scope_ == 0 ? Status::done : update_item_price(item);
    }

    Status apply_to_line(BudgetLine& line, const NewPrice& price)
    {
        // Collects the columns to write besides the price; with no contract and no texts to copy
        // it stays empty and nothing more is saved.
        ColumnValues values;
        if (price.contract != 0) {
            values.set("adjctride", price.contract);
            values.set("adjctrlin", price.contract_line);
        }
        if (copies_texts_) {
            values.set("res", price.description);
            values.set("tex", price.text);
        }
        // The price is set through item_lines_ and not by a plain update, because
        // update_item_price totals those same loaded lines afterwards.
        if (!item_lines_.set_price(line, {.value = price.value}))
            return Status::failed;
        return values.empty() ? Status::done : item_lines_.save(line, values);
    }

    Status update_item_price(int item)
    {
        BudgetPrice price;
        bool has_lines = !item_lines_.lines.empty();
        // Writes the total to the item's row for the cost scope and phase 0, together with the
        // mark of whether the item has lines.
        if (!item_lines_.compute_amounts(price) ||
            database_.execute_sql({"update obrparpre set pre=?,haydes=?"
                                   " where obride=? and paride=? and amb=? and fas=0",
                                   price.value, has_lines ? 1 : 0, work_, item, scope_}) != 0)
            return Status::failed;
        // Without lines the mark on the item itself is cleared too.
        return has_lines ? Status::done : database_.table("obrparpar").write_column(item, "haydes", 0);
    }

    CompanyDatabase& database_;
    int work_;
    int budget_;
    int scope_ = 0;
    bool has_purchase_codes_ = false;
    bool copies_texts_ = false;
    Budget item_lines_;
    // The item whose lines item_lines_ holds, 0 for none.
    int loaded_item_ = 0;
};

// Reads the lines with these ids, some at a time, and applies the price that each row gives.
template <typename ReadPrice>
Status apply_prices(CompanyDatabase& database, PlanningUpdate& planning, const Statement& query,
                    std::string_view table, std::span<const int> lines, ReadPrice read_price)
{
    int step = 0;
    for (const std::string& ids : ints_to_text_limited(lines, ids_per_query)) {
        ++step;
        database::ValueRows rows;
        // Each batch extends its own copy; adding to the shared query would pile up one id
        // condition on another. The query must already have a where clause, since the condition
        // starts with "and".
        Statement some = query;
        if (database.query_values(some.add(text_printf(" and %s.ide in (%s)", table, ids)), rows) != 0)
            return Status::failed;
        for (int done = 0; auto& row : rows) {
            ++done;
            // Contract lines are counted within their batch, with its number beside them. Others
            // are counted over all batches: row 5 of batch 3 shows as (3 - 1) * 100 + 5 = 205.
            if ((table == "ctrpro"
                     ? progress_printf("%d / %d (%s %d)", done, rows.size(), translate("Paso"), step)
                     : progress_printf("%d / %d", (step - 1) * ids_per_query + done, lines.size())) != 0)
                return error_text(translate("Proceso interrumpido"));
            // No price means that the callback failed, and the run stops instead of skipping the
            // row.
            std::optional<NewPrice> price = read_price(row);
            if (!price || !planning.apply(*price))
                return Status::failed;
        }
    }
    return Status::done;
}

// Lines of a document may be priced in its currency, planned prices are in the one of the work.
class DocumentPrices {
public:
    explicit DocumentPrices(CompanyDatabase& database)
        : database_(database)
        , cache_(database)
    {
    }

    Status begin(int work, std::string_view table, int document)
    {
        Cvar work_currency, currency, date, concept_date;
        if (database_.query_scalar({"select divcod from obr where ide=?", work}, work_currency) != 0)
            return Status::failed;
        work_currency_ = work_currency.to_text();
        // Without a currency in the work there is nothing to convert: planned_price then returns
        // prices as they come, and the document is not read.
        if (work_currency_.empty())
            return Status::done;
        if (database_.query_row(
                {text_printf("select t.divcod,t.fecdoc,c.fec from %s t, con c where t.ide=? and c.ide=t.ide",
                             table),
                 document},
                {&currency, &date, &concept_date}) != 0)
            return Status::failed;
        currency_ = currency.to_text();
        // The document's own date comes first, the date of its concept stands in when it has none.
        date_ = date.to_bool() ? date.to_int() : concept_date.to_int();
        // With this parameter set, the rate of the day before counts.
        if (date_ != 0 && database_.parameters().get_parameter_int("divisas_fecant") != 0)
            date_ = date_add(date_, -1);
        return Status::done;
    }

    std::optional<double> planned_price(double price, const std::string& discounts, double currency_price)
    {
        if (work_currency_.empty())
            return price;
        // The price in currency replaces the plain one only if it is not negligible and the
        // document names a currency. Its discounts are applied here; the plain price is used
        // without them.
        bool is_in_currency = currency_price >= negligible && !currency_.empty();
        if (is_in_currency)
            price = apply_discount_chain(discounts, -1, currency_price);
        const Read<double> rate = dictionary::exchange_rate_between_currencies(
            database_, date_, is_in_currency ? currency_ : "", work_currency_, cache_);
        // A rate of 0 is a successful read that found no exchange, so it needs a message of its
        // own; a failed read just gives no price. With a rate of 1.25, a price of 100 becomes 125.
        if (rate && *rate == 0.0) {
            error_printf("%s: %s/%s. %s", translate("Divisa"), currency_, work_currency_,
                         translate("No se ha encontrado cambio para la divisa."));
            return {};
        }
        return rate ? std::optional{price * *rate} : std::nullopt;
    }

private:
    CompanyDatabase& database_;
    database::LookupCache cache_;
    std::string work_currency_;
    std::string currency_;
    int date_ = 0;
};

} // namespace

Status copy_contract_prices_to_planning(CompanyDatabase& database, int work, int budget, int contract,
                                        std::span<const int> lines)
{
    if (lines.empty())
        return Status::done;
    // Budget 0 asks for the budget of the work with the highest id.
    Cvar latest;
    if (budget == 0 && database.query_scalar({"select max(ide) from dnc where obride=?", work}, latest) != 0)
        return Status::failed;
    DocumentPrices prices{database};
    PlanningUpdate planning{database, work, budget != 0 ? budget : latest.to_int()};
    return store_all(database, [&] {
        if (!prices.begin(work, "ctr", contract) || !planning.begin())
            return -1;

        // The join drops contract lines without a budget line. The callback reads columns by
        // position, so both must change together.
        Statement query{
            "select ctrpro.dncproide,dncpro.paride,ctrpro.pre,ctrpro.dto,ctrpro.tardiv,ctrpro.res,"
            "ctrpro.tex,ctrpro.ide from ctrpro,dncpro"
            " where ctrpro.dncproide=dncpro.ide and ctrpro.docide=?",
            contract};
        auto read_price = [&](const std::vector<Cvar>& row) -> std::optional<NewPrice> {
            const std::string discounts = row[3].to_text();
            // A line with discounts has its price rounded to the price decimals first; one without
            // them passes its price on as stored.
            const double price = discounts.empty()
                                     ? row[2].to_double()
                                     : round_to_decimals(database.price_decimals(), row[2].to_double());
            std::optional<double> value = prices.planned_price(price, discounts, row[4].to_double());
            if (!value)
                return {};
            // The contract and the line's id go along, which makes apply_to_line record the
            // adjudication.
            return NewPrice{row[0].to_int(),  row[1].to_int(), *value,         row[5].to_text(),
                            row[6].to_text(), contract,        row[7].to_int()};
        };
        if (!apply_prices(database, planning, query, "ctrpro", lines, read_price))
            return -1;
        return 0;
    });
}

Status copy_document_prices_to_planning(CompanyDatabase& database, int work, int budget,
                                        std::span<const int> order_lines)
{
    if (order_lines.empty())
        return Status::done;
    DocumentPrices prices{database};
    PlanningUpdate planning{database, work, budget};
    return store_all(database, [&] {
        // The first line decides the order whose currency and date count for all lines, so the
        // caller must pass lines of a single order.
        const Read<int> order = database::read_value<int>(
            database, {"select docide from dcppro where ide=?", order_lines.front()});
        if (!order || !prices.begin(work, "dcp", *order) || !planning.begin())
            return -1;
        // A contract can be copied without a cost scope, leaving item prices alone; an order is
        // refused.
        if (planning.scope() == 0)
            return error_text(translate("No existe ámbito de coste en esta obra"));
        auto read_price = [&](const std::vector<Cvar>& row) -> std::optional<NewPrice> {
            std::optional<double> value =
                prices.planned_price(row[2].to_double(), row[3].to_text(), row[4].to_double());
            if (!value)
                return {};
            // The contract stays 0, so orders do not touch the adjudication.
            return NewPrice{row[0].to_int(), row[1].to_int(), *value, row[5].to_text(), row[6].to_text()};
        };
        // The condition that is always true gives the id filter a where clause to follow.
        if (!apply_prices(database, planning,
                          "select dncproide,paride,pre,dto,tardiv,res,tex from dcppro where 1=1", "dcppro",
                          order_lines, read_price))
            return -1;
        return 0;
    });
}

} // namespace business
