#include "ado/recordset.hpp"

#include "ado/connection_text.hpp"
#include "ado/criteria.hpp"
#include "ado/row_writer.hpp"
#include "core/text_printf.hpp"
#include "core/translation.hpp"

#include <algorithm>
#include <map>
#include <optional>

namespace ado {

using core::text_printf;
using core::translate;

struct Recordset::State {
    std::vector<Field> fields;
    std::vector<Cvar> cells;
    std::size_t row_size = 0; // the fields and the keys that the writer needs
    int count = 0;
    int current = 0; // -1 before the rows, count behind them
    LockType lock = LockType::read_only;
    std::optional<RowWriter> writer; // rows from a file change in memory alone
    std::map<int, Cvar> changes;

    State(RowBuffer rows, LockType lock, std::optional<RowWriter> row_writer = {})
        : fields(std::move(rows.fields))
        , cells(std::move(rows.cells))
        , row_size(fields.size())
        , count(row_size ? static_cast<int>(cells.size() / row_size) : 0)
        , lock(lock)
        , writer(std::move(row_writer))
    {
        if (writer)
            fields.resize(row_size - writer->added_columns());
    }

    std::span<Cvar> row()
    {
        if (current < 0 || current >= count)
            throw Error(ErrorCode::no_current_record, "ado", translate("No hay registro actual"));
        return {cells.data() + current * row_size, row_size};
    }

    void check_field(int field) const
    {
        if (field < 0 || field >= static_cast<int>(fields.size()))
            throw Error(ErrorCode::no_such_field, "ado",
                        text_printf(translate("No existe el campo %d"), field));
    }

    void update()
    {
        if (changes.empty())
            return;
        std::span<Cvar> written = row();
        if (writer)
            writer->write(written, changes);
        for (auto& [field, value] : changes)
            written[field] = std::move(value);
        changes.clear();
    }

    void go(int target)
    {
        update();
        current = std::clamp(target, -1, count);
    }
};

Recordset::Recordset() = default;
Recordset::~Recordset() = default;
Recordset::Recordset(Recordset&&) noexcept = default;
Recordset& Recordset::operator=(Recordset&&) noexcept = default;

Recordset::State& Recordset::opened() const
{
    if (!state_)
        throw Error(ErrorCode::object_closed, "ado", translate("El cursor está cerrado"));
    return *state_;
}

void Recordset::open(Connection& connection, std::string_view sql, std::span<const Cvar> values, CursorType,
                     LockType lock)
{
    close();
    std::string table;
    if (sql.find(' ') == sql.npos)
        sql = table = "select * from " + std::string{sql};
    RowBuffer rows;
    std::optional<RowWriter> writer;
    if (lock == LockType::read_only)
        connection.run(sql, values, rows);
    else
        writer.emplace(connection, sql, values, rows);
    state_ = std::make_unique<State>(std::move(rows), lock, std::move(writer));
}

void Recordset::close()
{
    state_.reset();
}

bool Recordset::is_open() const
{
    return state_ != nullptr;
}

int Recordset::record_count() const
{
    return opened().count;
}

bool Recordset::eof() const
{
    return opened().current >= state_->count;
}

bool Recordset::bof() const
{
    return opened().current < 0 || state_->count == 0;
}

void Recordset::move_first()
{
    set_position(1);
}

void Recordset::move_last()
{
    set_position(std::max(record_count(), 1));
}

void Recordset::move_next()
{
    move(1);
}

void Recordset::move_previous()
{
    move(-1);
}

void Recordset::move(int rows)
{
    State& state = opened();
    if ((rows > 0 && eof()) || (rows < 0 && bof()))
        throw Error(ErrorCode::no_current_record, "ado", translate("No hay registro actual"));
    state.go(state.current + rows);
}

int Recordset::position() const
{
    return eof() || bof() ? 0 : state_->current + 1;
}

void Recordset::set_position(int position)
{
    if (position < 1 || position > record_count())
        throw Error(ErrorCode::no_current_record, "ado", translate("No hay registro actual"));
    state_->go(position - 1);
}

bool Recordset::find(std::string_view criteria)
{
    Criteria wanted{criteria};
    State& state = opened();
    std::size_t column = field_index(wanted.field);
    int row = 0;
    while (row < state.count && !wanted.is_met_by(state.cells[row * state.row_size + column]))
        ++row;
    state.go(row);
    return row < state.count;
}

const std::vector<Field>& Recordset::fields() const
{
    return opened().fields;
}

int Recordset::field_index(std::string_view name) const
{
    const std::vector<Field>& all = fields();
    auto found = std::ranges::find_if(all, [&](const Field& field) { return equal_names(field.name, name); });
    if (found == all.end())
        throw Error(ErrorCode::no_such_field, "ado", text_printf(translate("No existe el campo %s"), name));
    return static_cast<int>(found - all.begin());
}

const Cvar& Recordset::value(int field) const
{
    State& state = opened();
    state.check_field(field);
    if (!state.changes.empty())
        if (auto changed = state.changes.find(field); changed != state.changes.end())
            return changed->second;
    return state.row()[field];
}

std::vector<std::vector<Cvar>> Recordset::take_rows()
{
    std::vector<std::vector<Cvar>> rows;
    State& state = opened();
    state.go(std::max(state.current, 0));
    rows.reserve(state.count - state.current);
    auto taken = state.cells.begin() + state.current * state.row_size;
    for (auto cell = taken; cell != state.cells.end(); cell += state.row_size)
        rows.emplace_back(std::move_iterator{cell}, std::move_iterator{cell + state.fields.size()});
    state.cells.erase(taken, state.cells.end());
    state.count = state.current;
    return rows;
}

void Recordset::set_value(int field, Cvar value)
{
    State& state = opened();
    state.check_field(field);
    state.row();
    if (state.lock == LockType::read_only)
        throw Error(ErrorCode::not_updatable, "ado", translate("El cursor es de sólo lectura"));
    state.changes[field] = value_for(state.fields[field], value);
}

void Recordset::update()
{
    opened().update();
}

void Recordset::cancel_update()
{
    opened().changes.clear();
}

EditMode Recordset::edit_mode() const
{
    return opened().changes.empty() ? EditMode::none : EditMode::in_progress;
}

} // namespace ado
