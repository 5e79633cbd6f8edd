#include "business/amounts.hpp"
#include "business/documents/document.hpp"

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
    return line.document().store_change(
        [&] { return line.save(values) ? line.document().compute_document_totals() : Status::failed; });
}

// The line's own value, else what the line before it comes to now.
double value_before(const DocumentLine& line, double own, std::string_view column)
{
    if (!is_zero(own) || line.canorilin == 0)
        return own;
    return line.document().line_table().column(line.canorilin, column).to_double();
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

Status DocumentLine::set_origin_quantity(double quantity)
{
    return save_and_total(*this, {{"canoriori", quantity}}, 0);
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
