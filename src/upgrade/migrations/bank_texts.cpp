#include "upgrade/migrations/bank_texts.hpp"

#include "core/text/text_printf.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

// The code of a branch begins with the four digits of its bank. In one statement, so that a failure
// leaves the old text; a part without a value must not make the whole text one.
void write_bank_texts(Upgrade& upgrade, std::initializer_list<std::string_view> tables)
{
    for (std::string_view table : tables)
        upgrade.run_counted(
            core::text_printf("%s %s", translate("Actualización ban"), table),
            core::text_printf(
                "update %s set ban=ltrim(rtrim(concat("
                "coalesce((select cod from auxban where auxban.ide=banban),''),"
                "case when bansuc<>0 then "
                "concat(' ',coalesce(mid((select cod from auxban where auxban.ide=bansuc),5,12),'')) "
                "else '' end,' ',coalesce(bandig,''),' ',coalesce(bancue,''))))",
                table));
}

} // namespace upgrade
