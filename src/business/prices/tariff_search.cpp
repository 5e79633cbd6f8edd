#include "business/prices/tariff_search.hpp"

#include "business/amounts.hpp"
#include "business/record_fields.hpp"
#include "core/dates/date.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/wildcards.hpp"
#include "database/records/lookup_cache.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/prices.hpp"

namespace business {

using namespace core;
using database::Statement;
using dictionary::Trade;
namespace type_code = dictionary::type_code;

namespace {

// Framework agreements, which have tariffs of their own.
constexpr int customer_agreement = 700;
constexpr int supplier_agreement = 701;

constexpr RecordField<TariffRow> tariff_fields[] = {
    {"ide", &TariffRow::ide},
    {"res", &TariffRow::res},
    {"formul", &TariffRow::formul},
    {"dto", &TariffRow::dto},
    {"tipdto", &TariffRow::tipdto},
    {"tarpri", &TariffRow::tarpri},
    {"taride", &TariffRow::taride},
    {"noaplrec", &TariffRow::noaplrec},
    {"tarext", &TariffRow::tarext},
    {"pac", &TariffRow::pac},
    {"propromo", &TariffRow::propromo},
    {"ent", &TariffRow::ent},
    {"pro", &TariffRow::pro},
    {"obr", &TariffRow::obr},
    {"almide", &TariffRow::almide},
    {"fampro", &TariffRow::fampro},
    {"fament", &TariffRow::fament},
    {"fampromas", &TariffRow::fampromas},
    {"famentmas", &TariffRow::famentmas},
    {"can", &TariffRow::can},
    {"fecini", &TariffRow::fecini},
    {"fecfin", &TariffRow::fecfin},
    {"nueusa", &TariffRow::nueusa},
    {"divcod", &TariffRow::divcod},
    {"tipfac", &TariffRow::tipfac},
    {"canlea", &TariffRow::canlea},
    {"numcuo", &TariffRow::numcuo},
    {"formul1", &TariffRow::formul1},
    {"formul2", &TariffRow::formul2},
    {"formul3", &TariffRow::formul3},
    {"formul4", &TariffRow::formul4},
};

bool matches(std::string_view code, std::string_view pattern)
{
    return pattern.empty() || pattern_compare(str_upper(code), str_upper(pattern)) == 0;
}

// It says which price formulas start from, whosever tariffs they are.
Trade document_trade(int type)
{
    return is_one_of(type, type_code::rental_contract, customer_agreement) ? Trade::sales : trade_of(type);
}

class TariffSearch {
public:
    TariffSearch(CompanyDatabase& database, PriceQuestion& question)
        : database_(database)
        , question_(question)
        , table_(tariff_table(question))
        , trade_(table_ == "tarprv" ? Trade::purchases : Trade::sales)
    {
    }

    Read<std::vector<Tariff>> find()
    {
        std::vector<Tariff> tariffs;
        if (!read_customer() || !read_families() || !fix_date() || !read_rows(tariffs))
            return Read<std::vector<Tariff>>::failed();
        TariffFormulas formulas{database_, question_, document_trade(question_.document_type)};
        for (Tariff& tariff : tariffs) {
            const Read<double> rate = exchange_rate(tariff);
            if (!rate || !evaluate(tariff, formulas, *rate) || !raise_price(tariff))
                return Read<std::vector<Tariff>>::failed();
        }
        return tariffs;
    }

private:
    static std::string_view tariff_table(const PriceQuestion& question)
    {
        int type = question.document_type;
        if (is_one_of(type, customer_agreement, supplier_agreement))
            return type == customer_agreement ? "tarcli" : "tarprv";
        switch (price_side(question)) {
        case PriceSide::rentals:
            return "taralq";
        case PriceSide::purchases:
            return "tarprv";
        default:
            return is_one_of(type, type_code::rental_report, type_code::rental_contract) ? "taralq"
                                                                                         : "tarcli";
        }
    }

    // Each product, and each currency, has prices of its own to start from.
    Status evaluate(Tariff& tariff, TariffFormulas& formulas, double rate)
    {
        const bool has_own_product = !question_.products.empty() && tariff.pro != 0;
        if (!has_own_product && rate == question_.exchange_rate)
            return formulas.evaluate(tariff.formul, tariff.dto, tariff.price);
        PriceQuestion question = question_;
        question.exchange_rate = rate;
        if (has_own_product)
            question.product = tariff.pro;
        if (!TariffFormulas{database_, question, document_trade(question.document_type)}.evaluate(
                tariff.formul, tariff.dto, tariff.price))
            return Status::failed;
        if (rate != question_.exchange_rate) // who asks for any currency gets the company's own
            for (double* price : {&tariff.price.net, &tariff.price.gross})
                *price = round_to_decimals(database_.price_decimals(), *price * rate);
        return Status::done;
    }

    // Customers may have the tariffs of another one, and pay more the later they pay.
    Status read_customer()
    {
        if (trade_ == Trade::purchases || question_.entity <= 0)
            return Status::done;
        Cvar uses_group, group, is_raised, days, skips_extraordinary;
        if (!database_.table("cli").read_by_id(
                question_.entity, "targru,crecedide,tipincpre,diaincpre,notarext",
                {&uses_group, &group, &is_raised, &days, &skips_extraordinary}))
            return Status::failed;
        if (uses_group.to_bool() && group.to_int() != 0)
            question_.entity = group.to_int();
        if (is_raised.to_bool())
            increase_ =
                1 + database_.parameters().get_parameter_double("ges_tarinc") * days.to_double() / 3000;
        skips_extraordinary_ = skips_extraordinary.to_bool();
        return Status::done;
    }

    Status read_families()
    {
        Cvar of_entity, of_product;
        if (question_.entity > 0 &&
            !dictionary::read_concept_subtype_column(database_, question_.entity, "taride", of_entity))
            return Status::failed;
        if (!database_.table("pro").read_column(question_.product, "linide", of_product))
            return Status::failed;
        entity_family_ = of_entity.to_int();
        product_family_ = of_product.to_int();

        has_families_by_product_ = database_.parameters().get_parameter_int("ges_tarfammul") != 0;
        if (trade_ == Trade::purchases || question_.entity <= 0 || !has_families_by_product_)
            return Status::done;
        std::vector<int> families;
        if (database_.query_int_list(
                {"select fament from entfam where conide=? and fampro=? order by pos desc", question_.entity,
                 product_family_},
                families) != 0)
            return Status::failed;
        if (product_family_ == 0)
            other_entity_families_ = families;
        else if (!families.empty() && families.front() != 0)
            entity_family_ = families.front();
        return Status::done;
    }

    Status fix_date()
    {
        if (question_.work <= 0 || question_.date == 0)
            return Status::done;
        Cvar is_fixed, date;
        if (!database_.table("obr").read_by_id(
                question_.work, trade_ == Trade::sales ? "tarventip,tarvenfec" : "tarcomtip,tarcomfec",
                {&is_fixed, &date}))
            return Status::failed;
        if (is_fixed.to_bool() && date.to_int() != 0)
            question_.date = date.to_int();
        return Status::done;
    }

    Statement entity_condition() const
    {
        if (question_.entity == any_entity)
            return {""};
        Statement condition{" and ((t.ent=0 and t.fament=0)"};
        if (question_.entity > 0)
            condition.add(" or t.ent=?", question_.entity);
        if (entity_family_ > 0)
            condition.add(" or t.fament=?", entity_family_);
        for (int family : other_entity_families_)
            if (family != 0)
                condition.add(" or (t.fament=? and t.fampro=0)", family);
        return condition.add(")");
    }

    Statement product_condition() const
    {
        if (!question_.products.empty()) {
            Statement condition{" and t.pro in (0"};
            for (int product : question_.products)
                condition.add(text_printf(",%d", product));
            return condition.add(")");
        }
        Statement condition{" and ((t.pro=0 and t.fampro=0)"};
        if (question_.product > 0)
            condition.add(" or t.pro=?", question_.product);
        if (product_family_ > 0)
            condition.add(" or t.fampro=?", product_family_);
        return condition.add(")");
    }

    Statement rental_condition() const
    {
        Statement condition{""};
        if (table_ != "taralq")
            return condition;
        if (question_.rental_invoicing >= 0)
            condition.add(" and t.tipfac=?", question_.rental_invoicing);
        if (question_.rental_term >= 0)
            condition.add(question_.rental_invoicing == 0 ? " and t.canlea=?" : " and t.numcuo=?",
                          question_.rental_term);
        return condition;
    }

    Statement tariff_conditions() const
    {
        Statement conditions{""};
        if (question_.date != 0)
            conditions.add(" and t.fecini<=? and (t.fecfin=0 or t.fecfin>=?)", question_.date,
                           question_.date);
        if (question_.document_type == customer_agreement)
            return conditions.add(" and t.amcide=?", question_.agreement);
        if (question_.document_type == supplier_agreement)
            return conditions.add(" and t.ampide=?", question_.agreement);
        conditions.add(entity_condition()).add(product_condition()).add(rental_condition());
        if (question_.work >= 0)
            conditions.add(" and t.obr in (0,?)", question_.work);
        if (question_.warehouse > 0)
            conditions.add(" and t.almide in (0,?)", question_.warehouse);
        if (question_.new_or_used >= 0)
            conditions.add(" and t.nueusa=?", question_.new_or_used);
        if (!question_.currency)
            return conditions;
        if (dictionary::is_own_currency(database_, *question_.currency))
            return conditions.add(" and coalesce(t.divcod,'') in ('',?)",
                                  database_.parameters().get_parameter_text("divisa_divbas"));
        return conditions.add(" and t.divcod=?", *question_.currency);
    }

    Status read_rows(std::vector<Tariff>& tariffs)
    {
        Statement query{text_printf("select t.*,a.noaplrec,a.tarext from %s t "
                                    "left join auxtar a on a.ide=t.taride where t.taresp<>1",
                                    table_)};
        query.add(database_.company_filter("t")).add(tariff_conditions()).add(" order by t.ide");
        database::DbCursor row{database_};
        if (row.open_cursor(query) != 0)
            return Status::failed;
        for (; !row.at_end(); row.move_next()) {
            Tariff tariff;
            read_record<TariffRow>(tariff, row, tariff_fields);
            if (skips_extraordinary_ && tariff.tarext != 0)
                continue;
            bool is_meant = true;
            if (!check_patterns(tariff, is_meant))
                return Status::failed;
            if (is_meant)
                tariffs.push_back(std::move(tariff));
        }
        return Status::done;
    }

    Status check_patterns(const Tariff& tariff, bool& is_meant)
    {
        Cvar code;
        auto check = [&](std::string_view pattern, std::string_view families, int family) {
            if (pattern.empty() || !is_meant)
                return Status::done;
            if (family != 0 && !cache_.lookup(families, "cod", family, code))
                return Status::failed;
            is_meant = matches(family == 0 ? "" : code.to_text(), pattern);
            return Status::done;
        };
        std::string_view entity_families = trade_ == Trade::sales ? "auxtarcli" : "auxtarprv";
        if (question_.entity > 0 && !check(tariff.famentmas, entity_families, entity_family_))
            return Status::failed;
        return question_.product > 0 ? check(tariff.fampromas, "auxprolin", product_family_) : Status::done;
    }

    // Tariffs without surcharges keep the price that they say; those of rentals always follow.
    bool keeps_price(const Tariff& tariff) const { return table_ == "tarcli" && tariff.noaplrec != 0; }

    // That of the currency in which a tariff gives its price.
    Read<double> exchange_rate(const Tariff& tariff)
    {
        if (question_.currency || dictionary::is_own_currency(database_, tariff.divcod) ||
            keeps_price(tariff))
            return question_.exchange_rate;
        const Read<double> rate = dictionary::currency_rate_at(
            database_, tariff.divcod, question_.date != 0 ? question_.date : date_today_cached(), cache_);
        return rate && is_zero(*rate) ? question_.exchange_rate : rate;
    }

    Status raise_price(Tariff& tariff)
    {
        double factor = tariff.noaplrec != 0 ? 1 : increase_;
        if (has_families_by_product_ && tariff.fament != 0 && tariff.fampro != 0 && !keeps_price(tariff)) {
            Cvar increase;
            if (database_.query_scalar({"select porinc from entfam where conide=? and fampro=? and fament=? "
                                        "order by pos desc",
                                        question_.entity, tariff.fampro, tariff.fament},
                                       increase) != 0)
                return Status::failed;
            factor *= 1 + increase.to_double();
        }
        tariff.price.net *= factor;
        tariff.price.gross *= factor;
        return Status::done;
    }

    CompanyDatabase& database_;
    PriceQuestion& question_;
    std::string_view table_;
    Trade trade_;
    database::LookupCache cache_{database_};

    double increase_ = 1;
    bool skips_extraordinary_ = false;
    bool has_families_by_product_ = false;
    int entity_family_ = 0;
    int product_family_ = 0;
    std::vector<int> other_entity_families_; // that count for tariffs of any product
};

} // namespace

PriceSide price_side(const PriceQuestion& question)
{
    if (question.side != PriceSide::of_document)
        return question.side;
    return document_trade(question.document_type) == Trade::sales ? PriceSide::sales : PriceSide::purchases;
}

Read<std::vector<Tariff>> find_tariff(CompanyDatabase& database, PriceQuestion question)
{
    if (question.entity == 0 && question.product == 0 && question.products.empty())
        return std::vector<Tariff>{};
    return TariffSearch{database, question}.find();
}

} // namespace business
