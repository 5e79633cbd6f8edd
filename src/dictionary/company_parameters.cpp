#include "dictionary/company_parameters.hpp"

#include "core/text/collation.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>

namespace dictionary {

using namespace core;

namespace {

struct Parameter {
    std::string_view code; // "*" stands for a concept type, a table, a level
    std::string_view usual = "";
    bool is_translated = false;
};

// Every parameter of a company and of the database as a whole.
constexpr Parameter parameters[] = {
    // The company
    {"pais_cod"},           // its country, "ES"
    {"divisa_cod", "€"},    // its currency
    {"divisa_res", "Euro"}, // and how that is called
    {"divisa_divbas"},      // the one that others are converted to
    {"divisa_deci", "2"},   // decimals of amounts,
    {"divisa_decs", "2"},   // of amounts of the second kind,
    {"divisa_decp", "2"},   // of prices,
    {"divisa_decpa", "2"},  // of prices of purchases
    {"divisa_decc"},        // and of quantities
    {"divisa_decpmas"},     // prices of budgets keep all their decimals
    {"divisa_decvmas"},     // products may have price decimals of their own
    {"divisas_docv"},       // sales may be in other currencies,
    {"divisas_docc"},       // and so may purchases,
    {"divisas_doccfec"},    // at the rate of the day on which they were recorded,
    {"divisas_fecant"},     // or of the day before
    {"eje_actual", "2002"}, // the fiscal year,
    {"eje_mes1", "1"},      // its first month
    {"eje_mes2", "12"},     // and its last
    {"eje_ano1", "2002"},   // the first and the last of the years
    {"eje_ano2", "2002"},
    {"eje_ultimo", "2002"},
    {"eje_feccierre"},       // no entries and invoices until this date
    {"emp_multiples"},       // the database holds several companies
    {"emp_agecomunes"},      // which share their agents,
    {"emp_rescomunes"},      // resources,
    {"emp_refcomunes"},      // references,
    {"emp_actcomunes"},      // activities
    {"emp_dogcomunes"},      // and media documents
    {"*_priv"},              // of an auxiliary table, a company sees its own rows only
    {"emp_comini"},          // statements for the start of each connection to a server
    {"emp_codmaycon"},       // capitals only: codes of concepts,
    {"emp_resmaycon"},       // their descriptions,
    {"emp_codmayaux"},       // codes of auxiliary tables
    {"emp_resmayaux"},       // and their descriptions
    {"emp_nousarUpper"},     // comparisons leave letters as they are
    {"SiUsarSEQ"},           // ids come from sequences, on SQL Server
    {"NoUsarSEQ"},           // and do not, on Oracle
    {"UsarSEQdoc"},          // digits of document numbers that come from sequences
    {"UsarTAL_IDES"},        // ids come from table tal_ides
    {"UsarDECIMAL"},         // amounts are stored as decimals
    {"usaccc"},              // how bank accounts are written: 1 without the international part
    {"taliroeps_modo"},      // how deposits are kept
    {"var_delegaciones"},    // how concepts belong to delegations and works
    {"var_documento"},       // documents are numbered by work
    {"var_replicacion"},     // changed rows are marked
    {"var_usuarios", "1"},   // users have rights of their own
    {"var_separador", "_"},  // between the parts of a code
    {"var_digitosCYP", "2"}, // digits that number collections and payments
    {"var_digitosTAR", "4"}, // and tasks
    {"var_descCOB", "Cobro <N> de <T> <res>"},
    {"var_descPAG", "Pago <N> de <T> <res>"},
    {"ital_auth", "1"},

    // Who may do what, and until when
    {"seg_roldef"},        // the role of a new user
    {"seg_rolchequeo"},    // who checks the database; if anybody, opening it does not upgrade it
    {"seg_blofecha"},      // entries and invoices until this date need
    {"seg_blorol"},        // this role
    {"seg_blorolfec"},     // lets through where a type is blocked by date
    {"seg_bloivafecha"},   // VAT registers are closed until this date
    {"tipblo*"},           // concepts of a type are blocked until this date,
    {"tipblv*"},           // but not on this one,
    {"tipblr*"},           // nor for this role
    {"var_docelimina"},    // documents with processes may be deleted
    {"var_doceliminarol"}, // by this role
    {"var_asielimina"},    // entries of documents may be deleted
    {"may_nomodpun"},      // matched lines of entries stay as they are,
    {"may_nomodcon"},      // and so do reconciled ones
    {"may_elides"},        // a deleted entry leaves what it was matched to unmatched
    {"logcam*"},           // the columns of a type whose changes are logged, "*" for all

    // What users do not see
    {"seg_nobustod"},
    {"seg_notalrh"},
    {"seg_notalrhnat"}, // payments of these natures, when the one above is set
    {"seg_notipno"},
    {"seg_carprg"},

    // Concepts
    {"codtammin*"},  // shortest code of a type,
    {"codtammax*"},  // and the longest
    {"restammax*"},  // longest description
    {"tipestini_*"}, // the state that concepts of a type begin in,
    {"tipestfac_*"}, // the one that they get when they are invoiced,
    {"tipestser_*"}, // served
    {"tipestped_*"}, // or ordered
    {"tipddo_*"},    // whether they carry a delegation: 1 no, 2 yes
    {"crm_usaage"},  // activities belong to agents, not to employees
    {"grucifauto"},  // the code of a customer or supplier is its tax id
    {"grunueauto"},  // who gets an account at once: 1 all, 2 customers, 3 suppliers
    {"grucli"},      // its group for customers
    {"gruprv"},      // and for suppliers

    // Accounts
    {"cue_pgc", "PGC"},  // the chart of accounts
    {"cuep_pgc", "PGP"}, // and the public one
    {"cue_nivel*"},      // digits of their levels
    {"cuep_nivel*"},
    {"cue_nivelaux", "8"}, // digits of the accounts that entries are made on,
    {"cue_pgc_masdig"},    // which may have more
    {"cuep_pgc_masdig"},
    {"cue_conarroba"}, // accounts of before a conversion end in "@"
    {"cue_virtuales"}, // cost centres share the analytic accounts
    {"cue_modelo"},    // of this one
    {"jer_virtuales"}, // hierarchies share the groups
    {"jer_modelo"},    // of this one
    {"cuecom"},        // the accounts of purchases,
    {"cueven"},        // of sales,
    {"cuecomiva"},     // of their VAT
    {"cueveniva"},
    {"cuecomban"}, // and of the bank
    {"cuevenban"},
    {"cuecomivacod"}, // the usual VAT of purchases
    {"cuevenivacod"}, // and of sales
    {"cueprvvardef"}, // the account of resources
    {"cueindcliprv", "1"},
    {"cuep_verpdp"},   // payments are checked against the authorisations of several years
    {"ana_directa"},   // analytic accounts follow from accounts
    {"ana_directam"},  // by rules,
    {"ana_directamm"}, // which are these
    {"asicuepuntea", "1"},
    {"asiapufecvenivad", "1"},
    {"asiapunoneg"}, // no negative amounts in entries: they change sides
    {"asiapecod"},   // how the codes of opening entries begin,
    {"asiregcod"},   // of regularisations,
    {"asiciecod"},   // of closing entries
    {"asig89cod"},   // and of those for groups 8 and 9
    {"ges_regapecod", "AAAA"},
    {"ges_regciecod", "ZZZZ"},
    {"ges_regregcod", "ZZZR"},
    {"ges_regaperes", "Movimiento de apertura", true},
    {"ges_regcieres", "Movimiento de cierre", true},
    {"ges_regregres", "Movimiento de regularización", true},

    // Payments
    {"fac_formacob"},  // the usual payment terms of sales
    {"fac_formapag"},  // and of purchases
    {"fac_natcodcob"}, // the usual nature of collections
    {"fac_natcodpag"}, // and of payments
    {"cyp_bantip"},    // the usual type of bank accounts
    {"cyp_concpa"},    // payments go through channels
    {"vencimientos_calculo", "1"},

    // Documents
    {"fac_almven"},      // the usual warehouse of sales
    {"fac_almcom"},      // and of purchases
    {"fac_vendtopre"},   // discounts change the price, not the total, in sales
    {"fac_comdtopre"},   // and in purchases
    {"fac_calivaven"},   // VAT is calculated line by line, in sales
    {"fac_calivacom"},   // and in purchases
    {"fac_fecimp"},      // lines have a date of their own
    {"fac_detredondeo"}, // how Peruvian detractions are rounded
    {"fac_univen", "1"}, // units that a new line of a sale begins with,
    {"fac_unicom", "1"}, // and of a purchase
    {"fac_calcommodo", "1"},
    {"fac_avisasunum", "1"}, // warns of a supplier's number that exists
    {"fac_avisasunumV", "1"},
    {"fac_fecaltav", "1"},
    {"des_imp_lin"}, // taxes are retained line by line in invoices
    {"desesp_act"},  // lines have special breakdowns,
    {"desesp_rot", "Desglose especial", true},
    {"dcp_agr_uni"},     // lines of one product are grouped
    {"dmm_vernueusa"},   // new and used goods have prices of their own
    {"cta_ctavenpos"},   // sales of used goods: this place of the account's code
    {"cta_ctavendig"},   // has this digit
    {"ivabaspor"},       // VAT may hold for a part of the base
    {"recirptot"},       // retentions are of the total with VAT
    {"pro_idi*"},        // documents of a table are in the customer's language
    {"ict_est_ent"},     // states of delivery notes that mean: delivered,
    {"ict_med_env"},     // or sent, by these dispatch methods
    {"ict_est_env"},     // sent,
    {"ict_est_log"},     // in logistics,
    {"ict_est_sal"},     // leaving,
    {"ict_est_pdt"},     // still to be received,
    {"ict_est_can"},     // cancelled
    {"sii_est_obl_pre"}, // the immediate supply of information on VAT is obligatory,
    {"sii_num_age_tri"}, // to this agency;
    {"sii_est_ven_res"}, // a sale is described as its invoice is,
    {"sii_est_ven_des"}, // or like this,
    {"sii_est_ven_cla"}, // and is of this kind;
    {"sii_est_com_res"}, // the same for purchases
    {"sii_est_com_des"},
    {"sii_est_com_cla"},
    {"tbai_est_obl_pre"}, // and for its counterpart in the Basque Country
    {"tbai_num_age_tri"},
    {"tbai_est_res"},
    {"tbai_est_des"},
    {"tbai_cla_ope"},
    {"tbai_est_res_com"},
    {"tbai_est_des_com"},
    {"tbai_cla_ope_com"},

    // Products and stock
    {"ges_almpos"},      // negative quantities become movements the other way round
    {"ges_abonoapas"},   // what a credit takes back stays invoiced,
    {"ges_abounipas"},   // and what a return takes back is not taken from what follows
    {"ges_cannotar"},    // another quantity does not ask for the tariff again
    {"ges_cnttra"},      // the title of a contact stands before its name
    {"ges_diralm"},      // documents show the address of their warehouse
    {"ges_fecpenact"},   // products remember the dates of their last orders
    {"ges_linpco"},      // lines keep their cost price,
    {"ges_linpmc"},      // unless it is the average one
    {"ges_lotescom"},    // goods that come in get a batch
    {"ges_manpes"},      // weights are typed in
    {"ges_negnoser"},    // an order is served by no other quantity than its own
    {"ges_pmadvaneg"},   // returns change the average price
    {"ges_procueprv"},   // purchases go to the supplier's account, not to the product's
    {"ges_sersinstock"}, // serial numbers without stock: 0 are let through, 1 ask, 2 are refused
    {"ges_vensinstock"}, // the same for products
    {"ges_tarfammul"},   // a family of customers has its own increases
    {"ges_tarinc"},      // what tariffs go up by in a month
    {"pro_vernatide", "1"},
    {"pro_verfamide", "1"},
    {"pro_verlinide", "1"},
    {"pro_verparara", "1"},
    {"pro_vergpcide", "1"},
    {"pro_efe1", "CC"},
    {"pro_efe2", "L"},

    // Rentals
    {"pro_alqprm"},       // how promotions are called: 0 for sale, 2 centres, else buildings
    {"pro_alquve"},       // and their units
    {"cta_activo"},       // rentals have contracts
    {"cta_agrupar"},      // which begin with this grouping,
    {"cta_permin"},       // shortest period
    {"cta_perfac"},       // and period of invoices
    {"cta_rolsalvaltip"}, // may give out material by other values

    // Works
    {"obr_prj"},          // they are called projects
    {"obr_decmu", "-1"},  // decimals of units,
    {"obr_decmd", "4"},   // of dimensions
    {"obr_decms", "2"},   // and of their sums
    {"obr_mascap"},       // the mask of chapters
    {"obr_garcod"},       // the retention for guarantees,
    {"obr_garpor"},       // and its rate
    {"obr_imputar"},      // how costs are charged to items
    {"obr_cerctr"},       // certifications are made of contracts
    {"obr_coedef"},       // amounts follow the coefficients of their work,
    {"obr_coestr"},       // which begin with these
    {"obr_rec_*"},        // the surcharge of a standard coefficient
    {"obr_segtotinc"},    // what works incurred is followed up
    {"obr_fassindes"},    // phases have breakdowns of their own
    {"obr_actplanif"},    // contracts write their prices into the planning,
    {"obr_actplanifdcp"}, // orders do,
    {"obr_actplaniftex"}, // and their texts go with them
    {"obr_actplanifpre", "1"},
    {"obr_decvenusa"}, // sales are in the decimals of their work
    {"obr_decnousa"},  // and purchases are not
    {"obr_impdecdis", "1"},
    {"obr_impproyec", "1"},
    {"obr_impfasigu", "1"},
    {"pla_obr_verpes", "1"},
    {"pla_prm_verpes", "1"},

    // Staff
    {"hoj_hgvrecursos", "1"},
    {"hoj_hgvmeses", "1"},
    {"hoj_hgvcalen", "1"},
    {"hoj_hmomeses", "1"},
    {"hoj_hmocalen", "1"},
    {"hoj_hmohorres", "1"},
    {"hoj_hmohoruds", "1"},
    {"hoj_hmodecc", "2"},
    {"rrhh_cal_per_cam", "1"},
    {"rrhh_rpa_per_cam", "1"},
    {"rrhh_ret_man", "1"},
    {"rrhh_pro_abs_vis", "1"},
    {"rrhh_pro_dpr_vis", "1"},
    {"rrhh_tip_alf_emp", "2"},
    {"rrhh_nom_ult_dia_sem", "6"},
    {"rrhh_nom_dia_dev_mes", "1"},
    {"rrhh_dia_pag_nor", "28"},
    {"rrhh_dia_pag_ext", "15"},
    {"rrhh_mas_asi_pre", "GC"},
    {"rrhh_cal_ser_nom", "NO<año2><mes>."},
    {"rrhh_cal_res_nom", "<tip> <per> <ent>"},
    {"rrhh_rpa_ser_rem", "RN<año2><mes>."},
    {"rrhh_rpa_res_rem", "<tip> <per> <ban>"},
    {"rrhh_rpa_ser_agr", "PN<año2><mes>."},
};

bool matches(std::string_view pattern, std::string_view code)
{
    std::size_t star = pattern.find('*');
    if (star == pattern.npos)
        return same_in_any_case(code, pattern);
    std::string_view end = pattern.substr(star + 1);
    return code.size() >= pattern.size() && same_in_any_case(code.substr(0, star), pattern.substr(0, star)) &&
           same_in_any_case(code.substr(code.size() - end.size()), end);
}

} // namespace

std::optional<std::string> parameter_default(std::string_view code)
{
    auto known =
        std::ranges::find_if(parameters, [&](const Parameter& one) { return matches(one.code, code); });
    if (known == std::end(parameters))
        return {};
    return known->is_translated ? translate(known->usual) : std::string{known->usual};
}

} // namespace dictionary
