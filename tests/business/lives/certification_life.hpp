#pragma once

#include "business/documents/document.hpp"
#include "business/line_rules.hpp"
#include "business/lives/life.hpp"
#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>
#include <cmath>

namespace business::lives {

// A work that is certified from month to month, each of which counts from the beginning. It is corrected or
// deleted later, or follows another one than was thought.
class CertificationLife {
public:
    explicit CertificationLife(CompanyDatabase& company)
        : company_(company)
        , product_(add_concept(company, dictionary::type_code::product, "P", 0, {{"pvp", 10}}))
    {
        install_line_rules();
    }

    std::string live(Choices choices)
    {
        const int kind = choices.below(6);
        if (kind < 2 || months_.empty())
            return certify(choices.quantity());
        const std::size_t index = choices.below(static_cast<int>(months_.size()));
        if (kind == 5)
            return follow(months_[index],
                          index == 0 ? 0 : months_[choices.below(static_cast<int>(index))].line);
        return kind == 2 ? remove(index) : correct(months_[index], choices.quantity());
    }

    std::string fault() const
    {
        if (!fault_.empty())
            return fault_;
        for (const Month& month : months_) {
            const double total = company_.table("cerpro").column(month.line, "canoriori").to_double();
            const double amount = company_.table("cer").column(month.document, "totbas").to_double();
            const double produced = company_.table("cer").column(month.document, "totproori").to_double();
            const double expected = total_of(month.line);
            if (std::abs(total - expected) > 1e-4 || std::abs(amount - 10 * month.quantity) > 0.01 ||
                std::abs(produced - production * expected) > 0.01)
                return core::text_printf("month %s: %g from the beginning, %g to pay and %g produced,"
                                         " not %g, %g and %g",
                                         code_of(company_, month.document), total, amount, produced, expected,
                                         10 * month.quantity, production * expected);
        }
        return {};
    }

private:
    static constexpr int production = 8; // for each unit
    struct Month {
        int document = 0, line = 0;
        int before = 0; // the line that it follows
        double quantity = 0;
    };

    double total_of(int line) const
    {
        const auto month = std::ranges::find(months_, line, &Month::line);
        return month == months_.end() ? 0 : total_of(month->before) + month->quantity;
    }

    std::string change(const Month& month, const std::function<core::Status(Document&)>& change)
    {
        Document document{company_};
        if (!document.load_document(month.document) || !change(document))
            fault_ = "refused: " + core::last_error().message;
        return "month " + code_of(company_, month.document);
    }

    std::string certify(double quantity)
    {
        constexpr int from_the_beginning = 1;
        Month month{.before = months_.empty() ? 0 : months_.back().line, .quantity = quantity};
        month.document =
            add_concept(company_, dictionary::type_code::work_certification, std::to_string(++made_),
                        date_of(1), {{"docoritip", from_the_beginning}});
        const std::string words = change(month, [&](Document& document) {
            if (!document.add_line())
                return core::Status::failed;
            DocumentLine& line = *document.lines.back();
            month.line = line.ide;
            return line.set_column("canorilin", month.before) && line.replace_product(product_, quantity)
                       ? line.set_imppropar(production * quantity, true)
                       : core::Status::failed;
        });
        months_.push_back(month);
        return core::text_printf("%s: %g", words, quantity);
    }

    std::string correct(Month& month, double quantity)
    {
        month.quantity = quantity;
        return core::text_printf("%s: it was %g",
                                 change(month,
                                        [&](Document& document) {
                                            DocumentLine& line = *document.lines.at(0);
                                            return line.set_quantity(quantity)
                                                       ? line.set_imppropar(production * quantity, true)
                                                       : core::Status::failed;
                                        }),
                                 quantity);
    }

    std::string follow(Month& month, int before)
    {
        month.before = before;
        return core::text_printf(
            "%s: it follows line %d",
            change(month,
                   [&](Document& document) { return document.lines.at(0)->set_column("canorilin", before); }),
            before);
    }

    std::string remove(std::size_t index)
    {
        const Month month = months_[index];
        months_.erase(months_.begin() + static_cast<std::ptrdiff_t>(index));
        for (Month& other : months_)
            if (other.before == month.line)
                other.before = month.before;
        return change(month,
                      [&](Document& document) {
                          return core::status_after(
                              document.check_line_delete(0, Document::PassedOn::refuse));
                      }) +
               ": deleted";
    }

    CompanyDatabase& company_;
    int product_;
    std::vector<Month> months_;
    int made_ = 0;
    std::string fault_;
};

} // namespace business::lives
