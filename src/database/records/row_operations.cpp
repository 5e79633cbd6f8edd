#include "database/records/row_operations.hpp"

#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "database/cursor.hpp"
#include "database/database.hpp"
#include "database/records/held_references.hpp"
#include "database/transaction_scope.hpp"

namespace database {

using namespace core;

namespace {

bool is_empty_text(const Cvar& value)
{
    return value.type() == Cvar::Type::text && value.text().empty();
}

int not_editable()
{
    return error_text(translate("No hay edición"));
}

// The situations of a works contract are no reason to keep it.
std::span<const std::string_view> parts_without_say(std::string_view table)
{
    static constexpr std::string_view situations[] = {"obrctrsit", "obrctrexpsit"};
    if (same_name(table, "obrctr"))
        return std::span{situations}.first(1);
    if (same_name(table, "obrctrexp"))
        return std::span{situations}.last(1);
    return {};
}

// Rows that name others by their id, but in no column that refers to them.
struct Annex {
    std::string_view table, annex, owner;
};
constexpr Annex annexes[] = {
    {"catpro", "relelecar", "tipele=73 and proide"},
    {"ppopro", "relelecar", "tipele=83 and proide"},
    {"catpro", "tracam", "tab='catpro' and regide"},
    {"ppopro", "tracam", "tab='ppopro' and regide"},
};

// Ids are given out again: the next rows would have them.
Status delete_annexes(const TableDefinition& table, std::span<const int> ids)
{
    constexpr int ids_per_statement = 500; // relelecar has no index for them
    for (const auto& [name, annex, owner] : annexes)
        if (same_name(name, table.name()))
            for (const std::string& some : ints_to_text_limited(ids, ids_per_statement))
                if (table.database().execute_sql(
                        text_printf("delete from %s where %s in (%s)", annex, owner, some)) != 0)
                    return Status::failed;
    return Status::done;
}

} // namespace

std::string delete_sql(std::string_view table, EngineType engine)
{
    switch (engine) {
    case EngineType::access:
        return text_printf("delete * from %s", table);
    case EngineType::mysql:
    case EngineType::sqlite:
    case EngineType::mariadb:
        return text_printf("delete from %s", table);
    default:
        return text_printf("delete %s", table);
    }
}

Statement delete_joined_sql(std::string_view table, std::string_view other, std::string_view link,
                            const Statement& condition, EngineType engine)
{
    if (engine == EngineType::access)
        return Statement{text_printf("delete %s.* from %s,%s where %s.%s=%s.ide and ", table, table, other,
                                     table, link, other)}
            .add(condition);
    return Statement{delete_sql(table, engine)}
        .add(text_printf(" where %s in (select ide from %s where ", link, other))
        .add(condition)
        .add(")");
}

Read<int> TableDefinition::find_id(const Statement& condition) const
{
    Statement query{text_printf("select ide from %s where ", name())};
    return read_value<int>(*database_, query.add(condition));
}

Read<int> TableDefinition::find_id_by_code(std::string_view code) const
{
    return code.empty() ? Read<int>{0} : find_id(database_->code_condition(*record_, code));
}

Read<int> TableDefinition::find_id_by_code_in_company(std::string_view code) const
{
    if (code.empty())
        return 0;
    std::string_view company = record_->key1;
    return find_id(
        {text_printf("%s=? and (%s=0 or %s=?) order by %s desc", record_->key2, company, company, company),
         code, database_->current_company()});
}

Read<int> TableDefinition::find_id_by_keys(const Cvar& key1, const Cvar& key2) const
{
    if (is_empty_text(key2))
        return 0;
    return find_id({text_printf("%s=? and %s=?", record_->key1, record_->key2), key1, key2});
}

Read<int> TableDefinition::find_id_by_company_keys(int company, const Cvar& key1, const Cvar& key2) const
{
    if (is_empty_text(key2))
        return 0;
    return find_id(
        {text_printf("emp=? and %s=? and %s=?", record_->key1, record_->key2), company, key1, key2});
}

Read<int> TableDefinition::create_with_keys(const Cvar& key1, const Cvar& key2, ColumnValues values,
                                            int id) const
{
    values.set(record_->key1, key1);
    if (!key2.is_empty())
        values.set(record_->key2, key2);
    return create_record(std::move(values), id);
}

Status TableDefinition::read_by_id(int id, std::string_view columns,
                                   std::initializer_list<Cvar*> values) const
{
    if (id != 0)
        return database_->query_row({text_printf("select %s from %s where ide=?", columns, name()), id},
                                    values);
    for (Cvar* value : values)
        value->clear();
    return Status::done;
}

Status TableDefinition::open_by_id(int id, DbCursor& row) const
{
    return row.open_cursor({text_printf("select * from %s where ide=?", name()), id}, DbCursor::Use::editing);
}

Status TableDefinition::save_record(int id, const ColumnValues& values) const
{
    if (id == 0 || values.empty() || !database_->is_editable())
        return Status::done;
    TransactionScope scope{*database_};
    DbCursor row{*database_};
    if (!hold_references(scope, *this, id, values) || !open_by_id(id, row))
        return Status::failed;
    if (row.at_end())
        return error_printf("%s. %s (ide=%d)", name(), translate("El registro no existe al grabar datos"),
                            id);
    return row.write_values(values) == 0 ? scope.commit_transaction() : -1;
}

Status TableDefinition::delete_record(int id, const Deletion& deletion) const
{
    return id == 0 ? Status::done : delete_records({&id, 1}, deletion);
}

Status TableDefinition::delete_records(std::span<const int> ids, const Deletion& deletion) const
{
    constexpr int ids_per_statement = 20;
    if (ids.empty() || !database_->is_editable())
        return Status::done;
    TransactionScope scope{*database_};
    if (scope.begin_transaction() != 0)
        return Status::failed;
    if (deletion.check_references)
        for (int id : ids)
            if (check_references(id, deletion.alternative, parts_without_say(name())) != Verdict::allowed)
                return Status::failed;
    for (auto& some : ints_to_text_limited(ids, ids_per_statement))
        if (!delete_where(text_printf("ide in (%s)", some)))
            return Status::failed;
    if (deletion.clear_references)
        for (int number = 0; int id : ids) {
            if (progress_printf("%s: %s (%d / %d)", translate("Eliminación"), record_->description, ++number,
                                ids.size()) != 0)
                return error_text(translate("Proceso cancelado. No se han hecho cambios"));
            if (!clear_references(id, deletion.alternative))
                return Status::failed;
        }
    if (deletion.clear_references && !delete_annexes(*this, ids))
        return Status::failed;
    return scope.commit_transaction();
}

Status TableDefinition::delete_where(const Statement& condition, int* deleted) const
{
    if (!database_->is_editable())
        return not_editable();
    Statement statement{delete_sql(name(), database_->engine_type())};
    if (!condition.text.empty())
        statement.add(" where ").add(condition);
    return database_->execute_sql(statement, deleted);
}

Status TableDefinition::delete_joined(std::string_view other, std::string_view link,
                                      const Statement& condition) const
{
    if (!database_->is_editable())
        return not_editable();
    if (other.empty() || link.empty() || condition.text.empty())
        return Status::done;
    return database_->execute_sql(
        delete_joined_sql(name(), other, link, condition, database_->engine_type()));
}

} // namespace database
