#include "commands/lists.hpp"

#include "commands/login_records.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "service/list_query.hpp"

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

constexpr std::string_view offset_description = "Posición de primer registro";
constexpr std::string_view search_description =
    "Cadena de texto para buscar por contiene en los campos cod y res, siempre ascendente";

constexpr HttpParam tab{"tab",
                        "nombre",
                        text,
                        required,
                        "Nombre de la tabla auxiliar de la que se quieren obtener los datos",
                        accepts_nonempty_text};
constexpr HttpParam master_add{"master_add",
                               "Campos adicionales master",
                               object,
                               optional,
                               "Campos adicionales para la tabla maestra, key(nombre_db), value(alias)",
                               accepts_object};
constexpr HttpParam con_add{"con_add",
                            "Campos adicionales concepto",
                            object,
                            optional,
                            "Campos adicionales para la tabla con, key(nombre_db), value(alias)",
                            accepts_object};
constexpr HttpParam limit{
    "limit",         "Limite de registros", integer, optional, "Límite de registros por defecto 50",
    accepts_positive};
constexpr HttpParam offset{
    "offset", "Posición del primer registro", integer, optional, offset_description, accepts_positive};
constexpr HttpParam search{"search", "search", text, optional, search_description, accepts_any};
constexpr HttpParam order{"orden",       "Orden de la sentencia", array, optional, "Orden de la sentencia",
                          accepts_array, order_parameters};
constexpr HttpParam user{"usuario", "Usuario", text, optional, "Email de usuario", accepts_empty_or_email};
constexpr HttpParam key{
    "apikey", "apiKey", text, required, "ApiKey de la empresa que se quiere activar", accepts_nonempty_text};
constexpr HttpParam behaviour{"clase_comportamiento",    "Clase",       integer, optional,
                              "Clase de comportamiento", accepts_number};

// -1 for a table that is no concept's: no row has that type.
int concept_type(const std::string& table)
{
    const dictionary::ConceptType* type = dictionary::concept_type_of_table(table);
    return type ? type->type : -1;
}

ListQuery concepts(const Call& call)
{
    ListQuery list{
        .tables = {"con"},
        .from = "con",
        .columns = {{"con.ide", "ide"}, {"con.cod", "codigo"}, {"con.res", "resumen"}},
        .where = {"con.emp = ? and ", call.database().current_company()},
        .order = {{"resumen"}},
        .searched = {"con.res"},
    };
    list.where.add(present("con"));
    return list;
}

// Joins the table of a concept subtype, whose columns a request may then ask for; no other one.
std::string join_subtype(ListQuery& list, const std::string& name)
{
    const dictionary::ConceptType* type = dictionary::concept_type_of_table(name);
    if (!type)
        throw property_incorrect_exception("nombre");
    std::string table{type->table};
    list.tables.push_back(table);
    list.from += " inner join " + table + " on " + table + ".ide = con.ide";
    return table;
}

constexpr Undeclared own_company{"filtra_empresa"};
constexpr HttpParam auxiliary_parameters[] = {tab, filter_parameter, limit, offset, search, order};

void list_auxiliary(Call& call)
{
    auto definition = call.database().find_table(call.text(tab));
    bool is_list = definition && definition->record().find_field("cod") &&
                   definition->record().find_field("res") && definition->record().find_field("fecbaj") &&
                   definition->record().kind != database::TableKind::concept_master; // of every company
    if (!is_list)
        throw property_incorrect_exception("nombre");
    std::string table{definition->name()};
    ListQuery list{
        .tables = {table},
        .from = table,
        .columns = {{table + ".ide", "ide"}, {table + ".cod", "codigo"}, {table + ".res", "resumen"}},
        .where = present(table),
        .order = {{"codigo"}},
        .searched = {table + ".cod", table + ".res"},
    };
    if (call.flag(own_company, definition->record().lists_own_rows))
        list.where.add(" and " + table + ".numemp in (0, ?)", call.database().current_company());
    list.apply_filter(call);
    list.apply_search(call, search);
    list.apply_order(call, order);
    list.answer_page(call);
}

constexpr HttpParam concept_parameters[] = {tab,   filter_parameter, master_add, con_add,
                                            limit, offset,           search,     order};

void list_concepts(Call& call)
{
    ListQuery list = concepts(call);
    list.add_columns(call.database(), "con", call.object(con_add));
    if (const vti::ibundle& added = call.object(master_add); !added.empty())
        list.add_columns(call.database(), join_subtype(list, call.text(tab)), added);
    else
        list.where.add(" and con.tip = ?", concept_type(call.text(tab)));
    list.apply_filter(call);
    list.apply_search(call, search);
    list.apply_order(call, order);
    list.answer_page(call);
}

constexpr HttpParam accessible_parameters[] = {
    user,
    key,
    tab,
    master_add,
    con_add,
    {"limit", "Limite de registros", integer, optional, "Límite de registros por defecto 20",
     accepts_positive},
    offset,
    search,
    order,
};

// The concepts that are free or already this user's, his own first.
void list_accessible_concepts(Call& call)
{
    ListQuery list = concepts(call);
    std::string table = join_subtype(list, call.text(tab));
    if (!call.database().table(table).record().find_field("etallog"))
        throw property_incorrect_exception("nombre");
    list.add_columns(call.database(), "con", call.object(con_add));
    list.columns.push_back({table + ".etallog", "usuario"});
    list.add_columns(call.database(), table, call.object(master_add));
    list.order = {{"usuario", Direction::descending}, {"resumen"}};
    list.apply_search(call, search);
    std::string access = table + ".etallog";
    list.where.add(" and (" + access + " is null or " + access + " = '' or lower(" + access + ") = lower(?))",
                   login_in(call, user));
    list.apply_order(call, order);
    list.answer_page(call);
}

constexpr HttpParam classes_parameter{"tipos",
                                      "Tipo de recursos",
                                      array,
                                      optional,
                                      "Por defecto se devolverán los recursos de tipo mano de obra ",
                                      accepts_array};

constexpr HttpParam resource_parameters[] = {
    user, key, classes_parameter, limit, offset, search, order,
};

void list_resources(Call& call)
{
    constexpr int labour = 1;
    ListQuery list{
        .tables = {"con", "res"},
        .from = "con inner join res on res.ide = con.ide",
        .columns = {{"con.ide", "ide"},
                    {"con.cod", "codigo"},
                    {"con.res", "resumen"},
                    {"res.logacc", "usuario"}},
        .where = {"con.emp in (0, ?) and ", call.database().current_company()},
        .order = {{"usuario", Direction::descending}, {"resumen"}},
        .searched = {"con.cod", "con.res"},
    };
    vti::ivarray classes;
    for (const vti::avariant& type : call.array(classes_parameter)) {
        if (!accepts_non_negative.accepts(type))
            throw property_incorrect_exception("Tipo de recursos");
        classes.add(type.to_long());
    }
    if (classes.empty())
        classes.add(labour);
    list.where.add(present("con")).add(" and ").add(is_among("res.cla", classes));
    list.where.add(" and (res.logacc is null or res.logacc = '' or lower(res.logacc) = lower(?))",
                   login_in(call, user));
    list.apply_search(call, search);
    list.apply_order(call, order);
    list.answer_page(call);
}

constexpr Undeclared series_subtype{"subtipo"};
constexpr HttpParam series_parameters[] = {tab, behaviour, filter_parameter, limit, offset, search, order};

// The numbering series that a new concept of a type can take.
void list_series(Call& call)
{
    ListQuery list{
        .tables = {"sercon"},
        .from = "sercon",
        .columns = {{"sercon.ide", "ide"}, {"sercon.cod", "codigo"}, {"sercon.res", "resumen"}},
        .where = {"sercon.emp in (0, ?) and sercon.act = 1 and sercon.tip = ?",
                  call.database().current_company(), concept_type(call.text(tab))},
        .order = {{"resumen"}},
        .searched = {"sercon.cod", "sercon.res"},
    };
    if (int subtype = call.integer(series_subtype); subtype > 0)
        list.where.add(" and sercon.subtip = ?", subtype);
    if (int behaviour_class = call.integer(behaviour); behaviour_class > 0)
        list.where.add(" and sercon.cladef = ?", behaviour_class);
    list.apply_filter(call);
    list.apply_search(call, search);
    list.apply_order(call, order);
    list.answer_page(call);
}

constexpr HttpParam subtype_parameter{"subtipo",
                                      "Subtipo de concepto",
                                      integer,
                                      optional,
                                      "Subtipo de concepto del que se quiere obtener los estados",
                                      accepts_text48};
constexpr HttpParam excluding{"excluyente",
                              "Excluyente",
                              boolean,
                              optional,
                              "Bandera para indicar si hay que incluir un registro excluyente",
                              accepts_boolean};

constexpr Undeclared state_order{order.name};

constexpr HttpParam state_parameters[] = {
    tab,
    behaviour,
    subtype_parameter,
    excluding,
};

void list_states(Call& call)
{
    ListQuery list{
        .tables = {"conest"},
        .from = "conest",
        .columns = {{"conest.ide", "ide"},
                    {"conest.cod", "codigo"},
                    {"conest.res", "resumen"},
                    {"conest.est", "estado"},
                    {"conest.subtip", "subtipo"},
                    {"conest.etalcod", "icodigo"}},
        .where = {"conest.tip = ?", concept_type(call.text(tab))},
        .order = {{"estado"}},
    };
    if (int subtype = call.integer(subtype_parameter); subtype > 0)
        list.where.add(" and conest.subtip in (0, ?)", subtype);
    if (int behaviour_class = call.integer(behaviour); behaviour_class > 0)
        list.where.add(" and conest.cladef = ?", behaviour_class);
    list.apply_order(call, state_order);
    list.answer_page(call);

    // Lets the client's user leave the whole group out.
    if (call.flag(excluding)) {
        vti::ivarray& items = call.reply().data().child_array("items");
        items.insert(items.begin(), vti::ibundle{{"ide", -155},
                                                 {"codigo", "EXCL"},
                                                 {"resumen", "Omitir este grupo"},
                                                 {"estado", -155},
                                                 {"icodigo", "EXCL"},
                                                 {"subtipo", 0}});
    }
}

} // namespace

const Command auxiliary_list{
    .title = "Lectura de tablas auxiliares",
    .description = "Petición genérica.Devuelve los datos de una tabla auxiliar",
    .parameters = auxiliary_parameters,
    .execute = list_auxiliary,
};

const Command concept_list{
    .title = "Lectura de tablas auxiliares",
    .description = "Devuelve los datos de una tabla auxiliar",
    .parameters = concept_parameters,
    .execute = list_concepts,
};

const Command accessible_concept_list{
    .title = "Lectura de conceptos con accesos",
    .description = "Lectura de conceptos con accesos",
    .parameters = accessible_parameters,
    .execute = list_accessible_concepts,
};

const Command resource_list{
    .title = "Lectura de recursos",
    .description =
        "Devuelve el listado de recursos. Por defecto si no se especifica se devolverán los recursos de "
        "mano de obra",
    .parameters = resource_parameters,
    .execute = list_resources,
};

const Command series_list{
    .title = "Lectura de tablas auxiliares",
    .description = "Devuelve los datos de una tabla auxiliar",
    .parameters = series_parameters,
    .execute = list_series,
};

const Command state_list{
    .title = "Lectura de estados de un concepto",
    .description = "Devuelve el listado de estados de un concepto",
    .parameters = state_parameters,
    .execute = list_states,
};

} // namespace commands
