#pragma once

namespace dictionary {

// The parameters that are asked for all the time. They are loaded when a database opens and
// when its current company changes.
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
    int default_bank_type = 0;       // the row of auxbantip whose code is cyp_bantip
    int works_rental_mode = 0;       // pro_alqprm
    int sale_units_rental_mode = 0;  // pro_alquve
    int works_project_mode = 0;      // obr_prj

    // Of the whole database, whatever the company.
    int upper_case_codes = 0;                  // emp_codmaycon
    int upper_case_descriptions = 0;           // emp_resmaycon
    int upper_case_auxiliary_codes = 0;        // emp_codmayaux
    int upper_case_auxiliary_descriptions = 0; // emp_resmayaux
    int no_upper_case = 0;                     // emp_nousarUpper
    int accounting_code_mode = 0;              // usaccc
    int deposits_mode = 0;                     // taliroeps_modo
};

} // namespace dictionary
