#include "business/amounts.hpp"
#include "business/documents/surcharge_amounts.hpp"
#include "business/documents/vat_breakdown.hpp"
#include "business/prices/tariffs.hpp"
#include "business/works/coefficients.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"

namespace business {

using namespace core;
using namespace surcharge_class;

namespace {

constexpr int typed_vat = 1; // values of column cuoman
constexpr int typed_amount = 2;

constexpr std::pair<std::string_view, double DocumentHeader::*> total_columns[] = {
    {"impbru", &DocumentHeader::impbru},       {"impnet", &DocumentHeader::impnet},
    {"impdes", &DocumentHeader::impdes},       {"imprec", &DocumentHeader::imprec},
    {"totbas", &DocumentHeader::totbas},       {"totiva", &DocumentHeader::totiva},
    {"totdoc", &DocumentHeader::totdoc},       {"tot", &DocumentHeader::tot},
    {"totpag", &DocumentHeader::totpag},       {"pes", &DocumentHeader::pes},
    {"volum", &DocumentHeader::volum},         {"totbasdiv", &DocumentHeader::totbasdiv},
    {"totivadiv", &DocumentHeader::totivadiv}, {"totdocdiv", &DocumentHeader::totdocdiv},
    {"totdiv", &DocumentHeader::totdiv},       {"totpagdiv", &DocumentHeader::totpagdiv},
    {"totproori", &DocumentHeader::totproori}, {"totpropar", &DocumentHeader::totpropar},
    {"totprcori", &DocumentHeader::totprcori}, {"totprcpar", &DocumentHeader::totprcpar},
};

// What is rented counts once for each day.
double units_of(const DocumentLine& line)
{
    return line.document().header.tipalq ? line.can * line.dias : line.can;
}

bool counts(const DocumentLine& line)
{
    return line.lintip != 1 && line.lintip != 3; // texts
}

// What a document comes to in one currency. One in another than the company's has its totals in both,
// and what was settled in the company's is converted.
struct CurrencyTotals {
    VatBreakdown amounts;
    std::optional<double> rate; // none for the company's own
    double DocumentHeader::*base;
    double DocumentHeader::*vat;
    double DocumentHeader::*document;
    double DocumentHeader::*total;
    double DocumentHeader::*to_pay;

    bool is_own() const { return !rate; }
    double converted(double amount) const
    {
        return is_own() ? amount : amounts.rounded(is_zero(*rate) ? amount : amount / *rate);
    }
    VatAmounts converted(const VatAmounts& vat) const
    {
        return {converted(vat.vat), converted(vat.surcharge)};
    }
};

std::vector<CurrencyTotals> totals_by_currency(const Document& document)
{
    const DocumentHeader& header = document.header;
    const auto decimals = document.is_foreign() ? std::nullopt : std::optional{document.decimals().amount};
    std::vector<CurrencyTotals> totals{{{decimals, header.ivareq},
                                        {},
                                        &DocumentHeader::totbas,
                                        &DocumentHeader::totiva,
                                        &DocumentHeader::totdoc,
                                        &DocumentHeader::tot,
                                        &DocumentHeader::totpag}};
    if (document.is_foreign())
        totals.push_back({{document.currency_amount_decimals(), header.ivareq},
                          header.divcam,
                          &DocumentHeader::totbasdiv,
                          &DocumentHeader::totivadiv,
                          &DocumentHeader::totdocdiv,
                          &DocumentHeader::totdiv,
                          &DocumentHeader::totpagdiv});
    return totals;
}

// Computes the totals in this order, each step from what the ones before it found.
class DocumentTotals {
public:
    DocumentTotals(Document& document, bool recompute_lines)
        : document_(document)
        , recomputes_lines_(recompute_lines || document.header.tipalq)
        , currencies_(totals_by_currency(document))
    {
    }

    Status compute();
    Status compute_vat_only();

private:
    void weigh();
    Status add_line(DocumentLine& line);
    Status recompute_line(DocumentLine& line);
    VatAmounts vat_as_typed(const DocumentLine& line) const;
    Status add_charges_and_discounts();
    Status add_to_base(DocumentSurcharge& surcharge, double base, double& growth);
    void sum_up_bases();
    Status deduct_retentions();
    double retention_base(const DocumentSurcharge& surcharge);
    Status deduct_advances();
    Status clear_surcharges();
    Status add_production();
    Status save();

    VatRates rates_of(int vat) const;
    VatAmounts vat_of(double amount, const VatRates& rates) const
    {
        return currencies_.front().amounts.vat_of(amount, rates);
    }

    Document& document_;
    bool recomputes_lines_;
    bool has_typed_vat_ = false;
    std::vector<CurrencyTotals> currencies_; // the company's first
    DocumentHeader total_;
};

// A price in the currency counts there as it is.
double total_in_currency(const DocumentLine& line, const CurrencyTotals& currency)
{
    const double total = line.tardiv * units_of(line);
    return is_zero(total) ? currency.converted(line.tot)
                          : currency.amounts.rounded(apply_discount_chain(line.dto, -1, total));
}

Status store(DocumentLine& line, const VatAmounts& vat)
{
    if (is_same(line.ivacuo, vat.vat) && is_same(line.reqcuo, vat.surcharge))
        return Status::done;
    return line.save({{"ivacuo", vat.vat}, {"reqcuo", vat.surcharge}});
}

Status store(DocumentSurcharge& surcharge, double base, double amount, const VatAmounts& vat)
{
    if (is_same(surcharge.bas, base) && is_same(surcharge.cuo, amount) &&
        is_same(surcharge.ivacuo, vat.vat) && is_same(surcharge.reqcuo, vat.surcharge))
        return Status::done;
    return surcharge.save({{"bas", base}, {"cuo", amount}, {"ivacuo", vat.vat}, {"reqcuo", vat.surcharge}});
}

Status DocumentTotals::compute()
{
    weigh();
    for (const auto& line : document_.lines)
        if (counts(*line) && !add_line(*line))
            return Status::failed;
    bool is_certification = document_.type() == document_type::work_certification;
    if (is_certification && is_zero(total_.impnet)) {
        if (!clear_surcharges())
            return Status::failed;
    } else {
        if (!add_charges_and_discounts())
            return Status::failed;
        sum_up_bases();
        if (!deduct_retentions() || !deduct_advances())
            return Status::failed;
    }
    return (is_certification && !add_production()) ? Status::failed : save();
}

// Weights typed by hand stay.
void DocumentTotals::weigh()
{
    if (document_.keeps_weights) {
        total_.pes = document_.header.pes;
        total_.volum = document_.header.volum;
        return;
    }
    using namespace document_type;
    if (is_one_of(document_.type(), sales_offer, purchase_offer, work_certification))
        return;
    for (const auto& line : document_.lines) {
        total_.pes += line->product_value("pes").to_double() * line->can;
        total_.volum += line->product_value("dimvol").to_double() * line->can;
    }
}

Status DocumentTotals::add_line(DocumentLine& line)
{
    if (recomputes_lines_ && !recompute_line(line))
        return Status::failed;
    VatRates rates = rates_of(line.ivaide);
    const bool is_typed = line.cuoman == typed_vat;
    const VatAmounts vat = is_typed ? vat_as_typed(line) : vat_of(line.tot, rates);
    has_typed_vat_ |= is_typed;
    for (CurrencyTotals& currency : currencies_) {
        const double amount = currency.is_own() ? line.tot : total_in_currency(line, currency);
        currency.amounts.add(line.ivaide, amount, rates,
                             is_typed ? currency.converted(vat) : currency.amounts.vat_of(amount, rates));
    }
    total_.impbru += round_to_decimals(document_.decimals().amount, line.tar * units_of(line));
    total_.impnet += line.tot;
    return store(line, vat);
}

Status DocumentTotals::recompute_line(DocumentLine& line)
{
    if (line.cuoman == typed_amount) {
        bool has_changed_sign = (line.can * line.pre < 0) != (line.tot < 0);
        return has_changed_sign && !is_zero(line.tot) ? line.set_column("tot", -line.tot) : Status::done;
    }
    const double pre = line.pre, tot = line.tot, totdiv = line.totdiv;
    ColumnValues changes;
    if (!line.compute_line_amounts(line.tar, line.can, changes))
        return Status::failed;
    bool is_changed = !is_same(line.pre, pre) || !is_same(line.tot, tot) || !is_same(line.totdiv, totdiv);
    return is_changed ? line.save(changes) : Status::done;
}

// Typed in the document's currency, VAT follows the exchange rate.
VatAmounts DocumentTotals::vat_as_typed(const DocumentLine& line) const
{
    double old_rate = document_.loaded_exchange_rate;
    double new_rate = document_.header.divcam;
    auto exchanged = [&](double amount) {
        bool has_moved = document_.is_foreign() && !is_zero(old_rate) && !is_zero(new_rate);
        return has_moved ? new_rate * currencies_.back().amounts.rounded(amount / old_rate) : amount;
    };
    return {exchanged(line.ivacuo), exchanged(line.reqcuo)};
}

// Each one works on the net amount, or on what the ones before it have made of it.
Status DocumentTotals::add_charges_and_discounts()
{
    double base = total_.impnet;
    double growth = 0;
    for (const auto& surcharge : document_.surcharges) {
        if (!is_one_of(surcharge->reccla, charge, discount))
            continue;
        bool on_growth = surcharge->concept_value("aplant").to_bool() && !is_zero(growth);
        if (!add_to_base(*surcharge, on_growth ? total_.impnet + growth : base, growth))
            return Status::failed;
        if (surcharge->concept_value("aplsub").to_bool())
            base = total_.impnet + growth;
    }
    return Status::done;
}

Status DocumentTotals::add_to_base(DocumentSurcharge& surcharge, double base, double& growth)
{
    SurchargeAmount settled =
        surcharge_amount(surcharge, base_of_products(surcharge, ProductShare::amount, base));
    bool is_discount = surcharge.reccla == discount;
    (is_discount ? total_.impdes : total_.imprec) += settled.amount;
    double amount = is_discount ? -settled.amount : settled.amount;
    growth += amount;

    VatRates rates = rates_of(surcharge.ivaide);
    for (CurrencyTotals& currency : currencies_) {
        const double converted = currency.converted(amount);
        currency.amounts.add(surcharge.ivaide, converted, rates, currency.amounts.vat_of(converted, rates));
    }
    return store(surcharge, settled.base, settled.amount, vat_of(amount, rates));
}

void DocumentTotals::sum_up_bases()
{
    auto rounding = has_typed_vat_ || document_.vat_computed_per_line() ? VatBreakdown::Rounding::each_amount
                                                                        : VatBreakdown::Rounding::each_rate;
    double retained = 0;
    if (document_.has_line_retentions)
        for (const auto& line : document_.lines)
            retained += line->totimpret;
    for (const CurrencyTotals& currency : currencies_) {
        total_.*currency.base = currency.amounts.base() - currency.converted(retained);
        total_.*currency.vat = currency.amounts.vat(rounding);
        total_.*currency.document = total_.*currency.base + total_.*currency.vat;
    }
}

Status DocumentTotals::deduct_retentions()
{
    double deducted = 0;
    for (const auto& surcharge : document_.surcharges) {
        if (!is_one_of(surcharge->reccla, retention, retention_on_total, other_retention, retention_of_vat,
                       addition_on_total, deduction))
            continue;
        SurchargeAmount settled = surcharge_amount(*surcharge, retention_base(*surcharge));
        deducted += surcharge->reccla == addition_on_total ? -settled.amount : settled.amount;
        if (!store(*surcharge, settled.base, settled.amount, {surcharge->ivacuo, surcharge->reqcuo}))
            return Status::failed;
    }
    for (const CurrencyTotals& currency : currencies_)
        total_.*currency.total = total_.*currency.document - currency.converted(deducted);
    return Status::done;
}

double DocumentTotals::retention_base(const DocumentSurcharge& surcharge)
{
    double base = total_.totbas;
    if (is_one_of(surcharge.reccla, retention_on_total, addition_on_total) ||
        (is_one_of(surcharge.reccla, retention, deduction) && document_.parameter("recirptot") != 0))
        base = total_.totdoc;
    if (int vat = surcharge.concept_value("ivaretide").to_int();
        vat != 0 && surcharge.reccla == retention_of_vat) {
        base = 0;
        for (const auto& line : document_.lines)
            if (counts(*line) && line->ivaide == vat)
                base += line->tot;
    }
    return base_of_products(surcharge, ProductShare::part_of_base, base);
}

Status DocumentTotals::deduct_advances()
{
    double advanced = 0;
    for (const auto& surcharge : document_.surcharges) {
        if (!is_one_of(surcharge->reccla, advance, returned_advance))
            continue;
        SurchargeAmount settled = surcharge_amount(
            *surcharge, base_of_products(*surcharge, ProductShare::part_of_base, total_.tot));
        advanced += surcharge->reccla == returned_advance ? -settled.amount : settled.amount;
        if (!store(*surcharge, settled.base, settled.amount, {surcharge->ivacuo, surcharge->reqcuo}))
            return Status::failed;
    }
    for (const CurrencyTotals& currency : currencies_)
        total_.*currency.to_pay = total_.*currency.total - currency.converted(advanced);
    return Status::done;
}

// While a certification certifies nothing, its surcharges are only rates, and what was typed by hand.
Status DocumentTotals::clear_surcharges()
{
    total_.impnet = 0;
    for (const auto& surcharge : document_.surcharges)
        if (!store(*surcharge, has_typed_base(*surcharge) ? surcharge->bas : 0,
                   has_typed_amount(*surcharge) ? surcharge->cuo : 0, {}))
            return Status::failed;
    return Status::done;
}

// What a production comes to with the surcharges.
Read<double> charged_production(const Document& document, double production)
{
    CoefficientSet coefficients{document.database()};
    for (const auto& surcharge : document.surcharges) {
        if (is_one_of(surcharge->reccla, charge, discount))
            coefficients.entries.push_back({surcharge->concept_code(),
                                            surcharge->concept_description(),
                                            surcharge->valpor * 100,
                                            {},
                                            {}});
    }
    const Read<double> charged = coefficients.apply_coefficients(production);
    return charged ? round_to_decimals(document.decimals().amount, *charged) : charged;
}

Status DocumentTotals::add_production()
{
    for (const auto& line : document_.lines) {
        total_.totproori += line->impproori;
        total_.totpropar += line->imppropar;
    }
    const Read<double> from_origin = charged_production(document_, total_.totproori);
    const Read<double> of_period = charged_production(document_, total_.totpropar);
    if (!from_origin || !of_period)
        return Status::failed;
    total_.totprcori = *from_origin;
    total_.totprcpar = *of_period;
    return Status::done;
}

Status DocumentTotals::save()
{
    ColumnValues changes;
    for (const auto& [column, member] : total_columns)
        if (!is_same(total_.*member, document_.header.*member))
            changes.set(column, total_.*member);
    return document_.save_derived_columns(changes);
}

// Some invoices of customs and agents charge VAT alone, on amounts that others invoice.
Status DocumentTotals::compute_vat_only()
{
    if (document_.keeps_weights)
        weigh();
    for (const auto& line : document_.lines) {
        const bool is_typed = line->cuoman == typed_vat;
        const double vat = is_typed
                               ? line->ivacuo
                               : round_to_decimals(document_.decimals().amount, line->vat_rate() * line->tot);
        for (const CurrencyTotals& currency : currencies_) {
            const double charged = currency.is_own() || is_typed
                                       ? currency.converted(vat)
                                       : currency.amounts.rounded(line->vat_rate() * line->totdiv);
            total_.*currency.base += currency.is_own() ? line->tot : line->totdiv;
            for (auto total : {currency.vat, currency.document, currency.total, currency.to_pay})
                total_.*total += charged;
        }
        if (!store(*line, {vat, line->reqcuo}))
            return Status::failed;
    }
    total_.impbru = total_.impnet = total_.totiva;
    return save();
}

VatRates DocumentTotals::rates_of(int vat) const
{
    database::LookupCache& cache = document_.cache();
    double part = document_.parameter("ivabaspor") != 0 ? cache.get("iva", "porbas", vat).to_double() : 0;
    if (is_zero(part))
        part = 1;
    return {part * cache.get("iva", "iva", vat).to_double(), part * cache.get("iva", "req", vat).to_double()};
}

bool charges_vat_only(const Document& document)
{
    return document.type() == document_type::purchase_invoice &&
           is_one_of(document.header.cla, 1046, 1050, 1052, 1053) && is_in_peru(document.database());
}

} // namespace

Status Document::compute_document_totals(bool recompute_lines)
{
    if (!computes_totals)
        return Status::done;
    if (!is_loaded())
        return error_text("E0802181257");
    return store_change([&] {
        DocumentTotals totals{*this, recompute_lines};
        const Status status = charges_vat_only(*this) ? totals.compute_vat_only() : totals.compute();
        loaded_exchange_rate = header.divcam;
        return status;
    });
}

Status Document::total_later_production()
{
    for (const auto& [id, growth] : later_production_) {
        if (is_zero(growth))
            continue;
        Cvar former, work;
        Document later{database_}; // with no more than the surcharges need
        later.header.ide = id;
        later.header.tip = type();
        if (!table().read_by_id(id, "totproori,obride", {&former, &work}) || !later.read_surcharges())
            return Status::failed;
        later.header.obride = work.to_int();
        const double production = former.to_double() + growth;
        const Read<double> charged = charged_production(later, production);
        if (!charged || !later.save_derived_columns({{"totproori", production}, {"totprcori", *charged}}))
            return Status::failed;
    }
    return Status::done;
}

// A customer or supplier may say so, else the company does.
bool Document::vat_computed_per_line()
{
    int own = cache_.get(is_sales_side() ? "cli" : "prv", "caliva", header.entide).to_int();
    return (own > 0 ? own - 1 : parameter(is_sales_side() ? "fac_calivaven" : "fac_calivacom")) != 0;
}

} // namespace business
