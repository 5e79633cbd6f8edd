#include "business/stock/material_documents.hpp"

#include "business/master_data/product_characteristics.hpp"
#include "business/stock/material_serials.hpp"
#include "business/stock/product_locks.hpp"
#include "business/stock/stock.hpp"
#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_locks.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/concepts/line_tables.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>

namespace business {

using namespace core;
using database::Deletion;
using namespace dictionary::type_code;

namespace {

constexpr std::string_view document_has_links =
    "No se puede eliminar el documento ya que alguna de sus líneas tiene enlaces";

enum class Lines { plain, move_stock, have_characteristics };

struct LineKind {
    int type;
    Deletion deletion;
    Lines lines = Lines::plain;
    std::string_view has_links = document_has_links;

    std::string_view name() const { return dictionary::find_line_table(type)->name; }
    std::string_view owner() const { return dictionary::find_line_table(type)->owner; }
};

constexpr Deletion alone{};
constexpr Deletion with_parts{.clear_references = true};
constexpr Deletion unless_needed{.check_references = true};

constexpr LineKind line_kinds[] = {
    {warehouse_document, unless_needed, Lines::move_stock},
    {purchase_planning, with_parts, Lines::have_characteristics},
    {requisition, with_parts, Lines::have_characteristics},
    {consumption_report, unless_needed, Lines::move_stock},
    {rental_report, alone, Lines::move_stock},
    {rental_contract, with_parts, Lines::plain,
     "No se puede eliminar el contrato ya que alguna de sus líneas tiene enlaces"},
    {provisional_return, unless_needed},
    {inventory, with_parts},
    {work_order, alone, Lines::plain,
     "No se puede eliminar la orden de trabajo ya que alguna de sus líneas tiene enlaces"},
};

// How another row "o" is linked to a line "l" of a document "d".
struct LinkRule {
    int type;
    std::string_view other;
    std::string_view condition;
    bool is_origin = false;
};

constexpr LinkRule line_links[] = {
    // Material goes out by a contract (1) and comes back by another report
    {rental_report, "dmmpro", "d.tipdoc=1 and o.salproide=l.ide"},
    {rental_report, "ctapro", "d.tipdoc=1 and o.ide=l.ctaproide"},
    {rental_report, "dmmpro", "d.tipdoc<>1 and o.ide=l.salproide"},
    {rental_report, "dmppro", "d.tipdoc<>1 and o.ide=l.dmpproide"},
    {rental_report, "cta", "d.tipdoc<>1 and o.ide=l.oricta"},
    {rental_contract, "dmmpro", "o.ctaproide=l.ide"},
    {rental_contract, "dmmpro", "o.ctaprvide=l.ide"},
    {rental_contract, "ctapro", "o.orictapro=l.ide"},
    {rental_contract, "ctapro", "o.ide=l.orictapro", true},
    {rental_contract, "dmmpro", "o.oricta=d.ide"}, // names no line, and so holds them all
    // Used material (4, 5) goes on by a warehouse document
    {provisional_return, "dmmpro", "o.dmpproide=l.ide and l.nueusa not in (4,5)"},
    {provisional_return, "dmapro", "o.ide=l.dmaproide and l.nueusa in (4,5)"},
    {work_order, "dvapro", "o.ortproide=l.ide"},
    {work_order, "ortprocan", "o.ortproide=l.ide"},
};

MaterialLink link_of(const database::DbCursor& row, const database::TableRecord& other)
{
    auto value = [&](std::string_view column) {
        return other.find_field(column) ? row.value(column) : Cvar{};
    };
    const bool is_line = other.base.empty();
    return {.own_line = row.value("own_line").to_int(),
            .document = value(is_line ? other.key1 : "ide").to_int(),
            .line = is_line ? row.value("ide").to_int() : 0,
            .document_class = row.value("linked_class").to_int(),
            .quantity = value("can").to_double(),
            .new_or_used = value("nueusa").to_int()};
}

Verdict refuse_linked_line()
{
    error_text(translate("La línea tiene enlaces, no se puede modificar ni eliminar"));
    return Verdict::refused;
}

// The number of the first line with a link, from 1; 0 when there is none.
Read<int> first_linked_line(CompanyDatabase& database, const LineKind& table, int id)
{
    std::vector<MaterialLink> links;
    if (!read_material_links(database, table.type, id, links))
        return Read<int>::failed();
    std::vector<int> linked;
    for (const MaterialLink& link : links)
        if (!link.is_origin)
            linked.push_back(link.own_line);
    std::vector<int> lines;
    if (linked.empty())
        return 0;
    if (database.query_int_list(
            {text_printf("select ide from %s where %s=? order by pos", table.name(), table.owner()), id},
            lines) != 0)
        return Read<int>::failed();
    return static_cast<int>(std::ranges::find_first_of(lines, linked) - lines.begin()) + 1;
}

// What an inventory made of its count goes first.
Verdict check_inventory(CompanyDatabase& database, int id)
{
    constexpr std::pair<std::string_view, std::string_view> made_documents[] = {
        {"dmaregide", "Debe eliminarse el documento de regularización de almacén asociado"},
        {"dmacieide", "Debe eliminarse el documento de cierre de almacén asociado"},
        {"dmaapeide", "Debe eliminarse el documento de apertura de almacén asociado"},
    };
    Verdict result = Verdict::allowed;
    for (auto& [column, message] : made_documents) {
        Cvar made;
        if (database.query_scalar(
                {text_printf("select d.ide from ina i, dma d where i.ide=? and d.ide=i.%s", column), id},
                made) != 0)
            return Verdict::failed;
        if (made.is_empty())
            continue;
        error_text(translate(message));
        result = Verdict::refused;
    }
    return result;
}

Verdict delete_line(CompanyDatabase& database, StockMovements& movements, const LineKind& table, int document,
                    int line)
{
    if (table.lines == Lines::move_stock && (!undo_material_serials(database, table.type, line) ||
                                             !movements.delete_line_movements(table.type, document, line)))
        return Verdict::failed;
    if (table.lines == Lines::have_characteristics &&
        !delete_element_characteristics(database, line, table.type))
        return Verdict::failed;
    const database::TableDefinition rows = database.table(table.name());
    if (!table.deletion.check_references)
        return verdict_after(rows.delete_record(line, table.deletion));
    Verdict verdict = rows.check_references(line);
    return verdict == Verdict::allowed ? verdict_after(rows.delete_record(line)) : verdict;
}

Verdict delete_lines(CompanyDatabase& database, const LineKind& table, int document,
                     const std::vector<int>& lines)
{
    StockMovements movements{database};
    return movements.update_stock_after([&] {
        Verdict verdict = Verdict::allowed;
        for (auto line = lines.begin(); line != lines.end() && verdict == Verdict::allowed; ++line)
            verdict = delete_line(database, movements, table, document, *line);
        return verdict;
    });
}

// Before anything is read: or two users would both give the same serial numbers back.
Status lock_document(CompanyDatabase& database, const LineKind& table, int id)
{
    if (!lock_concepts(database, {id}))
        return Status::failed;
    return table.lines == Lines::move_stock ? lock_document_products(database, table.type, id) : Status::done;
}

const LineKind& line_kind(int type)
{
    return *std::ranges::find(line_kinds, type, &LineKind::type);
}

} // namespace

bool is_material_document_type(int type)
{
    return std::ranges::find(line_kinds, type, &LineKind::type) != std::end(line_kinds);
}

Status read_material_links(CompanyDatabase& database, int type, int id, std::vector<MaterialLink>& links)
{
    const LineKind& table = line_kind(type);
    for (const LinkRule& rule : line_links) {
        if (rule.type != type)
            continue;
        std::string_view linked_class =
            rule.other == "dmmpro" ? "(select r.tipdoc from dmm r where r.ide=o.dmmide)" : "0";
        database::DbCursor row{database};
        if (row.open_cursor(
                {text_printf("select l.ide as own_line,%s as linked_class,o.* from %s l, %s d, %s o"
                             " where l.%s=? and d.ide=l.%s and %s order by l.ide,o.ide",
                             linked_class, table.name(), dictionary::find_concept_type(type)->table,
                             rule.other, table.owner(), table.owner(), rule.condition),
                 id}) != 0)
            return Status::failed;
        for (; !row.at_end(); row.move_next())
            links.emplace_back(link_of(row, database.table(rule.other).record())).is_origin = rule.is_origin;
    }
    return Status::done;
}

Verdict check_material_document(CompanyDatabase& database, int type, int id)
{
    if (type == inventory)
        return check_inventory(database, id);
    const LineKind& table = line_kind(type);
    const Read<int> line = first_linked_line(database, table, id);
    if (!line || *line == 0)
        return verdict_after(line);
    error_printf("%s (%s %d)", translate(table.has_links), translate("Nº lin."), *line);
    return Verdict::refused;
}

Verdict delete_material_lines(CompanyDatabase& database, int type, int id)
{
    const LineKind& table = line_kind(type);
    return store_all(database, [&] {
        std::vector<int> lines;
        if (!lock_document(database, table, id) ||
            database.query_int_list(
                {text_printf("select ide from %s where %s=? order by pos desc", table.name(), table.owner()),
                 id},
                lines) != 0)
            return Verdict::failed;
        // Also when nobody has checked the document: these lines hold the quantities of others.
        if (is_one_of(type, rental_report, provisional_return))
            if (const Read<int> linked = first_linked_line(database, table, id); !linked || *linked != 0)
                return linked ? refuse_linked_line() : Verdict::failed;
        Verdict verdict = delete_lines(database, table, id, lines);
        if (verdict != Verdict::allowed || type != rental_report)
            return verdict;
        return verdict_after(database.table("dmmdvf").delete_where({"dmmide=?", id}));
    });
}

Verdict delete_material_line(CompanyDatabase& database, int type, int id, int line)
{
    const LineKind& table = line_kind(type);
    return store_all(database, [&] {
        std::vector<int> lines; // ids are given out again: it may be another document's by now
        std::vector<MaterialLink> links;
        if (!lock_document(database, table, id) ||
            database.query_int_list(
                {text_printf("select ide from %s where %s=? and ide=?", table.name(), table.owner()), id,
                 line},
                lines) != 0 ||
            !read_material_links(database, type, id, links))
            return Verdict::failed;
        if (std::ranges::any_of(links, [&](const MaterialLink& link) { return link.holds(line); }))
            return refuse_linked_line();
        return delete_lines(database, table, id, lines);
    });
}

} // namespace business
