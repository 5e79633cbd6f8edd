#include "business/master_data/bank_accounts.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

// A format has a letter for each character of an account: international part, bank, branch, control
// digits and account number.
constexpr std::string_view national_format = "BBBBSSSSDDCCCCCCCCCC";
constexpr std::string_view international_format = "IIIIBBBBSSSSDDCCCCCCCCCC";
constexpr int national_accounts = 1; // of the accounting code mode

std::string keep_characters(std::string_view text, std::string_view kept)
{
    std::string result = str_upper(text);
    std::erase_if(result, [&](char c) { return kept.find(c) == kept.npos; });
    return result;
}

std::string& part_of_letter(AccountParts& parts, char letter)
{
    switch (letter) {
    case 'B':
        return parts.bank;
    case 'S':
        return parts.branch;
    case 'D':
        return parts.control;
    case 'C':
        return parts.account;
    default:
        return parts.international;
    }
}

Verdict split_by_format(std::string_view format, std::string_view text, AccountParts& parts)
{
    std::string account = keep_characters(text, "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ");
    if (account.size() != format.size()) {
        error_printf("%s (%d) %s (%d).", translate("El número de caracteres de la cuenta"), account.size(),
                     translate("es distinto del número de caracteres del formato"), format.size());
        return Verdict::refused;
    }
    for (std::size_t i = 0; i < account.size(); ++i)
        part_of_letter(parts, format[i]) += account[i];
    return Verdict::allowed;
}

// Rows without a country serve every one.
Read<int> find_bank(CompanyDatabase& database, std::string_view code, int country)
{
    return database.table("auxban").find_id(
        {"cod=? and (paiide=? or paiide=0 or paiide is null) order by paiide desc", code, country});
}

} // namespace

Verdict split_account(CompanyDatabase& database, int account_type, std::string_view text, AccountParts& parts)
{
    parts = {};
    if (text.empty())
        return Verdict::allowed;
    bool is_national = database.settings().accounting_code_mode == national_accounts;
    if (account_type == 0)
        return split_by_format(is_national ? national_format : international_format, text, parts);

    Cvar format;
    if (!database.table("auxcueban").read_column(account_type, "masfor", format))
        return Verdict::failed;
    if (split_by_format(keep_characters(format.to_text(), "CBSID#"), text, parts) != Verdict::allowed)
        return Verdict::refused;
    if (is_national)
        parts.bank.insert(0, parts.international);
    return Verdict::allowed;
}

Status find_bank_ids(CompanyDatabase& database, int account_type, std::string_view text, AccountBank& result)
{
    result = {};
    AccountParts parts;
    Cvar country;
    if (account_type != 0) {
        if (split_account(database, account_type, text, parts) != Verdict::allowed ||
            !database.table("auxcueban").read_column(account_type, "paiide", country))
            return Status::failed;
    } else {
        {
            Cerror_mute mute;
            std::ignore = split_account(database, 0, text, parts); // refused, it leaves no parts
        }
        if (database.query_scalar("select ide from auxpai where codiso='ES'", country) != 0)
            return Status::failed;
        if (!parts.account.empty() && parts.account.size() < 10)
            parts.account.insert(0, 10 - parts.account.size(), '0');
    }
    if (!parts.branch.empty()) {
        const Read<int> branch = find_bank(database, parts.bank + parts.branch, country.to_int());
        if (!branch)
            return Status::failed;
        result.branch = *branch;
    }
    if (!parts.bank.empty()) {
        const Read<int> bank = find_bank(database, parts.bank, country.to_int());
        if (!bank)
            return Status::failed;
        result.bank = *bank;
    }
    result.control = std::move(parts.control);
    result.account = std::move(parts.account);
    return Status::done;
}

Status collection_type_bank_class(CompanyDatabase& database, Trade trade, int collection_type,
                                  BankClass& bank_class)
{
    bool sales = trade == Trade::sales;
    Cvar value;
    if (!database.table(sales ? "auxefc" : "auxefp").read_column(collection_type, "cla", value))
        return Status::failed;
    switch (value.to_int()) {
    case 1:
    case 5:
        bank_class = sales ? BankClass::company : BankClass::entity;
        break;
    case 2:
        bank_class = sales ? BankClass::entity : BankClass::company;
        break;
    case 3:
    case 4:
        bank_class = sales ? BankClass::none : BankClass::company;
        break;
    default:
        bank_class = BankClass::none;
    }
    return Status::done;
}

Verdict check_sepa_mandate(CompanyDatabase& database, int mandate, int customer, std::string_view account)
{
    Cvar mandated_customer;
    Cvar mandated_account;
    Cvar received;
    Cvar signed_on;
    if (!database.table("mnd").read_by_id(mandate, "entide,ban,fecrec,fecfir",
                                          {&mandated_customer, &mandated_account, &received, &signed_on}))
        return Verdict::failed;
    const std::pair<bool, const char*> objections[] = {
        {mandate == 0, "No existe mandato"},
        {customer == 0, "No existe cliente"},
        {account.empty(), "No existe cuenta de domiciliazación"},
        {mandated_customer.to_int() != customer, "No coincide el cliente del mandato con el cliente"},
        {str_remove_blanks(mandated_account.to_text()) != str_remove_blanks(account),
         "No coincide la domiciliación bancaria con la del mandato"},
        {received.to_int() == 0, "El mandato no tiene fecha de recepción"},
        {signed_on.to_int() == 0, "El mandato no tiene fecha de firma"},
    };
    for (auto& [holds, reason] : objections)
        if (holds) {
            error_text(translate(reason));
            return Verdict::refused;
        }
    return Verdict::allowed;
}

} // namespace business
