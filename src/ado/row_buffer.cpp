#include "ado/row_buffer.hpp"

namespace ado {

void RowBuffer::add_integer(std::int64_t value, DataType type)
{
    if (value != static_cast<int>(value))
        return add_real(Cvar::Type::real, static_cast<double>(value));
    if (type == DataType::boolean)
        return add_integer(Cvar::Type::boolean, value != 0);
    bool is_short = type == DataType::small_integer && value == static_cast<short>(value);
    add_integer(is_short ? Cvar::Type::short_integer : Cvar::Type::integer, static_cast<int>(value));
}

void RowBuffer::add_text(Cvar::Type type, std::string_view text)
{
    cells_.push_back(
        {.type = type, .length = static_cast<std::uint32_t>(text.size()), .begin = texts_.size()});
    texts_ += text;
}

void RowBuffer::add(const Cvar& value)
{
    switch (value.type()) {
    case Cvar::Type::empty:
        return add_null();
    case Cvar::Type::single:
    case Cvar::Type::real:
    case Cvar::Type::date_time:
        return add_real(value.type(), value.to_double());
    case Cvar::Type::text:
    case Cvar::Type::bytes:
        return add_text(value.type(), value.text());
    default:
        return add_integer(value.type(), value.to_int());
    }
}

void RowBuffer::hand_to(const RowReceiver& receiver, std::size_t least)
{
    if (!receiver || size() < least)
        return;
    receiver(*this);
    cells_.clear();
    texts_.clear();
}

Cvar RowBuffer::value(std::size_t row, std::size_t column) const
{
    const Cell& cell = cells_[row * fields.size() + column];
    Cvar value;
    switch (cell.type) {
    case Cvar::Type::empty:
        break;
    case Cvar::Type::short_integer:
        value.set_short(static_cast<short>(cell.integer));
        break;
    case Cvar::Type::boolean:
        value.set_bool(cell.integer != 0);
        break;
    case Cvar::Type::real:
        return cell.real;
    case Cvar::Type::date_time:
        value.set_datetime(cell.real);
        break;
    case Cvar::Type::text:
        return texts_.substr(cell.begin, cell.length);
    case Cvar::Type::bytes:
        value.set_bytes(texts_.substr(cell.begin, cell.length));
        break;
    default:
        return cell.integer;
    }
    return value;
}

void RowBuffer::set_value(std::size_t row, std::size_t column, const Cvar& value)
{
    add(value);
    cells_[row * fields.size() + column] = cells_.back();
    cells_.pop_back();
}

} // namespace ado
