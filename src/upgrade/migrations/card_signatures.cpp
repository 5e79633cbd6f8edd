#include "upgrade/migrations/card_signatures.hpp"

#include "upgrade/upgrade.hpp"
#include "variant/text_utilities.hpp"

namespace upgrade {

using namespace core;

namespace {

struct ListField {
    int type;                  // of the field
    std::string_view contents; // its column that says what its list holds
    std::string_view rows;     // the table of these lists
    std::string_view kind;     // the column there that says the same
};

std::string new_signature(std::set<std::string>& signatures)
{
    for (;;)
        if (auto [signature, is_new] = signatures.insert(dutil::new_guid_text().substr(0, 6)); is_new)
            return *signature;
}

int sign_fields(CompanyDatabase& database, const ListField& list, int& count)
{
    std::vector<std::string> used;
    ValueRows fields;
    if (database.query_lists("select vcfir from dCam", used) != 0 ||
        database.query_values({text_printf("select f.ide,c.tip,f.%s from dCam f,dVen c"
                                           " where f.venide=c.ide and f.tip=? order by f.ide",
                                           list.contents),
                               list.type},
                              fields) != 0)
        return -1;
    std::set<std::string> signatures{used.begin(), used.end()};
    for (const std::vector<Cvar>& field : fields) {
        std::string signature = new_signature(signatures);
        std::string contents = field[2].to_text();
        contents.resize(std::min(contents.size(), contents.find(';'))); // options may follow
        if (database.execute_sql({"update dCam set vcfir=? where ide=?", signature, field[0]}) != 0 ||
            database.execute_sql(
                {text_printf("update %s set vcfir=? where %s=? and com in (select ide from con where tip=?)",
                             list.rows, list.kind),
                 signature, contents, field[1]}) != 0)
            return -1;
    }
    count = static_cast<int>(fields.size());
    return 0;
}

void sign_unsigned_fields(Upgrade& upgrade, const ListField& list)
{
    if (upgrade.count({"select count(*) from dCam where tip=? and (vcfir='' or vcfir is null)", list.type}) ==
        0)
        return;
    int count = 0;
    if (upgrade.report(sign_fields(upgrade.database, list, count), "dCam.vcfir"))
        upgrade.log(text_printf("dCam: %s (%d)", translate("ajuste de firma"), count));
}

} // namespace

void sign_concept_lists(Upgrade& upgrade)
{
    sign_unsigned_fields(upgrade, {2, "tam", "rcf", "tip"});
}

void sign_code_lists(Upgrade& upgrade)
{
    sign_unsigned_fields(upgrade, {13, "tab", "rcx", "tab"});
}

} // namespace upgrade
