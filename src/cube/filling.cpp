/*
 * Sums the records of a query, or of rows held in memory, into the finest cells of a pivot. The
 * constructor lays out dimensions and measures, each with a source that later learns its column.
 * While records come in, a value is replaced by the number of its member, and the numbers of a
 * record together are the key of its cell. Members can be sorted only once every value is known,
 * so run() renumbers the keys at the end. That makes a Filler good for one run, which also moves
 * the pivot out.
 */
#include "cube/filling.hpp"

#include "ado/connection.hpp"
#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "cube/formulas.hpp"

#include <cmath>
#include <numeric>
#include <unordered_map>

namespace cube {

using namespace core;

namespace {

constexpr int no_column = -1;

// The days of a date column come as moments at midnight.
std::string moment_text(const Cvar& value)
{
    // A moment without a fraction is a whole day: 45000.0 shows the date alone, while 45000.5 goes
    // through format().
    const bool is_a_day =
        value.type() == Cvar::Type::date_time && value.to_double() == std::floor(value.to_double());
    return is_a_day ? datetime_to_text(DateTimeForm::date, value.to_double()) : value.format();
}

// Numbers the values of a column as they come, and puts them in order at the end.
class MemberList {
public:
    int number_of(const Cvar& value)
    {
        // An insertion that succeeds stores the next free number, and a repeated value gives back
        // its older, smaller one: b, a, b answer 0, 1, 0. Texts and numbers have separate maps, so
        // the text "5" and the number 5 are two members. A date and a number with the same double
        // are one, shown in the form that came first.
        const int next = static_cast<int>(values_.size());
        const int number = is_text(value) ? by_text_.try_emplace(value.text(), next).first->second
                                          : by_number_.try_emplace(value.to_double(), next).first->second;
        if (number == next)
            values_.push_back(value);
        return number;
    }

    // Null, then numbers, then texts. Answers the place of each number.
    std::vector<int> put_in_order(std::vector<Member>& members) const
    {
        // The order lists old numbers by new place, and the places are its inverse, for
        // translating keys. If b, a and null came as 0, 1 and 2, the order is 2, 1, 0, and the old
        // number 0 answers place 2. The members must be empty on entry, as places count from their
        // size.
        std::vector<int> order(values_.size()), places(values_.size());
        std::iota(order.begin(), order.end(), 0);
        std::ranges::sort(order, [&](int first, int second) {
            const Cvar &a = values_[first], &b = values_[second];
            return rank(a) != rank(b) ? rank(a) < rank(b)
                   : is_text(a)       ? str_compare(a.text(), b.text()) < 0
                                      : a.to_double() < b.to_double();
        });
        for (int number : order) {
            const Cvar& value = values_[number];
            const bool is_moment =
                is_one_of(value.type(), Cvar::Type::date_time, Cvar::Type::date, Cvar::Type::time);
            places[number] = static_cast<int>(members.size());
            members.push_back({is_text(value) ? value.text()
                               : is_moment    ? moment_text(value)
                                              : value.to_text(),
                               !is_text(value) && !is_moment});
        }
        return places;
    }

private:
    static bool is_text(const Cvar& value)
    {
        // NaN counts as text because it equals nothing, itself included: as a number it would make
        // a new member for every record, and break the ordering that the sort relies on.
        return is_one_of(value.type(), Cvar::Type::empty, Cvar::Type::text, Cvar::Type::bytes) ||
               std::isnan(value.to_double());
    }
    static int rank(const Cvar& value) { return !is_text(value) ? 1 : value.text().empty() ? 0 : 2; }

    std::vector<Cvar> values_;
    std::unordered_map<std::string, int> by_text_;
    std::unordered_map<double, int> by_number_;
};

class Filler {
public:
    explicit Filler(const Ccubo& definition)
        : definition_(definition)
    {
        pivot_.title = definition.title;
        pivot_.totals_off = definition.totals_off;
        // Dimensions are numbered straight through the three places: with two vertical, one
        // horizontal and one outside they are 0 and 1, then 2, then 3. The sources are filled in
        // step, so the same index serves the pivot's dimensions, their sources and their member
        // lists. Measures and their sources keep step likewise, base facts first.
        for (const auto& [items, place] : {std::pair{&definition.vertical, vertical},
                                           {&definition.horizontal, horizontal},
                                           {&definition.outside, outside}})
            for (const CubeItem& item : *items) {
                pivot_.placements[place].dimensions.push_back(static_cast<int>(pivot_.dimensions.size()));
                pivot_.dimensions.push_back({item.name, item.text, item.option, !item.has_subtotals});
                dimension_sources_.push_back({&item});
            }
        for (const CubeItem& item : definition.base_facts) {
            pivot_.measures.push_back({item.name, Measure::Kind::base_fact, false});
            measure_sources_.push_back({&item});
        }
        for (const CubeItem& item : definition.facts) {
            pivot_.measures.push_back({item.name,
                                       item.is_formula ? Measure::Kind::formula : Measure::Kind::fact,
                                       item.visible, item.is_formula ? item.text : ""});
            measure_sources_.push_back({&item});
        }
        members_.resize(pivot_.dimensions.size());
    }

    std::optional<Pivot> run()
    {
        const bool has_query = !definition_.connection.empty() && !definition_.query.empty();
        // Formulas are checked before reading, so a faulty one fails without a query being run.
        // The query needs both a connection and a text; with either empty, the rows of the
        // definition are read.
        if (Formulas{pivot_.measures}.check() != 0 || (has_query ? read_query() : read_rows()) != 0)
            return std::nullopt;
        const std::size_t width = members_.size();
        for (std::size_t dimension = 0; dimension < width; ++dimension) {
            const std::vector<int> places =
                members_[dimension].put_in_order(pivot_.dimensions[dimension].members);
            // Keys lie one cell after the other, so the members of one dimension are a full width
            // apart: with three dimensions, dimension 1 is found at 1, 4, 7 and so on.
            for (std::size_t i = dimension; i < pivot_.keys.size(); i += width)
                pivot_.keys[i] = places[pivot_.keys[i]];
        }
        // Captions come after the sorting, so members stay in the order of their values and not of
        // their captions.
        take_captions();
        return std::move(pivot_);
    }

private:
    struct Source {
        const CubeItem* item;
        int column = no_column;
    };

    std::vector<Source*> sources()
    {
        // Formulas have no column to look for. The pointers stay valid because neither list grows
        // after the constructor.
        std::vector<Source*> all;
        for (std::vector<Source>* list : {&dimension_sources_, &measure_sources_})
            for (Source& source : *list)
                if (!source.item->is_formula)
                    all.push_back(&source);
        return all;
    }

    int read_query()
    {
        ado::RowBuffer rows;
        std::optional<int> found; // the columns: 0, or -1 with the reason
        auto add_up = [&](const ado::RowBuffer& batch) {
            // The columns are looked up once, with the first batch. If one is missing, the batches
            // that follow add nothing, and the failure is answered after the run.
            if (!found)
                found = find_columns(batch.fields);
            for (std::size_t row = 0; row < batch.size() && found == 0; ++row)
                add_row([&](int column) { return batch.value(row, column); });
        };
        try {
            ado::Connection connection;
            connection.open(definition_.connection);
            connection.run(definition_.query, {}, rows, add_up);
        } catch (const ado::Error& error) {
            // Where the description repeats the connection text, the message shows dots instead.
            return error_printf("%s\nError en SQL:\n%s",
                                str_replace(error.description, definition_.connection, "..."),
                                definition_.query);
        }
        // Without a single batch the columns are still looked up, so a missing one is reported
        // even when no rows came.
        return found ? *found : find_columns(rows.fields);
    }

    int find_columns(const std::vector<ado::Field>& fields)
    {
        // Later matches overwrite earlier ones: a column that matches the item's text wins over
        // one that matches its name, and among equal names the leftmost wins, as the search runs
        // backwards. Empty names are passed over, or they would match columns without a name.
        for (Source* source : sources()) {
            for (const std::string& name : {source->item->name, source->item->text}) // the last that is there
                for (int column = static_cast<int>(fields.size()) - 1; column >= 0; --column)
                    if (!name.empty() && same_in_any_case(fields[column].name, name))
                        source->column = column;
            if (source->column == no_column)
                return error_printf("Error en los datos\n * No se encontró la columna: %s",
                                    source->item->name);
        }
        return 0;
    }

    int read_rows()
    {
        const std::size_t width = definition_.rows.empty() ? 0 : definition_.rows[0].size();
        auto name_of = [&](std::size_t column) {
            return column < definition_.names.size() ? definition_.names[column] : "";
        };
        auto failure = [&](std::size_t row, std::size_t column, std::string_view reason) {
            return error_printf("Error al cargar datos en el cubo. Fila %d, Columna %d (%s)\n * %s\n",
                                row + 1, column + 1, name_of(column), reason);
        };
        // Here the check runs the other way than for a query: each column must belong to an item,
        // with its name matched exactly, but an item without a column is accepted and reads as
        // null. One column may serve several items. The first row sets the width, and without rows
        // the cube is just empty.
        for (std::size_t column = 0; column < width; ++column) {
            bool is_known = false;
            for (Source* source : sources())
                if (!name_of(column).empty() &&
                    is_one_of(name_of(column), source->item->name, source->item->text)) {
                    source->column = static_cast<int>(column);
                    is_known = true;
                }
            if (!is_known)
                return failure(
                    0, column,
                    text_printf("No se encontró la dimensión: %s (compruebe MAY/MIN)", name_of(column)));
        }
        for (std::size_t row = 0; const std::vector<Cvar>& values : definition_.rows) {
            if (values.size() > width)
                return failure(
                    row, width,
                    text_printf("No se pudo establecer el valor de la celda (%d,%d) [base 0]", row, width));
            // A row shorter than the first is filled up with nulls; a longer one has failed above.
            add_row([&](int column) { return column < std::ssize(values) ? values[column] : Cvar{}; });
            ++row;
        }
        return 0;
    }

    template <typename Row>
    void add_row(const Row& value_in)
    {
        auto value_of = [&](const Source& source) {
            return source.column == no_column ? Cvar{} : value_in(source.column);
        };
        // The key holds one character per dimension, its member's number. A string serves because
        // the standard library can hash it, which it does not do for a vector. Without dimensions
        // the key is empty, and all records fall into one cell.
        key_.clear();
        for (std::size_t i = 0; i < members_.size(); ++i)
            key_ += static_cast<char32_t>(members_[i].number_of(value_of(dimension_sources_[i])));
        const auto [cell, is_new] = cells_.try_emplace(key_, pivot_.cell_count);
        const std::size_t width = measure_sources_.size();
        if (is_new) {
            pivot_.keys.insert(pivot_.keys.end(), key_.begin(), key_.end());
            // The count rises before it is multiplied: with three measures, the third cell grows
            // the sums to 9 and owns 6 to 8. They start as no_sum, so a measure that meets only
            // nulls stays without a sum instead of showing 0.
            pivot_.sums.resize(++pivot_.cell_count * width, no_sum);
        }
        for (std::size_t i = 0; i < width; ++i)
            if (const Cvar value = value_of(measure_sources_[i]); !value.is_empty())
                add_to_sum(pivot_.sums[cell->second * width + i], value.to_double());
    }

    void take_captions()
    {
        for (Dimension& dimension : pivot_.dimensions) {
            std::unordered_map<std::string, std::string> captions; // the first of a member counts
            for (const MemberCaptions& entry : definition_.member_captions)
                if (same_in_any_case(entry.dimension, dimension.name))
                    captions.insert(entry.captions.begin(), entry.captions.end());
            // The caption replaces the whole member, so a number with a caption no longer counts
            // as a number. Two members with the same caption remain two.
            for (Member& member : dimension.members)
                if (const auto found = captions.find(member.text); found != captions.end())
                    member = {found->second};
        }
    }

    const Ccubo& definition_;
    Pivot pivot_;
    std::vector<Source> dimension_sources_, measure_sources_;
    std::vector<MemberList> members_;
    // From a key to the index of its cell. The keys hold the numbers as first given, so they no
    // longer match the pivot once run() has renumbered it.
    std::unordered_map<std::u32string, std::size_t> cells_;
    std::u32string key_;
};

} // namespace

std::optional<Pivot> sum_up(const Ccubo& definition)
{
    return Filler{definition}.run();
}

} // namespace cube
