#include "business/amounts.hpp"
#include "business/documents/document.hpp"
#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_locks.hpp"

#include <algorithm>

// Certifications are valued from the beginning of the work: a line knows the one before it, and what
// both amount to from the beginning (ori) and in its own period (par).
namespace business {

namespace {

// A document without a rate converts one to one.
double in_own_currency(const Document& document, double amount)
{
    return is_zero(document.header.divcam) ? amount : amount * document.header.divcam;
}

Status save_and_total(DocumentLine& line, ColumnValues values, int origin_line)
{
    if (origin_line != 0)
        values.set("canorilin", origin_line);
    Document& document = line.document();
    return document.store_change([&] {
        const double former = line.impproori;
        return line.save(values) && document.pass_on_production(line, former, line.impproori)
                   ? document.compute_document_totals()
                   : Status::failed;
    });
}

// The line's own value, else what the line before it comes to now.
double value_before(const DocumentLine& line, double own, std::string_view column)
{
    if (!is_zero(own) || line.canorilin == 0)
        return own;
    return line.document().line_table().column(line.canorilin, column).to_double();
}

// What a line comes to now. Earlier ones may have been corrected since it was loaded, and nobody else
// changes it until this change is stored.
Read<double> lock_origin_quantity(const DocumentLine& line, int id)
{
    const TableDefinition table = line.document().line_table();
    const Status is_locked = line.document().database().execute_sql(
        {core::text_printf("update %s set canoriori=canoriori where ide=?", table.name()), id});
    Cvar quantity;
    return is_locked && table.read_column(id, "canoriori", quantity) ? quantity.to_double()
                                                                     : Read<double>::failed();
}

// To the lines that count on this one, and those that count on them.
Status pass_on_difference(const DocumentLine& line, double difference)
{
    CompanyDatabase& database = line.document().database();
    const std::string table = line.document().table_name("pro");
    std::vector<int> reached{line.ide};
    for (std::size_t next = 0; next < reached.size(); ++next) {
        std::vector<int> followers;
        if (database.query_int_list(
                {core::text_printf("select ide from %s where canorilin=? and coalesce(canoriant,0)=0", table),
                 reached[next]},
                followers) != 0)
            return Status::failed;
        for (int follower : followers) {
            if (std::ranges::find(reached, follower) != reached.end())
                continue;
            reached.push_back(follower);
            if (database.execute_sql(
                    {core::text_printf("update %s set canoriori=coalesce(canoriori,0)+? where ide=?", table),
                     difference, follower}) != 0)
                return Status::failed;
        }
    }
    return Status::done;
}

} // namespace

// A line without production stays so, and a sum that somebody has typed stays as it is.
bool DocumentLine::has_usual_production() const
{
    return !(is_zero(impproori) && is_zero(imppropar)) &&
           is_same(impproori, previous_production_amount() + imppropar);
}

// Those that count on a line. Whoever changes one of their certifications now is waited for.
Status Document::read_later_lines(int line, database::ValueRows& followers)
{
    const database::Statement query{
        core::text_printf("select ide,docide,impproori,imppropar from %s"
                          " where canorilin=? and docide<>? and coalesce(impproant,0)=0",
                          table_name("pro")),
        line, header.ide};
    if (database_.query_values(query, followers) != 0)
        return Status::failed;
    bool is_final = true;
    for (const auto& follower : followers) {
        const int certification = follower[1].to_int();
        if (!later_production_.try_emplace(certification, 0).second)
            continue;
        is_final = false;
        if (database_.execute_sql({"update con set tip=tip where ide=?", certification}) != 0)
            return Status::failed;
    }
    return is_final || database_.query_values(query, followers) == 0 ? Status::done : Status::failed;
}

Status Document::pass_on_production(const DocumentLine& line, double former, double now)
{
    struct Reached {
        int line;
        double former;
    };
    const double growth = now - former;
    std::vector<Reached> reached{{line.ide, former}};
    for (std::size_t next = 0; next < reached.size() && !is_zero(growth); ++next) {
        const Reached before = reached[next];
        database::ValueRows followers;
        if (!read_later_lines(before.line, followers))
            return Status::failed;
        for (const auto& follower : followers) {
            const int id = follower[0].to_int();
            const double production = follower[2].to_double();
            if (!is_same(production, before.former + follower[3].to_double()) ||
                std::ranges::find(reached, id, &Reached::line) != reached.end())
                continue;
            reached.push_back({id, production});
            later_production_[follower[1].to_int()] += growth;
            if (!line_table().write_column(id, "impproori", production + growth))
                return Status::failed;
        }
    }
    return Status::done;
}

Status DocumentLine::change_origin_quantity(double quantity)
{
    const Read<double> former = lock_origin_quantity(*this, ide);
    if (!former || !write({{"canoriori", quantity}}))
        return Status::failed;
    return !document_.counts_from_beginning() || is_same(quantity, *former)
               ? Status::done
               : pass_on_difference(*this, quantity - *former);
}

// The one before is locked first, as whoever corrects that one does it.
Status DocumentLine::renew_origin_quantity()
{
    return canorilin == 0 || lock_origin_quantity(*this, canorilin)
               ? change_origin_quantity(previous_quantity() + can)
               : Status::failed;
}

Status DocumentLine::release_followers()
{
    // Whoever changes one of them now counts from this line, until his change is stored.
    std::vector<int> documents;
    if (document_.database().query_int_list(
            {core::text_printf("select docide from %s where canorilin=?", document_.table_name("pro")), ide},
            documents) != 0 ||
        !dictionary::lock_concepts(document_.database(), {documents.begin(), documents.end()}))
        return Status::failed;
    const Read<double> before = canorilin != 0 ? lock_origin_quantity(*this, canorilin) : 0.0;
    if (!before || (document_.counts_from_beginning() && !change_origin_quantity(*before)))
        return Status::failed;
    if (document_.type() == document_type::work_certification &&
        !document_.pass_on_production(*this, impproori,
                                      document_.line_table().column(canorilin, "impproori").to_double()))
        return Status::failed;
    return document_.database().execute_sql(
        {core::text_printf("update %s set canorilin=? where canorilin=?", document_.table_name("pro")),
         canorilin, ide});
}

double DocumentLine::previous_quantity() const
{
    return value_before(*this, canoriant, "canoriori");
}

double DocumentLine::previous_amount() const
{
    return value_before(*this, imporiant, "imporiori");
}

double DocumentLine::previous_production_amount() const
{
    return value_before(*this, impproant, "impproori");
}

Status DocumentLine::set_origin_quantity(double quantity)
{
    return document_.store_change([&] {
        return change_origin_quantity(quantity) ? document_.compute_document_totals() : Status::failed;
    });
}

Status DocumentLine::set_imporiori(double amount, int origin_line)
{
    return document_.store_change([&] {
        return remove_discount() ? save_and_total(*this, {{"imporiori", amount}}, origin_line)
                                 : Status::failed;
    });
}

Status DocumentLine::set_impproori(double amount, bool recompute_partial, int origin_line)
{
    return document_.store_change([&] {
        ColumnValues values{{"impproori", amount}};
        if (origin_line != 0)
            canorilin = origin_line; // which says what came before
        if (recompute_partial)
            values.set("imppropar", amount - previous_production_amount());
        return save_and_total(*this, values, origin_line);
    });
}

Status DocumentLine::set_imppropar(double amount, bool recompute_origin)
{
    return document_.store_change([&] {
        ColumnValues values{{"imppropar", amount}};
        if (recompute_origin)
            values.set("impproori", previous_production_amount() + amount);
        return save_and_total(*this, values, 0);
    });
}

Status DocumentLine::set_impprooridiv(double amount, int origin_line)
{
    return save_and_total(
        *this, {{"impprooridiv", amount}, {"impproori", in_own_currency(document_, amount)}}, origin_line);
}

Status DocumentLine::set_imppropardiv(double amount)
{
    return save_and_total(*this,
                          {{"imppropardiv", amount}, {"imppropar", in_own_currency(document_, amount)}}, 0);
}

} // namespace business
