#include "upgrade/migrations/bank_texts.hpp"

#include "core/text/text_printf.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

// The code of a branch begins with the four digits of its bank. A part without a value must not make the
// whole text one, and Oracle joins only two at a time.
void write_bank_texts(Upgrade& upgrade, std::initializer_list<std::string_view> tables)
{
    const std::string banks = upgrade.with_columns("auxban", "ide,cod");
    for (std::string_view table : tables)
        upgrade.run_counted(
            core::text_printf("%s %s", translate("Actualización ban"), table),
            core::text_printf("update %s set ban=ltrim(rtrim(concat("
                              "concat(coalesce((select cod from %s b where b.ide=banban),''),"
                              "case when bansuc<>0 then "
                              "concat(' ',coalesce(mid((select cod from %s b where b.ide=bansuc),5,12),'')) "
                              "else '' end),"
                              "concat(concat(' ',coalesce(bandig,'')),concat(' ',coalesce(bancue,''))))))",
                              table, banks, banks));
}

} // namespace upgrade
