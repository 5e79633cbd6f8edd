#include "business/works/work_prices.hpp"

#include "business/amounts.hpp"
#include "business/record_fields.hpp"
#include "business/works/budgets.hpp"
#include "business/works/work.hpp"
#include "dictionary/concepts/concept_locks.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>

namespace business {

namespace {

constexpr RecordField<WorkItemPrice> price_fields[] = {
    {"ide", &WorkItemPrice::ide},       {"paride", &WorkItemPrice::paride},
    {"can", &WorkItemPrice::can},       {"canedi", &WorkItemPrice::canedi},
    {"pre", &WorkItemPrice::pre},       {"haymed", &WorkItemPrice::haymed},
    {"haydes", &WorkItemPrice::haydes}, {"planif", &WorkItemPrice::planif},
    {"totinc", &WorkItemPrice::totinc}, {"totinc2", &WorkItemPrice::totinc2},
    {"coepas", &WorkItemPrice::coepas}, {"varest", &WorkItemPrice::varest},
    {"tipdes", &WorkItemPrice::tipdes}, {"marseg", &WorkItemPrice::marseg},
    {"impcoe", &WorkItemPrice::impcoe}, {"impOcoe", &WorkItemPrice::impOcoe},
    {"antcan", &WorkItemPrice::antcan}, {"antcanedi", &WorkItemPrice::antcanedi},
    {"antpre", &WorkItemPrice::antpre}, {"anttotinc", &WorkItemPrice::anttotinc},
};

std::string without_quantities(std::string_view breakdown)
{
    std::vector<BudgetLine> lines = parse_lines_text(breakdown);
    for (BudgetLine& line : lines)
        line.can = 0;
    return lines_to_text(lines);
}

} // namespace

void WorkScope::set(int id, int type, int phase)
{
    id_ = id;
    type_ = type;
    phase_ = phase;
    is_read_ = false;
    prices_.clear();
}

Status WorkScope::read_prices()
{
    if (is_read_)
        return Status::done;
    prices_.clear();
    if (!read_rows(0, prices_))
        return Status::failed;
    is_read_ = true;
    return Status::done;
}

// All, or those of one item.
Status WorkScope::read_rows(int item, std::vector<WorkItemPrice>& prices) const
{
    // Nobody works at each item in each phase: what came before stands in the last one that has it. Versions
    // do not follow each other, and the plan is not work done.
    const int first = rules().has_versions ? phase_ : 1;
    database::Statement query{
        "select p.ide,p.paride,p.can,p.canedi,p.pre,p.haymed,p.haydes,p.planif,p.totinc,p.totinc2,p.coepas,"
        "p.varest,p.tipdes,p.marseg,p.impcoe,p.impOcoe,"
        "a.can as antcan,a.canedi as antcanedi,a.pre as antpre,a.totinc as anttotinc"
        " from obrparpre p left join (select paride,max(fas) as fas from obrparpre"
        " where obride=? and amb=? and fas>=? and fas<?",
        work_.ide, id_, first, phase_};
    if (item != 0)
        query.add(" and paride=?", item);
    // Grouped as the index is, so that engines skip to the last phase of each item.
    query.add(" group by obride,paride,amb) e on e.paride=p.paride left join obrparpre a"
              " on a.obride=p.obride and a.paride=p.paride and a.amb=p.amb and a.fas=e.fas"
              " where p.obride=? and p.amb=? and p.fas=?",
              work_.ide, id_, phase_);
    if (item != 0)
        query.add(" and p.paride=?", item);
    database::DbCursor row{work_.database()};
    if (row.open_cursor(query) != 0)
        return Status::failed;
    for (; !row.at_end(); row.move_next())
        read_record(prices.emplace_back(), row, price_fields);
    // The engine would go through all phases for the sake of an order.
    std::ranges::sort(prices, {}, &WorkItemPrice::paride);
    return Status::done;
}

const WorkItemPrice* WorkScope::find_price(int item) const
{
    auto found = std::ranges::lower_bound(prices_, item, {}, &WorkItemPrice::paride);
    return found != prices_.end() && found->paride == item ? &*found : nullptr;
}

const WorkItemPrice* WorkScope::create_price(const WorkItem& item)
{
    CompanyDatabase& database = work_.database();
    database::ColumnValues values{{"obride", work_.ide}, {"paride", item.ide}, {"amb", id_}, {"fas", phase_}};
    std::vector<WorkItemPrice> created;
    auto create = [&]() -> Status {
        created.clear();
        if (!lock_concepts(database, {work_.ide}) || !read_rows(item.ide, created))
            return Status::failed;
        if (!created.empty()) // by another user, since the prices were read
            return Status::done;
        if ((!rules().has_versions && !(add_planned(item, values) && add_done(item, values))) ||
            !database.table("obrparpre").create_record(values))
            return Status::failed;
        return !read_rows(item.ide, created) || created.empty() ? Status::failed : Status::done;
    };
    if (!store_all(database, create))
        return nullptr;
    auto place = std::ranges::lower_bound(prices_, item.ide, {}, &WorkItemPrice::paride);
    return &*prices_.insert(place, std::move(created.front()));
}

// What phase 0 says of the item, in a phase that follows it.
Status WorkScope::add_planned(const WorkItem& item, database::ColumnValues& values) const
{
    CompanyDatabase& database = work_.database();
    Cvar price, has_breakdown, edited, breakdown;
    if (database.query_row({"select pre,haydes,canedi,des from obrparpre"
                            " where obride=? and paride=? and amb=? and fas=0",
                            work_.ide, item.ide, id_},
                           {&price, &has_breakdown, &edited, &breakdown}) != 0)
        return Status::failed;
    constexpr int without_price = 3;
    bool is_priced = !work_.modoob || (!rules().is_unpriced && item.tipcos != without_price);
    if (is_priced && !is_zero(price.to_double()))
        values.set("pre", price);
    if (!is_zero(edited.to_double()))
        values.set("canedi", edited);
    bool has_own_breakdown = phase_ != 0 && database.parameters().get_parameter_int("obr_fassindes") != 0;
    if (type_ == cost_scope_class || has_own_breakdown)
        return Status::done;
    values.set("haydes", has_breakdown.to_bool() ? 1 : 0);
    if (std::string text = breakdown.to_text(); !text.empty())
        values.set("des", without_quantities(text));
    return Status::done;
}

// What was done and spent before counts from the beginning, at its price if none is planned: who only looks
// at an item takes nothing back.
Status WorkScope::add_done(const WorkItem& item, database::ColumnValues& values) const
{
    Cvar phase, quantity, edited, incurred, price;
    if (work_.database().query_row({"select fas,can,canedi,totinc,pre from obrparpre where obride=? and"
                                    " paride=? and amb=? and fas>0 and fas<? order by fas desc",
                                    work_.ide, item.ide, id_, phase_},
                                   {&phase, &quantity, &edited, &incurred, &price}) != 0)
        return Status::failed;
    if (phase.to_int() == 0)
        return Status::done;
    values.set("can", quantity.to_double());
    values.set("canedi", edited.to_double());
    values.set("totinc", incurred.to_double());
    if (!values.find("pre"))
        values.set("pre", price.to_double());
    return Status::done;
}

} // namespace business
