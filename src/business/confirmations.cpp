#include "business/confirmations.hpp"

#include "core/error_record.hpp"
#include "core/temporarily.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "database/transaction_scope.hpp"

#include <algorithm>
#include <map>

namespace business {

using namespace core;

namespace {

struct Conversation {
    std::map<std::string, Cvar> answers; // by subject
    std::optional<Question> open;
    std::vector<std::pair<std::string, std::string>> warnings;
};

thread_local Conversation* current = nullptr;

} // namespace

bool may_ask(const dictionary::CompanyDatabase& database, Owner owner)
{
    return owner == Owner::user && !no_window_mode() && !database::TransactionScope::is_open(database);
}

Status run_with_confirmations(const std::function<Status()>& change)
{
    Conversation conversation;
    auto attempt = [&] {
        Temporarily asking{current, &conversation};
        conversation.open.reset();
        conversation.warnings.clear();
        return change();
    };
    Status status = attempt();
    for (; !status && conversation.open; status = attempt()) {
        const Read<Cvar> answer = conversation.open->put();
        if (!answer)
            return error_text(translate("El usuario cancela la operación"));
        conversation.answers.emplace(conversation.open->subject, *answer);
    }
    if (status)
        for (const auto& [title, text] : conversation.warnings)
            show_warning(title, text);
    return status;
}

Status run_asking(const dictionary::CompanyDatabase& database, Owner owner,
                  const std::function<Status()>& change)
{
    return may_ask(database, owner) ? run_with_confirmations(change) : change();
}

Verdict run_asking(const dictionary::CompanyDatabase& database, Owner owner,
                   const std::function<Verdict()>& change)
{
    return verdict_through(
        [&](const std::function<Status()>& step) { return run_asking(database, owner, step); }, change);
}

Read<Cvar> answer_to(Question question)
{
    if (!current)
        return question.unasked;
    if (auto known = current->answers.find(question.subject); known != current->answers.end())
        return known->second;
    current->open = std::move(question);
    return Read<Cvar>::failed();
}

Status confirm_or_warn(const std::string& question, const std::string& warning)
{
    if (!current)
        trace_printf("%s\n", warning);
    auto confirm = [text = text_printf("%s\n\n%s", question, translate("¿Desea continuar?"))] {
        return ask_question(translate("Confirmación"), text) == 0 ? Read<Cvar>{Cvar{}} : Read<Cvar>::failed();
    };
    return answer_to({question, confirm});
}

void warn_afterwards(std::string title, std::string text)
{
    std::pair warning{std::move(title), std::move(text)};
    if (current && std::ranges::count(current->warnings, warning) == 0) // the change may have run again
        current->warnings.push_back(std::move(warning));
}

} // namespace business
