#include "business/amounts.hpp"
#include "business/document.hpp"
#include "database/transaction_scope.hpp"

// Certifications are valued from the beginning of the work: a line knows the one before it, and what
// both amount to from the beginning (ori) and in its own period (par).
namespace business {

using database::TransactionScope;

namespace {

int save_and_total(DocumentLine& line, ColumnValues values, int origin_line)
{
    if (origin_line != 0)
        values.set("canorilin", origin_line);
    TransactionScope scope{line.document().database()};
    if (scope.begin_transaction() != 0 || line.save(values) != 0 ||
        line.document().compute_document_totals() != 0)
        return -1;
    return scope.commit_transaction();
}

// The line's own value, else that of the line before it.
double value_before(const DocumentLine& line, double own, std::string_view column)
{
    if (!is_zero(own) || line.canorilin == 0)
        return own;
    const Document& document = line.document();
    return document.cache().get(document.table_name("pro"), column, line.canorilin).to_double();
}

} // namespace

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

int DocumentLine::set_origin_quantity(double quantity)
{
    return save_and_total(*this, {{"canoriori", quantity}}, 0);
}

int DocumentLine::set_imporiori(double amount, int origin_line)
{
    TransactionScope scope{document_.database()};
    if (scope.begin_transaction() != 0 || remove_discount() != 0 ||
        save_and_total(*this, {{"imporiori", amount}}, origin_line) != 0)
        return -1;
    return scope.commit_transaction();
}

int DocumentLine::set_impproori(double amount, bool recompute_partial, int origin_line)
{
    ColumnValues values{{"impproori", amount}};
    if (recompute_partial) {
        // The line before it may be another one from now on.
        if (origin_line != 0)
            canorilin = origin_line;
        values.set("imppropar", amount - previous_production_amount());
    }
    return save_and_total(*this, values, origin_line);
}

int DocumentLine::set_imppropar(double amount, bool recompute_origin)
{
    ColumnValues values{{"imppropar", amount}};
    if (recompute_origin)
        values.set("impproori", previous_production_amount() + amount);
    return save_and_total(*this, values, 0);
}

int DocumentLine::set_impprooridiv(double amount, int origin_line)
{
    return save_and_total(*this, {{"impprooridiv", amount}, {"impproori", amount * document_.header.divcam}},
                          origin_line);
}

int DocumentLine::set_imppropardiv(double amount)
{
    return save_and_total(*this, {{"imppropardiv", amount}, {"imppropar", amount * document_.header.divcam}},
                          0);
}

} // namespace business
