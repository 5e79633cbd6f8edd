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

int run_with_confirmations(const std::function<int()>& change)
{
    Conversation conversation;
    auto attempt = [&] {
        Temporarily asking{current, &conversation};
        conversation.open.reset();
        conversation.warnings.clear();
        return change();
    };
    int result = attempt();
    for (; result != 0 && conversation.open; result = attempt()) {
        std::optional<Cvar> answer = conversation.open->put();
        if (!answer)
            return error_text(translate("El usuario cancela la operación"));
        conversation.answers.emplace(conversation.open->subject, *answer);
    }
    if (result == 0)
        for (const auto& [title, text] : conversation.warnings)
            show_warning(title, text);
    return result;
}

int run_asking(const dictionary::CompanyDatabase& database, Owner owner, const std::function<int()>& change)
{
    return may_ask(database, owner) ? run_with_confirmations(change) : change();
}

Verdict run_asking(const dictionary::CompanyDatabase& database, Owner owner,
                   const std::function<Verdict()>& change)
{
    Verdict verdict = Verdict::failed;
    int result = run_asking(database, owner, [&] {
        verdict = change();
        return verdict == Verdict::allowed ? 0 : -1;
    });
    return result == 0 ? Verdict::allowed : verdict;
}

std::optional<Cvar> answer_to(Question question)
{
    if (!current)
        return question.unasked;
    if (auto known = current->answers.find(question.subject); known != current->answers.end())
        return known->second;
    current->open = std::move(question);
    return {};
}

int confirm_or_warn(const std::string& question, const std::string& warning)
{
    if (!current)
        trace_printf("%s\n", warning);
    auto confirm = [text = text_printf("%s\n\n%s", question, translate("¿Desea continuar?"))] {
        return ask_question(translate("Confirmación"), text) == 0 ? std::optional{Cvar{}} : std::nullopt;
    };
    return answer_to({question, confirm}) ? 0 : -1;
}

void warn_afterwards(std::string title, std::string text)
{
    std::pair warning{std::move(title), std::move(text)};
    if (current && std::ranges::count(current->warnings, warning) == 0) // the change may have run again
        current->warnings.push_back(std::move(warning));
}

} // namespace business
