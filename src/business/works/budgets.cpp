#include "business/works/budgets.hpp"

#include "business/amounts.hpp"
#include "business/master_data/product_characteristics.hpp"
#include "business/record_freshness.hpp"
#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/collation.hpp"
#include "core/translation/translation.hpp"
#include "database/records/code_texts.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

constexpr RecordField<BudgetLine> fields[] = {
    {"ide", &BudgetLine::ide},
    {"dncide", &BudgetLine::dncide},
    {"proide", &BudgetLine::proide},
    {"proidecod", &BudgetLine::proidecod},
    {"natidecod", &BudgetLine::natidecod},
    {"res", &BudgetLine::res},
    {"tex", &BudgetLine::tex},
    {"pre", &BudgetLine::pre},
    {"can", &BudgetLine::can},
    {"fec", &BudgetLine::fec},
    {"paride", &BudgetLine::paride},
    {"niv", &BudgetLine::niv},
    {"nivpad", &BudgetLine::nivpad},
    {"canren", &BudgetLine::canren},
    {"factip", &BudgetLine::factip},
    {"faccan", &BudgetLine::faccan},
    {"canrenniv", &BudgetLine::canrenniv},
    {"divcod", &BudgetLine::divcod},
    {"divcam", &BudgetLine::divcam},
    {"divpre", &BudgetLine::divpre},
    {"comtip", &BudgetLine::comtip},
    {"comcod", &BudgetLine::comcod},
    {"adjctride", &BudgetLine::adjctride},
    {"adjctrlin", &BudgetLine::adjctrlin},
    {"com", &BudgetLine::com},
    {"unimed", &BudgetLine::unimed},
    {"ord", &BudgetLine::ord},
    {"cod2", &BudgetLine::cod2},
    {"natideres", &BudgetLine::natideres},
    {"cenidecod", &BudgetLine::cenidecod},
    {"caaidecod", &BudgetLine::caaidecod},
    {"entidecod", &BudgetLine::entidecod},
    {"medfij", &BudgetLine::medfij},
    {"medfijdis", &BudgetLine::medfijdis},
    {"divcodref", &BudgetLine::divcodref},
    {"divcamref", &BudgetLine::divcamref},
    {"divpreref", &BudgetLine::divpreref},
    {"catproide", &BudgetLine::catproide},
    {"catauxeleide", &BudgetLine::catauxeleide},
    {"dogide", &BudgetLine::dogide},
    {"cnxide", &BudgetLine::cnxide},
    {"subnatres", &BudgetLine::subnatres},
    {"prvres", &BudgetLine::prvres},
    {"medparide", &BudgetLine::medparide},
    {"medauxide", &BudgetLine::medauxide},
    {"coside", &BudgetLine::coside},
    {"obrprvide", &BudgetLine::obrprvide},
    {"pos", &BudgetLine::pos},
    {"nivconj", &BudgetLine::nivconj},
    {"preref", &BudgetLine::preref},
    {"canref", &BudgetLine::canref},
    {"predis", &BudgetLine::predis},
    {"candis", &BudgetLine::candis},
    {"canfas", &BudgetLine::canfas},
    {"natide", &BudgetLine::natide},
    {"famide", &BudgetLine::famide},
    {"cenide", &BudgetLine::cenide},
    {"caaide", &BudgetLine::caaide},
    {"entide", &BudgetLine::entide},
    {"ambide", &BudgetLine::ambide},
    {"fas", &BudgetLine::fas},
    {"almide", &BudgetLine::almide},
    {"gpcide", &BudgetLine::gpcide},
    {"comaut", &BudgetLine::comaut},
    {"fabref", &BudgetLine::fabref},
    {"codobrpro", &BudgetLine::codobrpro},
    {"codobruni", &BudgetLine::codobruni},
    {"ao", &BudgetLine::ao},
    {"tipman", &BudgetLine::tipman},
    {"haymed", &BudgetLine::haymed},
    {"numedi", &BudgetLine::numedi},
    {"reporiide", &BudgetLine::reporiide},
    {"rqsproide", &BudgetLine::rqsproide},
};

// What a user has seen of a line that he changes or deletes.
constexpr std::string_view seen_columns[] = {"dncide", "proide", "paride", "can", "pre",
                                             "canren", "faccan", "res",    "tex"};

Status check_is_as_loaded(CompanyDatabase& database, const BudgetLine& line)
{
    return check_row_is_as_held(database, "dncpro", line, fields, seen_columns);
}

using Header = BudgetHeader;
constexpr RecordField<Header> planning_fields[] = {{"obride", &Header::obride},
                                                   {"cenide", &Header::cenide},
                                                   {"ambide", &Header::ambide},
                                                   {"tex", &Header::tex}};
constexpr RecordField<Header> work_fields[] = {
    {"modoob", &Header::modoob}, {"comcodtip", &Header::comcodtip}, {"numedi", &Header::numedi}};

Statement cost_type_condition(int work, int cost_types)
{
    constexpr int known_types = 4;
    Statement condition{
        "dncpro.paride in (select ide from obrparpar where obride=? and tip=1 and tipcos in (", work};
    condition.add("-1");
    for (int type = 0; type < known_types; ++type)
        if ((cost_types >> type & 1) != 0)
            condition.add(",?", type);
    return condition.add("))");
}

Statement selection_condition(int work, const BudgetSelection& selection)
{
    Statement condition{""};
    if (Statement natures = database::code_list_condition(selection.natures); !natures.text.empty())
        condition.add(" and dncpro.natide in (select ide from auxpronat where ").add(natures).add(")");
    if (selection.edition >= 0)
        condition.add(" and dncpro.numedi=?", selection.edition);
    if (selection.cost_types != -1)
        condition.add(" and ").add(cost_type_condition(work, selection.cost_types));
    if (!selection.employee.empty())
        condition.add(" and dncpro.rqsproide in (select p.ide from rqspro p, rqs r, con c"
                      " where r.ide=p.rqside and c.ide=r.empidesup and c.cod=?)",
                      selection.employee);
    if (!selection.requisition.empty())
        condition.add(" and dncpro.rqsproide in (select p.ide from rqspro p, con c"
                      " where c.ide=p.rqside and c.cod=?)",
                      selection.requisition);
    if (selection.requisition_subtype != 0)
        condition.add(" and dncpro.rqsproide in (select p.ide from rqspro p, con c"
                      " where c.ide=p.rqside and c.subtip=?)",
                      selection.requisition_subtype);
    if (!selection.comparison.empty())
        condition.add(" and dncpro.ide in (select l.dncproide from comlin l, con c"
                      " where c.ide=l.comide and c.cod=?)",
                      selection.comparison);
    if (!selection.condition.text.empty())
        condition.add(" and (").add(selection.condition).add(")");
    return condition;
}

Status read_requisition(database::LookupCache& cache, BudgetLine& line)
{
    Cvar revision, requisition, description;
    if (!cache.lookup("rqspro", "rev", line.rqsproide, revision) ||
        !cache.lookup("rqspro", "rqside", line.rqsproide, requisition) ||
        !cache.lookup("con", "res", requisition.to_int(), description))
        return Status::failed;
    line.rev = revision.to_int();
    line.rqsres = description.to_text();
    return Status::done;
}

bool comes_first(const BudgetLine& left, const BudgetLine& right)
{
    int order = str_compare(left.natidecod, right.natidecod);
    if (order == 0)
        order = str_compare(left.proidecod, right.proidecod);
    return order != 0 ? order < 0 : left.fec < right.fec;
}

} // namespace

// Work 0 stands for that of the planning.
Status Budget::begin(int work, int id)
{
    header = {};
    lines.clear();
    lines_apart.clear();
    storage_ = Storage::rows;
    database::DbCursor row{database_};
    if (id != 0 && row.open_cursor({"select * from dnc where ide=?", id}) != 0)
        return Status::failed;
    if (id != 0 && !row.at_end())
        read_record(header, row, planning_fields);
    header.ide = id;
    header.obride = work = work != 0 ? work : header.obride;
    if (row.open_cursor({"select * from obr where ide=?", work}) != 0)
        return Status::failed;
    if (!row.at_end())
        read_record(header, row, work_fields);

    const database::Readings readings{database_};
    decimals_ = read_decimals(database_, cache_, work);
    bool has_more_decimals = database_.parameters().get_parameter_int("divisa_decpmas") != 0;
    amount_price_decimals_ = has_more_decimals ? -1 : decimals_.price;
    return readings.status();
}

Status Budget::load(int id, const BudgetSelection& selection)
{
    if (!begin(0, id))
        return Status::failed;
    if (id == 0)
        return Status::done;
    if (!read_lines(Statement{"dncpro.dncide=?", id}.add(selection_condition(header.obride, selection))))
        return Status::failed;
    if (header.comcodtip) {
        auto is_part = [](const BudgetLine& line) { return line.comtip == 0; };
        std::ranges::copy_if(lines, std::back_inserter(lines_apart), is_part);
        std::erase_if(lines, is_part);
        std::ranges::stable_sort(
            lines, [](auto& left, auto& right) { return str_compare(left.comcod, right.comcod) < 0; });
    } else if (selection.by_product) {
        std::ranges::stable_sort(lines, comes_first);
    }
    return Status::done;
}

Status Budget::load_for_work(int work, int id, int item)
{
    if (!begin(work, id))
        return Status::failed;
    Statement condition{"dncpro.paride=?", item};
    if (id != 0)
        condition.add(" and dncpro.dncide=?", id);
    return read_lines(condition);
}

Read<int> Budget::count_lines()
{
    Cvar rows;
    if (database_.query_scalar({"select count(*) from dncpro where dncide=?", header.ide}, rows) != 0)
        return Read<int>::failed();
    return rows.to_int();
}

bool Budget::has_current_edition() const
{
    return std::ranges::find(lines, header.numedi, &BudgetLine::numedi) != lines.end();
}

bool Budget::line_has_children(std::size_t index) const
{
    return index + 1 < lines.size() && lines[index + 1].niv > lines[index].niv;
}

Status Budget::read_lines(Statement condition)
{
    if (header.modoob)
        condition.add(" and dncpro.ambide=? and dncpro.fas=0", header.ambide);
    database::DbCursor row{database_};
    Statement query{"select dncpro.*,(select cod from con where con.ide=dncpro.proide) as proidecod,"
                    "(select cod from auxpronat where auxpronat.ide=dncpro.natide) as natidecod,"
                    "(select res from auxpronat where auxpronat.ide=dncpro.natide) as natideres,"
                    "(select cod from con where con.ide=dncpro.cenide) as cenidecod,"
                    "(select cod from con where con.ide=dncpro.caaide) as caaidecod,"
                    "(select cod from con where con.ide=dncpro.entide) as entidecod"
                    " from dncpro where "};
    if (row.open_cursor(query.add(condition).add(" order by dncpro.pos,dncpro.ide")) != 0)
        return Status::failed;
    constexpr int progress_step = 100;
    for (int number = 1; !row.at_end(); row.move_next(), ++number) {
        if (number % progress_step == 0 &&
            progress_printf("%s (%d)", translate("Leyendo líneas"), number) != 0) {
            lines.clear();
            return error_text(translate("Cancelada la lectura"));
        }
        BudgetLine& line = lines.emplace_back();
        read_record(line, row, fields);
        // Not in the query: the upgrade reads lines while there are no such tables yet.
        if (!read_code(line, "famide") || !read_code(line, "gpcide") || !read_requisition(cache_, line))
            return Status::failed;
    }
    return Status::done;
}

Status Budget::load_breakdown(int work, int row, std::optional<std::string_view> text, Earlier earlier)
{
    std::vector<BudgetLine> kept = earlier == Earlier::keep ? lines : std::vector<BudgetLine>{};
    Cvar stored;
    if (!begin(work) || !database_.table("obrparpre").read_column(row, "des", stored))
        return Status::failed;
    storage_ = Storage::breakdown;
    breakdown_ = row;
    breakdown_text_ = stored.to_text();
    lines = parse_lines_text(text.value_or(breakdown_text_));
    lines.insert(lines.begin(), kept.begin(), kept.end());
    return Status::done;
}

Status Budget::load_text(int work, std::string_view text)
{
    if (!begin(work))
        return Status::failed;
    storage_ = Storage::memory;
    lines = parse_lines_text(text);
    return Status::done;
}

Status Budget::write_row(const BudgetLine& line, const ColumnValues& values)
{
    if (storage_ != Storage::rows || line.ide == 0)
        return Status::done;
    return store_all(database_, [&] {
        return check_is_as_loaded(database_, line) ? database_.table("dncpro").write_columns(line.ide, values)
                                                   : Status::failed;
    });
}

// The whole text is written, so what others have changed meanwhile would be lost.
Status Budget::write_breakdown()
{
    if (storage_ != Storage::breakdown)
        return Status::done;
    const std::string text = lines_to_text(lines);
    const Status status = store_all(database_, [&]() -> Status {
        Cvar stored;
        if (database_.execute_sql({"update obrparpre set pre=pre where ide=?", breakdown_}) != 0 ||
            !database_.table("obrparpre").read_column(breakdown_, "des", stored))
            return Status::failed;
        if (stored.to_text() != breakdown_text_)
            return refuse_as_changed();
        return database_.table("obrparpre").write_column(breakdown_, "des", text);
    });
    if (status)
        breakdown_text_ = text;
    return status;
}

Status Budget::save(BudgetLine& line, const ColumnValues& values)
{
    if (!write_row(line, values))
        return Status::failed;
    for (const auto& [column, value] : values) {
        set_member(line, column, value, fields);
        if (!read_code(line, column))
            return Status::failed;
    }
    return write_breakdown();
}

Status Budget::set_price(BudgetLine& line, const BudgetPrice& price, Auxiliaries auxiliaries)
{
    int type = 0;
    if (auxiliaries == Auxiliaries::refuse && !product_class(line, type))
        return Status::failed;
    if (auxiliaries == Auxiliaries::refuse && type == auxiliary_class)
        return error_text(translate("El producto es un medio auxiliar, NO SE PUEDE cambiar su precio"));
    if (!price.currency.empty() && (is_zero(price.rate) || is_zero(price.currency_value)))
        return error_text(translate("Falta el cambio o el precio de la divisa"));
    if (!price.currency.empty())
        return save(line, {{"pre", price.value},
                           {"divcod", price.currency},
                           {"divcam", price.rate},
                           {"divpre", price.currency_value}});
    // The row of a planning keeps the currency that it was planned in.
    line.divcod.clear();
    line.divcam = line.divpre = 0;
    return save(line, {{"pre", price.value}});
}

// A purchase whose quantity somebody has chosen no longer follows its parts.
Status Budget::set_quantity(BudgetLine& line, double quantity)
{
    ColumnValues values{{"can", quantity}};
    if (header.comcodtip && line.comtip != 0 && !is_same(quantity, line.can))
        values.set("comaut", 0);
    return save(line, values);
}

Status Budget::delete_line(std::size_t index)
{
    return delete_range(std::min(index, lines.size()), std::min(index + 1, lines.size()));
}

Status Budget::delete_lines()
{
    return delete_range(0, lines.size());
}

// Ids are given out again: what still referred to a line would soon mean one of another work.
Status Budget::delete_range(std::size_t first, std::size_t end)
{
    if (groups_products)
        return error_text(translate("En el modo de productos agrupados no se pueden mover líneas"));
    auto delete_rows = [&] {
        for (const BudgetLine& line : std::span{lines}.subspan(first, end - first))
            if (!check_is_as_loaded(database_, line) ||
                !delete_element_characteristics(database_, line.ide,
                                                dictionary::type_code::purchase_planning) ||
                !database_.table("dncpro").delete_record(line.ide, {.clear_references = true}))
                return Status::failed;
        return Status::done;
    };
    if (storage_ == Storage::rows && !store_all(database_, delete_rows))
        return Status::failed;
    lines.erase(lines.begin() + static_cast<std::ptrdiff_t>(first),
                lines.begin() + static_cast<std::ptrdiff_t>(end));
    return write_breakdown();
}

// Only what differs from memory is written, so a change that runs again, or has failed, finds its lines as
// they were.
Status Budget::store_change(const std::function<Status()>& change)
{
    const std::vector<BudgetLine> before = lines;
    const std::string text_before = breakdown_text_;
    auto undo = [&] {
        lines = before;
        breakdown_text_ = text_before;
    };
    bool has_run = false;
    const Status status = store_all(database_, [&] {
        if (std::exchange(has_run, true))
            undo();
        return change();
    });
    if (!status)
        undo();
    return status;
}

Status Budget::recalculate_parents()
{
    return store_change([&]() -> Status {
        bool has_changed = false;
        for (std::size_t i = 0; i < lines.size(); ++i) {
            if (progress_printf("%s (%d / %d)", translate("Calculando"), i, lines.size()) != 0)
                return error_text(translate("Cancelado"));
            bool is_parent = line_has_children(i);
            if (is_parent == lines[i].nivpad)
                continue;
            lines[i].nivpad = is_parent;
            has_changed = true;
            if (!write_row(lines[i], {{"nivpad", is_parent ? 1 : 0}}))
                return Status::failed;
        }
        return has_changed ? write_breakdown() : Status::done;
    });
}

} // namespace business
