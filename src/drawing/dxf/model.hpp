#pragma once

#include "drawing/geometry.hpp"

#include <array>
#include <deque>
#include <functional>
#include <map>
#include <variant>

namespace drawing {

// What is kept of a DXF file: all that is drawn or measured. Line types, layers, styles and blocks are
// known by their numbers, from 1; 0 is none.

constexpr int dxf_by_block = 0;
constexpr int dxf_by_layer = 256;
constexpr int dxf_foreground = 7;

struct DxfPoint {
    Vertex at;
};

struct DxfLine {
    Vertex from;
    Vertex to;
};

struct DxfArc {
    Arc arc;
    bool is_circle = false;
};

struct DxfFace {
    enum class Kind { solid, edges, body }; // a body is not measured: most have no corners
    Kind kind;
    std::array<Vertex, 4> corners = {};
};

struct DxfText {
    bool is_paragraph = false;
    bool is_mirrored = false; // a single line may be
    int attachment = 0;       // of a paragraph: 1 to 9, from the top left to the bottom right
    int style = 0;
    Vertex at = {};
    Vertex direction = {}; // of the baseline; (0, 0) is along x
    double height = 0;
    double width_factor = 0;
    double box_width = 0;
    std::string text = {};
    // How a single line lies around its place:
    int horizontal = 0; // 1 centred, 2 ends there
    int vertical = 0;   // 1 stands on it with its descent, 2 centred, 3 hangs from it
};

// A block at a place, or in rows and columns that begin there: an INSERT or a DIMENSION.
struct DxfInsert {
    bool is_dimension = false;
    int block = 0;
    Vertex at = {};
    Vertex scale = {};
    double rotation = 0;
    int columns = 1;
    int rows = 1;
    Vertex distance = {}; // between two of them
    std::string name = {};
};

struct DxfCorner {
    Vertex at;
    double bulge = 0; // of the piece that begins here: 0 straight, 1 a half circle
    double width = 0;
    double end_width = 0; // an arrow's piece grows narrower
};

struct DxfPolyline {
    std::vector<DxfCorner> corners;
    bool is_closed = false;
    std::vector<std::pair<int, int>> edges = {}; // of a mesh: what is drawn between its corners instead
};

// Parallel lines, each an offset away from the one before.
struct DxfHatchLines {
    double angle = 0;
    Vertex base = {};
    Vertex offset = {};
    std::vector<double> dashes = {}; // gaps are negative
};

struct DxfHatch {
    std::vector<Vertex> corners;
    std::vector<int> paths; // how many of them each has; what lies inside an even number is left out
    std::vector<DxfHatchLines> pattern = {}; // filled without one
    bool is_guessed = false;                 // the file does not say how its lines lie
};

struct Cdxfentity {
    using Figure =
        std::variant<DxfPoint, DxfLine, DxfArc, DxfFace, DxfText, DxfInsert, DxfPolyline, DxfHatch>;

    Figure figure;
    std::int16_t layer = 0;
    std::int16_t linetype = dxf_by_layer;
    std::int16_t colour = dxf_by_layer;
    bool is_mirrored = false; // seen from below: its x runs to the left
};

struct Cdxfblock {
    std::string name;
    Vertex base = {};
    std::deque<Cdxfentity> entities = {};
};

struct Cdxfltype {
    std::string name;
    bool has_dashes = false;
};

struct Cdxflayer {
    std::string name;
    int linetype = 0;
    int colour = 0;
    bool is_off = false;
    bool is_frozen = false; // blocks on it are not shown either
};

struct Cdxfstyle {
    std::string name;
    std::string font_file = {};
};

struct Cdxfvar {
    std::string name;
    std::string text = {};
    Vertex point = {};
    int number = 0;
};

// Records in the order of their names, which decides their numbers.
template <typename Record>
struct DxfTable {
    std::vector<Record> records;
    std::map<std::string, int, std::less<>> numbers;

    int find(std::string_view name) const
    {
        auto found = numbers.find(name);
        return found == numbers.end() ? 0 : found->second;
    }

    // Numbers wrap around: 0 is the last.
    const Record& operator[](int number) const
    {
        static const Record none{};
        return records.empty() ? none : records[(number + records.size() - 1) % records.size()];
    }
};

struct DxfModel {
    std::vector<Cdxfvar> variables;
    DxfTable<Cdxfltype> linetypes;
    DxfTable<Cdxflayer> layers;
    DxfTable<Cdxfstyle> styles;
    DxfTable<Cdxfblock> blocks;
    Cdxfblock drawing;  // its own entities
    int zero_layer = 0; // "0", whose entities take after the insert of their block
    std::size_t entity_count = 0;

    int find_linetype(std::string_view name) const;
    const Cdxfvar* find_header_variable(std::string_view name) const;
};

int read_dxf(std::string_view bytes, DxfModel& model); // -1 for what is no DXF, or when the user interrupts

// The texts that people read, without the codes of their looks.
std::string plain_dxf_text(std::string_view text);
std::string plain_dxf_paragraph(std::string_view text);

std::optional<Arc> bulge_to_arc(double bulge, Vertex first, Vertex second); // nothing for a straight piece

// Keeps a walk through blocks finite: one that is being walked is skipped, and there is an end to how deep
// and how long it goes.
class BlockWalk {
public:
    explicit BlockWalk(const DxfModel& model)
        : model_(model)
        , entities_left_(model.entity_count + 5'000'000)
    {
    }

    // Visits the block of an insert with its placement; answers what the visit does, or -1 at a limit.
    int enter(const DxfInsert& insert, const Matrix& outer,
              const std::function<int(const Cdxfblock&, const Matrix&)>& visit);

private:
    const DxfModel& model_;
    std::size_t entities_left_;
    std::vector<int> open_blocks_;
};

} // namespace drawing
