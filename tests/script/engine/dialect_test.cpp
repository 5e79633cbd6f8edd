#include "script/functions/functions.hpp"
#include "script/script_fixture.hpp"

namespace script {

namespace {

// `out` answers an object whose `pag` counts its calls, or is set by an argument.
struct Printer : MemberTable<Printer> {
    static Outcome next_page(Printer& printer, Call& call)
    {
        return call.answer(printer.page = call.integer(0, printer.page + 1));
    }
    static Outcome sum(Printer&, Call& call)
    {
        double total = 0;
        for (double number : script_array_numbers(call[0]))
            total += number;
        return call.answer(total);
    }
    static constexpr Member<Printer> table[] = {
        {"pag", "|i", next_page}, {"y", "|i", next_page}, {"suma", "a", sum}};

    Printer()
        : MemberTable(*this, table)
    {
    }
    int page = 0;
};

struct ReportHost : Corbex {
    static Outcome out(ReportHost& host, Call& call) { return call.answer(host.printer); }
    static constexpr Member<ReportHost> table[] = {{"out", "", out}};

    std::shared_ptr<Printer> printer = std::make_shared<Printer>();
    MemberTable<ReportHost> globals{*this, table};

    ReportHost()
    {
        Names names;
        add_names(names, table);
        add_names(names, Printer::table);
        extend(globals, names);
        EXPECT_EQ(create_script_engine(), 0);
    }
};

TEST(Dialect, ReadsCallsAndAssignmentsAllCallAMember)
{
    const Case cases[] = {
        {"versionPDF", "2"},
        {"VERSIONpdf() + (versionPDF) + (versionPDF)() + orbex.versionPDF + this.versionPDF", "10"},
        {"out.pag; OUT.Pag(); out().PAG; (null || out).pag; (out.pag)", "5"},
        {"out.pag = 7; out.pag", "8"},
        {"out.y = 10; out.y += 5; with (out) y++; out.y", "19"},
        {"[out['pag'] + 1, Function('return versionPDF * 2')(), {[versionPDF]: 5}[2]].join()", "2,4,5"},
        {"with (out) { pag; y\r pag = pag + 10; pag }", "14"},
        {"out === out", "1"},
        {"var o = out; function f() { var p = o; return eval('p.pag + eval(\"versionPDF\")') } f()", "3"},
        {"(eval)('1 + 1') + eval(3)", "5"},
        {"'😀ñ'.length + versionPDF /* 😀 */ +\r\nout.pag + '\u2028'.length + versionPDF", "9"},
        {"var y = 3, p = {y: y, final: 4}; p.y++; y += 1; [y, p.y, p.final, 'hoy', /hoy/.source].join()",
         "4,4,4,hoy,hoy"},
        {"var p = {y: 1}; for (var y in p) final: for (;;) break final; delete p.y; y + p.y", "yundefined"},
        {"function f(final, y) { try { throw y } catch (t) { return final + t } } f(1, 2)", "3"},
        {"var y = {Thing: function () { this.pag = 6 }}; new y.Thing().pag", "6"},
        {"var y = 1, {final = y} = {}; JSON.stringify({y, final})", R"({"y":1,"final":1})"},
        {"var fecha = 5; fecha + Fecha(20230315)", "515/03/2023"},
        {"typeof hoy + typeof nada + typeof out.pag", "functionundefinednumber"},
        {"if (0) { '😀' }; else if (0) { 2 } ; // no\r\n /* */ else { '}; else' }", "}; else"},
        {"var o; if (1) o = {}; else o = 1; try { do { out.pag }; while (0) }; finally { }; out.pag", "2"},
        {"try { eval('var a = {}; else 1') } catch (e) { e.name }", "SyntaxError"},
        {"var n = 0; for (var k in {}) n++; n", "0"},
        {"var a = [1, '2,5', {}, [4]]; a[4000000] = 3; a.push(a); out.suma(a)", "6.5"},
        {"try { fecha(1, 2) } catch (e) { e.description.split(':')[0] + (e.number < 0) }", "fechatrue"},
        {"function f(a) { return hoy + eval('1' + ')') + out.pag; } f.toString()",
         "function f(a) { return hoy + eval('1' + ')') + out.pag; }"},
        {"var e = new Error(5, 'texto'); [e.number, e.description, e instanceof Error, "
         "Error('a').message].join()",
         "5,texto,true,a"},
        {"class Own extends Error {}; try { throw new Own('b') } catch (e) { (e instanceof Own) + e.message "
         "}",
         "trueb"},
        {"new Date(2026, 11, 26).getYear() + ' ' + new Date(1998, 0, 1).getYear()", "2026 98"},
        {"fecha(new Date(2023, 2, 15).getVarDate())", "15/03/2023"},
        {"salir(5); try { out } catch (e) { 'refused' }", "refused"},
    };
    for (const auto& [code, outcome] : cases) {
        ReportHost host;
        EXPECT_EQ(host.run_script_text(code), 0) << code << "\n" << core::last_error().message;
        EXPECT_EQ(host.result.to_text(), outcome) << code;
    }
}

TEST(Dialect, ObjectsAreReleasedWithTheEngine)
{
    ReportHost host;
    ASSERT_EQ(host.run_script_text("var kept = out; kept"), 0);
    host.close_engine();
    EXPECT_EQ(host.printer.use_count(), 1);
}

TEST(Dialect, ASumOfThousandsOfTermsIsMarked)
{
    std::string sum = "0";
    for (int i = 0; i < 20'000; ++i)
        sum += "+versionPDF";
    EXPECT_EQ(outcome_of(sum), "40000");
}

TEST(Dialect, ThePassChangesNothingInARealLibrary)
{
    const std::string uses = R"js(;
        JSON.stringify([_.VERSION, _.sortBy([{y: 2}, {y: 1}], "y"), _.groupBy(["ab", "c", "de"], "length"),
                        _.template("<% _.each(l, function (t) { %><%- t %>;<% }) %>")({l: ["<", 2]}),
                        _.chain(_.range(9)).filter(function (n) { return n % 2 }).zip([1]).flatten().value(),
                        _.isEqual({a: [new Date(5)]}, {a: [new Date(5)]}), _.keys(_), _.memoize(_.max)([3, 8])]))js";
    Names names{"length", "obj", "value", "key", "prototype", "n", "r", "e", "i", "_", "arguments"};
    add_built_in_names(names);
    for (const char* file : {"underscore.js", "underscore.min.js"}) {
        const std::string code =
            platform::read_file(std::string{"/usr/share/javascript/underscore/"} + file).value() + "\n" +
            uses;
        const auto value_with = [&](Names marked) {
            Corbex host;
            MemberTable<Corbex> none{host, {}};
            return std::get<Value>(Engine::create(host, none, marked)->evaluate(code)).to_text();
        };
        EXPECT_GT(value_with({}).size(), 1000u);
        EXPECT_EQ(value_with(names), value_with({})) << file;
    }
}

} // namespace

} // namespace script
