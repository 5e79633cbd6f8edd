#pragma once

#include <vector>

namespace dictionary {

// Values of delegations_mode. With the last one the code of a cost centre, a work or a promotion is
// also that of the work to which documents belong.
namespace delegations {
inline constexpr int documents_only = 2;
inline constexpr int works_are_cost_centres = 3;
} // namespace delegations

// The parameters that are asked for all the time. They are loaded when a database opens and
// when its current company changes. Each stands beside its code in table cab.
struct CompanySettings {
    int amount_decimals = 2;         // divisa_deci
    int price_decimals = 2;          // divisa_decp
    int purchase_price_decimals = 2; // divisa_decpa
    int quantity_decimals = 0;       // divisa_decc
    int second_amount_decimals = 2;  // divisa_decs
    int account_digits = 8;          // cue_nivelaux, of auxiliary accounts
    int first_fiscal_month = 1;      // eje_mes1
    int fiscal_year = 2002;          // eje_actual
    int delegations_mode = 0;        // var_delegaciones
    int document_mode = 0;           // var_documento
    int replicates = 0;              // var_replicacion
    int works_rental_mode = 0;       // pro_alqprm
    int sale_units_rental_mode = 0;  // pro_alquve
    int works_project_mode = 0;      // obr_prj

    // Of the database as a whole, whatever the company.
    int multiple_companies = 0;                // emp_multiples
    int uses_sequences = 0;                    // SiUsarSEQ
    int avoids_sequences = 0;                  // NoUsarSEQ
    int document_sequence_digits = 0;          // UsarSEQdoc
    int uses_id_counter_table = 0;             // UsarTAL_IDES
    int uses_decimal_columns = 0;              // UsarDECIMAL
    int upper_case_codes = 0;                  // emp_codmaycon
    int upper_case_descriptions = 0;           // emp_resmaycon
    int upper_case_auxiliary_codes = 0;        // emp_codmayaux
    int upper_case_auxiliary_descriptions = 0; // emp_resmayaux
    int no_upper_case = 0;                     // emp_nousarUpper
    int accounting_code_mode = 0;              // usaccc
    int deposits_mode = 0;                     // taliroeps_modo

    // What users do not see.
    int seg_nobustod = 0;
    int seg_notalrh = 0;
    int seg_notipno = 0;
    int seg_carprg = 0;
    std::vector<int> seg_notalrhnat; // rows of auxnap, named when seg_notalrh is set
};

} // namespace dictionary
