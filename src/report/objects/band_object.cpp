/*
 * Gives scripts the members by which they fill a band with cells, rows, lines and subtables and
 * ask for positions on the page. A call reaches its function through the table of members,
 * together with a Target that names the device and the band to fill. Cells gather in a row until
 * it is ended; a row of the body then goes out through the device unless the script keeps it,
 * while rows of other bands stay in their band. Lengths are millimetres for the script and pixels
 * inside. A failed operation on the band or device stops the script run.
 */
#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "report/objects/objects.hpp"
#include "script/host.hpp"

namespace report {

using script::Call;
using script::Outcome;
using script::Value;

namespace {

// Without a table it stands for the band that the device has at the moment of the call, so that
// one object follows the device from band to band. The device is held by reference and must
// outlive it.
struct Target {
    Cimp& device;
    std::shared_ptr<Cbanda> table;

    Cbanda& band() const { return table ? *table : device.band(); }
    bool is_body() const { return band().level == Cbanda::body_level; }
    int pixels(double millimetres) const { return to_pixels(millimetres, device.style.scale); }
    int output() const { return is_body() ? device.linea() : 0; }
};

// Turns the results of the layout code, where 0 is success, into what a member returns; another
// result ends the run through the host.
Outcome outcome_of(int result, Call& call)
{
    return result == 0 ? Outcome::done : call.host.stop(script::EndState::member_failed);
}

// As people read it; a 0 stays one.
std::string shown(const Value& value)
{
    if (value.date())
        return core::date_to_text(value.date()->day);
    if (!value.is<double>())
        return value.to_text();
    const std::string text = value.to_variable().format();
    return text.empty() ? "0" : text;
}

Outcome add_value(Target& target, Call& call)
{
    const Value& value = call[0];
    BandCell cell{.chart = chart_of(value)};
    // The chart is tested first, because it is an object as well and the next test would refuse
    // it. An empty value still adds a cell, which holds its place in the row without a text.
    if (cell.chart)
        cell.kind = BandCell::Kind::chart;
    else if (call.count() == 1 && !value.date() && (value.is_object() || value.is_bool()))
        return Outcome::wrong_arguments;
    else if (!value.is_empty()) {
        cell.kind = value.is_text() || value.date() ? BandCell::Kind::text : BandCell::Kind::number;
        cell.text = shown(value);
    }
    return outcome_of(target.band().add_cell(std::move(cell), call.text(1)), call);
}

Outcome add_picture(Target& target, Call& call)
{
    const auto owner = call[0].object();
    // An object is accepted as the owner of a picture if it has the member "esbase". It then comes
    // first and moves the name and the modifiers one place on: name 0 and modifiers 1 without it,
    // 1 and 2 with it.
    if (owner && owner->find("esbase") < 0)
        return Outcome::wrong_arguments;
    const int name = owner ? 1 : 0;
    BandCell cell{.kind = owner ? BandCell::Kind::external_picture : BandCell::Kind::picture,
                  .text = call.text(name)};
    return outcome_of(target.band().add_cell(std::move(cell), call.text(name + 1)), call);
}

Outcome add_subtable(Target& target, Call& call)
{
    // The answer is a new object on the same device that fills the subtable, so the script can go
    // on with the outer band through the old object.
    auto table = target.band().add_subtable(call.text(0), call.text(1), call.text(2));
    return table ? call.answer(new_band_object(target.device, table)) : outcome_of(-1, call);
}

Outcome end_row(Target& target, Call& call)
{
    // The flag stands behind the modifiers if there are any: at 0 in linea(1), at 1 in linea("40",
    // 1). A flag other than 0 ends the row but keeps it in the band without output.
    const bool has_modifiers = call[0].is_text();
    const bool is_kept = call.integer(has_modifiers ? 1 : 0) != 0;
    if (target.band().end_row(has_modifiers ? call.text(0) : "") != 0)
        return outcome_of(-1, call);
    return outcome_of(is_kept ? 0 : target.output(), call);
}

// Lines come after all that has been built, and wait for the row that follows them.
int output_before_lines(Target& target)
{
    return target.band().is_building_row() && target.band().end_row() != 0 ? -1 : target.output();
}

Outcome add_lines(BandRow::Kind kind, Target& target, Call& call)
{
    // A text at the end is the modifiers, and the arguments before it must be numbers. For hor(10,
    // 50, "40") the count is 3 - 1 = 2 positions, and the modifiers are read at index 2.
    const bool has_modifiers = call.count() > 0 && call.arguments.back().is_text();
    std::vector<int> positions;
    for (const Value& position : call.arguments.first(call.count() - has_modifiers)) {
        if (!position.is_number())
            return Outcome::wrong_arguments;
        positions.push_back(target.pixels(position.to_double()));
    }
    // This waits until the positions are checked, so that wrong arguments leave the band as it
    // was.
    if (output_before_lines(target) != 0)
        return outcome_of(-1, call);
    const std::string modifiers = call.text(positions.size());
    return outcome_of(target.band().add_line_row(kind, std::move(positions), modifiers), call);
}

Outcome add_vertical_lines(Target& target, Call& call)
{
    // One number with a text means lines by column here, although hor reads the same arguments as
    // a position with modifiers. Numbers alone, or several with a text, are positions.
    if (!call.has_form("nt|ntt"))
        return add_lines(BandRow::Kind::vertical_lines, target, call);
    if (output_before_lines(target) != 0)
        return outcome_of(-1, call);
    return outcome_of(
        target.band().add_column_lines(target.pixels(call.number(0)), call.text(1), call.text(2)), call);
}

// Goes by what the script has named, not by the values: a border given as 0 passes, one left out
// does not. The first thing that is lacking sets the error.
int check_rectangle(const BoxModifiers& box)
{
    auto lacks = [](std::string_view what, std::string_view letter) {
        return core::error_printf("%s (%s %s).", core::translate(what), core::translate("modificador"),
                                  letter);
    };
    if (!box.x.is_set() || !box.y.is_set())
        return lacks("No se ha definido el punto de inicio del rectángulo", box.x.is_set() ? "y" : "x");
    if (!box.width.is_set())
        return core::error_text(core::translate(
            "No se ha definido el ancho del rectángulo, primer número de la cadena de modificadores"));
    if (!box.height.is_set())
        return lacks("No se ha definido el alto del rectángulo", "v");
    for (Setting side : {box.border_left, box.border_right, box.border_top, box.border_bottom})
        if (!side.is_set())
            return lacks("No se ha definido el borde del rectángulo", "b");
    return 0;
}

Outcome draw_rectangle(Target& target, Call& call)
{
    // It starts with everything open, so that the defaults set by "global" do not hide a missing
    // modifier from the check.
    BoxModifiers box;
    if (parse_box_modifiers(box, call.text(0), target.device.style.scale) != 0 || check_rectangle(box) != 0)
        return outcome_of(-1, call);
    target.device.draw_rectangle(box);
    return Outcome::done;
}

Outcome next_page(Target& target, Call& call)
{
    // Outside the body the call does nothing and succeeds.
    return outcome_of(target.device.section == Section::body ? target.device.pagina() : 0, call);
}

Outcome print_footer(Target& target, Call&)
{
    if (target.device.section == Section::body)
        (void)target.device.print_footer(); // a script error has ended the run by itself
    return Outcome::done;
}

// What can only be read answers nothing to arguments.
Outcome number(Call& call, int value)
{
    return call.count() == 0 ? call.answer(value) : Outcome::done;
}

Outcome length(const Target& target, Call& call, int pixels)
{
    // The way back from Target::pixels(): at 4 pixels for a millimetre, 100 pixels answer 25.
    return call.count() == 0 ? call.answer(pixels / target.device.style.scale) : Outcome::done;
}

Outcome page_number(Target& target, Call& call)
{
    // After pag(5), pages_ended is 5 and a later pag() answers 6 with no offset, or 16 with an
    // offset of 10. The call that sets it answers nothing, and "pagreal" leaves the offset out.
    if (call.has_form("i"))
        target.device.pages_ended = bounded(call.integer(0));
    return number(call, target.device.pages_ended + target.device.options.page_offset + 1);
}

// In a footer it counts from the top of that.
Outcome next_row_top(Target& target, Call& call)
{
    // The comparison relies on the order of the sections, with the footer and what follows it at
    // the end.
    const int top = target.device.section >= Section::footer ? 0 : target.device.area.top;
    if (target.is_body())
        return length(target, call, top);
    // Rows of such a band are still waiting in it, so they are measured and their height is added
    // to the top. With the top at 50 and rows of 30 in all, the next one starts at 80.
    if (target.device.measure(target.band()) != 0)
        return outcome_of(-1, call);
    return length(target, call, top + target.band().height());
}

// The middle text lists the forms of arguments that a member takes, with bars between them. A form
// left empty stands for a call without arguments, and "*" leaves the check to the function, as
// add_lines() and number() do.
constexpr script::Member<Target> members[] = {
    {"campo", "|v|vt", add_value},
    {"linea", "|t|i|ti|tb", end_row},
    {"pagina", "", next_page},
    {"tabla", "|t|tt",
     [](Target& t, Call& c) { return outcome_of(t.band().set_columns(c.text(0), c.text(1)), c); }},
    {"global", "t",
     [](Target& t, Call& c) {
         return outcome_of(parse_box_modifiers(t.device.style.defaults, c.text(0), t.device.style.scale), c);
     }},
    {"imp_pie", "", print_footer},
    {"subtabla", "|t|tt|ttt", add_subtable},
    {"grafico", "|t|tt|ov|ovt", add_picture},
    {"hor", "*", [](Target& t, Call& c) { return add_lines(BandRow::Kind::horizontal_lines, t, c); }},
    {"ver", "*", add_vertical_lines},
    {"rectangulo", "v", draw_rectangle},
    {"pag", "*", page_number},
    {"pagreal", "*", [](Target& t, Call& c) { return number(c, t.device.pages_ended + 1); }},
    {"yy", "*", [](Target& t, Call& c) { return length(t, c, std::abs(t.device.area.height())); }},
    {"xx", "*", [](Target& t, Call& c) { return length(t, c, std::abs(t.device.area.width())); }},
    {"y1", "*", [](Target& t, Call& c) { return length(t, c, t.device.area.top); }},
    {"y2", "*", [](Target& t, Call& c) { return length(t, c, t.device.area.bottom); }},
    {"x1", "*", [](Target& t, Call& c) { return length(t, c, t.device.area.left); }},
    {"x2", "*", [](Target& t, Call& c) { return length(t, c, t.device.area.right); }},
    {"y", "*", next_row_top},
    {"col", "*", [](Target& t, Call& c) { return number(c, t.device.column); }},
    {"cabpie_modo", "*", [](Target& t, Call& c) { return number(c, static_cast<int>(t.device.section)); }},
    {"cabpie_tamcab", "*", [](Target& t, Call& c) { return length(t, c, t.device.header_height); }},
    {"cabpie_tampie", "*", [](Target& t, Call& c) { return length(t, c, t.device.footer_height); }},
};

class BandObject : public script::MemberTable<Target> {
public:
    // The base gets the member and not the parameter, which ends with the constructor. It is built
    // before target_, so it may bind the reference here but not read through it.
    explicit BandObject(Target target)
        : MemberTable(target_, members)
        , target_(std::move(target))
    {
    }

    Outcome call(int member, Call& call) override
    {
        // In a suspended run the members fail before they can touch the band or the device.
        return call.host.end_state == script::EndState::suspended ? Outcome::failed
                                                                  : MemberTable::call(member, call);
    }

private:
    Target target_;
};

} // namespace

// A null table makes an object for the device's own band. The object shares the table, but not the
// device.
std::shared_ptr<script::ScriptObject> new_band_object(Cimp& device, std::shared_ptr<Cbanda> table)
{
    return std::make_shared<BandObject>(Target{device, std::move(table)});
}

void add_band_names(script::Names& names)
{
    // The names come from the table that BandObject calls through, so a member added there is
    // known to both.
    script::add_names(names, members);
}

} // namespace report
