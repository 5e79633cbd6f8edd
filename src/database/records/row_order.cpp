#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/database.hpp"
#include "database/transaction_scope.hpp"

namespace database {

using namespace core;

namespace {

constexpr int usual_distance = 64; // between rows at the end of a list
constexpr int made_room = 8;       // for each row that finds no room

// A list of rows in the order of their positions: those of one parent, and of one group in a
// table of typed codes.
class OrderedList {
public:
    OrderedList(const TableDefinition& table, int parent, int group)
        : table_(table)
        , order_(table.record().order)
        , parent_(parent)
        , group_(group)
    {
    }

    // Moves rows in front of another one.
    Status move(std::span<const int> ids, int destination)
    {
        int places = static_cast<int>(ids.size()) + 1;
        Cvar position;
        Cvar before;
        if (!table_.read_column(destination, order_, position) ||
            table_.database().query_scalar(
                in_list({text_printf("select MAX(%s) from %s where %s<?", order_, table_.name(), order_),
                         position.to_int()}),
                before) != 0)
            return Status::failed;
        int gap = position.to_int() - before.to_int();
        if (gap < places) {
            gap = made_room * places;
            if (table_.database().execute_sql(in_list(
                    {text_printf("update %s set %s=%s+? where %s>=?", table_.name(), order_, order_, order_),
                     gap, position.to_int()})) != 0)
                return Status::failed;
        }
        return place(ids, before.to_int(), gap / places);
    }

    Status move_to_end(std::span<const int> ids)
    {
        Read<int> last = table_.next_position(parent_, group_);
        return last ? place(ids, *last, usual_distance) : Status::failed;
    }

private:
    Statement in_list(Statement statement) const
    {
        const TableRecord& table = table_.record();
        if (!table.parent.empty())
            statement.add(text_printf(" and %s=?", table.parent), parent_);
        if (group_ != 0)
            statement.add(text_printf(" and %s=?", table.key1), group_);
        return statement;
    }

    Status place(std::span<const int> ids, int position, int distance) const
    {
        for (int id : ids)
            if (!table_.write_column(id, order_, position += distance))
                return Status::failed;
        return Status::done;
    }

    const TableDefinition& table_;
    std::string_view order_;
    int parent_;
    int group_;
};

} // namespace

Status TableDefinition::move_ordered_rows(std::span<const int> ids, int parent) const
{
    if (record_->order.empty())
        return Status::done;
    if (ids.size() < 2)
        return error_text(translate("No se han seleccionado suficientes elementos.\n"
                                    "Debe seleccionar por lo menos dos líneas (origen y destino)"));
    TransactionScope scope{*database_};
    Cvar group;
    if (scope.begin_transaction() != 0 ||
        (record_->kind == TableKind::typed_code && !read_column(ids.front(), record_->key1, group)))
        return Status::failed;
    OrderedList list{*this, parent, group.to_int()};
    std::span<const int> moved = ids.first(ids.size() - 1);
    int destination = ids.back();
    if (!(destination == 0 ? list.move_to_end(moved) : list.move(moved, destination)))
        return Status::failed;
    return scope.commit_transaction();
}

Status TableDefinition::move_row(int id, int destination, int parent) const
{
    return move_ordered_rows(std::array{id, destination}, parent);
}

} // namespace database
