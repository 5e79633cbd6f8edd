/*
 * Turns the text of a DXF drawing into a DxfModel. read_dxf cuts the bytes into pairs of lines, a
 * code and a value, and hands them to Reader::read, which passes them on to the method that
 * section_ points to. Entities gather in entity_ until the next one begins or the section ends,
 * and then move into the block that block_ points to. Tables get their index of names once their
 * records are complete, and Reader::end, called after the last pair, ties the inserts to their
 * blocks.
 */
#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "drawing/dxf/dxf.hpp"
#include "drawing/dxf/entity_reader.hpp"

namespace drawing {

namespace {

// Maps each name to its position, counted from 1. try_emplace keeps the first entry, so of two
// records with one name the earlier is found. Reordering the records makes old positions wrong,
// hence the clear here and the call at the end of sort.
template <typename Record>
void number(DxfTable<Record>& table)
{
    table.numbers.clear();
    for (std::size_t i = 0; i < table.records.size(); ++i)
        table.numbers.try_emplace(table.records[i].name, static_cast<int>(i + 1));
}

template <typename Record>
void sort(DxfTable<Record>& table)
{
    std::ranges::stable_sort(table.records, [](const Record& first, const Record& second) {
        return core::str_compare(first.name, second.name) < 0;
    });
    number(table);
}

std::string_view take_line(std::string_view& text)
{
    std::size_t size = 0;
    while (size < text.size() && text[size] != '\n') // most lines are too short for a search to pay
        ++size;
    std::string_view line = text.substr(0, size);
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    line.remove_suffix(line.ends_with('\r'));
    return line;
}

// As the core does both, but for millions of lines.
std::string_view trimmed(std::string_view line)
{
    while (!line.empty() && core::is_blank(line.back()))
        line.remove_suffix(1);
    while (!line.empty() && core::is_blank(line.front()))
        line.remove_prefix(1);
    return line;
}
// Skips whatever is not a digit, so " 10" gives 10 and a blank line gives 0. The sum is unsigned
// because a long run of digits then wraps instead of overflowing with undefined behaviour.
int code_in(std::string_view line)
{
    unsigned code = 0;
    for (char c : line)
        if (c >= '0' && c <= '9')
            code = code * 10 + (c - '0');
    return static_cast<int>(code);
}

class Reader {
public:
    explicit Reader(DxfModel& model)
        : model_(model)
        , entity_(model)
    {
    }

    void read(const DxfGroup& group)
    {
        if (group.code == 0 && (group.value == "SECTION" || group.value == "ENDSEC")) {
            has_sections_ = true;
            end_section();
            section_ = group.value == "SECTION" ? &Reader::read_section_name : nullptr;
        } else if (section_) {
            (this->*section_)(group);
        }
    }

    int end()
    {
        if (!has_sections_)
            return core::error_printf("%s (DXF)", core::translate("Archivo dañado"));
        end_section();
        // An insert may name a block that comes later in the file, so the names are looked up only
        // now, with all blocks numbered.
        number(model_.blocks);
        auto resolve = [&](Cdxfblock& block) {
            for (Cdxfentity& entity : block.entities)
                if (auto insert = std::get_if<DxfInsert>(&entity.figure))
                    insert->block = model_.blocks.find(insert->name);
        };
        resolve(model_.drawing);
        std::ranges::for_each(model_.blocks.records, resolve);
        model_.zero_layer = model_.layers.find("0");
        return 0;
    }

private:
    void end_section()
    {
        // The group that ends a section never reaches read_entities, so the section's last entity
        // has to be stored here.
        end_entity();
        if (section_ != &Reader::read_tables)
            return;
        sort(model_.layers);
        sort(model_.styles);
    }

    void read_section_name(const DxfGroup& group)
    {
        if (group.code != 2)
            return;
        section_ = group.value == "HEADER"                                ? &Reader::read_header
                   : group.value == "TABLES"                              ? &Reader::read_tables
                   : group.value == "BLOCKS" || group.value == "ENTITIES" ? &Reader::read_entities
                                                                          : nullptr;
        block_ = group.value == "ENTITIES" ? &model_.drawing : nullptr;
        record_ = {};
    }

    void read_header(const DxfGroup& group)
    {
        if (group.code == 9)
            model_.variables.push_back({std::string{group.value}});
        if (model_.variables.empty())
            return;
        Cdxfvar& variable = model_.variables.back();
        if (group.code >= 1 && group.code <= 8)
            variable.text = group.value;
        else if (core::is_one_of(group.code, 10, 40, 50, 20))
            (group.code == 20 ? variable.point.y : variable.point.x) = group.real();
        else if (group.code == 62 || group.code == 70)
            variable.number = group.code == 62 ? dxf_color_number(group.value) : group.whole();
        // Evaluated again at each group of this variable: at its name the text is still empty, and
        // a value such as "DOS850" then decides.
        if (variable.name == "$DWGCODEPAGE")
            entity_.texts_are_dos = core::str_lower(variable.text).find("dos") != std::string::npos;
    }

    void read_tables(const DxfGroup& group)
    {
        if (group.code == 0) {
            if (record_ == "LTYPE" && group.value != record_) // the layers, which follow, name them
                sort(model_.linetypes);
            record_ = group.value;
        }
        if (record_ == "LTYPE") {
            Cdxfltype& linetype = current(model_.linetypes, group);
            linetype.has_dashes = linetype.has_dashes || group.code == 49;
        } else if (record_ == "LAYER") {
            Cdxflayer& layer = current(model_.layers, group);
            if (group.code == 6)
                layer.linetype = model_.find_linetype(group.value);
            else if (group.code == 62) {
                // A minus marks the layer as off and is cut from the colour, since true counts as
                // 1 in substr: "-7" leaves "7".
                layer.is_off = group.value.starts_with('-');
                layer.colour = dxf_color_number(group.value.substr(layer.is_off));
            } else if (group.code == 70)
                layer.is_frozen = group.whole() & 1;
        } else if (record_ == "STYLE") {
            if (Cdxfstyle& style = current(model_.styles, group); group.code == 3)
                style.font_file = entity_.text_of(group.value);
        }
    }

    // The record that a group belongs to; the group may begin or name it.
    template <typename Record>
    Record& current(DxfTable<Record>& table, const DxfGroup& group)
    {
        // A group 0 adds the record and later groups fill the last one, so back() relies on a
        // group 0 having come through here first. Callers ensure it by setting record_ from that
        // same group.
        if (group.code == 0)
            table.records.emplace_back();
        else if (group.code == 2)
            table.records.back().name = group.value;
        return table.records.back();
    }

    void read_entities(const DxfGroup& group)
    {
        // A vertex belongs to the entity being read, so it neither ends that entity nor changes
        // record_.
        if (group.code == 0 && group.value == "VERTEX")
            return entity_.begin_vertex();
        if (group.code == 0) {
            // Must come before current adds a block below: growing the table can move the blocks,
            // while block_ still points to the old place.
            end_entity();
            entity_.begin(record_ = group.value);
        }
        if (record_ != "BLOCK")
            return entity_.read(group);
        block_ = &current(model_.blocks, group);
        if (group.code == 10 || group.code == 20)
            (group.code == 10 ? block_->base.x : block_->base.y) = group.real();
    }

    void end_entity()
    {
        std::optional<Cdxfentity> entity = entity_.end();
        // Entities on paper are left out of the drawing but kept in blocks. One that has no block
        // to go to is dropped and not counted.
        if (entity && block_ && !(block_ == &model_.drawing && entity_.is_on_paper())) {
            block_->entities.push_back(std::move(*entity));
            ++model_.entity_count;
        }
    }

    DxfModel& model_;
    EntityReader entity_;
    void (Reader::*section_)(const DxfGroup&) = nullptr;
    std::string_view record_;
    Cdxfblock* block_ = nullptr;
    bool has_sections_ = false;
};

} // namespace

int read_dxf(std::string_view bytes, DxfModel& model)
{
    Reader reader{model};
    for (std::size_t pair = 0; !bytes.empty(); ++pair) {
        // Asked at the first pair and then every 1000; a result other than 0 abandons the reading
        // and leaves in the model what was read so far.
        if (pair % 1000 == 0 && core::progress_text({}) != 0)
            return -1;
        const int code = code_in(take_line(bytes));
        if (bytes.empty())
            break;
        const std::string_view line = take_line(bytes);
        const DxfGroup group{code, trimmed(line), line};
        if (code == 0 && group.value == "EOF")
            break;
        reader.read(group);
    }
    return reader.end();
}

} // namespace drawing
