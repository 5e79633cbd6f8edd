#pragma once

#include "business/confirmations.hpp"
#include "business/decimals.hpp"
#include "business/document_types.hpp"
#include "business/documents/document_records.hpp"
#include "business/prices/tariffs.hpp"
#include "core/verdict.hpp"
#include "database/records/lookup_cache.hpp"
#include "dictionary/company_database.hpp"

#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace business {

using core::Cvar;
using database::ColumnValues;
using database::Statement;
using database::TableDefinition;
using dictionary::CompanyDatabase;

class Document;

// Where a line comes from, as people look for it.
struct LineOrigin {
    int type = 0;
    int document = 0;
    int line = 0;
    int date = 0;
    std::string code = {};
    std::string description = {};
};

// A VAT as the side of a document sees it.
struct VatData {
    std::string code, description;
    double rate = 0, surcharge_rate = 0;    // 0.21
    std::string account, surcharge_account; // their codes
};

// A line of a document. What it writes is in the database at once and in the line too. Each group says what
// it recomputes; "all" is the document's totals, stock, reservations, and what went on of the line and its
// sources.
class DocumentLine : public LineRecord {
public:
    using Record = LineRecord;
    explicit DocumentLine(Document& document)
        : document_(document)
    {
    }
    DocumentLine(const DocumentLine&) = delete;

    Document& document() const { return document_; }

    // Columns as they are: nothing
    Status set_column(std::string_view column, const Cvar& value);
    Status save(const ColumnValues& values);
    Status set_agent_commission(double commission); // in place of an amount

    // Product (line_product.cpp): all
    Status replace_product(int product, double quantity);
    Status set_quantity(double quantity); // its owner is offered the tariff for it
    Status fix_price(double price);       // whatever a tariff says, but for its discount
    // For another customer or supplier, where nobody typed the price. One that was made from another line has
    // that of the source where the deal began.
    Status note_offered_price(const DocumentLine* source = nullptr); // before: it goes with the former one
    Status renew_tariff_price(const DocumentLine* source = nullptr);
    // Tariffs may be for one work. Where they give the same after the change, the price stays as it is.
    Status renew_price_after(const std::function<Status()>& change);
    // What it has unless somebody types something else: texts, nature and accounts
    Read<ColumnValues> usual_columns();
    Status renew_usual_columns(const ColumnValues& former); // where it still has the former ones
    bool comes_from_source() const;
    Read<bool> has_destinations() const;

    // VAT (line_product.cpp): totals
    Status set_vat(int vat, bool in_force_at_document_date = false);

    // Accounts, 0 when there is none (line_accounts.cpp)
    Read<int> used_goods_account(int account, bool force = false) const;
    Read<int> direct_analytic_account(int cost_centre, int account, bool follow);

    // What it is charged to (line_charging.cpp): stock, where a cost centre has a warehouse; all, where a
    // work has another price
    Status set_work(int work);
    Status set_cost_centre(int cost_centre, bool follow);
    Status set_analytic_account(int account, bool follow);
    Status set_account(int account);
    Status set_nature(int nature);

    // Amounts from the beginning of a work (line_origin_amounts.cpp): totals. What the line comes to changes
    // also what those after it do.
    Status set_origin_quantity(double quantity);
    Status renew_origin_quantity();                           // nothing
    Status release_followers();                               // which count without it from now on: nothing
    Status set_imporiori(double amount, int origin_line = 0); // removes the discount: all
    Status set_impproori(double amount, bool recompute_partial, int origin_line = 0);
    Status set_imppropar(double amount, bool recompute_origin);
    Status set_impprooridiv(double amount, int origin_line = 0);
    Status set_imppropardiv(double amount);
    double previous_quantity() const;
    double previous_amount() const;
    double previous_production_amount() const;

    // Prices (line_prices.cpp): all
    Status reprice(double price, double quantity);
    Status set_price(double price);
    Status remove_discount();
    Status save_amounts(const ColumnValues& changes, double former_quantity);
    Status compute_line_amounts(double price, double quantity, ColumnValues& changes); // in memory alone
    Verdict set_cost_price(double cost); // nothing; refused when the user may not
    bool is_adjudicated() const;

    // Stock (line_stock.cpp): stock
    bool needs_warehouse() const; // its goods leave from there, or arrive
    Status set_warehouse(int warehouse);
    Status apply_stock_effects();
    Status assign_lot(double quantity);
    Status remove_lot(); // that came by itself

    // Of its product and VAT, remembered by the document
    std::string product_code() const;
    Cvar product_value(std::string_view column) const; // of table pro
    int product_vat() const;                           // 0 when it has none
    double vat_rate() const;                           // 0.21
    VatData vat() const;
    std::string analytic_code() const;

    Read<LineOrigin> origin() const;
    std::string logistic_state() const; // of a sales order, while logistics is on
    Status update_reservations(double new_quantity, double old_quantity, Trade trade);

private:
    Status write(const ColumnValues& values);
    Status change_origin_quantity(double quantity);
    bool has_usual_production() const;
    Document& document_;
};

class DocumentSurcharge : public SurchargeRecord {
public:
    using Record = SurchargeRecord;
    explicit DocumentSurcharge(Document& document)
        : document_(document)
    {
    }
    DocumentSurcharge(const DocumentSurcharge&) = delete;

    Document& document() const { return document_; }

    // Columns as they are: nothing
    Status set_column(std::string_view column, const Cvar& value);
    Status save(const ColumnValues& values);

    // What it comes to: the document's totals
    Status set_concept(int surcharge, bool as_default = false);
    Status set_amount(double amount);
    Status set_percentage(double rate);
    Read<int> usual_account() const;

    // Of its concept and VAT, remembered by the document
    Cvar concept_value(std::string_view column) const; // of table rec
    std::string concept_code() const;
    std::string concept_description() const;
    VatData vat() const;

private:
    Document& document_;
};

// A commercial document in memory: a sales or purchase document, a purchase contract or a work
// certification with its lines and surcharges. Rules work on it and write what they change at
// once, so that its rows and its members never differ. Each group says what it recomputes, as those of
// its lines do.
//
//     Document invoice{database};
//     if (!invoice.load_document(id))
//         return Status::failed;
//     return invoice.compute_document_totals();
class Document {
public:
    explicit Document(CompanyDatabase& database, Owner owner = Owner::none);
    Document(const Document&) = delete; // lines know their document

    // Loading (document_loading.cpp). Id 0 makes it empty.
    Status load_document(int id);
    int line_index_by_id(int id) const; // -1 when there is none

    // New rows (document_rows.cpp), which come to nothing yet
    Status add_line(int position = -1); // before the line there, or at the end
    Status add_surcharge(int position = -1);
    Read<int> usual_vat(int entity) const; // of a line whose product has none
    // Lines that have the former usual VAT take that of their product, or the usual one (former_entity.cpp)
    Status replace_vat(int former, int usual);

    // A line had another VAT: surcharges without one of their own have that of the lines. It stays while any
    // line still has it (surcharges.cpp): nothing
    Status lead_surcharges(int former_vat);

    CompanyDatabase& database() const { return database_; }
    database::LookupCache& cache() const { return cache_; }
    DocumentDecimals decimals() const;
    int parameter(std::string_view code) const { return database_.parameters().get_parameter_int(code); }

    bool is_loaded() const { return is_commercial_document_type(header.tip); }
    int type() const { return header.tip; }
    Trade trade() const { return trade_of(header.tip); }
    bool is_sales_side() const { return trade() == Trade::sales; }
    bool moves_stock() const
    {
        return header.tip == document_type::sales_delivery || header.tip == document_type::purchase_delivery;
    }
    bool is_foreign() const { return !header.divcod.empty(); }
    bool counts_from_beginning() const { return header.docoritip == 1; } // of the work
    int date() const;                        // fecdoc, else the one of its concept
    TableDefinition table() const;           // dvf
    TableDefinition line_table() const;      // dvfpro
    TableDefinition surcharge_table() const; // dvfrec
    std::string table_name(std::string_view suffix = {}) const;

    // Stores all that a change writes, or nothing: also when something that decided it could not be
    // read. Then the document is in memory as it was. Changes nest, and the outermost one decides.
    // Meanwhile nobody else changes the document or its sources. If somebody has before, it must be reloaded.
    Status store_change(const std::function<Status()>& change);
    Verdict store_change(const std::function<Verdict()>& change);

    // The answer of its owner: at once, or while rows are locked when the change runs again. Where it fails,
    // the change ends.
    Read<Cvar> ask(Question question) const;

    // Header columns as they are: nothing
    Status set_header_field(std::string_view column, const Cvar& value);
    Status save_header(const ColumnValues& values);
    Status save_derived_columns(const ColumnValues& values); // of which no history is kept

    // The work with what it brings (document_work.cpp): totals and stock
    Status set_work(int work);
    Status set_cost_centre(int cost_centre);
    Status set_warehouse(int warehouse);
    Status apply_defaults();                 // of a new document
    Read<ColumnValues> own_defaults() const; // its warehouse, and the user as agent or employee
    // Where the goods go, when it is said to be a warehouse
    Status take_delivery_address(int warehouse, ColumnValues& changes) const;

    // Texts, currency and the tax authority's register (document_header.cpp)
    bool needs_vat_operation() const { return needs_vat_operation_; }
    void update_sii_flag(std::string_view country, std::string_view tax_id);

    // The texts of a product as the entity knows them, or in its language.
    struct ProductTexts {
        std::string code, description, text, unit;
    };
    Read<ProductTexts> entity_product_texts(int product);
    struct Currency {
        std::string abbreviation, description;
        int price_decimals = 0, amount_decimals = 0;
    };
    Currency load_currency() const; // empty for the company's own
    std::string work_code() const;
    int currency_amount_decimals() const;
    double to_document_currency(double amount) const;
    Status set_currency(double rate, std::string_view currency); // recomputes nothing

    // Customer or supplier (document_entity.cpp): totals and stock. What the former one has brought goes.
    Status set_document_entity(int entity);

    // Goods (line_stock.cpp): stock alone
    Status refresh_stock_effects();
    Status set_stock_mark(int mark); // whether a delivery leaves it alone: column tipsininv

    // Payment (document_payment.cpp): nothing
    Status set_document_payment();
    Status set_payment_form(int form);  // with the account that it needs
    Read<ColumnValues> usual_payment(); // as its work, its customer or supplier, or the company want it
    void forget_account(ColumnValues& changes) const;

    // Dispatch with its surcharge (document_entity.cpp): totals
    Status set_dispatch_method(int method);

    // Prices (line_prices.cpp): all that a line's do
    struct LinePrice {
        double price = 0;
        double quantity = 0;
        std::optional<std::string> discount = {}; // absent: the line keeps its own
        int tariff = no_tariff::typed;
        bool in_document_currency = false;
        bool updates_planning = true;
    };
    Status set_line_price(DocumentLine& line, const LinePrice& price);
    bool ges_cannotar_applies() const; // another quantity does not ask for the tariff again

    // Totals (document_totals.cpp)
    Status compute_document_totals(bool recompute_lines = false);
    bool vat_computed_per_line();

    // Later certifications go on from what a line has produced since the beginning of the work
    // (line_origin_amounts.cpp): nothing else of them changes
    Status pass_on_production(const DocumentLine& line, double former, double now);

    // Deletion (line_deletion.cpp): all. With "refuse" a line that went on to another document stays.
    enum class PassedOn { refuse, release };
    Verdict check_line_delete(int position, PassedOn passed_on);
    Verdict delete_lines(PassedOn passed_on); // but not its own totals and states: it goes too
    Status delete_surcharge(int position, bool recompute = false); // totals, if asked to

    DocumentHeader header;
    std::vector<std::unique_ptr<DocumentLine>> lines; // stay where they are while others come and go
    std::vector<std::unique_ptr<DocumentSurcharge>> surcharges;
    Owner owner;
    bool has_changed_header = false; // since it was loaded: what shows it is out of date
    std::vector<int> source_lines;   // when there are any, only the lines made from them are loaded
    bool updates_sources = true;     // a change of a line counts for the documents it comes from
    bool computes_totals = true;     // else they stay as they are, whatever changes
    bool minds_closed_dates = true;  // else what is in the books changes also where they are closed

    // Parameters that are asked for with every line, as they were when it was loaded
    bool has_logistics = false;             // feature [05]
    bool groups_lines = false;              // dcp_agr_uni
    bool keeps_more_price_decimals = false; // divisa_decpmas, divisa_decvmas
    bool keeps_weights = false;             // ges_manpes: typed by hand
    bool has_line_retentions = false;       // des_imp_lin, of invoices
    bool uses_direct_analytics = false;     // ana_directa, with the rules of ana_directamm
    std::vector<std::string> analytic_rules;
    double loaded_exchange_rate = 0;

private:
    Status store_or_restore(const std::function<Status()>& change);
    Status read_later_lines(int line, database::ValueRows& followers); // line_origin_amounts.cpp
    Status total_later_production();                                   // document_totals.cpp
    // What lines have from the header follows it; what was chosen for a line stays (line_charging.cpp)
    Status lead_lines(const DocumentHeader& former);
    // former_entity.cpp; the next one may have a VAT for all lines
    Status forget_entity(int next_vat);
    Status forget_work();
    Status move_goods(const std::function<bool(const DocumentLine&)>& moves);
    Status read_parameters();
    Status read_header();
    Status read_lines();
    Status read_surcharges();

    CompanyDatabase& database_;
    mutable database::LookupCache cache_;
    bool is_changing_ = false;
    bool needs_vat_operation_ = false;
    std::map<int, double> later_production_; // what a change has added to it, by certification
};

// Sets the product of a line with all that follows from it, and adds the lines of its components and
// linked products.
struct ProductChange {
    int product = 0;
    double quantity = 0; // for a line without one
    bool checks_links = false;
    bool takes_promotion = true;
    int depth = 0;
};
Status change_line_product(DocumentLine& line, const ProductChange& change);

} // namespace business
