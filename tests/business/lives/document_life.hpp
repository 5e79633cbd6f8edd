#pragma once

#include "business/documents/document.hpp"
#include "business/line_rules.hpp"
#include "business/lives/life.hpp"
#include "business/lives/stock_model.hpp"
#include "database/savepoint.hpp"
#include "dictionary/concepts/concept_deletion.hpp"

#include <functional>
#include <optional>
#include <tuple>

namespace business::lives {

// Orders that are delivered and invoiced in parts, to customers and from suppliers, with everything about
// them corrected later.
class DocumentLife {
public:
    explicit DocumentLife(CompanyDatabase& company)
        : company_(company)
    {
        install_line_rules();
        for (const char* code : {"W1", "W2"})
            warehouses_.push_back(add_concept(company, type_code::warehouse, code));
        for (const Vat& vat : {Vat{0.21, 0.052}, {0.1, 0.014}, {0, 0}})
            vats_[add_concept(company, type_code::vat_rate, core::text_printf("%g%%", vat.rate * 100), 0,
                              {{"iva", vat.rate}, {"req", vat.surcharge}})] = vat;
        for (const double price : {10.0, 8.4, 0.35}) {
            const int vat = std::next(vats_.begin(), std::ssize(products_))->first;
            products_.push_back(add_concept(company, type_code::product,
                                            core::text_printf("P%d", products_.size() + 1), 0,
                                            {{"pvp", price}, {"ivaide", vat}, {"ivacomide", vat}}));
            usual_[products_.back()] = {price, vat};
        }
        for (const int warehouse : warehouses_)
            works_[add_concept(company, type_code::work, "O" + code_of(company, warehouse), 0,
                               {{"almide", warehouse}})] = warehouse;

        require(company.parameters().set_parameter("divisa_divbas", "EUR") &&
                company.parameters().set_parameter("divisas_docv", "1") &&
                company.table("divmon").create_record(
                    {{"divbas", "EUR"}, {"cod", "USD"}, {"cam", 0.8}, {"decpre", 2}, {"decimp", 2}}));
        require(company.parameters().set_parameter("fac_almven", "W1") &&
                company.parameters().set_parameter("fac_almcom", "W1"));
        const int agents[] = {add_concept(company, type_code::agent, "A1"),
                              add_concept(company, type_code::agent, "A2")};
        bank_ = add_concept(company, type_code::account, "5720001");
        add_row("auxcue", {{"cod", "1"}, {"bancue", "5720001"}, {"ban", "1"}});
        for (const int collected_by : {transfer, debit})
            forms_.push_back(add_row(
                "auxcob", {{"cod", collected_by},
                           {"efeide", add_row("auxefc", {{"cod", collected_by}, {"cla", collected_by}})}}));
        add_partner(type_code::customer, "C1", "EUR", {{"12", 12}, {"7", 7, 10}, {}}, {.agent = agents[0]});
        add_partner(type_code::customer, "C2", "", {{"PVP-10%", 9, 5}, {}, {"2", 2}}, {});
        add_partner(type_code::customer, "C3", "", {{"8", 8, 0, true}, {}, {}},
                    {.agent = agents[1], .warehouse = warehouses_[1]});
        add_partner(type_code::customer, "C4", "USD", {{"PVP-10%", 11.25}, {"PVP", 10.5, 10}, {"3", 3}}, {});
        add_partner(type_code::supplier, "S1", "", {{"5", 5}, {"4", 4, 10}, {"1", 1}}, {});
        add_partner(type_code::supplier, "S2", "", {{"6", 6, 20}, {"3", 3}, {"2", 2}},
                    {.warehouse = warehouses_[1]});
        const int partner = partners_[true][1], product = products_[1], work = works_.begin()->first;
        add_row("tarcli", {{"ent", partner}, {"pro", product}, {"obr", work}, {"formul", "6"}});
        tariffs_of_works_[{partner, product, work}] = {"6", 6};
    }

    std::string live(Choices choices)
    {
        enum {
            paper,
            line = 3,
            passing = 8,
            quantity,
            price,
            product,
            vat,
            warehouse,
            partner,
            payment,
            work,
            day,
            deletion,
            kinds
        };
        const int kind = choices.below(kinds);
        if (kind == paper || papers_.empty())
            return add_paper(choices);
        const std::size_t chosen = choices.below(static_cast<int>(papers_.size()));
        if (kind == partner)
            return change_partner(chosen, choices);
        if (kind == payment && papers_[chosen].type == type_code::sales_invoice)
            return change_payment(chosen, choices.below(2) == 0 ? transfer : debit);
        if (kind == work)
            return change_work(chosen, std::next(works_.begin(), choices.below(2))->first);
        if (kind == day)
            return change_day(chosen, 1 + choices.below(28));
        if (kind <= line || papers_[chosen].lines.empty())
            return add_line(chosen, choices);
        const std::size_t position = choices.below(static_cast<int>(papers_[chosen].lines.size()));
        switch (kind) {
        case quantity:
            return change_quantity(chosen, position, choices.quantity());
        case price:
            return change_price(chosen, position, choices.price());
        case product:
            return change_product(chosen, position, choices.one_of(products_));
        case vat:
            return change_vat(chosen, position, std::next(vats_.begin(), choices.below(3))->first);
        case warehouse:
            return change_warehouse(chosen, position, choices.one_of(warehouses_));
        case deletion:
            return choices.below(3) == 0 ? delete_paper(chosen) : delete_line(chosen, position);
        default:
            return pass_on(chosen, position, choices);
        }
    }

    std::string fault() const
    {
        if (!fault_.empty())
            return fault_;
        for (const Paper& paper : papers_)
            if (std::string found = compare(paper); !found.empty())
                return name(paper) + ": " + found;
        return compare_stocks(company_, products_, warehouses_, history_of(goods()).stocks);
    }

private:
    struct Vat {
        double rate, surcharge;
    };
    struct Tariff {
        std::string formula = {}; // empty: there is none
        double price = 0;         // in the currency of the partner
        int discount = 0;         // per cent
        bool is_agreed = false;   // in a framework agreement, which names the company's own currency
    };
    // What customers and suppliers bring to their documents.
    struct Terms {
        int agent = 0, warehouse = 0;
    };
    struct Line {
        std::pair<int, int> id = {}, source = {}; // type of document and id; the line that it was made from
        int product = 0, vat = 0, warehouse = 0, work = 0;
        double quantity = 0, price = 0;
        int discount = 0;
        bool has_tariff = false;
    };
    enum { transfer = 1, debit }; // as the company numbers them
    struct Paper {
        int id = 0, type = 0, partner = 0, warehouse = 0, work = 0, day = 0;
        int form = debit; // of payment
        std::vector<Line> lines = {};

        bool is_sale() const { return type <= type_code::sales_invoice; }
        bool is_delivery() const
        {
            return type == type_code::sales_delivery || type == type_code::purchase_delivery;
        }
        bool is_invoice() const
        {
            return type == type_code::sales_invoice || type == type_code::purchase_invoice;
        }
    };

    // The model

    static double cents(double amount)
    {
        return std::copysign(std::floor(std::abs(amount) * 100 + 0.5 + 1e-5) / 100, amount);
    }
    static double net_price(const Line& line) { return line.price * (100 - line.discount) / 100; }

    const Tariff& tariff_of(const Paper& paper, const Line& line) const
    {
        const auto of_work = tariffs_of_works_.find({paper.partner, line.product, line.work});
        return of_work != tariffs_of_works_.end() ? of_work->second
                                                  : tariffs_.at({paper.partner, line.product});
    }

    void take_price(const Paper& paper, Line& line) const
    {
        const Tariff& tariff = tariff_of(paper, line);
        const bool had_tariff = std::exchange(line.has_tariff, !tariff.formula.empty());
        if (line.has_tariff || had_tariff)
            line.discount = tariff.discount; // a typed one stays otherwise
        line.price = line.has_tariff ? tariff.price : usual_.at(line.product).price;
    }

    // The first line that one was made from, or itself, and whom it is for.
    struct Deal {
        int partner = 0;
        Line line;
    };
    Deal deal_of(const Paper& paper, const Line& line) const
    {
        for (const Paper& other : papers_)
            for (const Line& source : other.lines)
                if (source.id == line.source)
                    return deal_of(other, source);
        return {paper.partner, line};
    }

    // Nobody typed it, as far as can be seen: then it is that of the next partner or work, too.
    bool has_offered_price(const Paper& paper, const Line& line) const
    {
        Line offered = deal_of(paper, line).line;
        offered.discount = 0;
        take_price(paper, offered);
        const bool is_as_offered =
            line.discount == offered.discount && std::abs(line.price - offered.price) < 1e-5;
        return line.has_tariff || (is_as_offered && (line.source.second != 0 || !offered.has_tariff));
    }

    // What was made from a line, also by way of others.
    double passed_on(const Line& line, bool invoiced) const
    {
        double sum = 0;
        for (const Paper& paper : papers_)
            for (const Line& made : paper.lines)
                if (made.source == line.id)
                    sum += paper.is_invoice() == invoiced ? made.quantity : passed_on(made, invoiced);
        return sum;
    }

    bool is_passed_on(const Line& line) const
    {
        return std::ranges::any_of(papers_, [&](const Paper& paper) {
            return std::ranges::find(paper.lines, line.id, &Line::source) != paper.lines.end();
        });
    }

    std::vector<Goods> goods() const
    {
        std::vector<Goods> goods;
        for (const Paper& paper : papers_)
            for (const Line& line : paper.lines)
                if (paper.is_delivery())
                    goods.push_back({.document = paper.id,
                                     .type = paper.type,
                                     .day = paper.day,
                                     .product = line.product,
                                     .from = paper.is_sale() ? line.warehouse : 0,
                                     .to = paper.is_sale() ? 0 : line.warehouse,
                                     .quantity = line.quantity,
                                     .price = cents(net_price(line))});
        return goods;
    }

    // Against the company

    std::string compare(const Paper& paper) const
    {
        const std::string currency = is_foreign(paper.partner) ? "div" : "";
        std::map<int, double> bases;
        for (const Line& line : paper.lines) {
            const double total = cents(line.quantity * net_price(line));
            bases[line.vat] += total;
            const std::string found =
                compare_row(paper, "pro", line.id.second,
                            {{"can", line.quantity}, {"tot" + currency, total}, {"obride", line.work}});
            if (!found.empty())
                return found;
            if (!paper.is_invoice())
                if (std::string passed =
                        compare_row(paper, "pro", line.id.second,
                                    {{"canser", paper.is_delivery() ? 0 : passed_on(line, false)},
                                     {"canfac", passed_on(line, true)}});
                    !passed.empty())
                    return passed;
        }
        if (paper.is_sale()) {
            const int agent = terms_.at(paper.partner).agent;
            std::string found = compare_row(paper, "", paper.id, {{"ageide", agent}});
            for (const Line& line : paper.lines)
                if (found.empty())
                    found = compare_row(paper, "pro", line.id.second, {{"ageide", agent}});
            if (!found.empty())
                return found;
        }
        if (paper.type == type_code::sales_invoice) {
            const int account = paper.form == transfer ? 1 : paper.partner;
            if (std::string found =
                    compare_row(paper, "", paper.id, {{"pagide", forms_[paper.form - 1]}, {"ban", account}});
                !found.empty())
                return found;
        }
        double base = 0, tax = 0;
        for (const auto& [vat, amount] : bases) {
            base += amount;
            tax += cents(amount * vats_.at(vat).rate);
            if (code_of(company_, paper.partner) == surcharged)
                tax += cents(amount * vats_.at(vat).surcharge);
        }
        return compare_row(
            paper, "", paper.id,
            {{"totbas" + currency, base}, {"totiva" + currency, tax}, {"totpag" + currency, base + tax}});
    }

    std::string compare_row(const Paper& paper, std::string_view suffix, int id,
                            const std::vector<std::pair<std::string, double>>& expected) const
    {
        const std::string table =
            std::string{dictionary::table_of_concept_type(company_, paper.type).name()}.append(suffix);
        for (const auto& [column, value] : expected) {
            const double stored = company_.table(table).column(id, column).to_double();
            if (std::abs(stored - value) > 1e-4)
                return core::text_printf("%s of a %s is %.9g, not %.9g", column, table, stored, value);
        }
        return {};
    }

    // Operations, in the company and in the model

    using Status = core::Status;
    std::string attempt(const std::string& words, std::vector<Paper>& next, bool is_allowed,
                        const std::function<Status()>& operation)
    {
        database::Savepoint savepoint{company_};
        require(savepoint.set() == 0);
        const Status status = operation();
        const std::string reason = core::last_error().message;
        require((status ? savepoint.release() : savepoint.go_back()) == 0);
        if (bool{status} != is_allowed)
            fault_ = status ? "this should be refused" : "refused: " + reason;
        if (status)
            papers_ = std::move(next);
        return words + (status ? "" : " (refused)");
    }

    Status in_document(int id, const std::function<Status(Document&)>& change)
    {
        Document document{company_};
        return document.load_document(id) ? change(document) : Status::failed;
    }
    Status in_line(int id, std::size_t position, const std::function<Status(DocumentLine&)>& change)
    {
        return in_document(id, [&](Document& document) { return change(*document.lines.at(position)); });
    }

    std::string add_paper(Choices& choices)
    {
        using namespace type_code;
        constexpr int types[] = {sales_order,    sales_delivery,    sales_invoice,
                                 purchase_order, purchase_delivery, purchase_invoice};
        Paper paper{.type = choices.one_of(types)};
        paper.partner = choices.one_of(partners_[paper.is_sale()]);
        paper.warehouse = choices.one_of(warehouses_);
        paper.day = 1 + choices.below(28);
        return add_paper(paper);
    }

    std::string add_paper(Paper paper)
    {
        ++made_;
        paper.id = add_concept(company_, paper.type, core::text_printf("%d", made_), date_of(paper.day),
                               {{"hor", made_}});
        std::vector<Paper> next = papers_;
        next.push_back(paper);
        return attempt(core::text_printf("day %d: %s of %s, %s", paper.day, name(paper),
                                         code_of(company_, paper.partner),
                                         code_of(company_, paper.warehouse)),
                       next, true, [&] {
                           return in_document(paper.id, [&](Document& document) {
                               return document.set_document_entity(paper.partner)
                                          ? document.set_warehouse(paper.warehouse)
                                          : Status::failed;
                           });
                       });
    }

    std::string add_line(std::size_t chosen, Choices& choices)
    {
        std::vector<Paper> next = papers_;
        Paper& paper = next[chosen];
        Line line{.product = choices.one_of(products_), .quantity = choices.quantity()};
        line.vat = usual_.at(line.product).vat;
        line.warehouse = paper.warehouse;
        line.work = paper.work;
        take_price(paper, line);
        paper.lines.push_back(line);
        return attempt(
            core::text_printf("%s: %g of %s", name(paper), line.quantity, code_of(company_, line.product)),
            next, true, [&] {
                return in_document(paper.id, [&](Document& document) {
                    if (!document.add_line() ||
                        !document.lines.back()->replace_product(line.product, line.quantity))
                        return Status::failed;
                    paper.lines.back().id = {paper.type, document.lines.back()->ide};
                    return Status::done;
                });
            });
    }

    // To a new document, or to the last one that fits.
    std::string pass_on(std::size_t chosen, std::size_t position, Choices& choices)
    {
        const Paper source = papers_[chosen];
        if (source.is_invoice())
            return add_line(chosen, choices);
        auto fits = [&](const Paper& paper) {
            return paper.type == source.type + 1 && paper.partner == source.partner;
        };
        auto found = std::ranges::find_if(papers_.rbegin(), papers_.rend(), fits);
        std::string words;
        if (found == papers_.rend() || choices.below(2) == 0) {
            words = add_paper({.type = source.type + 1,
                               .partner = source.partner,
                               .warehouse = source.warehouse,
                               .day = source.day}) +
                    "\n";
            found = papers_.rbegin();
        }
        std::vector<Paper> next = papers_;
        Paper& paper = next[papers_.rend() - found - 1];
        Line line = source.lines[position];
        line.source = line.id;
        line.warehouse = paper.warehouse;
        line.work = paper.work;
        Line offered{.product = line.product, .work = line.work};
        take_price(paper, offered);
        line.has_tariff = offered.has_tariff && cents(net_price(offered)) == cents(net_price(line));
        if (choices.below(2) == 0)
            line.quantity = choices.quantity();
        paper.lines.push_back(line);
        words += core::text_printf("%s takes %g of %s from %s", name(paper), line.quantity,
                                   code_of(company_, line.product), name(source));
        return attempt(words, next, true, [&] {
            return in_document(paper.id, [&](Document& document) {
                if (!document.add_line() || !take_over(*document.lines.back(), source, line))
                    return Status::failed;
                paper.lines.back().id = {paper.type, document.lines.back()->ide};
                return Status::done;
            });
        });
    }

    // As whoever makes one document from another does it.
    Status take_over(DocumentLine& made, const Paper& source, const Line& line)
    {
        const Document& document = made.document();
        const ColumnValues link{{"docproide", line.source.second},
                                {"can", line.quantity},
                                {"docdestip", document.type()},
                                {"docdeside", document.header.ide},
                                {"lindeside", made.ide}};
        const ColumnValues origin{
            {"docoritip", source.type}, {"docoriide", source.id}, {"linoriide", line.source.second}};
        if (!made.replace_product(line.product, 0) ||
            !company_.table(line_table_name(source.type, "des")).create_record(link) || !made.save(origin))
            return Status::failed;
        return set_price(made, line) ? made.set_vat(line.vat) : Status::failed;
    }

    static Status set_price(DocumentLine& own, const Line& line)
    {
        return own.document().set_line_price(own, {.price = line.price,
                                                   .quantity = line.quantity,
                                                   .discount = discounts(line),
                                                   .in_document_currency = true});
    }

    // Corrections of a line

    std::string correct(std::size_t chosen, std::size_t position, const Line& corrected,
                        const std::string& words, const std::function<Status(DocumentLine&)>& change)
    {
        std::vector<Paper> next = papers_;
        next[chosen].lines[position] = corrected;
        return attempt(core::text_printf("%s, line %d: %s", name(papers_[chosen]), position + 1, words), next,
                       true, [&] { return in_line(papers_[chosen].id, position, change); });
    }

    std::string change_quantity(std::size_t chosen, std::size_t position, double quantity)
    {
        Line line = papers_[chosen].lines[position];
        line.quantity = quantity;
        return correct(chosen, position, line, core::text_printf("it is %g", quantity),
                       [&](DocumentLine& own) { return own.set_quantity(quantity); });
    }

    std::string change_price(std::size_t chosen, std::size_t position, double price)
    {
        const Line before = papers_[chosen].lines[position];
        Line line = before;
        line.price = price;
        line.has_tariff &= cents(net_price(line)) == cents(net_price(before));
        return correct(chosen, position, line, core::text_printf("at %g", price),
                       [&](DocumentLine& own) { return set_price(own, line); });
    }

    std::string change_product(std::size_t chosen, std::size_t position, int product)
    {
        Line line = papers_[chosen].lines[position];
        if (line.source.second != 0 || is_passed_on(line))
            return change_quantity(chosen, position, line.quantity + 1);
        line.product = product;
        line.vat = usual_.at(product).vat;
        take_price(papers_[chosen], line);
        return correct(chosen, position, line, "it is " + code_of(company_, product),
                       [&](DocumentLine& own) { return own.replace_product(product, line.quantity); });
    }

    std::string change_vat(std::size_t chosen, std::size_t position, int vat)
    {
        Line line = papers_[chosen].lines[position];
        line.vat = vat;
        return correct(chosen, position, line, "VAT " + code_of(company_, vat),
                       [&](DocumentLine& own) { return own.set_vat(vat); });
    }

    std::string change_warehouse(std::size_t chosen, std::size_t position, int warehouse)
    {
        Line line = papers_[chosen].lines[position];
        line.warehouse = warehouse;
        return correct(chosen, position, line, "in " + code_of(company_, warehouse),
                       [&](DocumentLine& own) { return own.set_warehouse(warehouse); });
    }

    std::string delete_line(std::size_t chosen, std::size_t position)
    {
        std::vector<Paper> next = papers_;
        std::vector<Line>& lines = next[chosen].lines;
        lines.erase(lines.begin() + static_cast<std::ptrdiff_t>(position));
        return attempt(core::text_printf("%s, line %d: deleted", name(papers_[chosen]), position + 1), next,
                       !is_passed_on(papers_[chosen].lines[position]), [&] {
                           return in_document(papers_[chosen].id, [&](Document& document) {
                               return core::status_after(document.check_line_delete(
                                   static_cast<int>(position), Document::PassedOn::refuse));
                           });
                       });
    }

    // Corrections of a document

    std::string change_partner(std::size_t chosen, Choices& choices)
    {
        std::vector<Paper> next = papers_;
        Paper& paper = next[chosen];
        const int former = std::exchange(paper.partner, choices.one_of(partners_[paper.is_sale()]));
        if (!paper.lines.empty() && is_foreign(paper.partner) != is_foreign(former))
            paper.partner = former; // lines keep the currency of their prices
        paper.form = debit;         // as all agreed
        const int warehouse = paper.warehouse;
        if (paper.partner != former && warehouse == terms_.at(former).warehouse)
            paper.warehouse = paper.work != 0 ? works_.at(paper.work) : warehouses_.front();
        if (const int own = terms_.at(paper.partner).warehouse; own != 0)
            paper.warehouse = own;
        for (Line& line : paper.lines) {
            if (paper.partner == former)
                break;
            if (line.warehouse == warehouse)
                line.warehouse = paper.warehouse;
            if (!has_offered_price(papers_[chosen], line))
                continue;
            const Deal deal = deal_of(paper, line);
            if (line.source.second == 0)
                take_price(paper, line);
            line.has_tariff = true; // the next one may have another
            if (line.source.second != 0 && deal.partner == paper.partner) {
                line.price = deal.line.price;
                line.discount = deal.line.discount;
                line.has_tariff = deal.line.has_tariff;
            }
        }
        return attempt(name(paper) + " is of " + code_of(company_, paper.partner), next, true, [&] {
            return in_document(
                paper.id, [&](Document& document) { return document.set_document_entity(paper.partner); });
        });
    }

    // Who transfers needs the company's account, who is debited has his own.
    std::string change_payment(std::size_t chosen, int form)
    {
        std::vector<Paper> next = papers_;
        Paper& paper = next[chosen];
        paper.form = form;
        return attempt(name(paper) + (form == transfer ? " is paid by transfer" : " is debited"), next, true,
                       [&] {
                           return in_document(paper.id, [&](Document& document) {
                               return document.set_payment_form(forms_[form - 1]);
                           });
                       });
    }

    // Each work has a warehouse. What was charged to the wrong one, and lay where the document was to be
    // delivered, goes along.
    std::string change_work(std::size_t chosen, int work)
    {
        std::vector<Paper> next = papers_;
        Paper& paper = next[chosen];
        const Paper& former = papers_[chosen];
        paper.work = work;
        paper.warehouse = works_.at(work);
        for (Line& line : paper.lines)
            if (former.work != work && line.work == former.work) {
                const Tariff* tariff = &tariff_of(paper, line);
                const bool is_offered = line.source.second == 0 && has_offered_price(paper, line);
                line.work = work;
                if (is_offered && &tariff_of(paper, line) != tariff) {
                    take_price(paper, line);
                    line.has_tariff = true; // the next one may have another
                }
                if (line.warehouse == former.warehouse)
                    line.warehouse = paper.warehouse;
            }
        return attempt(name(paper) + " is for " + code_of(company_, work), next, true, [&] {
            return in_document(paper.id, [&](Document& document) { return document.set_work(work); });
        });
    }

    std::string change_day(std::size_t chosen, int day)
    {
        std::vector<Paper> next = papers_;
        next[chosen].day = day;
        const int id = papers_[chosen].id;
        return attempt(core::text_printf("%s is of day %d", name(papers_[chosen]), day), next, true, [&] {
            return company_.table("con").write_column(id, "fec", date_of(day))
                       ? in_document(id, [](Document& document) { return document.refresh_stock_effects(); })
                       : Status::failed;
        });
    }

    std::string delete_paper(std::size_t chosen)
    {
        std::vector<Paper> next = papers_;
        next.erase(next.begin() + static_cast<std::ptrdiff_t>(chosen));
        const Paper& paper = papers_[chosen];
        const bool is_allowed =
            std::ranges::none_of(paper.lines, [&](const Line& line) { return is_passed_on(line); });
        return attempt(name(paper) + " is deleted", next, is_allowed, [&] {
            return core::status_after(dictionary::delete_concept(company_, paper.id, {.is_audited = false}));
        });
    }

    void add_partner(int type, std::string_view code, std::string_view currency,
                     const std::vector<Tariff>& tariffs, const Terms& terms)
    {
        const bool is_customer = type == type_code::customer;
        database::ColumnValues own{
            {"divcod", currency}, {"ageide", terms.agent}, {"almide", terms.warehouse}};
        if (code == surcharged)
            own.set("ivareq", 1);
        const int partner = add_concept(company_, type, code, 0, own);
        partners_[is_customer].push_back(partner);
        terms_[partner] = terms;
        if (is_customer)
            require(bool{company_.table("cli").write_columns(
                partner,
                {{"ban", std::to_string(partner)}, {"cuebanide", bank_}, {"pagide", forms_.back()}})});
        for (std::size_t index = 0; index < products_.size(); ++index) {
            tariffs_[{partner, products_[index]}] = tariffs[index];
            if (tariffs[index].is_agreed)
                add_row("amcpro", {{"amcide", add_concept(company_, agreement, code, 0,
                                                          {{"entide", partner}, {"divcod", "EUR"}})},
                                   {"proide", products_[index]},
                                   {"tar", tariffs[index].price}});
            else if (!tariffs[index].formula.empty())
                require(
                    bool{company_.table(is_customer ? "tarcli" : "tarprv")
                             .create_record({{"pro", products_[index]},
                                             {"ent", partner},
                                             {"formul", tariffs[index].formula},
                                             {"divcod", currency},
                                             {"dto", discounts({.discount = tariffs[index].discount})}})});
        }
    }

    int add_row(std::string_view table, const ColumnValues& values)
    {
        const core::Read<int> row = company_.table(table).create_record(values);
        require(bool{row});
        return *row;
    }

    bool is_foreign(int partner) const { return code_of(company_, partner) == "C4"; }

    static std::string discounts(const Line& line)
    {
        return line.discount == 0 ? "" : std::to_string(line.discount);
    }

    std::string name(const Paper& paper) const
    {
        constexpr const char* names[] = {"order", "delivery", "invoice"};
        const int first = paper.is_sale() ? type_code::sales_order : type_code::purchase_order;
        return core::text_printf("%s %s %s", paper.is_sale() ? "sales" : "purchase",
                                 names[paper.type - first], code_of(company_, paper.id));
    }

    struct Usual {
        double price = 0;
        int vat = 0;
    };

    static constexpr int agreement = 700;                // with a customer
    static constexpr std::string_view surcharged = "C2"; // the customer who pays the equivalence surcharge

    CompanyDatabase& company_;
    std::vector<int> warehouses_, products_;
    std::map<bool, std::vector<int>> partners_; // true: customers
    int bank_ = 0;
    std::vector<int> forms_;   // of payment: by transfer, by debit
    std::map<int, int> works_; // with their warehouses
    std::map<int, Vat> vats_;
    std::map<int, Usual> usual_;                    // of products
    std::map<std::pair<int, int>, Tariff> tariffs_; // by partner and product
    std::map<std::tuple<int, int, int>, Tariff> tariffs_of_works_;
    std::map<int, Terms> terms_; // of partners
    std::vector<Paper> papers_;
    int made_ = 0;
    std::string fault_;
};

} // namespace business::lives
