#include "dictionary/concepts/concept_creation.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_checks.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_numbering.hpp"
#include "dictionary/concepts/concept_type_rules.hpp"
#include "dictionary/concepts/new_concept.hpp"
#include "dictionary/store_all.hpp"

namespace dictionary {

using namespace core;

namespace {

constexpr std::size_t longest_code = 24;

class ConceptCreation {
public:
    ConceptCreation(CompanyDatabase& database, const ConceptRequest& request, const ConceptType& type)
        : database_(database)
        , settings_(database.settings())
        , request_(request)
        , has_checks_(request.checks == ConceptRequest::Checks::all)
        , created_{.database = database,
                   .type = type,
                   .code = request.code,
                   .description =
                       str_left(request.description, max_description_length(database, request.type)),
                   .date = request.date,
                   .series = request.series,
                   .takes_class = type.has_class}
    {
        if (settings_.upper_case_descriptions != 0)
            created_.description = str_upper(created_.description);
        if (settings_.upper_case_codes != 0)
            created_.code = code_in_capitals(created_.code);
        wanted_code_ = created_.code;
    }

    // All of it in one transaction: nobody else may get the same code until all is stored.
    Status create()
    {
        if (has_checks_ && !check_rules_of_type())
            return Status::failed;
        return prepare() && insert() && complete() ? Status::done : Status::failed;
    }

    int id() const { return created_.id; }

private:
    Status check_rules_of_type()
    {
        int type = request_.type;
        if (type == type_code::analytic_account)
            return status_after(check_account_code(database_, type, created_.code));
        if (type != type_code::board_meeting)
            return Status::done;
        // One a day: whoever creates another waits, and then sees this one.
        if (!lock_other_numbers(database_))
            return Status::failed;
        const Read<int> other = database_.table("con").find_id({"tip=? and fec=?", type, request_.date});
        if (other && *other != 0)
            return error_text(translate("Ya existe una sesión en esta fecha"));
        return other;
    }

    Status prepare()
    {
        if (!take_code() || !take_values_of_series())
            return Status::failed;
        return has_checks_ && (!check_code() || !take_delegation()) ? Status::failed : Status::done;
    }

    Status take_code()
    {
        AutomaticCode automatic;
        if (!next_automatic_code(database_, request_.type, wanted_code_,
                                 {.date = request_.date, .delegation = created_.delegation}, automatic))
            return Status::failed;
        if (automatic.series != 0)
            created_.series = automatic.series;
        is_numbered_ = automatic.code != wanted_code_;
        created_.code = std::move(automatic.code);
        if (!is_numbered_)
            created_.code = str_left(created_.code, longest_code);
        else if (character_count(created_.code) > longest_code) // without its end it would be another's
            return wrong_series();
        return Status::done;
    }

    Status wrong_series() const
    {
        return error_printf("%s (%s)", translate("Serie incorrecta"), created_.code);
    }

    // The series decides what the request leaves open, then the subtype, then the type.
    Status take_values_of_series()
    {
        Cvar first_state, subtype, document_class, entry_channel;
        if (created_.series != 0 &&
            database_.query_row(
                {"select estini,subtip,cladef,seresp from sercon where ide=?", created_.series},
                {&first_state, &subtype, &document_class, &entry_channel}) != 0)
            return Status::failed;
        int state = request_.state;
        if (state == ConceptRequest::usual_state && first_state.to_int() != 0)
            state = first_state.to_int();
        if (state == ConceptRequest::usual_state)
            state = database_.parameters().get_parameter_int(
                text_printf("tipestini_%s", created_.type.identifier));

        created_.document_class = document_class.to_int();
        entry_channel_ = entry_channel.to_int();
        const ConceptSubtype* known =
            subtype.to_int() != 0 ? database_.subtypes().find(request_.type, subtype.to_int()) : nullptr;
        if (known) {
            if (created_.document_class == 0)
                created_.document_class = known->default_class;
            set_value("ico", str_left(known->icon, 24));
        }
        set_value("subtip", subtype.to_int());
        set_value("est", state);
        set_value("res", created_.description);
        set_value("fec", request_.date);
        if (settings_.replicates != 0)
            values_.set("tiemod", 0);
        return Status::done;
    }

    // Where letter case counts, the engine lets pass what was written before capitals were demanded.
    Status check_small_letters()
    {
        const Read<int> other = request_.code == created_.code
                                    ? Read<int>{0}
                                    : database_.table("con").find_id_by_company_keys(
                                          company(), request_.type, str_left(request_.code, longest_code));
        if (other && *other != 0)
            return error_printf("%s (%s)", translate("El código ya existe"), request_.code);
        return other;
    }

    bool is_its_own_work() const
    {
        return settings_.delegations_mode == delegations::works_are_cost_centres &&
               is_one_of(request_.type, type_code::cost_centre, type_code::promotion, type_code::work);
    }

    int company() const
    {
        return is_shared_by_companies(database_, request_.type) ? 0 : database_.current_company();
    }

    Status check_code()
    {
        if (created_.code.find(missing_code_value) != std::string::npos)
            return wrong_series();
        if (settings_.upper_case_codes != 0 && !is_numbered_ && !check_small_letters())
            return Status::failed;
        int length = static_cast<int>(character_count(created_.code));
        if (constexpr int longest_work = 16; is_its_own_work() && length > longest_work)
            return error_text(
                translate("No se pueden dar de alta códigos de centros de coste mayores de dieciseis\n"
                          "caracteres en el modo de delegaciones y centros de coste"));
        auto limit = [&](const char* parameter) {
            return database_.parameters().get_parameter_int(text_printf("%s%d", parameter, request_.type));
        };
        if (int shortest = limit("codtammin"); shortest != 0 && length < shortest)
            return error_printf("%s (%s ~ %d < %d)",
                                translate("Se ha especificado un tamaño mínimo para el código"),
                                created_.code, length, shortest);
        if (int longest = limit("codtammax"); longest != 0 && length > longest)
            return error_printf("%s (%s ~ %d > %d)",
                                translate("Se ha especificado un tamaño máximo para el código"),
                                created_.code, length, longest);
        return Status::done;
    }

    Status take_delegation()
    {
        auto is_delegated = [&](DelegationRule rule) {
            return type_takes_delegation(database_, request_.type, rule);
        };
        int mode = settings_.delegations_mode;
        bool is_entry = is_one_of(request_.type, type_code::accounting_entry, type_code::analytic_entry);
        if (request_.origin != 0 &&
            (!is_entry || is_delegated(mode != 0 ? DelegationRule::of_parameters : DelegationRule::of_type)))
            return take_delegation_of_origin();

        bool has_delegations = mode != 0 && mode != delegations::documents_only;
        if (!is_delegated(DelegationRule::of_parameters) ||
            (!has_delegations && settings_.document_mode == 0))
            return Status::done;
        const UserSecurity& user = database_.user();
        created_.delegation = user.delegation;
        created_.work = is_its_own_work() ? created_.code : user.work;
        set_value("delo", user.delegation_code());
        set_value("del", created_.delegation);
        set_value("obr", created_.work);
        if (settings_.document_mode < 1 || mode != 1)
            return Status::done;
        std::string number;
        if (!next_document_number(database_, created_.work, number))
            return Status::failed;
        set_value("doc", number);
        return Status::done;
    }

    Status take_delegation_of_origin()
    {
        Cvar origin_delegation, delegation, work, document;
        if (database_.query_row({"select delo,del,obr,doc from con where ide=?", request_.origin},
                                {&origin_delegation, &delegation, &work, &document}) != 0)
            return Status::failed;
        created_.delegation = delegation.to_text();
        created_.work = work.to_text();
        set_value("delo", origin_delegation);
        set_value("del", delegation);
        set_value("obr", work);
        set_value("doc", document);
        return Status::done;
    }

    // Somebody may have typed the code that a series comes to: the next one then.
    Status insert()
    {
        constexpr int tries = 10;
        values_.set("emp", company());
        values_.set("tip", request_.type);
        for (int attempt = 1;; ++attempt) {
            values_.set("cod", created_.code);
            if (const Read<int> id = database_.table("con").create_record(values_)) {
                created_.id = *id;
                return Status::done;
            }
            if (attempt == tries || !is_numbered_ || !is_taken() || !prepare())
                return Status::failed;
        }
    }

    bool is_taken()
    {
        Cerror_mute keep_the_reason;
        const Read<int> id =
            database_.table("con").find_id_by_company_keys(company(), request_.type, created_.code);
        return id && *id != 0;
    }

    Status complete()
    {
        TableDefinition table = database_.table(created_.type.table);
        if (!create_tax_reporting_rows(created_) || !table.create_record({}, created_.id))
            return Status::failed;
        if (!has_checks_)
            return Status::done;
        std::string_view class_column = class_column_of_type(request_.type);
        if (created_.document_class != 0 && created_.takes_class && table.record().find_field(class_column) &&
            !table.write_column(created_.id, class_column, created_.document_class))
            return Status::failed;
        if (entry_channel_ != 0 &&
            is_one_of(request_.type, type_code::accounting_entry, type_code::analytic_entry))
            return table.write_column(created_.id, "canal", entry_channel_);
        return create_companion_data(created_);
    }

    // What is empty stays as the database has it.
    void set_value(std::string_view column, const Cvar& value)
    {
        if (value != Cvar{0} && value != Cvar{""})
            values_.set(column, value);
    }

    CompanyDatabase& database_;
    const CompanySettings& settings_;
    const ConceptRequest& request_;
    const bool has_checks_;
    NewConcept created_;
    std::string wanted_code_; // before it is numbered
    bool is_numbered_ = false;
    ColumnValues values_; // of con
    int entry_channel_ = 0;
};

} // namespace

Read<int> create_concept(CompanyDatabase& database, const ConceptRequest& request)
{
    const ConceptType* type = request.type == 0 ? nullptr : find_concept_type(request.type);
    int id = 0;
    Status status = store_all(database, [&]() -> Status {
        if (request.checks == ConceptRequest::Checks::all &&
            check_type_and_date(database, request) != Verdict::allowed)
            return Status::failed;
        if (!type)
            return error_text("E070510");
        ConceptCreation creation{database, request, *type};
        if (!creation.create())
            return Status::failed;
        id = creation.id();
        return Status::done;
    });
    return status ? id : Read<int>::failed();
}

} // namespace dictionary
