#include "business/documents/document.hpp"

#include "business/amounts.hpp"
#include "business/documents/document_fields.hpp"
#include "business/documents/document_freshness.hpp"
#include "business/documents/document_locks.hpp"
#include "business/features.hpp"
#include "core/error_record.hpp"
#include "core/temporarily.hpp"
#include "core/translation/translation.hpp"
#include "database/savepoint.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/change_log.hpp"
#include "dictionary/column_texts.hpp"
#include "dictionary/concepts/concept_checks.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

namespace business {

using namespace core;
using database::TransactionScope;

namespace {

// The caller's transaction may be committed although this change in it was refused.
Status change_or_go_back(CompanyDatabase& database, const std::function<Status()>& change)
{
    database::Savepoint savepoint{database, "document_change"};
    if (savepoint.set() != 0)
        return Status::failed;
    if (change())
        return savepoint.release();
    Cerror_mute keep_the_reason;
    std::ignore = savepoint.go_back();
    return Status::failed;
}

// Writes a row and the record that stands for it. What is no number would be stored as no value, and all
// totals after it.
template <typename Record>
Status save_record(const TableDefinition& table, Record& record, ColumnValues values,
                   std::type_identity_t<RecordFields<Record>> fields)
{
    for (const auto& [column, value] : values)
        if (value.type() == Cvar::Type::real && !std::isfinite(value.to_double()))
            return error_printf("%s (%s)", translate("No es un valor numérico"), column);
    dictionary::cut_to_columns(table, {"res", "ban", "bandig", "bancue"}, values);
    if (!table.write_columns(record.ide, values))
        return Status::failed;
    for (const auto& [column, value] : values)
        set_member(record, column, value, fields);
    return Status::done;
}

template <typename Part>
std::vector<typename Part::Record> records_of(const std::vector<std::unique_ptr<Part>>& parts)
{
    std::vector<typename Part::Record> records;
    records.reserve(parts.size());
    for (const auto& part : parts)
        records.push_back(*part);
    return records;
}

// What the books say of a document. Remarks, states, the form of payment and the like are not in them.
bool is_booked_alike(const DocumentHeader& one, const DocumentHeader& other)
{
    return one.entide == other.entide && one.cueide == other.cueide && is_same(one.totbas, other.totbas) &&
           is_same(one.totdoc, other.totdoc) && is_same(one.tot, other.tot);
}

bool is_booked_alike(const LineRecord& one, const LineRecord& other)
{
    const bool has_same_vat = one.ivaide == other.ivaide && one.cuoman == other.cuoman &&
                              (one.cuoman == 0 || is_same(one.ivacuo, other.ivacuo));
    return has_same_vat && one.ide == other.ide && one.proide == other.proide && one.cueide == other.cueide &&
           is_same(one.can, other.can) && is_same(one.tot, other.tot);
}

bool is_booked_alike(const SurchargeRecord& one, const SurchargeRecord& other)
{
    return one.ide == other.ide && one.recide == other.recide && one.ivaide == other.ivaide &&
           one.cueide == other.cueide && is_same(one.cuo, other.cuo);
}

template <typename Part>
bool are_booked_alike(const std::vector<std::unique_ptr<Part>>& parts,
                      const std::vector<typename Part::Record>& records)
{
    return std::ranges::equal(parts, records,
                              [](auto& part, auto& record) { return is_booked_alike(*part, record); });
}

Status check_date(const Document& document)
{
    Cvar date;
    if (!document.database().table("con").read_column(document.header.ide, "fec", date))
        return Status::failed;
    return status_after(dictionary::check_open_date(document.database(), document.type(), date.to_int(),
                                                    dictionary::ConceptUse::change));
}

// The parts that are still there stay the same objects, since callers hold them.
template <typename Part>
void restore(Document& document, std::vector<std::unique_ptr<Part>>& parts,
             const std::vector<typename Part::Record>& records)
{
    auto changed = std::exchange(parts, {});
    for (const auto& record : records) {
        auto kept =
            std::ranges::find_if(changed, [&](auto& part) { return part && part->ide == record.ide; });
        parts.push_back(kept != changed.end() ? std::move(*kept) : std::make_unique<Part>(document));
        static_cast<typename Part::Record&>(*parts.back()) = record;
    }
}

std::string code_of(const Document& document, int concept_id)
{
    return document.cache().get("con", "cod", concept_id).to_text();
}

VatData vat_data(const Document& document, int vat)
{
    auto value = [&](std::string_view column) { return document.cache().get("iva", column, vat); };
    const bool is_sale = document.is_sales_side();
    return {.code = code_of(document, vat),
            .description = document.cache().get("con", "res", vat).to_text(),
            .rate = value("iva").to_double(),
            .surcharge_rate = value("req").to_double(),
            .account = code_of(document, value(is_sale ? "repide" : "sopide").to_int()),
            .surcharge_account = code_of(document, value(is_sale ? "renide" : "sonide").to_int())};
}

} // namespace

Status DocumentLine::set_column(std::string_view column, const Cvar& value)
{
    return column.empty() ? Status::done : save({{std::string{column}, value}});
}

Status DocumentLine::set_agent_commission(double commission)
{
    return save({{"agecom", commission}, {"ageimp", 0.0}});
}

Status DocumentLine::save(const ColumnValues& values)
{
    if (!document_.is_loaded())
        return error_text("E0802181249");
    // Cut off, it would give another price.
    if (const Cvar* discounts = values.find("dto");
        discounts && !dictionary::fits_column(document_.line_table(), "dto", discounts->to_text()))
        return error_printf("%s: %s", translate("El descuento no cabe en la línea"), discounts->to_text());
    const bool counts_on_others = values.find("canorilin") || values.find("canoriant");
    if (!counts_on_others || !document_.counts_from_beginning())
        return write(values);
    return document_.store_change([&] {
        const bool renews_production =
            values.find("canorilin") && !values.find("impproori") && has_usual_production();
        if (!write(values) || !renew_origin_quantity())
            return Status::failed;
        return renews_production ? set_imppropar(imppropar, true) : Status::done;
    });
}

Status DocumentLine::write(const ColumnValues& values)
{
    return save_record<LineRecord>(document_.line_table(), *this, values, line_fields);
}

std::string DocumentLine::product_code() const
{
    return code_of(document_, proide);
}

Cvar DocumentLine::product_value(std::string_view column) const
{
    return document_.cache().get("pro", column, proide);
}

int DocumentLine::product_vat() const
{
    return product_value(document_.is_sales_side() ? "ivaide" : "ivacomide").to_int();
}

double DocumentLine::vat_rate() const
{
    return document_.cache().get("iva", "iva", ivaide).to_double();
}

VatData DocumentLine::vat() const
{
    return vat_data(document_, ivaide);
}

std::string DocumentLine::analytic_code() const
{
    return code_of(document_, caaide);
}

Status DocumentSurcharge::set_column(std::string_view column, const Cvar& value)
{
    return column.empty() ? Status::done : save({{std::string{column}, value}});
}

Status DocumentSurcharge::save(const ColumnValues& values)
{
    if (!document_.is_loaded())
        return error_text("E0802181290");
    return save_record<SurchargeRecord>(document_.surcharge_table(), *this, values, surcharge_fields);
}

Cvar DocumentSurcharge::concept_value(std::string_view column) const
{
    return document_.cache().get("rec", column, recide);
}

std::string DocumentSurcharge::concept_code() const
{
    return code_of(document_, recide);
}

std::string DocumentSurcharge::concept_description() const
{
    return document_.cache().get("con", "res", recide).to_text();
}

VatData DocumentSurcharge::vat() const
{
    return vat_data(document_, ivaide);
}

Document::Document(CompanyDatabase& database, Owner owner)
    : owner(owner)
    , has_logistics(query_feature("[05]"))
    , database_(database)
    , cache_(database)
{
}

// Sales follow the decimals of a work only when the company says so, purchases unless it forbids it.
DocumentDecimals Document::decimals() const
{
    bool follows_work = is_sales_side() ? parameter("obr_decvenusa") != 0 : parameter("obr_decnousa") == 0;
    return read_decimals(database_, cache_, follows_work ? header.obride : 0);
}

int Document::date() const
{
    return header.fecdoc != 0 ? header.fecdoc : cache_.get("con", "fec", header.ide).to_int();
}

TableDefinition Document::table() const
{
    return dictionary::table_of_concept_type(database_, header.tip);
}

TableDefinition Document::line_table() const
{
    return database_.table(table_name("pro"));
}

TableDefinition Document::surcharge_table() const
{
    return database_.table(table_name("rec"));
}

std::string Document::table_name(std::string_view suffix) const
{
    return std::string{table().name()}.append(suffix);
}

Read<Cvar> Document::ask(Question question) const
{
    if (owner == Owner::none)
        return question.unasked;
    return may_ask(database_, owner) ? question.put() : answer_to(std::move(question));
}

Status Document::store_change(const std::function<Status()>& change)
{
    auto checked = [&] {
        const database::Readings readings{database_};
        return change() ? readings.status() : Status::failed;
    };
    if (is_changing_)
        return checked();
    return run_asking(database_, owner, [&] { return store_or_restore(checked); });
}

Verdict Document::store_change(const std::function<Verdict()>& change)
{
    return verdict_through([&](const std::function<Status()>& step) { return store_change(step); }, change);
}

// Rules write only what differs from memory, so memory must not keep what the database gave up.
Status Document::store_or_restore(const std::function<Status()>& change)
{
    const auto before = std::tuple{header, loaded_exchange_rate, needs_vat_operation_};
    const auto lines_before = records_of(lines);
    const auto surcharges_before = records_of(surcharges);
    auto go_back = [&] {
        std::tie(header, loaded_exchange_rate, needs_vat_operation_) = before;
        restore(*this, lines, lines_before);
        restore(*this, surcharges, surcharges_before);
    };
    auto change_open = [&]() -> Status {
        later_production_.clear();
        if (!change() || !total_later_production())
            return Status::failed;
        const bool is_same_in_books = is_booked_alike(std::get<0>(before), header) &&
                                      are_booked_alike(lines, lines_before) &&
                                      are_booked_alike(surcharges, surcharges_before);
        return is_same_in_books || !minds_closed_dates ? Status::done : check_date(*this);
    };
    Temporarily changing{is_changing_, true};
    bool has_run = false;
    if (store_all(database_, [&, is_nested = TransactionScope::is_open(database_)] {
            if (std::exchange(has_run, true))
                go_back();
            if (!lock_with_sources(database_, type(), header.ide) || !check_is_as_stored(*this))
                return Status::failed;
            return is_nested ? change_or_go_back(database_, change_open) : change_open();
        }))
        return Status::done;
    go_back();
    return Status::failed;
}

// Columns whose history is kept are logged while their row still holds the old value.
Status Document::save_header(const ColumnValues& values)
{
    if (!is_loaded())
        return error_text("E0802181275");
    return store_change([&] {
        for (const auto& [column, value] : values)
            if (dictionary::is_column_change_logged(database_, header.tip, column) &&
                !dictionary::log_column_change(database_, header.tip, header.ide, column, value))
                return Status::failed;
        return save_derived_columns(values);
    });
}

Status Document::save_derived_columns(const ColumnValues& values)
{
    if (!is_loaded())
        return error_text("E0802181275");
    has_changed_header = true;
    return save_record(table(), header, values, header_fields);
}

Status Document::set_header_field(std::string_view column, const Cvar& value)
{
    return column.empty() ? Status::done : save_header({{std::string{column}, value}});
}

} // namespace business
