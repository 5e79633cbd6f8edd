#pragma once

#include "ado/row_buffer.hpp"

#include <sql.h>
#include <sqlext.h>

namespace ado {

// How values pass between this program and an ODBC driver. Columns and markers are those of a
// statement's handle; columns count from 0.
Field odbc_field(SQLHSTMT statement, int column);

// Adds the cell of the fetched row to the buffer and answers what the driver said.
SQLRETURN add_odbc_cell(RowBuffer& rows, SQLHSTMT statement, int column, const Field& field);

// A value bound to a marker; it must stay where it is until the statement has run.
class OdbcParameter {
public:
    explicit OdbcParameter(const Cvar& value)
        : value_(value)
    {
    }
    void bind(SQLHSTMT statement, SQLUSMALLINT marker);

private:
    void bind(SQLHSTMT statement, SQLUSMALLINT marker, SQLSMALLINT given, SQLSMALLINT sent, const void* data,
              std::size_t size);

    const Cvar& value_;
    SQLLEN length_ = SQL_NULL_DATA;
    SQLINTEGER integer_ = 0;
    double real_ = 0;
    SQL_TIMESTAMP_STRUCT time_{};
};

} // namespace ado
