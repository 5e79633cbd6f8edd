#include "business/amounts.hpp"
#include "business/documents/document.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_types.hpp"

// Where a line comes from and how far its goods have come.
namespace business {

using namespace core;
using namespace document_type;

Read<LineOrigin> DocumentLine::origin() const
{
    LineOrigin origin{.type = docoritip, .document = docoriide, .line = linoriide, .code = docoricod};
    if (comide != 0) {
        origin.type = dictionary::type_code::purchase_comparison;
        origin.document = comide;
        origin.line = comlinide;
    } else if (docoriide == 0 && document_.type() == sales_invoice && alqide != 0) {
        origin.type = dictionary::type_code::rental;
        origin.document = alqide;
    } else if (docoriide == 0 || is_one_of(document_.type(), purchase_contract, work_certification)) {
        return origin;
    }
    Cvar date, code, description;
    database::LookupCache& cache = document_.cache();
    if (!cache.lookup("con", "fec", origin.document, date) ||
        !cache.lookup("con", "cod", origin.document, code) ||
        !cache.lookup("con", "res", origin.document, description))
        return Read<LineOrigin>::failed();
    origin.date = date.to_int();
    origin.code = code.to_text();
    origin.description = description.to_text();
    return origin;
}

namespace {

// What the state of a delivery means to who waits for it; parameters say which states those are.
std::string delivery_state(const Document& document, int state, std::string_view dispatch_method)
{
    constexpr std::pair<std::string_view, std::string_view> meanings[] = {
        {"ict_est_ent", "ENTR"},   {"ict_est_env", "ENV"},      {"ict_est_log", "LOGIST"},
        {"ict_est_sal", "SALVAT"}, {"ict_est_pdt", "PDTE-REC"}, {"ict_est_can", "CAN"},
    };
    auto list = [&](std::string_view code) {
        return document.database().parameters().get_parameter_text(code);
    };
    for (const auto& [states, text] : meanings)
        if (number_list_contains(list(states), state)) {
            bool is_sent = text == "ENTR" && text_list_contains(list("ict_med_env"), dispatch_method);
            return std::string{is_sent ? "ENV" : text};
        }
    return {};
}

} // namespace

std::string DocumentLine::logistic_state() const
{
    if (document_.type() != sales_order || !document_.has_logistics || proide == 0)
        return {};
    const double ordered = can - cancan;
    if (is_zero(ordered))
        return "CAN";
    CompanyDatabase& database = document_.database();
    Cvar link, state, dispatch_method, delivered;
    if (database.query_row({"select min(d.ide),min(c.est),min(m.cod),sum(d.can) from dvpprodes d"
                            " left join con c on c.ide=d.docdeside left join dva a on a.ide=d.docdeside"
                            " left join auxeio m on m.ide=a.eioide where d.docproide=? and d.docdestip=?",
                            ide, sales_delivery},
                           {&link, &state, &dispatch_method, &delivered}) != 0)
        return {};
    if (link.to_bool() && is_same(ordered, delivered.to_double())) {
        std::string text = delivery_state(document_, state.to_int(), dispatch_method.to_text());
        if (!text.empty())
            return text;
    }
    Cvar reservation, reserved;
    if (database.query_row(
            {"select ide,can from dvpprores where docproide=? and round(can,0)<>0 and est=0", ide},
            {&reservation, &reserved}) != 0)
        return {};
    if (!reservation.to_bool())
        return dcpproide != 0 ? "BACKORD" : "PDTE-COM";
    if (is_same(reserved.to_double(), can))
        return "RESERV";
    return text_printf("RESERV (%s)", document_.decimals().quantity_text(reserved.to_double()));
}

} // namespace business
