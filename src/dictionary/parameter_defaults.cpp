#include "dictionary/parameter_defaults.hpp"

#include "core/translation/translation.hpp"
#include "database/records/table_record.hpp"

#include <algorithm>
#include <span>

namespace dictionary {

namespace {

struct ParameterDefault {
    std::string_view code;
    std::string_view value;
};

constexpr ParameterDefault defaults[] = {
    {"eje_mes1", "1"},
    {"cueindcliprv", "1"},
    {"asicuepuntea", "1"},
    {"asiapufecvenivad", "1"},
    {"pro_vernatide", "1"},
    {"pro_verfamide", "1"},
    {"pro_verlinide", "1"},
    {"pro_verparara", "1"},
    {"pro_vergpcide", "1"},
    {"fac_calcommodo", "1"},
    {"fac_avisasunum", "1"},
    {"fac_avisasunumV", "1"},
    {"fac_fecaltav", "1"},
    {"var_usuarios", "1"},
    {"vencimientos_calculo", "1"},
    {"pla_obr_verpes", "1"},
    {"pla_prm_verpes", "1"},
    {"obr_actplanifpre", "1"},
    {"obr_impdecdis", "1"},
    {"obr_impproyec", "1"},
    {"obr_impfasigu", "1"},
    {"hoj_hgvrecursos", "1"},
    {"hoj_hgvmeses", "1"},
    {"hoj_hgvcalen", "1"},
    {"hoj_hmomeses", "1"},
    {"hoj_hmocalen", "1"},
    {"hoj_hmohorres", "1"},
    {"ital_auth", "1"},
    {"rrhh_cal_per_cam", "1"},
    {"rrhh_rpa_per_cam", "1"},
    {"rrhh_ret_man", "1"},
    {"rrhh_pro_abs_vis", "1"},
    {"rrhh_pro_dpr_vis", "1"},
    {"eje_ano1", "2002"},
    {"eje_ano2", "2002"},
    {"eje_actual", "2002"},
    {"eje_ultimo", "2002"},
    {"eje_mes2", "12"},
    {"divisa_deci", "2"},
    {"divisa_decs", "2"},
    {"divisa_decp", "2"},
    {"divisa_decpa", "2"},
    {"var_digitosCYP", "2"},
    {"obr_decms", "2"},
    {"hoj_hmodecc", "2"},
    {"rrhh_tip_alf_emp", "2"},
    {"var_digitosTAR", "4"},
    {"obr_decmd", "4"},
    {"obr_decmu", "-1"},
    {"fac_unicom", "1"},
    {"fac_univen", "1"},
    {"hoj_hmohoruds", "1"},
    {"rrhh_nom_ult_dia_sem", "6"},
    {"rrhh_nom_dia_dev_mes", "1"},
    {"rrhh_dia_pag_nor", "28"},
    {"rrhh_dia_pag_ext", "15"},
    {"divisa_cod", "€"},
    {"divisa_res", "Euro"},
    {"cue_pgc", "PGC"},
    {"cuep_pgc", "PGP"},
    {"ges_regapecod", "AAAA"},
    {"ges_regciecod", "ZZZZ"},
    {"ges_regregcod", "ZZZR"},
    {"var_separador", "_"},
    {"var_descCOB", "Cobro <N> de <T> <res>"},
    {"var_descPAG", "Pago <N> de <T> <res>"},
    {"pro_efe1", "CC"},
    {"pro_efe2", "L"},
    {"rrhh_mas_asi_pre", "GC"},
    {"rrhh_cal_ser_nom", "NO<año2><mes>."},
    {"rrhh_cal_res_nom", "<tip> <per> <ent>"},
    {"rrhh_rpa_ser_rem", "RN<año2><mes>."},
    {"rrhh_rpa_res_rem", "<tip> <per> <ban>"},
    {"rrhh_rpa_ser_agr", "PN<año2><mes>."},
};

// These are texts for people.
constexpr ParameterDefault translated_defaults[] = {
    {"ges_regaperes", "Movimiento de apertura"},
    {"ges_regcieres", "Movimiento de cierre"},
    {"ges_regregres", "Movimiento de regularización"},
    {"desesp_rot", "Desglose especial"},
};

const ParameterDefault* find(std::span<const ParameterDefault> table, std::string_view code)
{
    auto found = std::ranges::find_if(
        table, [&](const ParameterDefault& entry) { return database::same_name(entry.code, code); });
    return found == table.end() ? nullptr : &*found;
}

} // namespace

std::optional<std::string> parameter_default(std::string_view code)
{
    if (auto entry = find(defaults, code))
        return std::string{entry->value};
    if (auto entry = find(translated_defaults, code))
        return core::translate(entry->value);
    return {};
}

} // namespace dictionary
