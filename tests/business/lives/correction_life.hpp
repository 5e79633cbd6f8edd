#pragma once

#include "business/documents/document.hpp"
#include "business/line_rules.hpp"
#include "business/lives/life.hpp"
#include "core/text/text_printf.hpp"
#include "database/savepoint.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>
#include <map>

namespace business::lives {

namespace type_code = dictionary::type_code;

// Documents whose customer or supplier, work, products and quantities were chosen wrongly. Corrected, each
// has in all its columns what one has that was made right at once. Here nobody types a price or a text.
class CorrectionLife {
public:
    explicit CorrectionLife(CompanyDatabase& company)
        : company_(company)
    {
        install_line_rules();
        set("ges_lotescom", "1");
        for (const char* code : {"W1", "W2"})
            warehouses_.push_back(add_concept(company_, type_code::warehouse, code));
        set("fac_almven", "W1");
        set("fac_almcom", "W1");
        for (const char* code : {"Z1", "Z2"}) {
            centres_.push_back(add_concept(company_, type_code::cost_centre, code));
            for (const char* account : {"60", "61", "70"})
                add_concept(company_, type_code::analytic_account, core::text_printf("%s.%s", code, account),
                            0, {{"cenide", centres_.back()}});
        }
        add_products();
        add_surcharges();
        for (const bool is_sale : {true, false})
            add_partners(is_sale);
        add_works();
    }

    std::string live(Choices choices)
    {
        enum {
            paper,
            partner,
            work = partner + 3,
            line = work + 3,
            product = line + 3,
            quantity = product + 3,
            deletion = quantity + 2,
            advance,
            kinds
        };
        const int kind = choices.below(kinds);
        if (kind == paper || paper_.id == 0)
            return begin_paper(choices);
        // Goods that came before anybody was chosen stay at the price that they came in at, and in stock. So
        // receipts often begin with a work.
        const bool is_receipt = paper_.type == type_code::purchase_delivery;
        const bool is_empty = paper_.lines.empty();
        if (kind < work || (is_receipt && paper_.partner == 0))
            return choose_partner(choices.one_of(partners_[is_sale()]));
        if (kind < line || (is_receipt && is_empty && kind < quantity))
            return is_receipt && paper_.work == 0 && !is_empty ? "nothing"
                                                               : choose_work(choices.one_of(works_));
        if (kind == advance)
            return add_advance();
        if (kind < product || is_empty)
            return add_line({.product = choices.one_of(products_), .quantity = units(choices)});
        Line& chosen = choices.one_of(paper_.lines);
        if (is_kit(chosen) || (kind >= quantity && kind < deletion)) // its parts stay when a kit goes
            return change_quantity(chosen, units(choices));
        return kind < quantity ? change_product(chosen, choices.one_of(products_)) : remove(chosen);
    }

    std::string fault()
    {
        if (!fault_.empty() || paper_.id == 0)
            return fault_;
        const Columns corrected = columns(paper_.id);
        database::Savepoint savepoint{company_, "at_once"};
        require(savepoint.set() == 0);
        const int id = begin(paper_.type);
        const core::Status status = change(id, [&](Document& own) { return make_at_once(own); });
        const std::string reason = core::last_error().message;
        const Columns at_once = status ? columns(id) : Columns{};
        require(savepoint.go_back() == 0);
        if (!status)
            return "not made at once: " + reason;
        std::string found;
        for (const auto& [column, value] : at_once)
            if (const auto own = corrected.find(column); own == corrected.end() || own->second != value)
                found += core::text_printf(" %s is %s, not %s;", column,
                                           own == corrected.end() ? "missing" : own->second, value);
        return corrected.size() > at_once.size() ? found + " it has more" : found;
    }

private:
    struct Line {
        int id = 0, product = 0;
        double quantity = 0;
    };
    struct Paper {
        int id = 0, type = 0, partner = 0, work = 0;
        bool is_work_last = false; // what both bring is that of the last one
        bool has_advance = false;
        std::vector<Line> lines = {};
    };
    using Columns = std::map<std::string, std::string>;

    // The company

    void set(const char* code, const char* value)
    {
        require(bool{company_.parameters().set_parameter(code, value)});
    }
    int add(const char* table, const ColumnValues& values)
    {
        const core::Read<int> row = company_.table(table).create_record(values);
        require(bool{row});
        return *row;
    }

    // Three that are bought and sold, and three kits: one that has a price, which is in one that its parts
    // give the price, and one whose first part takes its line.
    void add_products()
    {
        for (const double rate : {0.21, 0.1})
            vats_.push_back(add_concept(company_, type_code::vat_rate, core::text_printf("%g", rate), 0,
                                        {{"iva", rate}}));
        for (const double price : {10.0, 30.0, 7.3})
            products_.push_back(add_concept(company_, type_code::product, core::text_printf("P%g", price), 0,
                                            {{"pvp", price},
                                             {"pco", price / 2},
                                             {"tipmov", 1},
                                             {"tipinv", 1},
                                             {"tipcns", products_.empty() ? 1 : 0}, // a batch
                                             {"ivaide", vats_[products_.size() % 2]},
                                             {"ivacomide", vats_[products_.size() % 2]}}));
        const std::vector<int> parts = products_;
        for (const int priced_by : {0, 1, 2}) {
            constexpr int composite = 5;
            kits_.push_back(add_concept(company_, type_code::product, core::text_printf("K%d", priced_by), 0,
                                        {{"cla", composite}, {"comvirmod", priced_by}, {"pvp", 50.0}}));
            for (int part : {parts[priced_by], priced_by == 0 ? parts[1] : kits_[priced_by - 1]})
                add("procom", {{"pro1", kits_.back()}, {"pro2", part}, {"can", 2.0 + priced_by}});
        }
        products_.push_back(kits_[0]);
        products_.push_back(kits_[1]);
    }

    // The VAT of a discount without its own stays as long as any line has it.
    void add_surcharges()
    {
        advance_ = add_concept(company_, type_code::surcharge, "ADVANCE", 0,
                               {{"cla", 2}, {"valdef", 1}, {"valpor", 0.1}, {"usacue", 1}});
        discount_ = add_concept(company_, type_code::surcharge, "DISCOUNT", 0,
                                {{"cla", 1}, {"valdef", 1}, {"valpor", 0.02}, {"ivaide", vats_[0]}});
    }

    // The first two have something of everything, the last one has nothing of its own.
    void add_partners(bool is_sale)
    {
        std::vector<int> forms;
        for (const char* days : {"30", "60", "90"}) {
            const int bill = add(is_sale ? "auxefc" : "auxefp", {{"cod", days}, {"cla", 3}});
            forms.push_back(add(is_sale ? "auxcob" : "auxpag",
                                {{"cod", days}, {"res", days}, {"formul", days}, {"efeide", bill}}));
        }
        auto account = [&](const char* group, int number) {
            return add_concept(company_, type_code::account, core::text_printf("%s%d", group, number));
        };
        for (int number = 0; number < 3; ++number) {
            ColumnValues own{{"cif", core::text_printf("B%d", number)},
                             {"dir", core::text_printf("street %d", number)},
                             {"pagide", forms[number % 2]}};
            if (number < 2) {
                own.set("cuereside", account(is_sale ? "700000" : "600000", number));
                own.set("cueantide", account(is_sale ? "438000" : "407000", number));
                own.set("cenide", centres_[number]);
            }
            if (number == 0)
                own.set("almide", warehouses_[1]);
            if (number == 1 && is_sale)
                own.set("ageide", add_concept(company_, type_code::agent, "A"));
            if (number != 2 && !is_sale)
                own.set("natide", add("auxpronat", {{"cod", core::text_printf("N%d", number)},
                                                    {"cuacomcod", core::text_printf("600000%d", 1 - number)},
                                                    {"caagascod", core::text_printf("6%d", number)}}));
            const int partner = add_concept(company_, is_sale ? type_code::customer : type_code::supplier,
                                            core::text_printf("%c%d", is_sale ? 'C' : 'S', number), 0, own);
            partners_[is_sale].push_back(partner);
            add_terms(is_sale, number, partner);
            if (number != 1)
                add(is_sale ? "cliobrpag" : "prvobrpag",
                    {{"conide", partner}, {"obr", "O1"}, {"pagide", forms[2]}});
        }
    }

    void add_terms(bool is_sale, int number, int partner)
    {
        const char* tariffs = is_sale ? "tarcli" : "tarprv";
        if (is_sale && number == 0)
            add(tariffs, {{"ent", partner}, {"dto", "15"}});
        if (is_sale && number == 1)
            add(tariffs, {{"ent", partner}, {"pro", products_[0]}, {"formul", "5"}});
        for (std::size_t index = 0; !is_sale && index < products_.size();
             ++index) // else the last price holds
            add(tariffs, {{"ent", partner},
                          {"pro", products_[index]},
                          {"formul", std::to_string(number + index + 4)}});
        if (number < 2)
            add(is_sale ? "procli" : "proprv", {{is_sale ? "cliide" : "prvide", partner},
                                                {"proide", products_[number]},
                                                {"cod", core::text_printf("REF%d", number)},
                                                {"res", core::text_printf("as %d says", number)}});
        if (number == 0)
            add("entrec", {{"conide", partner}, {"recide", discount_}, {"valpor", 0.03}});
    }

    // Two are of the same customer, and one keeps no stock.
    void add_works()
    {
        const int customer = partners_[true][0];
        works_ = {add_concept(company_, type_code::work, "O1", 0,
                              {{"almide", warehouses_[1]}, {"cenide", centres_[0]}, {"entide", customer}}),
                  add_concept(company_, type_code::work, "O2", 0,
                              {{"tipsininv", 1}, {"almide", warehouses_[0]}, {"entide", customer}}),
                  add_concept(company_, type_code::work, "O3")};
        customers_of_works_ = {{works_[0], customer}, {works_[1], customer}};
    }

    // Operations

    // One in four goes back.
    static double units(Choices& choices)
    {
        const double quantity = choices.quantity();
        return choices.below(4) == 0 ? -quantity : quantity;
    }
    bool is_sale() const { return trade_of(paper_.type) == Trade::sales; }
    bool is_kit(const Line& line) const { return std::ranges::find(kits_, line.product) != kits_.end(); }

    int begin(int type)
    {
        const int id = add_concept(company_, type, core::text_printf("D%d", ++made_), date_of(1));
        require(bool{change(id, [](Document& own) { return own.apply_defaults(); })});
        return id;
    }

    core::Status change(int id, const std::function<core::Status(Document&)>& what)
    {
        Document own{company_};
        return own.load_document(id) ? what(own) : core::Status::failed;
    }

    std::string correct(const std::string& words, const std::function<core::Status(Document&)>& what)
    {
        if (!change(paper_.id, what))
            fault_ = "refused: " + core::last_error().message;
        return words;
    }

    static DocumentLine& find(Document& own, const Line& line)
    {
        return *own.lines.at(own.line_index_by_id(line.id));
    }

    std::string words(const Line& line) const
    {
        return core::text_printf("%g of %s", line.quantity, code_of(company_, line.product));
    }

    std::string begin_paper(Choices& choices)
    {
        using namespace document_type;
        constexpr int types[] = {sales_offer,       sales_order,      sales_delivery,    sales_invoice,
                                 purchase_offer,    purchase_order,   purchase_delivery, purchase_delivery,
                                 purchase_delivery, purchase_invoice, purchase_contract, work_certification};
        paper_ = {.type = choices.one_of(types)};
        paper_.id = begin(paper_.type);
        return core::text_printf("document %s of type %d", code_of(company_, paper_.id), paper_.type);
    }

    std::string choose_partner(int partner)
    {
        if (std::exchange(paper_.partner, partner) == partner) // which would renew the header alone
            return "nothing";
        paper_.is_work_last = false;
        return correct("is of " + code_of(company_, partner),
                       [&](Document& own) { return own.set_document_entity(partner); });
    }

    std::string choose_work(int work)
    {
        if (std::exchange(paper_.work, work) == work)
            return "nothing";
        paper_.is_work_last = true;
        if (const auto customer = customers_of_works_.find(work);
            is_sale() && customer != customers_of_works_.end())
            paper_.partner = customer->second;
        return correct("is for " + code_of(company_, work),
                       [&](Document& own) { return own.set_work(work); });
    }

    std::string add_line(Line line)
    {
        const std::string told = correct("has " + words(line), [&](Document& own) { return add(own, line); });
        paper_.lines.push_back(line);
        return told;
    }

    std::string change_product(Line& line, int product)
    {
        if (is_kit({.product = product})) // whose parts would stand behind the other lines
            return "nothing";
        const std::string former = words(line);
        line.product = product;
        return correct(former + " is " + words(line),
                       [&](Document& own) { return find(own, line).replace_product(product, 0); });
    }

    std::string change_quantity(Line& line, double quantity)
    {
        const std::string former = words(line);
        line.quantity = quantity;
        return correct(former + " is " + words(line),
                       [&](Document& own) { return find(own, line).set_quantity(quantity); });
    }

    std::string remove(const Line& line)
    {
        const std::string told = correct(words(line) + " is deleted", [&](Document& own) {
            return core::status_after(
                own.check_line_delete(own.line_index_by_id(line.id), Document::PassedOn::refuse));
        });
        std::erase_if(paper_.lines, [id = line.id](const Line& other) { return other.id == id; });
        return told;
    }

    std::string add_advance()
    {
        if (std::exchange(paper_.has_advance, true))
            return "nothing";
        return correct("has an advance", [&](Document& own) { return add_advance(own); });
    }

    static core::Status add(Document& own, Line& line)
    {
        if (!own.add_line())
            return core::Status::failed;
        DocumentLine& added = *own.lines.back();
        line.id = added.ide;
        return added.replace_product(line.product, line.quantity);
    }

    core::Status add_advance(Document& own) const
    {
        return own.add_surcharge() ? own.surcharges.back()->set_concept(advance_) : core::Status::failed;
    }

    core::Status make_at_once(Document& own) const
    {
        auto take_partner = [&](bool is_its_turn) {
            return is_its_turn && paper_.partner != 0 ? own.set_document_entity(paper_.partner)
                                                      : core::Status::done;
        };
        if (!take_partner(paper_.is_work_last) || (paper_.work != 0 && !own.set_work(paper_.work)) ||
            !take_partner(!paper_.is_work_last))
            return core::Status::failed;
        for (Line line : paper_.lines)
            if (!add(own, line))
                return core::Status::failed;
        return paper_.has_advance ? add_advance(own) : core::Status::done;
    }

    // Comparison

    // What two documents never share, or may not
    static constexpr std::string_view own_of_each[] = {
        "ide",    "docide",     "linide",     "docproide", "pos", // of rows
        "ser",                                                    // batches are called like their line
        "tiemod", "hor",        "fechor",                         // when it was made
        "numlin",                                                 // those of deleted lines stay free
        "taride",                                                 // tells also that a price was offered
        "prepma", "mov.almcan", "mov.almpma", "mov.pre",          // the other one's goods are there, too
    };

    // By "dvfpro 2 cueide". Surcharges in the order of their concepts: those of a customer come when he does.
    Columns columns(int id)
    {
        Document own{company_};
        require(bool{own.load_document(id)});
        Columns found;
        auto read = [&](const std::string& table, const char* condition) {
            database::DbCursor row{company_};
            require(row.open_cursor({core::text_printf("select * from %s where %s", table, condition), id}) ==
                    0);
            for (int number = 1; !row.at_end(); row.move_next(), ++number)
                for (const auto& field : company_.table(table).record().fields)
                    if (!is_own(table, field.name))
                        found[core::text_printf("%s %d %s", table, number, field.name)] =
                            text_of(row.value(field.name));
        };
        read(own.table_name(), "ide=?");
        read(own.table_name("pro"), "docide=? order by pos");
        read(own.table_name("rec"), "docide=? order by recide");
        read("mov", "docide=? order by linide");
        if (own.moves_stock())
            read(own.table_name("proser"),
                 core::text_printf("docproide in (select ide from %s where docide=?) order by docproide",
                                   own.table_name("pro"))
                     .c_str());
        return found;
    }

    static bool is_own(const std::string& table, std::string_view column)
    {
        return std::ranges::any_of(own_of_each, [&](std::string_view own) {
            return own == column || own == core::text_printf("%s.%s", table, column);
        });
    }

    static std::string text_of(const Cvar& value)
    {
        const std::string text =
            value.type() == Cvar::Type::text ? value.to_text() : core::text_printf("%.4f", value.to_double());
        return text.empty() || text == "-0.0000" ? "0.0000" : text; // also what was never written
    }

    CompanyDatabase& company_;
    std::vector<int> warehouses_, centres_, vats_, products_, kits_, works_;
    std::map<bool, std::vector<int>> partners_; // true: customers
    std::map<int, int> customers_of_works_;
    int advance_ = 0, discount_ = 0, made_ = 0;
    Paper paper_;
    std::string fault_;
};

} // namespace business::lives
