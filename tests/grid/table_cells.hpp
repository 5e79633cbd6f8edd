#pragma once

#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/user_interface.hpp"
#include "grid/cells.hpp"

#include "temporary_folder.hpp"

#include <functional>

namespace grid {

using Texts = std::vector<std::string>;

// Rows of values in the columns "A", "B"..., whose fields count from 0. A "?" is a cell that is not given.
struct TableCells : Cells {
    explicit TableCells(std::vector<std::vector<core::Cvar>> rows)
        : table(std::move(rows))
    {
        for (int field = 0; field < std::ssize(table.at(0)); ++field)
            headings.push_back({FieldId{field}, std::string(1, static_cast<char>('A' + field % 26))});
    }
    static TableCells column(const Texts& texts)
    {
        std::vector<std::vector<core::Cvar>> rows;
        for (const std::string& text : texts)
            rows.push_back({text});
        return TableCells{rows};
    }

    int rows() const override { return std::ssize(table); }
    std::vector<Column> columns() const override { return headings; }
    std::optional<Cell> value(ViewRow row, const Column& column, Purpose) override
    {
        ++requests;
        if (!has(row) || table[row.value][column.field.value] == "?")
            return {};
        const core::Cvar& value = table[row.value][column.field.value];
        return Cell{value,
                    value.type() == core::Cvar::Type::real ? CellAlignment::right : CellAlignment::by_value};
    }
    int report(ViewRow row, const Column& column, std::string_view text) override
    {
        if (text == refused)
            return core::error_text("No vale");
        table.at(row.value).at(column.field.value) = text;
        return 0;
    }

    Texts texts(int field = 0) const
    {
        Texts texts;
        for (const auto& row : table)
            texts.push_back(row[field].format());
        return texts;
    }
    Texts texts_of(const std::vector<ViewRow>& rows, int field = 0) const
    {
        Texts texts;
        for (ViewRow row : rows)
            texts.push_back(table.at(row.value)[field].format());
        return texts;
    }

    std::vector<std::vector<core::Cvar>> table;
    std::vector<Column> headings;
    std::optional<std::string> refused;
    int requests = 0;
};

// The user interrupts all long work while one lives.
struct Interrupting {
    Interrupting()
    {
        core::UserInterface interface = before;
        interface.open_progress = [](std::string_view, std::string_view, bool) { return true; };
        interface.show_progress = [](std::string_view, int, int) { return true; };
        interface.close_progress = [] { return 1; };
        core::set_user_interface(interface);
    }
    ~Interrupting() { core::set_user_interface(before); }

    core::UserInterface before = core::user_interface();
};

// The program, with its settings and temporary files, lives in a folder of the test's own.
struct OwnInstallation {
    explicit OwnInstallation(const std::string& program = "listas.so")
    {
        platform::create_folder(folder / "Temporales");
        start(folder / program);
    }
    ~OwnInstallation() { start({}); }

    static void start(const std::string& program)
    {
        core::library_start(program);
        for (core::Cini* store : {&core::state_store(), &core::columns_store(), &core::users_store()})
            store->load();
    }

    TemporaryFolder folder;
};

} // namespace grid
