#include "business/documents/document.hpp"

#include "business/amounts.hpp"
#include "business/documents/faceb2b.hpp"
#include "business/documents/product_companions.hpp"
#include "business/features.hpp"
#include "business/stock/product_locks.hpp"
#include "core/dates/date.hpp"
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

int read_entity(CompanyDatabase& database, int id, Entity& entity)
{
    Cvar type, code, description;
    database::DbCursor row{database};
    if (database.table("con").read_by_id(id, "tip,cod,res", {&type, &code, &description}) != 0 ||
        dictionary::read_concept_subtype_record(database, id, row) != 0)
        return -1;
    read_record(entity, row, entity_columns);
    entity.ide = id;
    entity.tip = type.to_int();
    entity.cod = code.to_text();
    entity.res = description.to_text();
    return 0;
}

void set_address(ColumnValues& changes, int block, std::string_view name, std::string_view contact,
                 std::string_view address)
{
    changes.set(text_printf("diremp%d", block), name);
    changes.set(text_printf("dircon%d", block), contact);
    changes.set(text_printf("dirdir%d", block), address);
}

// The first contact whose name goes on documents, with the title where people want it: "Sra. Gil".
int contact_of(Document& document, int entity, std::string& contact)
{
    Cvar name, title;
    if (document.database().query_row({"select c.res,t.res from concnt c left join auxtra t on t.ide=c.traide"
                                       " where c.conide=? and c.condoc=1 order by c.pos",
                                       entity},
                                      {&name, &title}) != 0)
        return -1;
    contact = name.to_text();
    if (document.parameter("ges_cnttra") != 0 && !contact.empty() && !title.to_text().empty())
        contact = text_printf("%s %s", title.to_text(), contact);
    return 0;
}

int take_identity(Document& document, const Entity& entity, ColumnValues& changes)
{
    std::string contact;
    if (contact_of(document, entity.ide, contact) != 0)
        return -1;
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
    return 0;
}

// Nobody is charged or paid through the account of the entity that the document had before.
void forget_bank(Document& document, ColumnValues& changes)
{
    if (document.parameter("cyp_concpa") != 0) {
        for (std::string_view column :
             {"cpapai", "cpaban", "cpasuc", "cpaswi", "cpadiv", "cpacue1", "cpacue2"})
            changes.set(column, "");
        changes.set("cpatip", Cvar{});
        return;
    }
    for (std::string_view column : {"banban", "bansuc", "bantipide"})
        changes.set(column, 0);
    for (std::string_view column : {"bandig", "bancue", "ban"})
        changes.set(column, "");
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

// Where the customer receives goods and where it pays.
int take_addresses(Document& document, int entity, ColumnValues& changes)
{
    if (!document.is_sales_side())
        return 0;
    ValueRows rows;
    if (document.database().query_values(
            {"select tipenv,tippag,diremp,dir from condir where conide=? order by pos", entity}, rows) != 0)
        return -1;
    for (int block : {2, 3}) {
        auto row = std::ranges::find_if(rows, [&](const auto& row) { return row[block - 2].to_bool(); });
        if (row == rows.end())
            set_address(changes, block, "", "", "");
        else
            set_address(changes, block, (*row)[2].to_text(), "", (*row)[3].to_text());
    }
    return 0;
}

// Public administrations say by codes who manages, receives, pays and proposes an invoice.
int entity_administration_codes(CompanyDatabase& database, const Entity& entity, ColumnValues& changes)
{
    constexpr int codes = 4;
    for (int n = 1; n <= codes; ++n) {
        changes.set(text_printf("cadcod%d", n), "");
        changes.set(text_printf("caddir%d", n), 0);
    }
    if (!entity.aapp && !entity.envb2b)
        return 0;
    ValueRows rows;
    if (database.query_values(
            {"select ide,admtip,admcod from condir where conide=? and admtip between 1 and ?"
             " order by pos desc", // so that the first one of a kind stays
             entity.ide, codes},
            rows) != 0)
        return -1;
    for (const auto& row : rows) {
        changes.set(text_printf("cadcod%d", row[1].to_int()), row[2]);
        changes.set(text_printf("caddir%d", row[1].to_int()), row[0]);
    }
    return 0;
}

int add_default_product(Document& document, int product)
{
    if (product == 0 ||
        std::ranges::any_of(document.lines, [&](const auto& line) { return line->proide == product; }))
        return 0;
    return document.add_line() == 0 ? document.lines.back()->replace_product(product, 0) : -1;
}

int add_entity_surcharges(Document& document, int entity)
{
    ValueRows rows;
    if (document.database().query_values(
            {"select recide,valpor,cueide from entrec where conide=? order by pos", entity}, rows) != 0)
        return -1;
    for (const auto& row : rows) {
        int concept_id = row[0].to_int();
        double rate = row[1].to_double();
        int account = row[2].to_int();
        if (std::ranges::any_of(document.surcharges,
                                [&](const auto& surcharge) { return surcharge->recide == concept_id; }))
            continue;
        if (document.add_surcharge() != 0)
            return -1;
        DocumentSurcharge& surcharge = *document.surcharges.back();
        if (surcharge.set_concept(concept_id) != 0 ||
            (account != 0 && surcharge.set_column("cueide", account) != 0) ||
            (!is_zero(rate) && surcharge.set_percentage(rate) != 0))
            return -1;
    }
    return 0;
}

int take_currency(Document& document, const std::string& currency)
{
    if (currency.empty() || !document.lines.empty() ||
        document.parameter(document.is_sales_side() ? "divisas_docv" : "divisas_docc") == 0)
        return 0;
    bool by_record_date = !document.is_sales_side() && document.parameter("divisas_doccfec") != 0;
    int date =
        by_record_date ? document.cache().get("con", "fec", document.header.ide).to_int() : document.date();
    if (date != 0 && document.parameter("divisas_fecant") != 0)
        date = date_add(date, -1);
    const core::Read<double> rate =
        dictionary::currency_rate_at(document.database(), currency, date, document.cache());
    return rate ? document.set_currency(*rate, currency) : -1;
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

int take_vat(Document& document, int vat)
{
    for (const auto& line : document.lines)
        if (vat != 0 && line->ivaide != vat && line->set_vat(vat) != 0)
            return -1;
    return 0;
}

int offer_to_faceb2b(Document& document, const Entity& entity)
{
    if (document.type() != document_type::sales_invoice || entity.ide == 0 ||
        (!query_feature("e2") && !query_feature("e0")))
        return 0;
    FACeB2BData data;
    return load_faceb2b_data(document.database(), document.header.ide, data) == 0
               ? prepare_faceb2b_data(document.database(), data, entity.envb2b)
               : -1;
}

// The surcharge, such as carriage, that comes with a dispatch method.
struct DispatchSurcharge {
    int surcharge = 0; // 0: none
    double amount = 0;
};

int read_dispatch_surcharge(CompanyDatabase& database, int method, DispatchSurcharge& result)
{
    Cvar code, amount;
    if (database.table("auxeio").read_by_id(method, "reccod,can", {&code, &amount}) != 0)
        return -1;
    const core::Read<int> surcharge =
        dictionary::find_concept_by_code(database, code.to_text(), dictionary::type_code::surcharge);
    if (!surcharge)
        return -1;
    result = {*surcharge, amount.to_double()};
    return 0;
}

int take_header(Document& document, const Entity& entity)
{
    ColumnValues changes;
    if (take_identity(document, entity, changes) != 0 || take_addresses(document, entity.ide, changes) != 0 ||
        entity_administration_codes(document.database(), entity, changes) != 0)
        return -1;
    take_agent_and_cost_centre(document, entity, changes);
    if (entity.ide != document.header.entide)
        forget_bank(document, changes);
    if (document.save_derived_columns(changes) != 0 ||
        (entity.almide != 0 && document.set_warehouse(entity.almide) != 0) ||
        document.set_document_payment() != 0)
        return -1;
    return take_currency(document, entity.divcod);
}

// Deliveries move all their goods anew. The other documents write to products only for new lines.
int lock_all_products(const Document& document, int default_product)
{
    std::vector<int> products;
    if (collect_products(document, default_product, products) != 0)
        return -1;
    return document.moves_stock()
               ? lock_document_products(document.database(), document.type(), document.header.ide, products)
               : lock_products(document.database(), products);
}

int take_entity(Document& document, const Entity& entity, int vat)
{
    if (lock_all_products(document, entity.prodef) != 0)
        return -1;
    if (take_header(document, entity) != 0 || add_default_product(document, entity.prodef) != 0 ||
        add_entity_surcharges(document, entity.ide) != 0 || take_vat(document, vat) != 0 ||
        offer_to_faceb2b(document, entity) != 0 || document.compute_document_totals() != 0 ||
        (entity.eioide != 0 && document.set_dispatch_method(entity.eioide) != 0))
        return -1;
    return document.moves_stock() ? document.refresh_stock_effects() : 0;
}

} // namespace

int Document::set_document_entity(int id)
{
    if (!is_loaded())
        return error_text("E0802181271");
    return store_change([&] {
        Entity entity;
        if (!hold_concept(database_, id) || read_entity(database_, id, entity) != 0)
            return -1;
        const Read<int> vat =
            entity.ivaide == 0
                ? 0
                : dictionary::vat_for_line(database_, trade(), {.entity = id, .date = date()}, cache_);
        if (!vat)
            return -1;
        const Read<VatAnswer> answer = ask_for_vat(*this, *vat);
        if (!answer || *answer == VatAnswer::cancel)
            return answer ? 0 : -1;
        if (header.entide != 0 && header.entide != id && forget_entity(*vat) != 0)
            return -1;
        return take_entity(*this, entity, *answer == VatAnswer::update_lines ? *vat : 0);
    });
}

int Document::set_dispatch_method(int method)
{
    DispatchSurcharge before, now;
    if (read_dispatch_surcharge(database_, header.eioide, before) != 0 ||
        read_dispatch_surcharge(database_, method, now) != 0)
        return -1;
    return store_change([&] {
        auto old = std::ranges::find_if(surcharges, [&](const auto& surcharge) {
            return before.surcharge != 0 && surcharge->recide == before.surcharge;
        });
        if (old != surcharges.end() &&
            delete_surcharge(static_cast<int>(old - surcharges.begin()), true) != 0)
            return -1;
        if (set_header_field("eioide", method) != 0)
            return -1;
        if (now.surcharge == 0)
            return 0;
        if (add_surcharge() != 0 || surcharges.back()->set_concept(now.surcharge) != 0)
            return -1;
        return is_zero(now.amount) ? 0 : surcharges.back()->set_amount(now.amount);
    });
}

} // namespace business
