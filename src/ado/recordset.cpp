#include "ado/recordset.hpp"

#include "ado/criteria.hpp"
#include "ado/row_writer.hpp"
#include "ado/xml_rows.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <map>
#include <optional>

namespace ado {

using core::translate;
using core::translate_printf;

struct Recordset::State {
    RowBuffer rows;
    std::vector<Field> fields; // without the keys that the writer needs
    int count = 0;
    int current = 0; // -1 before the rows, count behind them
    Use use = Use::reading;
    std::optional<RowWriter> writer; // rows from a file change in memory alone
    std::map<int, Cvar> changes;
    std::vector<std::optional<Cvar>> values; // of the current row, as far as they were asked for

    State(RowBuffer buffer, Use use, std::optional<RowWriter> row_writer = {})
        : rows(std::move(buffer))
        , fields(rows.fields)
        , count(static_cast<int>(rows.size()))
        , use(use)
        , writer(std::move(row_writer))
    {
        if (writer)
            fields.resize(fields.size() - writer->added_columns());
        values.resize(fields.size());
    }

    void check_row() const
    {
        if (current < 0 || current >= count)
            throw Error(ErrorCode::no_current_record, "ado", translate("No hay registro actual"));
    }

    const Cvar& value(int field)
    {
        check_row();
        if (field < 0 || field >= static_cast<int>(fields.size()))
            throw Error(ErrorCode::no_such_field, "ado", translate_printf("No existe el campo %d", field));
        std::optional<Cvar>& value = values[field];
        if (!value)
            value = rows.value(current, field);
        return *value;
    }

    void update()
    {
        if (changes.empty())
            return;
        if (writer)
            writer->write(rows, current, changes);
        for (const auto& [field, value] : changes)
            rows.set_value(current, field, value);
        changes.clear();
    }

    void go(int target)
    {
        update();
        current = std::clamp(target, -1, count);
        std::ranges::fill(values, std::nullopt);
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

void Recordset::open(Connection& connection, std::string_view sql, std::span<const Cvar> values, Use use)
{
    close();
    RowBuffer rows;
    std::optional<RowWriter> writer;
    if (use == Use::reading)
        connection.run(sql, values, rows);
    else
        writer.emplace(connection, sql, values, rows);
    state_ = std::make_unique<State>(std::move(rows), use, std::move(writer));
}

void Recordset::open_schema(Connection& connection, Schema schema, std::span<const std::string> restrictions)
{
    close();
    std::size_t place = schema == Schema::indexes ? 4 : 2;
    std::string table = place < restrictions.size() ? restrictions[place] : std::string{};
    state_ = std::make_unique<State>(read_catalogue(connection, schema, table), Use::reading);
}

void Recordset::open_file(const std::string& path)
{
    close();
    state_ = std::make_unique<State>(read_xml_rows(path), Use::editing);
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
    state.update(); // it may be what is looked for
    int row = 0;
    while (row < state.count && !wanted.is_met_by(state.rows.value(row, column)))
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
        throw Error(ErrorCode::no_such_field, "ado", translate_printf("No existe el campo %s", name));
    return static_cast<int>(found - all.begin());
}

const Cvar& Recordset::value(int field) const
{
    return opened().value(field);
}

std::vector<std::vector<Cvar>> Recordset::take_rows()
{
    State& state = opened();
    state.update();
    std::vector<std::vector<Cvar>> rows;
    for (int row = std::max(state.current, 0); row < state.count; ++row) {
        std::vector<Cvar>& values = rows.emplace_back(state.fields.size());
        for (std::size_t field = 0; field < values.size(); ++field)
            values[field] = state.rows.value(row, field);
    }
    state.go(state.count);
    return rows;
}

void Recordset::set_value(int field, const Cvar& value)
{
    State& state = opened();
    state.value(field);
    if (state.use == Use::reading)
        throw Error(ErrorCode::not_updatable, "ado", translate("El cursor es de sólo lectura"));
    state.changes[field] = value_for(state.fields[field], value);
    state.values[field] = state.changes[field];
}

void Recordset::update()
{
    opened().update();
}

void Recordset::cancel_update()
{
    opened().changes.clear();
    std::ranges::fill(state_->values, std::nullopt);
}

EditMode Recordset::edit_mode() const
{
    return opened().changes.empty() ? EditMode::none : EditMode::in_progress;
}

} // namespace ado
