#pragma once

#include "dictionary/concepts/concept_types.hpp"
#include "service/call.hpp"

#include <string>
#include <string_view>

namespace commands {

// The records of a person that carry the login with which he uses the clients. His internet user
// is linked to one of each kind.
struct LoginRecord {
    int type; // of the concept
    std::string_view table;
    std::string_view login;  // the column that holds it
    std::string_view link;   // the column of ius that holds the record
    std::string_view name;   // in requests and replies: "empleado" for "empleado_ide"
    std::string_view series; // numbers new ones in a company without a series for them

    std::string id_name() const { return std::string{name} + "_ide"; }
    std::string creation_name() const { return "autocrea_" + std::string{name}; } // asks for a new one
};

inline constexpr LoginRecord resource{
    dictionary::type_code::resource, "res", "logacc", "reside", "recurso", "RES<ano2>."};
inline constexpr LoginRecord employee{
    dictionary::type_code::employee, "emp", "etallog", "empide", "empleado", "EMP<ano2>."};
inline constexpr LoginRecord contact_person{
    dictionary::type_code::contact_person, "per", "etallog", "peride", "persona_contacto", "PER<ano2>."};
inline constexpr const LoginRecord* login_records[] = {&resource, &employee, &contact_person};

// The parameters that name them.
constexpr service::HttpParam id_parameter(std::string_view name, std::string_view title,
                                          std::string_view description)
{
    return {name,
            title,
            service::ParameterType::integer,
            service::Presence::optional,
            description,
            service::accepts_non_negative};
}
inline constexpr service::HttpParam employee_id =
    id_parameter("empleado_ide", "Clave primaria del empleado", "Clave primaria del empleado");
inline constexpr service::HttpParam resource_id =
    id_parameter("recurso_ide", "Clave primaria del recurso", "Clave primaria del recurso");
inline constexpr service::HttpParam contact_person_id =
    id_parameter("persona_contacto_ide", "Clave primaria de la persona de contacto",
                 "Clave primaria de la persona de contacto relacionada con el usuario");

int create_internet_user(service::ApiCommon& api, const std::string& name);
// "select ius.ide from ... where ...": those that the company can use. Other companies of the database have
// users of their own with the same login.
service::Statement internet_users_of(const service::ApiCommon& api, const std::string& login);
// Of the users or persons that a statement finds. Who has left comes last, and the company's own before a
// shared one; 0 when there is none.
int first_present(service::ApiCommon& api, service::Statement found);
// Who has left is locked out until the office recovers him: no request changes him or makes him anew.
bool has_left(service::ApiCommon& api, int internet_user);

// Logins are e-mail addresses; requests may have blanks around them. Statements compare them in small
// letters: on SQLite "Ana@example.com" would else be somebody new.
std::string login_in(const vti::ibundle& fields, std::string_view name);
std::string login_in(const service::Call& call, service::ParameterName name);

// As much of a person's name as the rows of his contacts take.
std::string contact_name(std::string_view name);

// A request may name concepts of its company and those that all companies share.
void require_concept(service::ApiCommon& api, int type, int id, std::string_view name);

// "select con.ide as ide, con.cod as codigo, con.res as resumen ... where ...": the records that
// the company can use today.
service::Statement active_records(const service::ApiCommon& api, const LoginRecord& record);
// The one that carries a login; empty when there is none.
vti::ibundle find_record(service::ApiCommon& api, const LoginRecord& record, const std::string& login);

} // namespace commands
