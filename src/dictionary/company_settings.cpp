#include "dictionary/company_settings.hpp"

#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/kept_readings.hpp"

namespace dictionary {

using namespace core;

namespace {

struct Setting {
    std::string_view code;
    int CompanySettings::*value;
};

constexpr Setting company_parameters[] = {
    {"divisa_deci", &CompanySettings::amount_decimals},
    {"divisa_decp", &CompanySettings::price_decimals},
    {"divisa_decpa", &CompanySettings::purchase_price_decimals},
    {"divisa_decc", &CompanySettings::quantity_decimals},
    {"divisa_decs", &CompanySettings::second_amount_decimals},
    {"cue_nivelaux", &CompanySettings::account_digits},
    {"eje_mes1", &CompanySettings::first_fiscal_month},
    {"eje_actual", &CompanySettings::fiscal_year},
    {"var_delegaciones", &CompanySettings::delegations_mode},
    {"var_documento", &CompanySettings::document_mode},
    {"var_replicacion", &CompanySettings::replicates},
    {"pro_alqprm", &CompanySettings::works_rental_mode},
    {"pro_alquve", &CompanySettings::sale_units_rental_mode},
    {"obr_prj", &CompanySettings::works_project_mode},
};

constexpr Setting database_parameters[] = {
    {"emp_multiples", &CompanySettings::multiple_companies},
    {"SiUsarSEQ", &CompanySettings::uses_sequences},
    {"NoUsarSEQ", &CompanySettings::avoids_sequences},
    {"UsarSEQdoc", &CompanySettings::document_sequence_digits},
    {"UsarTAL_IDES", &CompanySettings::uses_id_counter_table},
    {"UsarDECIMAL", &CompanySettings::uses_decimal_columns},
    {"emp_codmaycon", &CompanySettings::upper_case_codes},
    {"emp_resmaycon", &CompanySettings::upper_case_descriptions},
    {"emp_codmayaux", &CompanySettings::upper_case_auxiliary_codes},
    {"emp_resmayaux", &CompanySettings::upper_case_auxiliary_descriptions},
    {"emp_nousarUpper", &CompanySettings::no_upper_case},
    {"usaccc", &CompanySettings::accounting_code_mode},
    {"taliroeps_modo", &CompanySettings::deposits_mode},
    {"seg_nobustod", &CompanySettings::seg_nobustod},
    {"seg_notalrh", &CompanySettings::seg_notalrh},
    {"seg_notipno", &CompanySettings::seg_notipno},
    {"seg_carprg", &CompanySettings::seg_carprg},
};

// All of them in one query: opening a database waits for it.
Statement settings_query(int company)
{
    static const std::string text = [] {
        std::string codes;
        for (std::span<const Setting> settings :
             {std::span<const Setting>{company_parameters}, {database_parameters}})
            for (auto& setting : settings)
                codes += (codes.empty() ? "'" : ",'") + std::string{setting.code} + "'";
        return "select emp,cod,dat from cab where emp in (?,?) and cod in (" + codes + ")";
    }();
    return {text, company, ParameterCache::whole_database};
}

} // namespace

Status ParameterCache::load_settings()
{
    int company = database_.current_company();
    stamp_ = database_.stamp();
    static KeptReadings<std::pair<CompanySettings, decltype(values_)>> loaded;
    std::string state = database_.connection_property("Data State");
    if (auto kept = loaded.find(state, company)) {
        std::tie(settings_, values_) = *kept;
        return Status::done;
    }
    // Without settings it would pass for a database of one company.
    const CompanySettings before = settings_;
    auto go_back = [&] {
        values_.clear();
        settings_ = before;
        return Status::failed;
    };
    clear();
    database::ValueRows rows;
    if (database_.query_values(settings_query(company), rows) != 0)
        return go_back();
    std::map<std::string, std::string> of_database;
    for (auto& row : rows) {
        auto& values = row[0].to_int() == whole_database ? of_database : values_;
        values[str_lower(row[1].to_text())] = row[2].to_text();
    }

    // Oracle tells capitals apart, so codes are kept in capitals there.
    if (database_.engine_type() == database::EngineType::oracle)
        settings_.upper_case_codes = settings_.upper_case_descriptions =
            settings_.upper_case_auxiliary_codes = settings_.upper_case_auxiliary_descriptions = 1;
    for (auto& [code, value] : company_parameters) {
        auto [known, absent] = values_.try_emplace(std::string{code});
        if (absent)
            known->second = int_to_text_grouped(settings_.*value);
        settings_.*value = text_to_int(known->second);
    }
    for (auto& [code, value] : database_parameters)
        if (auto known = of_database.find(str_lower(code)); known != of_database.end())
            settings_.*value = text_to_int(known->second);
    const database::Readings readings{database_};
    if (settings_.seg_notalrh != 0 && !(load_hidden_natures() && readings.status()))
        return go_back();
    loaded.keep(state, {settings_, values_}, company);
    return Status::done;
}

Status ParameterCache::load_hidden_natures()
{
    Statement query{"select ide from auxnap where cod in ("};
    std::vector<std::string> codes = split_at(get_database_text("seg_notalrhnat"), ',');
    if (codes.empty())
        return Status::done;
    for (auto& code : codes)
        query.add(query.values.empty() ? "?" : ",?", code);
    return database_.query_int_list(query.add(")"), settings_.seg_notalrhnat);
}

} // namespace dictionary
