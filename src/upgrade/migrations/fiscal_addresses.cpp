#include "upgrade/migrations/fiscal_addresses.hpp"

#include "core/text/text.hpp"
#include "database/cursor.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/upgrade.hpp"

#include <algorithm>

namespace upgrade {

using namespace core;
using database::DbCursor;
using database::TableDefinition;

namespace {

using dictionary::type_code::customer;
using dictionary::type_code::supplier;

// Numbers were followed by remarks: "952 12 34 56 [mornings]".
std::string without_remark(const Cvar& value)
{
    std::string text = value.to_text();
    return text.substr(0, text.find('['));
}

std::string only_digits(std::string text)
{
    std::erase_if(text, [](char c) { return c < '0' || c > '9'; });
    return text;
}

// The old columns had no limits: a text is cut to what its new column holds, and the log has it whole.
std::string fitting_text(const DbCursor& row, const TableDefinition& target, std::string_view column,
                         const std::string& text)
{
    const int length = target.record().find_field(column)->length;
    std::string kept = length > 0 ? str_left(text, length) : text;
    if (kept.size() < text.size())
        trace_printf("%s: %s.%s (ide=%d): %s: %s\n", translate("AVISO"), target.name(), column,
                     row.value("ide").to_int(), translate("Texto cortado"), text);
    return kept;
}

ColumnValues address_of(const DbCursor& row, const TableDefinition& target)
{
    ColumnValues values;
    auto set_text = [&](std::string_view column, const std::string& text) {
        values.set(column, fitting_text(row, target, column, text));
    };
    for (std::string_view column : {"munide", "proide", "paiide"})
        values.set(column, row.value(column));
    for (std::string_view column : {"tel", "fax", "ele"})
        set_text(column, without_remark(row.value(column)));
    set_text("telsin", only_digits(without_remark(row.value("tel"))));
    set_text("dir1", row.value("via").to_text());
    set_text("dircpo", row.value("cpo").to_text());
    set_text("clamai", row.value("clamai").to_text());
    if (std::string remarks = row.value("tex").to_text(); !remarks.empty())
        set_text("dirtex", remarks);
    if (std::string address = row.value("dir").to_text(); !address.empty())
        set_text("dir", address);
    return values;
}

class AddressMigration {
public:
    explicit AddressMigration(Upgrade& upgrade)
        : upgrade_(upgrade)
    {
    }

    void run()
    {
        std::string addresses = upgrade_.with_columns(
            "dir", "ide,tip,via,cpo,munide,proide,paiide,tel,fax,ele,tex,clamai,dir,res,per");
        DbCursor row{database_};
        if (!upgrade_.report(row.open_cursor(
                {text_printf("select c.ide,c.tip,d.ide as address,d.tip as "
                             "kind,d.via,d.cpo,d.munide,d.proide,d.paiide,d.tel,d.fax,"
                             "d.ele,d.tex,d.clamai,d.dir,d.res,d.per from %s d,rcd r,con c "
                             "where d.ide=r.dir and c.ide=r.con and c.tip in (?,?) order by c.ide,d.ide",
                             addresses),
                 customer, supplier})) ||
            row.at_end())
            return;
        // Whoever has none in the old table, as all agents, keeps what stands in the new ones.
        const Statement refilled{text_printf("conide in (select c.ide from %s d,rcd r,con c where d.ide=r.dir"
                                             " and c.ide=r.con and c.tip in (?,?))",
                                             addresses),
                                 customer, supplier};
        if (!upgrade_.report(addresses_.delete_where(refilled)) ||
            !upgrade_.report(contacts_.delete_where(refilled)))
            return;
        for (; !row.at_end(); row.move_next())
            if (row.value("kind").to_int() == 0)
                copy_fiscal_address(row);
            else if (row.value("kind").to_int() > 0)
                copy_other_address(row);
        trace_printf("%s  %d.\n", translate("Actualizada dirección fiscal"), fiscal_count_);
        trace_printf("%s  %d.\n", translate("Actualizadas resto direcciones"), address_count_);
        trace_printf("%s  %d.\n", translate("Actualizados contactos"), contact_count_);
    }

private:
    void copy_fiscal_address(const DbCursor& row)
    {
        TableDefinition table = database_.table(row.value("tip").to_int() == customer ? "cli" : "prv");
        // Refused where the concept has no row of its own.
        const int id = row.value("ide").to_int();
        if (upgrade_.convert_row(row_name(table.name(), id),
                                 [&] { return table.write_columns(id, address_of(row, table)); }))
            ++fiscal_count_;
    }

    void copy_other_address(const DbCursor& row)
    {
        constexpr std::string_view kinds[] = {"", "tipcom", "tipenv", "tippag"};
        ColumnValues values = address_of(row, addresses_);
        std::size_t kind = static_cast<std::size_t>(row.value("kind").to_int());
        if (kind < std::size(kinds))
            values.set(kinds[kind], 1);
        int address = create_part(addresses_, row, std::move(values), row.value("res").to_text());
        if (address == 0)
            return;
        ++address_count_;
        std::string person = str_trim(row.value("per").to_text());
        if (!person.empty() && create_part(contacts_, row, {{"diride", address}}, person) != 0)
            ++contact_count_;
    }

    int create_part(const TableDefinition& table, const DbCursor& row, ColumnValues values,
                    const std::string& name)
    {
        values.set("res", fitting_text(row, table, "res", name));
        int id = 0;
        upgrade_.convert_row(row_name("dir", row.value("address").to_int()), [&] {
            const core::Read<int> created = table.create_with_keys(row.value("ide"), {}, std::move(values));
            if (!created)
                return -1;
            id = *created;
            return 0;
        });
        return id;
    }

    Upgrade& upgrade_;
    CompanyDatabase& database_ = upgrade_.database;
    TableDefinition addresses_ = database_.table("condir");
    TableDefinition contacts_ = database_.table("concnt");
    int fiscal_count_ = 0;
    int address_count_ = 0;
    int contact_count_ = 0;
};

} // namespace

void migrate_fiscal_addresses(Upgrade& upgrade)
{
    AddressMigration{upgrade}.run();
}

} // namespace upgrade
