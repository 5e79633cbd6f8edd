#include "business/confirmations.hpp"

#include "core/error_record.hpp"
#include "core/temporarily.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"

#include <set>

namespace business {

using namespace core;

namespace {

struct Questions {
    std::set<std::string> confirmed;
    std::string open;
};

thread_local Questions* current = nullptr;

} // namespace

int run_with_confirmations(const std::function<int()>& change)
{
    Questions questions;
    auto attempt = [&] {
        Temporarily asking{current, &questions};
        questions.open.clear();
        return change();
    };
    int result = attempt();
    for (; result != 0 && !questions.open.empty(); result = attempt()) {
        if (ask_question(translate("Confirmación"),
                         text_printf("%s\n\n%s", questions.open, translate("¿Desea continuar?"))) != 0)
            return error_text(translate("El usuario cancela la operación"));
        questions.confirmed.insert(questions.open);
    }
    return result;
}

int confirm_or_warn(const std::string& question, const std::string& warning)
{
    if (!current) {
        trace_printf("%s\n", warning);
        return 0;
    }
    if (current->confirmed.contains(question))
        return 0;
    current->open = question;
    return -1;
}

} // namespace business
