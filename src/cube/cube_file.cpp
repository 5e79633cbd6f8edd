/*
 * Turns a pivot into the bytes of a cube file and back. Both directions run the same function,
 * pass(), over the fields, with a Writer or a Reader as its file, so the layout is stated once.
 * The bytes carry no field names, which makes the order in pass() the format itself. A pivot that
 * was read is given out only after its lists and indexes have been checked against each other.
 */
#include "cube/cube_file.hpp"

#include "core/error_record.hpp"
#include "core/files/little_endian.hpp"
#include "core/text/encoding.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <bit>

namespace cube {

namespace {

// Ten bytes long, so the version stands at offsets 10 to 13 and the length of the title follows at
// 14.
constexpr std::string_view signature = "microcubo\x1A";
// Has to change whenever pass() changes its fields or their order, or older bytes would be read
// askew.
constexpr int version = 1;
constexpr std::size_t most_dimensions = 256;

struct Writer {
    std::string bytes{signature};

    // Sizes, flags, kinds and indexes take four bytes each. A negative one survives: -1 goes out
    // as FF FF FF FF, and Reader takes it back as a signed -1.
    template <typename Number>
    void number(Number value)
    {
        core::append_little_endian(bytes, static_cast<std::uint32_t>(value));
    }
    void real(double value) { core::append_little_endian(bytes, std::bit_cast<std::uint64_t>(value)); }
    void text(const std::string& value)
    {
        number(value.size());
        bytes += value;
    }
    void list(const auto& items, auto each)
    {
        number(items.size());
        std::ranges::for_each(items, each);
    }
    void paths(const std::set<MemberPath>& all)
    {
        list(all, [&](const MemberPath& path) { list(path, [&](int member) { number(member); }); });
    }
};

// Lists grow as their bytes come, so that a false count takes no memory.
struct Reader {
    core::LittleEndianReader bytes;

    template <typename Number>
    void number(Number& value)
    {
        value = static_cast<Number>(bytes.read<std::int32_t>());
    }
    void real(double& value) { value = std::bit_cast<double>(bytes.read<std::uint64_t>()); }
    void text(std::string& value)
    {
        value = core::as_utf8(std::string{bytes.take(bytes.read<std::uint32_t>())});
    }
    void list(auto& items, auto each)
    {
        for (auto count = bytes.read<std::uint32_t>(); count > 0 && !bytes.overran(); --count)
            each(items.emplace_back());
    }
    void paths(std::set<MemberPath>& all)
    {
        // The elements of a set can't be altered in place, so the paths are filled in a list
        // first. The set then orders them and drops repeats.
        std::vector<MemberPath> read;
        list(read, [&](MemberPath& path) { list(path, [&](int& member) { number(member); }); });
        all = {read.begin(), read.end()};
    }
};

// The layout of the file, for both directions.
void pass(auto& file, auto& pivot)
{
    auto number = [&](auto& value) { file.number(value); };
    file.text(pivot.title);
    number(pivot.transposed);
    number(pivot.totals_off);
    file.list(pivot.dimensions, [&](auto& dimension) {
        file.text(dimension.name);
        file.text(dimension.field);
        number(dimension.option);
        number(dimension.hides_subtotals);
        number(dimension.chosen);
        file.list(dimension.members, [&](auto& member) {
            file.text(member.text);
            number(member.is_number);
        });
    });
    file.list(pivot.measures, [&](auto& measure) {
        file.text(measure.name);
        number(measure.kind);
        number(measure.visible);
        file.text(measure.expression);
    });
    for (auto& placement : pivot.placements) {
        file.list(placement.dimensions, number);
        number(placement.level);
        number(placement.is_tree);
        file.paths(placement.contrary);
    }
    number(pivot.cell_count);
    file.list(pivot.keys, number);
    file.list(pivot.sums, [&](auto& sum) { file.real(sum); });
}

bool holds_together(const Pivot& pivot)
{
    const std::size_t width = pivot.dimensions.size();
    // The bound on cell_count is tested before the products, which it keeps from overflowing.
    // Without dimensions there are no keys, and at most one cell is accepted.
    if (width > most_dimensions || pivot.cell_count > std::max<std::size_t>(pivot.keys.size(), 1) ||
        pivot.keys.size() != pivot.cell_count * width ||
        pivot.sums.size() != pivot.cell_count * pivot.measures.size())
        return false;
    std::vector<int> placed;
    for (const Placement& placement : pivot.placements)
        placed.insert(placed.end(), placement.dimensions.begin(), placement.dimensions.end());
    // Each dimension has to be placed exactly once over the axes together: {2}, {0, 1} and {} sort
    // to 0, 1, 2 and pass, while 0, 0, 2 fails at index 1.
    std::ranges::sort(placed);
    if (placed.size() != width)
        return false;
    for (int i = 0; const Dimension& dimension : pivot.dimensions) {
        auto is_member = [&](int member) { return member >= 0 && member < std::ssize(dimension.members); };
        if (placed[i] != i || (dimension.chosen != all_members && !is_member(dimension.chosen)))
            return false;
        // Keys lie cell after cell, so with three dimensions those of dimension 1 are at 1, 4, 7
        // and so on.
        for (std::size_t key = i++; key < pivot.keys.size(); key += width)
            if (!is_member(pivot.keys[key]))
                return false;
    }
    return std::ranges::all_of(pivot.measures, [](const Measure& measure) {
        return measure.kind >= Measure::Kind::fact && measure.kind <= Measure::Kind::formula;
    });
}

} // namespace

std::string cube_file_bytes(const Pivot& pivot)
{
    Writer file;
    file.number(version);
    pass(file, pivot);
    // A plain return would copy, since bytes is a member of the local and not the local itself.
    return std::move(file.bytes);
}

std::optional<Pivot> read_cube_bytes(std::string_view bytes)
{
    Reader file{core::LittleEndianReader{bytes, signature.size()}};
    if (!bytes.starts_with(signature) || file.bytes.read<std::int32_t>() != version) {
        core::error_text(core::translate("El archivo no es un microcubo de este programa o de esta versión"));
        return std::nullopt;
    }
    Pivot pivot;
    pass(file, pivot);
    // Bytes left over count as damage just as missing ones do.
    if (!file.bytes.overran() && file.bytes.rest().empty() && holds_together(pivot))
        return pivot;
    core::error_text(core::translate("Archivo dañado"));
    return std::nullopt;
}

} // namespace cube
