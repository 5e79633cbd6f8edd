#include "business/documents/document.hpp"

#include "business/amounts.hpp"
#include "business/documents/document_addresses.hpp"
#include "business/documents/faceb2b.hpp"
#include "business/documents/product_companions.hpp"
#include "business/features.hpp"
#include "business/stock/product_locks.hpp"
#include "core/dates/date.hpp"
#include "core/temporarily.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_locks.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/prices.hpp"
#include "dictionary/taxes.hpp"

#include <algorithm>
#include <map>
#include <memory>

namespace business {

using namespace core;
using database::ValueRows;

namespace {

// What a customer or supplier gives to its documents.
struct Entity {
    int ide = 0;
    int tip = 0; // concept type
    std::string cod, res, raz, tipcif, cifpai, cif, dir, divcod;
    bool ivareq = false;
    bool aapp = false, envb2b = false; // a public administration; receives invoices through FACeB2B
    int cueide = 0, cenide = 0, almide = 0, delide = 0;
    int ageide = 0; // of a customer an agent, of a supplier an employee
    int eitide = 0, eioide = 0;
    int ivaide = 0; // a VAT of its own, for all that it buys or sells
    int prodef = 0; // product that its documents begin with
};

constexpr RecordField<Entity> entity_columns[] = {
    {"raz", &Entity::raz},       {"tipcif", &Entity::tipcif}, {"cifpai", &Entity::cifpai},
    {"cif", &Entity::cif},       {"dir", &Entity::dir},       {"divcod", &Entity::divcod},
    {"ivareq", &Entity::ivareq}, {"aapp", &Entity::aapp},     {"envb2b", &Entity::envb2b},
    {"cueide", &Entity::cueide}, {"cenide", &Entity::cenide}, {"almide", &Entity::almide},
    {"delide", &Entity::delide}, {"ageide", &Entity::ageide}, {"eitide", &Entity::eitide},
    {"eioide", &Entity::eioide}, {"prodef", &Entity::prodef}, {"ivaide", &Entity::ivaide},
};

Status read_entity(CompanyDatabase& database, int id, Entity& entity)
{
    Cvar type, code, description;
    database::DbCursor row{database};
    if (!database.table("con").read_by_id(id, "tip,cod,res", {&type, &code, &description}) ||
        !dictionary::read_concept_subtype_record(database, id, row))
        return Status::failed;
    read_record(entity, row, entity_columns);
    entity.ide = id;
    entity.tip = type.to_int();
    entity.cod = code.to_text();
    entity.res = description.to_text();
    return Status::done;
}

void set_address(ColumnValues& changes, int block, std::string_view name, std::string_view contact,
                 std::string_view address)
{
    changes.set(text_printf("diremp%d", block), name);
    changes.set(text_printf("dircon%d", block), contact);
    changes.set(text_printf("dirdir%d", block), address);
}

// The first contact whose name goes on documents, with the title where people want it: "Sra. Gil".
Status contact_of(Document& document, int entity, std::string& contact)
{
    Cvar name, title;
    if (document.database().query_row({"select c.res,t.res from concnt c left join auxtra t on t.ide=c.traide"
                                       " where c.conide=? and c.condoc=1 order by c.pos",
                                       entity},
                                      {&name, &title}) != 0)
        return Status::failed;
    contact = name.to_text();
    if (document.parameter("ges_cnttra") != 0 && !contact.empty() && !title.to_text().empty())
        contact = text_printf("%s %s", title.to_text(), contact);
    return Status::done;
}

Status take_identity(Document& document, const Entity& entity, ColumnValues& changes)
{
    std::string contact;
    if (!contact_of(document, entity.ide, contact))
        return Status::failed;
    std::string_view name = entity.raz.empty() ? entity.res : entity.raz;
    changes.set("entide", entity.ide);
    changes.set("entcod", entity.cod);
    changes.set("entres", name);
    if (entity.ide != 0) { // else the document keeps the tax id that somebody typed
        if (dictionary::uses_typed_tax_ids(document.database())) {
            changes.set("entciftip", entity.tipcif);
            changes.set("entcifpai", entity.cifpai);
            document.update_sii_flag(entity.cifpai, entity.cif);
        }
        changes.set("entcif", entity.cif);
    }
    changes.set("ivareq", entity.ivareq ? 1 : 0);
    changes.set("cueide", entity.cueide);
    changes.set("eitide", entity.eitide);
    changes.set("delide", entity.delide);
    set_address(changes, 1, name, contact, entity.dir);
    return Status::done;
}

void take_agent_and_cost_centre(const Document& document, const Entity& entity, ColumnValues& changes)
{
    const DocumentHeader& header = document.header;
    if (!document.is_sales_side()) {
        if (entity.ageide != 0 && entity.tip == dictionary::type_code::supplier)
            changes.set("empide", entity.ageide);
    } else if (entity.ageide != 0 && (header.obride == 0 || header.ageide == 0)) {
        changes.set("ageide", entity.ageide);
    }
    if (header.cenide == 0 && entity.cenide != 0)
        changes.set("cenide", entity.cenide);
}

// Goods for the site of a work go there, whoever the customer is.
Status take_addresses(const Document& document, int entity, ColumnValues& changes)
{
    if (!document.is_sales_side())
        return Status::done;
    for (AddressBlock block : {AddressBlock::delivery, AddressBlock::payment})
        if (!take_customer_address(document, entity, block, changes))
            return Status::failed;
    const int site = site_of_work(document);
    return site == document.header.almide ? document.take_delivery_address(site, changes) : Status::done;
}

// Public administrations say by codes who manages, receives, pays and proposes an invoice.
Status entity_administration_codes(CompanyDatabase& database, const Entity& entity, ColumnValues& changes)
{
    constexpr int codes = 4;
    for (int n = 1; n <= codes; ++n) {
        changes.set(text_printf("cadcod%d", n), "");
        changes.set(text_printf("caddir%d", n), 0);
    }
    if (!entity.aapp && !entity.envb2b)
        return Status::done;
    ValueRows rows;
    if (database.query_values(
            {"select ide,admtip,admcod from condir where conide=? and admtip between 1 and ?"
             " order by pos desc", // so that the first one of a kind stays
             entity.ide, codes},
            rows) != 0)
        return Status::failed;
    for (const auto& row : rows) {
        changes.set(text_printf("cadcod%d", row[1].to_int()), row[2]);
        changes.set(text_printf("caddir%d", row[1].to_int()), row[0]);
    }
    return Status::done;
}

Status add_default_product(Document& document, int product)
{
    if (product == 0 ||
        std::ranges::any_of(document.lines, [&](const auto& line) { return line->proide == product; }))
        return Status::done;
    return document.add_line() ? document.lines.back()->replace_product(product, 0) : Status::failed;
}

Status add_entity_surcharges(Document& document, int entity)
{
    ValueRows rows;
    if (document.database().query_values(
            {"select recide,valpor,cueide from entrec where conide=? order by pos", entity}, rows) != 0)
        return Status::failed;
    for (const auto& row : rows) {
        int concept_id = row[0].to_int();
        double rate = row[1].to_double();
        int account = row[2].to_int();
        if (std::ranges::any_of(document.surcharges,
                                [&](const auto& surcharge) { return surcharge->recide == concept_id; }))
            continue;
        if (!document.add_surcharge())
            return Status::failed;
        DocumentSurcharge& surcharge = *document.surcharges.back();
        if (!surcharge.set_concept(concept_id) ||
            (account != 0 && !surcharge.set_column("cueide", account)) ||
            (!is_zero(rate) && !surcharge.set_percentage(rate)))
            return Status::failed;
    }
    return Status::done;
}

Status take_currency(Document& document, const std::string& currency)
{
    if (dictionary::is_own_currency(document.database(), currency) || !document.lines.empty() ||
        document.parameter(document.is_sales_side() ? "divisas_docv" : "divisas_docc") == 0)
        return Status::done;
    bool by_record_date = !document.is_sales_side() && document.parameter("divisas_doccfec") != 0;
    int date =
        by_record_date ? document.cache().get("con", "fec", document.header.ide).to_int() : document.date();
    if (date != 0 && document.parameter("divisas_fecant") != 0)
        date = date_add(date, -1);
    const core::Read<double> rate =
        dictionary::currency_rate_at(document.database(), currency, date, document.cache());
    return rate ? document.set_currency(*rate, currency) : Status::failed;
}

// The buttons of the question, in their order.
enum class VatAnswer { update_lines, keep_lines, cancel };

// Whether lines that have another VAT take that of the entity.
Read<VatAnswer> ask_for_vat(const Document& document, int vat)
{
    auto has_another = [&](const auto& line) { return line->ivaide != 0 && line->ivaide != vat; };
    if (vat == 0 || document.owner == Owner::none || std::ranges::none_of(document.lines, has_another))
        return VatAnswer::update_lines;
    const std::string text = text_printf(
        "%s\n\n%s : %s",
        translate("Se ha detectado que la entidad tiene un tipo de IVA especial especificado en su ficha\n"
                  "¿Desea asignar el nuevo tipo de IVA a las líneas de detalle del documento?"),
        translate("Nuevo IVA"), dictionary::concept_code_and_description(document.database(), vat));
    auto put = [text] {
        return Cvar{ask_question(translate("Confirmación"), text,
                                 {translate("SI, actualizar lineas"), "#PN", "#PCA"})};
    };
    const Read<Cvar> button = document.ask({text, put});
    if (!button)
        return Read<VatAnswer>::failed();
    const auto answer = static_cast<VatAnswer>(button->to_int());
    return is_one_of(answer, VatAnswer::update_lines, VatAnswer::keep_lines) ? answer : VatAnswer::cancel;
}

Status take_vat(Document& document, int vat)
{
    const Temporarily totals_follow{document.computes_totals, false};
    for (const auto& line : document.lines)
        if (vat != 0 && line->ivaide != vat && !line->set_vat(vat))
            return Status::failed;
    return Status::done;
}

Status offer_to_faceb2b(Document& document, const Entity& entity)
{
    if (document.type() != document_type::sales_invoice || entity.ide == 0 ||
        (!query_feature("e2") && !query_feature("e0")))
        return Status::done;
    FACeB2BData data;
    return load_faceb2b_data(document.database(), document.header.ide, data)
               ? prepare_faceb2b_data(document.database(), data, entity.envb2b)
               : Status::failed;
}

// The surcharge, such as carriage, that comes with a dispatch method.
struct DispatchSurcharge {
    int surcharge = 0; // 0: none
    double amount = 0;
};

Status read_dispatch_surcharge(CompanyDatabase& database, int method, DispatchSurcharge& result)
{
    Cvar code, amount;
    if (!database.table("auxeio").read_by_id(method, "reccod,can", {&code, &amount}))
        return Status::failed;
    const core::Read<int> surcharge =
        dictionary::find_concept_by_code(database, code.to_text(), dictionary::type_code::surcharge);
    if (!surcharge)
        return Status::failed;
    result = {*surcharge, amount.to_double()};
    return Status::done;
}

Status take_header(Document& document, const Entity& entity)
{
    ColumnValues changes;
    if (!take_identity(document, entity, changes) || !take_addresses(document, entity.ide, changes) ||
        !entity_administration_codes(document.database(), entity, changes))
        return Status::failed;
    take_agent_and_cost_centre(document, entity, changes);
    if (entity.ide != document.header.entide)
        document.forget_account(changes); // nobody is charged or paid through that of the former one
    if (!document.save_header(changes) || (entity.almide != 0 && !document.set_warehouse(entity.almide)) ||
        !document.set_document_payment())
        return Status::failed;
    return take_currency(document, entity.divcod);
}

// Deliveries move all their goods anew. The other documents write to products only for new lines.
Status lock_all_products(const Document& document, int default_product)
{
    std::vector<int> products;
    if (!collect_products(document, default_product, products))
        return Status::failed;
    return document.moves_stock()
               ? lock_document_products(document.database(), document.type(), document.header.ide, products)
               : lock_products(document.database(), products);
}

// The documents that lines were made from, each read once for all of them.
class Sources {
public:
    // The line that one was first made from, null where it was made by itself or that line is gone.
    Status find_first(const DocumentLine& line, const DocumentLine*& first)
    {
        constexpr int longest_deal = 20;
        first = nullptr;
        const DocumentLine* made = &line;
        for (int length = 0; made && length < longest_deal; ++length) {
            if (!is_commercial_document_type(made->docoritip) || made->docoriide == 0)
                return Status::done;
            auto& source = documents_[made->docoriide];
            if (!source) {
                source = std::make_unique<Document>(line.document().database());
                int type = 0; // another one where it is gone
                if (!dictionary::read_concept_type(source->database(), made->docoriide, type) ||
                    (type == made->docoritip && !source->load_document(made->docoriide)))
                    return Status::failed;
            }
            const int index = source->line_index_by_id(made->linoriide);
            made = index < 0 ? nullptr : source->lines[index].get();
            first = made ? made : first;
        }
        return Status::done;
    }

    // Prices stay where nobody knows any longer what was agreed.
    Status for_each_price(const Document& document,
                          Status (DocumentLine::*change)(const DocumentLine* source))
    {
        for (const auto& line : document.lines) {
            const DocumentLine* first = nullptr;
            if (!find_first(*line, first))
                return Status::failed;
            if ((first || !line->comes_from_source()) && !((*line).*change)(first))
                return Status::failed;
        }
        return Status::done;
    }

private:
    std::map<int, std::unique_ptr<Document>> documents_;
};

// What the former customer or supplier gave to lines and surcharges is as the next one has it after the
// change; what was typed stays.
Status renew_parts_after(Document& document, const std::function<Status()>& change)
{
    std::vector<ColumnValues> of_lines;
    std::vector<int> of_surcharges;
    for (const auto& line : document.lines) {
        Read<ColumnValues> usual = line->usual_columns();
        if (!usual)
            return Status::failed;
        of_lines.push_back(*std::move(usual));
    }
    for (const auto& surcharge : document.surcharges) {
        const Read<int> usual = surcharge->usual_account();
        if (!usual)
            return Status::failed;
        of_surcharges.push_back(*usual);
    }
    if (!change())
        return Status::failed;
    for (std::size_t index = 0; index < of_lines.size(); ++index)
        if (!document.lines[index]->renew_usual_columns(of_lines[index]))
            return Status::failed;
    for (std::size_t index = 0; index < of_surcharges.size(); ++index) {
        DocumentSurcharge& surcharge = *document.surcharges[index];
        const Read<int> usual = surcharge.usual_account();
        if (!usual || (surcharge.cueide == of_surcharges[index] && surcharge.cueide != *usual &&
                       !surcharge.set_column("cueide", *usual)))
            return Status::failed;
    }
    return Status::done;
}

// Nobody pays the prices of another customer, or those of his supplier.
Status renew_prices(Document& document, Sources& sources)
{
    const Temporarily totals_follow{document.computes_totals, false};
    const Temporarily quantities_stay{document.updates_sources, false};
    if (document.header.entide == 0)
        return Status::done;
    return sources.for_each_price(document, &DocumentLine::renew_tariff_price);
}

Status renew_receiver(const Document& document, int former_customer)
{
    return document.type() == document_type::sales_invoice && former_customer != 0
               ? replace_faceb2b_customer(document.database(), document.header.ide, former_customer)
               : Status::done;
}

Status take_parts(Document& document, const Entity& entity, int vat)
{
    if (!add_default_product(document, entity.prodef) || !add_entity_surcharges(document, entity.ide) ||
        !take_vat(document, vat) || !offer_to_faceb2b(document, entity) ||
        !document.compute_document_totals() ||
        (entity.eioide != 0 && !document.set_dispatch_method(entity.eioide)))
        return Status::failed;
    return document.moves_stock() ? document.refresh_stock_effects() : Status::done;
}

} // namespace

Status take_customer_address(const Document& document, int customer, AddressBlock block,
                             ColumnValues& changes)
{
    const char* use = block == AddressBlock::delivery ? "tipenv" : "tippag";
    Cvar name, address;
    if (document.database().query_row(
            {text_printf("select diremp,dir from condir where conide=? and %s<>0 order by pos", use),
             customer},
            {&name, &address}) != 0)
        return Status::failed;
    set_address(changes, static_cast<int>(block), name.to_text(), "", address.to_text());
    return Status::done;
}

Status Document::set_document_entity(int id)
{
    if (!is_loaded())
        return error_text("E0802181271");
    return store_change([&] {
        Entity entity;
        if (!hold_concept(database_, id) || !read_entity(database_, id, entity))
            return Status::failed;
        const Read<int> vat =
            entity.ivaide == 0
                ? 0
                : dictionary::vat_for_line(database_, trade(), {.entity = id, .date = date()}, cache_);
        if (!vat)
            return Status::failed;
        const Read<VatAnswer> answer = ask_for_vat(*this, *vat);
        if (!answer || *answer == VatAnswer::cancel)
            return answer ? Status::done : Status::failed;
        const DocumentHeader former = header;
        auto take = [&] { return take_header(*this, entity); };
        auto replace = [&] {
            Sources sources;
            return (former.entide == 0 || forget_entity(*vat)) &&
                           sources.for_each_price(*this, &DocumentLine::note_offered_price) &&
                           renew_parts_after(*this, take) && lead_lines(former) &&
                           renew_prices(*this, sources) && renew_receiver(*this, former.entide)
                       ? Status::done
                       : Status::failed;
        };
        if (!lock_all_products(*this, entity.prodef) || !(former.entide != id ? replace() : take()))
            return Status::failed;
        return take_parts(*this, entity, *answer == VatAnswer::update_lines ? *vat : 0);
    });
}

Status Document::set_dispatch_method(int method)
{
    DispatchSurcharge before, now;
    if (!read_dispatch_surcharge(database_, header.eioide, before) ||
        !read_dispatch_surcharge(database_, method, now))
        return Status::failed;
    return store_change([&] {
        auto old = std::ranges::find_if(surcharges, [&](const auto& surcharge) {
            return before.surcharge != 0 && surcharge->recide == before.surcharge;
        });
        if (old != surcharges.end() && !delete_surcharge(static_cast<int>(old - surcharges.begin()), true))
            return Status::failed;
        if (!set_header_field("eioide", method))
            return Status::failed;
        if (now.surcharge == 0)
            return Status::done;
        if (!add_surcharge() || !surcharges.back()->set_concept(now.surcharge))
            return Status::failed;
        return is_zero(now.amount) ? Status::done : surcharges.back()->set_amount(now.amount);
    });
}

} // namespace business
