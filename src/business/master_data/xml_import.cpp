#include "business/master_data/xml_import.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/progress.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/cursor.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>
#include <unordered_map>

namespace business {

using namespace core;
using database::ColumnValues;
using database::FieldRecord;
using database::FieldType;
using database::same_name;
using database::Statement;
using database::TableKind;
using database::TableRecord;

namespace {

constexpr int deepest = 21; // references that follow one another

// What tells the rows of tables without codes apart. Rows of other detail tables are always new.
struct NaturalKey {
    std::string_view table;
    std::array<std::string_view, 3> columns;
};
constexpr NaturalKey natural_keys[] = {
    {"e_tct", {"cod"}},
    {"e_tiu", {"fec", "hasta"}},
    {"e_vuf", {"fec"}},
    {"e_ces", {"fec"}},
    {"e_top", {"tip", "fec"}},
    {"e_pen", {"trlide", "fec"}},
    {"e_sal", {"trlide", "fec"}},
    {"e_ftrgft", {"gftide", "ftride"}},
    {"e_treele", {"treide", "cod"}},
    {"rcc", {"com", "des"}},
    {"e_conesn", {"estide", "nivide", "cncide"}},
    {"e_cnvcso", {"cnvide", "csoide"}},
};

const NaturalKey* natural_key_of(const TableRecord& table)
{
    auto found = std::ranges::find(natural_keys, table.name, &NaturalKey::table);
    return found == std::end(natural_keys) ? nullptr : found;
}

// The saved rows of a table.
struct Source {
    std::vector<const FieldRecord*> fields; // null for a column that the table does not have here
    std::unordered_map<int, std::vector<Cvar>> rows;
    std::string damage; // why its file could not be read; a missing one has no rows
};

struct SourceRow {
    const TableRecord& table;
    const Source& source;
    const std::vector<Cvar>& values;

    Cvar value(std::string_view column) const
    {
        for (std::size_t i = 0; i < values.size(); ++i)
            if (source.fields[i] && same_name(source.fields[i]->name, column))
                return values[i];
        return {};
    }
};

// A column of a row here that got the id of an imported record.
struct Reference {
    ExportRecord from; // with its id there
    std::string_view column;
    bool is_key;
};

class Import {
public:
    Import(CompanyDatabase& database, int batch, ImportedIds& ids, const XmlImportOptions& options)
        : database_(database)
        , batch_(batch)
        , ids_(ids)
        , options_(options)
    {
    }

    // Answers the id here. A row of a concept's own table is told where its concept is.
    Read<int> import_referenced_record(const ExportRecord& record, int target = 0);

private:
    const Source& source_of(const TableRecord& table);
    Read<int> import_row(const SourceRow& row, int id, int target);
    void note_references(const SourceRow& row, int id, const ColumnValues& key);
    Status take_back(const ExportRecord& record);
    Status import_own_row(const TableRecord& table, int type, int id, int imported);
    Status imported_value(const SourceRow& row, const FieldRecord& field, Cvar& value);
    Status read_key(const SourceRow& row, ColumnValues& key);
    Read<int> find(const TableRecord& table, const ColumnValues& key);
    Status copy_columns(const SourceRow& row, int id, const ColumnValues& key, bool overwrites);
    bool overwrites(const TableRecord& table) const;
    bool may_fill_concept(int type) const;

    CompanyDatabase& database_;
    int batch_;
    ImportedIds& ids_;
    const XmlImportOptions& options_;
    std::map<const TableRecord*, Source> sources_;
    std::multimap<ExportRecord, Reference> references_; // by what they refer to
    std::map<ExportRecord, std::string> unsaveable_;    // with the reason
    int depth_ = 0;
};

const Source& Import::source_of(const TableRecord& table)
{
    auto [place, is_new] = sources_.try_emplace(&table);
    Source& source = place->second;
    database::DbCursor file{database_};
    if (!is_new)
        return source;
    if (std::string path = temp_path(text_printf("%s_%d", table.name, batch_), "xml");
        file.open_cursor(path) != 0)
    {
        source.damage = file_exists(path) ? last_error().message : "";
        return source;
    }
    int ide = -1;
    for (int i = 0; i < file.field_count(); ++i) {
        source.fields.push_back(table.find_field(file.field_name(i)));
        if (same_name(file.field_name(i), "ide"))
            ide = i;
    }
    if (ide >= 0)
        for (std::vector<Cvar>& row : file.take_rows())
            source.rows.emplace(row[ide].to_int(), std::move(row));
    return source;
}

Read<int> Import::import_referenced_record(const ExportRecord& record, int target)
{
    const auto& [table, id] = record;
    if (id == 0)
        return 0;
    if (auto known = ids_.find(record); known != ids_.end())
        return known->second;
    // Tried again for each reference to them, a chain of such rows would take for ever.
    if (auto tried = unsaveable_.find(record); tried != unsaveable_.end()) {
        error_text(tried->second);
        return Read<int>::failed();
    }
    if (depth_ > deepest) {
        error_text(translate("Importación recursiva"));
        return Read<int>::failed();
    }
    if (!table->base.empty() && target == 0) {
        const Read<int> base = import_referenced_record({&database_.table(table->base).record(), id});
        return base ? import_referenced_record(record, *base) : base;
    }
    const Source& source = source_of(*table);
    if (!source.damage.empty()) {
        error_text(source.damage);
        return Read<int>::failed();
    }
    auto row = source.rows.find(id);
    if (row == source.rows.end()) {
        error_printf("%s: %s (%d)", table->name, translate("No encontrado registro con ide"), id);
        return Read<int>::failed();
    }
    if (options_.shows_progress)
        progress_printf("%s (ide=%d)", table->name, id);
    return import_row({*table, source, row->second}, id, target);
}

bool may_create(const TableRecord& table, int type, const ColumnValues& key)
{
    bool is_card = type >= dictionary::type_code::first_card && type <= dictionary::type_code::last_card;
    if (type != 0 && !is_card && !dictionary::find_concept_type(type)) {
        error_text("E070510");
        return false;
    }
    for (const auto& [column, value] : key)
        if (const FieldRecord* field = table.find_field(column);
            field && field->length != 0 && character_count(value.to_text()) > field->length)
        {
            error_printf("%s.%s: %s (%s)", table.name, column, translate("El texto no cabe en la columna"),
                         str_left(value.to_text(), field->length));
            return false;
        }
    return true;
}

Read<int> Import::import_row(const SourceRow& row, int id, int target)
{
    const TableRecord& table = row.table;
    ColumnValues key;
    Read<int> existing = 0;
    if (target != 0) {
        existing = database_.table(table.name).find_id({"ide=?", target});
    } else {
        if (!read_key(row, key))
            return Read<int>::failed();
        // What the key refers to may refer back and have brought this one.
        if (auto known = ids_.find({&table, id}); known != ids_.end())
            return known->second;
        if (!options_.always_new)
            existing = find(table, key);
    }
    if (!existing)
        return Read<int>::failed();
    const int found = *existing;
    if (found == 0 && options_.group && table.kind == TableKind::typed_code)
        key.set(table.key1, *options_.group);
    int type = table.kind == TableKind::concept_master ? row.value(table.key1).to_int() : 0;
    bool may_fill = type == 0 || may_fill_concept(type);
    if (found == 0 && ((!may_fill && type == options_.forbidden_type) || !may_create(table, type, key)))
        return Read<int>::failed();
    const Read<int> row_id = found != 0 ? found : database_.table(table.name).create_record(key, target);
    if (!row_id)
        return Read<int>::failed();
    const int imported = *row_id;
    ids_[{&table, id}] = imported;
    if (found == 0 || overwrites(table))
        note_references(row, id, found == 0 ? key : ColumnValues{});
    if (!may_fill || (copy_columns(row, imported, key, found == 0 || overwrites(table)) &&
                      import_own_row(table, type, id, imported)))
        return imported;
    const std::string& reason = unsaveable_[{&table, id}] = last_error().message;
    if (found == 0 && take_back({&table, id}))
        error_text(reason);
    ids_.erase({&table, id});
    return Read<int>::failed();
}

void Import::note_references(const SourceRow& row, int id, const ColumnValues& key)
{
    const ExportRecord from{&row.table, id};
    if (!row.table.base.empty())
        references_.insert({{&database_.table(row.table.base).record(), id}, {from, "ide", true}});
    for (const FieldRecord* field : row.source.fields)
        if (int referred = field && field->reference ? row.value(field->name).to_int() : 0; referred != 0)
            references_.insert(
                {{field->reference, referred}, {from, field->name, key.find(field->name) != nullptr}});
}

// A new row that could not be filled would pass for the record from now on. Rows that came meanwhile
// and refer back to it lose their reference, or go with it when they are its details.
Status Import::take_back(const ExportRecord& record)
{
    auto made = ids_.extract(record);
    if (!made)
        return Status::done;
    while (auto entry = references_.extract(record)) {
        const auto& [from, column, is_key] = entry.mapped();
        auto here = ids_.find(from);
        if (here == ids_.end())
            continue;
        Statement clear{
            text_printf("update %s set %s=0 where ide=? and %s=?", from.table->name, column, column),
            here->second, made.mapped()};
        if (!(is_key ? take_back(from) : Status{database_.execute_sql(clear)}))
            return Status::failed;
    }
    return database_.table(record.table->name).delete_record(made.mapped());
}

// What a concept of a type has in the table of that type.
Status Import::import_own_row(const TableRecord& table, int type, int id, int imported)
{
    if (type == 0)
        return Status::done;
    const TableRecord& own = dictionary::table_of_concept_type(database_, type).record();
    bool has_own_row = &own != &table && (source_of(own).rows.contains(id) || !source_of(own).damage.empty());
    return has_own_row ? import_referenced_record({&own, id}, imported) : Status::done;
}

// What a column gets here: another id when it refers to a record.
Status Import::imported_value(const SourceRow& row, const FieldRecord& field, Cvar& value)
{
    value = row.value(field.name);
    if (field.type == FieldType::memo && !is_utf8(value.text())) // saved as bytes
        value = ansi_to_utf8(value.text());
    if (!field.reference || value.to_int() == 0)
        return Status::done;
    Temporarily deeper{depth_, depth_ + 1};
    const Read<int> id = import_referenced_record({field.reference, value.to_int()});
    if (id)
        value = *id;
    return id;
}

Status Import::read_key(const SourceRow& row, ColumnValues& key)
{
    const TableRecord& table = row.table;
    std::vector<std::string_view> columns{table.key1, table.key2};
    if (const NaturalKey* natural = natural_key_of(table))
        columns.assign(natural->columns.begin(), natural->columns.end());
    else if (is_one_of(table.kind, TableKind::system, TableKind::relation, TableKind::concept_subtype))
        return error_text(translate("Importación inconsistente"));
    if (table.kind == TableKind::concept_master) {
        bool is_shared = row.value("emp").to_int() == 0 && row.value(table.key1).to_int() <= 1;
        key.set("emp", is_shared ? 0 : database_.current_company());
    }
    for (std::string_view column : columns) {
        Cvar value;
        if (column.empty())
            continue;
        if (!imported_value(row, *table.find_field(column), value))
            return Status::failed;
        if (options_.into_current_company && column == "numemp" && value.to_int() != 0)
            value = database_.current_company();
        key.set(column, value);
    }
    return Status::done;
}

// The row with this key: 0 when there is none or nothing tells the rows apart.
Read<int> Import::find(const TableRecord& table, const ColumnValues& key)
{
    bool has_key = table.kind != TableKind::plain && table.kind != TableKind::detail;
    if (!has_key && !natural_key_of(table))
        return 0;
    if (table.kind == TableKind::code && !natural_key_of(table)) // some codes belong to one company
        return database_.table(table.name).find_id_by_code(key.find(table.key1)->to_text());
    Statement condition{""};
    for (const auto& [column, value] : key) {
        const FieldRecord& field = *table.find_field(column);
        if (field.type == FieldType::text && value.to_text().empty())
            return 0;
        const std::string comparison = field.reference ? text_printf("coalesce(%s,0)=?", column)
                                       : field.type == FieldType::real
                                           ? text_printf("round(%s,2)=round(?,2)", column)
                                           : text_printf("%s=?", column);
        condition.add(condition.text.empty() ? "" : " and ").add(comparison, value);
    }
    return database_.table(table.name).find_id(condition);
}

bool Import::overwrites(const TableRecord& table) const
{
    return options_.always_overwritten.contains(table.name) ||
           (options_.overwrite && !options_.never_overwritten.contains(table.name));
}

bool Import::may_fill_concept(int type) const
{
    if (type == options_.forbidden_type)
        error_printf("%s (%s)", translate("No está permitido utilizar este tipo de concepto"),
                     database_.concept_type_name(type));
    return type != options_.forbidden_type && (options_.only_type == 0 || type == options_.only_type);
}

// The records that a row refers to come even when the row itself stays as it is.
Status Import::copy_columns(const SourceRow& row, int id, const ColumnValues& key, bool overwrites)
{
    ColumnValues values;
    for (const FieldRecord* field : row.source.fields) {
        if (!field || same_name(field->name, "ide") || key.find(field->name))
            continue;
        Cvar value;
        if (imported_value(row, *field, value))
            values.set(field->name, std::move(value));
        else if (options_.traces_warnings)
            trace_printf("AVISO %s.%s (%s)\n", row.table.name, field->name, last_error().message);
    }
    return overwrites ? database_.table(row.table.name).write_columns(id, values) : Status::done;
}

} // namespace

Status import_xml_records(CompanyDatabase& database, int batch, std::span<const ExportRecord> records,
                          ImportedIds& ids, const XmlImportOptions& options)
{
    Import import{database, batch, ids, options};
    for (const ExportRecord& record : records)
        if (!import.import_referenced_record(record))
            return Status::failed;
    return Status::done;
}

Read<int> import_referenced_record(CompanyDatabase& database, int batch, const ExportRecord& record,
                                   int target, ImportedIds& ids, const XmlImportOptions& options)
{
    return Import{database, batch, ids, options}.import_referenced_record(record, target);
}

} // namespace business
