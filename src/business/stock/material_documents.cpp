#include "business/stock/material_documents.hpp"

#include "business/master_data/product_characteristics.hpp"
#include "business/stock/material_serials.hpp"
#include "business/stock/stock.hpp"
#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

namespace business {

using namespace core;
using database::Deletion;
using database::TransactionScope;

namespace {

constexpr int rental_report = 50;
constexpr int provisional_return = 56;
constexpr int inventory = 82;

constexpr std::string_view document_has_links =
    "No se puede eliminar el documento ya que alguna de sus líneas tiene enlaces";

enum class Lines { plain, move_stock, have_characteristics };

struct LineTable {
    int type;
    std::string_view name;
    std::string_view owner; // the column that names the document
    Deletion deletion;
    Lines lines = Lines::plain;
    std::string_view has_links = document_has_links;
};

constexpr Deletion alone{};
constexpr Deletion with_parts{.clear_references = true};
constexpr Deletion unless_needed{.check_references = true, .clear_references = true};

constexpr LineTable line_tables[] = {
    {30, "dmapro", "dmaide", unless_needed, Lines::move_stock},
    {36, "dncpro", "dncide", with_parts, Lines::have_characteristics},
    {48, "rqspro", "rqside", with_parts, Lines::have_characteristics},
    {49, "hpcpro", "hpcide", unless_needed, Lines::move_stock},
    {rental_report, "dmmpro", "dmmide", alone, Lines::move_stock},
    {55, "ctapro", "docide", with_parts, Lines::plain,
     "No se puede eliminar el contrato ya que alguna de sus líneas tiene enlaces"},
    {provisional_return, "dmppro", "dmpide", unless_needed},
    {inventory, "inapro", "inaide", with_parts},
    {87, "ortpro", "ortide", alone, Lines::plain,
     "No se puede eliminar la orden de trabajo ya que alguna de sus líneas tiene enlaces"},
};

// How another row "o" is linked to a line "l" of a document "d".
struct LinkRule {
    int type;
    std::string_view other;
    std::string_view condition;
};

constexpr LinkRule line_links[] = {
    // Material goes out by a contract (1) and comes back by another report
    {rental_report, "dmmpro", "d.tipdoc=1 and o.salproide=l.ide"},
    {rental_report, "ctapro", "d.tipdoc=1 and o.ide=l.ctaproide"},
    {rental_report, "dmmpro", "d.tipdoc<>1 and o.ide=l.salproide"},
    {rental_report, "dmppro", "d.tipdoc<>1 and o.ide=l.dmpproide"},
    {rental_report, "cta", "d.tipdoc<>1 and o.ide=l.oricta"},
    {55, "dmmpro", "o.ctaproide=l.ide"},
    {55, "dmmpro", "o.ctaprvide=l.ide"},
    {55, "ctapro", "o.orictapro=l.ide"},
    {55, "dmmpro", "o.oricta=d.ide"}, // names no line, and so holds them all
    // Used material (4, 5) goes on by a warehouse document
    {provisional_return, "dmmpro", "o.dmpproide=l.ide and l.nueusa not in (4,5)"},
    {provisional_return, "dmapro", "o.ide=l.dmaproide and l.nueusa in (4,5)"},
    {87, "dvapro", "o.ortproide=l.ide"},
    {87, "ortprocan", "o.ortproide=l.ide"},
};

// The number of the first line with a link, from 1; 0 when there is none, -1 after an error.
int first_linked_line(CompanyDatabase& database, const LineTable& table, int id)
{
    std::vector<int> linked;
    for (auto& [type, other, condition] : line_links) {
        std::vector<int> lines;
        if (type != table.type)
            continue;
        if (database.query_int_list(
                {text_printf("select l.ide from %s l, %s d, %s o where l.%s=? and d.ide=l.%s and %s",
                             table.name, dictionary::find_concept_type(type)->table, other, table.owner,
                             table.owner, condition),
                 id},
                lines) != 0)
            return -1;
        linked.insert(linked.end(), lines.begin(), lines.end());
    }
    std::vector<int> lines;
    if (linked.empty())
        return 0;
    if (database.query_int_list(
            {text_printf("select ide from %s where %s=? order by pos", table.name, table.owner), id},
            lines) != 0)
        return -1;
    return static_cast<int>(std::ranges::find_first_of(lines, linked) - lines.begin()) + 1;
}

// What an inventory made of its count goes first.
int check_inventory(CompanyDatabase& database, int id)
{
    constexpr std::pair<std::string_view, std::string_view> made_documents[] = {
        {"dmaregide", "Debe eliminarse el documento de regularización de almacén asociado"},
        {"dmacieide", "Debe eliminarse el documento de cierre de almacén asociado"},
        {"dmaapeide", "Debe eliminarse el documento de apertura de almacén asociado"},
    };
    int result = 0;
    for (auto& [column, message] : made_documents) {
        Cvar made;
        if (database.query_scalar(
                {text_printf("select d.ide from ina i, dma d where i.ide=? and d.ide=i.%s", column), id},
                made) != 0)
            return -1;
        if (made.is_empty())
            continue;
        error_text(translate(message));
        result = 1;
    }
    return result;
}

int delete_line(CompanyDatabase& database, const LineTable& table, int document, int line)
{
    if (table.lines == Lines::move_stock &&
        (undo_material_serials(database, table.type, line) != 0 ||
         StockMovements{database}.delete_line_movements(table.type, document, line) != 0))
        return -1;
    if (table.lines == Lines::have_characteristics &&
        delete_element_characteristics(database, line, table.type) != 0)
        return -1;
    return database.table(table.name).delete_record(line, table.deletion);
}

const LineTable& line_table(int type)
{
    return *std::ranges::find(line_tables, type, &LineTable::type);
}

} // namespace

int check_material_document(CompanyDatabase& database, int type, int id)
{
    if (type == inventory)
        return check_inventory(database, id);
    const LineTable& table = line_table(type);
    int line = first_linked_line(database, table, id);
    if (line <= 0)
        return line;
    error_printf("%s (%s %d)", translate(table.has_links), translate("Nº lin."), line);
    return 1;
}

int delete_material_lines(CompanyDatabase& database, int type, int id)
{
    const LineTable& table = line_table(type);
    std::vector<int> lines;
    TransactionScope scope{database};
    if (scope.begin_transaction() != 0)
        return -1;
    // Also when nobody has checked the document: these lines hold the quantities of others.
    if (is_one_of(type, rental_report, provisional_return))
        if (int linked = first_linked_line(database, table, id); linked != 0) {
            if (linked > 0)
                error_text(translate("La línea tiene enlaces, no se puede modificar ni eliminar"));
            return linked > 0 ? 1 : -1;
        }
    if (database.query_int_list(
            {text_printf("select ide from %s where %s=? order by pos desc", table.name, table.owner), id},
            lines) != 0)
        return -1;
    for (int line : lines)
        if (int result = delete_line(database, table, id, line); result != 0)
            return result;
    if (type == rental_report && database.table("dmmdvf").delete_where({"dmmide=?", id}) != 0)
        return -1;
    return scope.commit_transaction();
}

} // namespace business
