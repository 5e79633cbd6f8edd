#include "dictionary/concepts/concept_types.hpp"

#include "core/error_record.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "database/records/table_record.hpp"

#include <algorithm>
#include <array>

namespace dictionary {

namespace {

constexpr bool record = false;
constexpr bool document = true;
constexpr bool classed = true;

constexpr ConceptType types[] = {
    {1, "car", "TIPCAR", "TIPCAR", "código", "descripción", "Carpeta"},
    {81, "arc", "TIPARC", "TIPARC", "código", "nombre", "Archivo de disco"},
    {31, "var", "TIPVAR", "TIPVAR", "código", "descripción", "Concepto varios", document},
    {37, "cor", "TIPCOR", "TIPCOR", "código", "descripción", "Mensaje de correo"},
    {3, "pro", "TIPPRO", "TIPPRO", "código", "descripción", "Producto", record, classed},
    {22, "rec", "TIPREC", "TIPREC", "código", "descripción", "Recargo, descuento o retención"},
    {23, "iva", "TIPIVA", "TIPIVA", "código", "descripción", "Impuesto o tasa"},
    {72, "dcl", "TIPDCL", "TIPDCL", "código", "descripción", "Declaración oficial/fiscal", document, classed},
    {21, "cen", "TIPCEN", "TIPCEN", "código", "descripción", "Centro de coste", record, classed},
    {41, "act", "TIPACT", "TIPACT", "código", "descripción", "Registro de actividad", document, classed},
    {51, "cal", "TIPCAL", "TIPCAL", "código", "descripción", "Registro de calidad", document},
    {90, "prl", "TIPPRL", "TIPOPRL", "código", "descripción", "PRL: Prevención Riesgos Laborales", document},
    {61, "dog", "TIPDOG", "TIPDOG", "código", "descripción", "Documento multimedia", document},
    {40, "ref", "TIPREF", "TIPENT", "código", "nombre", "Referencia"},
    {4, "cli", "TIPCLI", "TIPENT", "código", "nombre", "Cliente"},
    {5, "prv", "TIPPRV", "TIPENT", "código", "nombre", "Proveedor"},
    {6, "fab", "TIPFAB", "TIPENT", "código", "nombre", "Fabricante"},
    {7, "age", "TIPAGE", "TIPENT", "código", "nombre", "Agente"},
    {43, "emp", "TIPEMP", "TIPENT", "código", "nombre", "Empleado"},
    {88, "mie", "TIPMIE", "TIPMIE", "código", "nombre", "Mi Empresa"},
    {84, "per", "TIPPER", "TIPPER", "código", "nombre", "Persona de contacto"},
    {600, "k_lic", "TIPKLIC", "TIPENT", "código", "nombre", "Licitador"},
    {709, "ius", "TIPIUS", "TIPIUS", "código", "nombre", "Usuario internet"},
    {2, "alm", "TIPALM", "TIPALM", "código", "descripción", "Almacén"},
    {30, "dma", "TIPDMA", "TIPDMA", "código", "descripción", "Documento Movimiento almacén", document,
     classed},
    {82, "ina", "TIPINA", "TIPINA", "código", "descripción", "Documento Inventario almacén", document},
    {700, "amc", "TIPAMC", "TIPAMCP", "código", "descripción", "Acuerdo Marco con cliente", document},
    {701, "amp", "TIPAMP", "TIPAMCP", "código", "descripción", "Acuerdo Marco con proveedor", document},
    {702, "aos", "TIPAOS", "TIPAOS", "código", "nombre", "Areas o Servicios", document},
    {8, "dvo", "TIPDVO", "TIPDOC", "número", "descripción", "Oferta de venta", document},
    {9, "dvp", "TIPDVP", "TIPDOC", "número", "descripción", "Pedido de venta", document, classed},
    {10, "dva", "TIPDVA", "TIPDOC", "número", "descripción", "Albarán de venta", document, classed},
    {11, "dvf", "TIPDVF", "TIPDOC", "número", "descripción", "Factura de venta", document},
    {54, "cer", "TIPCER", "TIPDOO", "número", "descripción", "Certificación obra", document},
    {48, "rqs", "TIPRQS", "TIPRQS", "código", "descripción", "Requisición", document},
    {36, "dnc", "TIPDNC", "TIPDCC", "número", "descripción", "Doc. planificación de compras", document,
     classed},
    {46, "com", "TIPCOM", "TIPDCC", "número", "descripción", "Doc. comparativo de ofertas", document},
    {12, "dco", "TIPDCO", "TIPDOC", "número", "descripción", "Oferta de compra", document},
    {44, "ctr", "TIPCTR", "TIPDOC", "código", "descripción", "Contrato de compra", document},
    {13, "dcp", "TIPDCP", "TIPDOC", "número", "descripción", "Pedido de compra", document},
    {14, "dca", "TIPDCA", "TIPDOC", "número", "descripción", "Albarán de compra", document, classed},
    {15, "dcf", "TIPDCF", "TIPDOC", "número", "descripción", "Factura de compra", document},
    {706, "dua", "TIPDUA", "TIPDUA", "código", "descripción", "Doc.Único Administrativo", document},
    {16, "cug", "TIPCUG", "TIPCUE", "código", "título", "Grupo de cuentas"},
    {17, "cua", "TIPCUA", "TIPCUE", "código", "título", "Cuenta auxiliar"},
    {18, "cag", "TIPCAG", "TIPCUE", "código", "título", "Grupo analítico"},
    {19, "caa", "TIPCAA", "TIPCUE", "código", "título", "Cuenta analítica"},
    {704, "lbc", "TIPLBC", "TIPLBC", "código", "descripción", "Libro de caja", document},
    {20, "asi", "TIPASI", "TIPASI", "número", "concepto", "Asiento contable", document},
    {32, "asa", "TIPASA", "TIPASA", "número", "concepto", "Asiento analítico", document},
    {24, "cob", "TIPCOB", "TIPCYP", "número", "descripción", "Cobro", document, classed},
    {25, "pag", "TIPPAG", "TIPCYP", "número", "descripción", "Pago", document, classed},
    {26, "rco", "TIPRCO", "TIPREM", "número", "descripción", "Remesa de cobro", document},
    {27, "rpa", "TIPRPA", "TIPREM", "número", "descripción", "Remesa de pago", document},
    {97, "mnd", "TIPMND", "TIPMND", "código", "descripción", "Mandato domiciliación", document},
    {69, "mte", "TIPMTE", "TIPMTE", "número", "descripción", "Movimientos de tesorería", document},
    {70, "prc", "TIPPRC", "TIPPCY", "número", "descripción", "Previsión de cobro", document},
    {71, "prp", "TIPPRP", "TIPPCY", "número", "descripción", "Previsión de pago", document},
    {33, "res", "TIPRES", "TIPRES", "número", "descripción", "Recurso", record, classed},
    {34, "hgv", "TIPHGV", "TIPHGV", "número", "descripción", "Hoja de gastos varios", document, classed},
    {35, "hmo", "TIPHMO", "TIPHMO", "número", "descripción", "Parte de trabajo", document, classed},
    {57, "maq", "TIPMAQ", "TIPMAQ", "código", "descripción", "Máquina"},
    {86, "sol", "TIPSOL", "TIPSOL", "código", "descripción", "Solicitud", record, classed},
    {28, "cve", "TIPCVE", "TIPCCV", "número", "descripción", "Contrato de venta", document},
    {29, "cco", "TIPCCO", "TIPCCV", "número", "descripción", "Contrato de compra", document},
    {45, "alq", "TIPALQ", "TIPCCV", "código", "descripción", "Contrato de alquiler", document},
    {63, "cvp", "TIPCVP", "TIPCVP", "número", "descripción", "Contrato de venta periódica", document},
    {79, "ctd", "TIPCTD", "TIPCTD", "código", "descripción", "Contador"},
    {80, "cmn", "TIPCMN", "TIPCMN", "código", "descripción", "Comunidad de propietarios"},
    {38, "prm", "TIPPRM", "TIPPYU", "código", "descripción", "Promoción"},
    {39, "uve", "TIPUVE", "TIPPYU", "código", "descripción", "Unidad de venta", record, classed},
    {85, "rpr", "TIPRPR", "TIPRPR", "código", "descripción", "Resumen mensual de promoción", document},
    {42, "obr", "TIPOBR", "TIPOBRR", "código", "descripción", "Obra / Proyecto", record, classed},
    {52, "rob", "TIPROB", "TIPOBRR", "código", "descripción", "Resumen mensual de obra", document},
    {707, "upv", "TIPUPV", "TIPOBRR", "código", "descripción", "Unidad de Post-Venta", record, classed},
    {708, "rcp", "TIPRCP", "TIPOBRR", "código", "descripción", "PARTE DE RECLAMACIÓN", record, classed},
    {89, "rpy", "TIPRPY", "TIPOBRR", "código", "descripción", "Resumen mensual proyecto", document},
    {95, "roc", "TIPROC", "TIPOBRR", "código", "nombre", "Resumen de centros de coste", document},
    {98, "ros", "TIPROS", "TIPOBRR", "código", "nombre", "Resumen semanal de obra", document},
    {705, "roo", "TIPROO", "TIPOBRR", "código", "nombre", "Resumen de producción mensual", document},
    {96, "rop", "TIPROP", "TIPOBRR", "código", "nombre", "Resumen de proveedores", document},
    {703, "roe", "TIPROE", "TIPOBRR", "código", "descripción", "Resumen económico mensual obra", document},
    {47, "tar", "TIPTAR", "TIPTAR", "código", "descripción", "Tarea", document},
    {68, "ppa", "TIPPPA", "TIPPPA", "código", "descripción", "Producto paramétrico"},
    {49, "hpc", "TIPHPC", "TIPHPC", "número", "descripción", "Parte de consumo", document},
    {53, "ava", "TIPAVA", "TIPAVAR", "código", "descripción", "Aval / Fianza de obra", document},
    {62, "avr", "TIPAVR", "TIPAVAR", "código", "descripción", "Aval recibido", document, classed},
    {55, "cta", "TIPCTA", "TIPCTA", "código", "descripción", "Contrato alquiler material obra", document},
    {50, "dmm", "TIPDMM", "TIPDMMP", "número", "descripción", "Parte alquiler material obra", document,
     classed},
    {56, "dmp", "TIPDMP", "TIPDMMP", "número", "descripción", "Parte devolución provisional", document},
    {58, "hth", "TIPHTH", "TIPHOT", "número", "descripción", "Habitación", document},
    {59, "htr", "TIPHTR", "TIPHOT", "código", "descripción", "Reserva", document},
    {60, "htg", "TIPHTG", "TIPHOT", "código", "descripción", "Reservas de grupo", document},
    {67, "eac", "TIPEAC", "TIPDEP", "código", "nombre", "Accionista", document},
    {64, "acc", "TIPACC", "TIPDEP", "código", "descripción", "Acción / Participación", document},
    {65, "rre", "TIPRRE", "TIPDEP", "código", "descripción", "Reserva de recursos", document},
    {74, "pcg", "TIPPCG", "TIPCPU1", "código", "título", "Grupo presupuestario"},
    {75, "pca", "TIPPCA", "TIPCPU1", "código", "título", "Cuenta presupuestaria"},
    {76, "pas", "TIPPAS", "TIPCPU1", "código", "descripción", "Asiento presupuestario", document, classed},
    {91, "ppl", "TIPPPL", "TIPCPU2", "código", "descripción", "Expediente plurianual", document},
    {77, "pex", "TIPPEX", "TIPCPU2", "código", "descripción", "Expediente de gastos anual", document},
    {78, "pdp", "TIPPDP", "TIPCPU2", "código", "nombre", "Departamento presupuestario"},
    {94, "ppr", "TIPPPR", "TIPCPU2", "código", "nombre", "Proyecto presupuestario"},
    {66, "cww", "TIPCWW", "TIPCWW", "código", "descripción", "Contenido web", document, classed},
    {73, "cat", "TIPCAT", "TIPCAP", "código", "descripción", "Catálogo productos", document},
    {83, "ppo", "TIPPPO", "TIPCAP", "código", "descripción", "Presupuesto~~Obras", document},
    {87, "ort", "TIPORT", "TIPORT", "código", "descripción", "Orden de trabajo", document},
    {92, "sod", "TIPSOD", "TIPSOD", "código", "nombre", "Lista de documentación", document, classed},
    {93, "cma", "TIPCMA", "TIPCMA", "código", "nombre", "Cuadro de mando", document},
    {400, "c_emp", "TIPEMR", "TIPEMR", "código", "descripción", "Empresa consolidación"},
    {100, "inv", "TIPINV", "TIPINV", "código", "descripción", "Elemento de inventario"},
    {307, "can", "TIPCAN", "TIPENT", "código", "nombre", "Candidato"},
    {308, "emx", "TIPEMX", "TIPENT", "código", "nombre", "Empleado externo"},
    {300, "jer", "TIPJER", "TIPJER", "código", "descripción", "Jerarquía"},
    {301, "jeg", "TIPJEG", "TIPJEG", "código", "descripción", "Jerarquía - Grupo"},
    {303, "cet", "TIPCET", "TIPCET", "código", "descripción", "Centros de trabajo"},
    {304, "pue", "TIPPUE", "TIPPUE", "código", "descripción", "Puesto de trabajo"},
    {305, "rno", "TIPRNO", "TIPRNO", "código", "descripción", "Relación de nóminas", document},
    {306, "nom", "TIPNOM", "TIPNOM", "código", "descripción", "Nómina", document},
    {302, "ere", "TIPERE", "TIPERE", "código", "descripción", "ERE", document},
    {309, "pse", "TIPPSE", "TIPPSE", "código", "descripción", "Proceso de selección", document},
    {310, "ect", "TIPECT", "TIPECT", "código", "descripción", "Encuesta", document},
    {500, "l_lic", "TIPLIC", "TIPLIC", "código", "descripción", "Licencia"},
    {605, "k_xpe", "TIPKXPE", "TIPKXPE", "código", "nombre", "Expediente de contratación"},
    {601, "k_ofe", "TIPKOFE", "TIPKOFE", "código", "nombre", "Oferta"},
    {602, "k_ses", "TIPKSES", "TIPKSES", "código", "nombre", "Sesión de la Junta", document},
    {603, "k_avr", "TIPKAVR", "TIPKAVR", "código", "nombre", "Aval presentado", document},
    {604, "k_jun", "TIPKJUN", "TIPKJUN", "código", "nombre", "Órgano de control"},
};

std::string numbered_icon_reference(int number)
{
    constexpr std::array references = {"!58ICONOS16", "!68ICONOS16", "!78ICONOS16",
                                       "!88ICONOS16", "!98ICONOS16", "!79ICONOS16"};
    return references[std::clamp(number, 0, 5)];
}

// The strip has no cells for the numbers between the groups of types.
int icon_cell(int type)
{
    if (type >= 38 && type <= 98)
        return type - 1;
    if (type == 100 || type == 101)
        return type + 48;
    if (type >= 300 && type <= 350)
        return type - 192;
    if (type >= 400 && type <= 499)
        return type - 256;
    if (type >= 600 && type <= 620)
        return type - 444;
    if (type >= 700 && type <= 799)
        return type - 520;
    return type;
}

} // namespace

std::span<const ConceptType> concept_types()
{
    return types;
}

const ConceptType* find_concept_type(int type)
{
    auto found = std::ranges::find(types, type, &ConceptType::type);
    if (found != std::end(types))
        return found;
    core::error_text(core::translate("Tipo no encontrado"));
    return nullptr;
}

const ConceptType* concept_type_of_table(std::string_view table)
{
    auto found = std::ranges::find_if(
        types, [&](const ConceptType& type) { return database::same_name(type.table, table); });
    return found == std::end(types) ? nullptr : found;
}

std::string_view short_identifier(const ConceptType& type)
{
    return type.identifier.substr(3);
}

std::string_view class_column_of_type(int type)
{
    switch (type) {
    case 30:
    case 50:
        return "tipdoc";
    case 72:
        return "tid";
    default:
        return "cla";
    }
}

std::string concept_type_icon(int type, int column, IconPrefix prefix, int strip)
{
    if (type >= -24 && type <= -20)
        return numbered_icon_reference(-type - 20);
    if (type >= 10000 && type <= 11000)
        return "¡E0BAR2";
    if (std::ranges::find(types, type, &ConceptType::type) == std::end(types))
        return "¡F0BAR2";

    int cell = icon_cell(type);
    std::string place{static_cast<char>('0' + cell % 36), static_cast<char>('0' + column + 2 * (cell / 36))};
    const char* star = prefix == IconPrefix::star ? "*" : "";
    if (strip != 0)
        return core::text_printf("%s>%s%d", star, place, strip);
    return core::text_printf("%s!%stipos16", star, place);
}

} // namespace dictionary
