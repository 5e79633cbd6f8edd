/*
 * Gives the fields in dCam of one type a signature in vcfir and writes the same one to the rows of
 * their lists, so that both can be matched by it. The two public functions differ only in the
 * field type and in the table and columns that they hand to the shared routine. Nothing happens
 * when no field of the type lacks a signature.
 */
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

// Inserting both tests and reserves a signature: one that is already in the set is not new, and
// another is drawn.
std::string new_signature(std::set<std::string>& signatures)
{
    for (;;)
        if (auto [signature, is_new] = signatures.insert(dutil::new_guid_text().substr(0, 6)); is_new)
            return *signature;
}

void sign_unsigned_fields(Upgrade& upgrade, const ListField& list)
{
    CompanyDatabase& database = upgrade.database;
    std::vector<std::string> used;
    ValueRows fields;
    // Oracle stores an empty text as null, where vcfir='' never holds, hence the second test. The
    // signatures in use are read for all types, so new ones are unique across dCam.
    if (upgrade.count({"select count(*) from dCam where tip=? and (vcfir='' or vcfir is null)", list.type}) ==
            0 ||
        !upgrade.report(database.query_lists("select vcfir from dCam", used), "dCam.vcfir") ||
        !upgrade.report(database.query_values({text_printf("select f.ide,c.tip,f.%s from dCam f,dVen c"
                                                           " where f.venide=c.ide and f.tip=? order by f.ide",
                                                           list.contents),
                                               list.type},
                                              fields),
                        "dCam.vcfir"))
        return;
    std::set<std::string> signatures{used.begin(), used.end()};
    int count = 0;
    for (const std::vector<Cvar>& field : fields) {
        std::string signature = new_signature(signatures);
        std::string contents = field[2].to_text();
        // "120;x" is cut to "120". Without a semicolon find returns npos, the largest value, and
        // min keeps the whole text.
        contents.resize(std::min(contents.size(), contents.find(';'))); // options may follow
        count += upgrade.convert_row(row_name("dCam", field[0].to_int()), [&] {
            // The field goes first; if that fails, its list rows are not touched.
            if (database.execute_sql({"update dCam set vcfir=? where ide=?", signature, field[0]}) != 0)
                return -1;
            // The same contents may occur under concepts of another type, so com limits the rows
            // to the type that the field belongs to.
            return database.execute_sql(
                {text_printf("update %s set vcfir=? where %s=? and com in (select ide from con where tip=?)",
                             list.rows, list.kind),
                 signature, contents, field[1]});
        });
    }
    upgrade.log(text_printf("dCam: %s (%d)", translate("ajuste de firma"), count));
}

} // namespace

void sign_concept_lists(Upgrade& upgrade)
{
    sign_unsigned_fields(upgrade, {2, "tam", "rcf", "tip"});
}

void sign_code_lists(Upgrade& upgrade)
{
    // The column is called tab both in dCam and in rcx.
    sign_unsigned_fields(upgrade, {13, "tab", "rcx", "tab"});
}

} // namespace upgrade
