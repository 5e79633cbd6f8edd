#include "report/devices/devices.hpp"
#include "report/devices/page_sink.hpp"
#include "report/objects/objects.hpp"
#include "report/report_fixture.hpp"

#include <cstdio>
#include <map>

namespace report {

namespace {

// Between a header and a footer that leave little room, so that few words make many breaks. A word tells
// its row, its cell and its place there; `report` answers their number and the room.
constexpr std::string_view random_report = R"(
    var seed, p, room, row, cell, count;
    function below(n) { seed = seed * 16807 % 2147483647; return seed % n; }
    function paginicia() { p.linea("v100"); }
    function pagtermina() { p.linea("v" + (177 - room)); }
    function words(n, between) {
        var all = [];
        for (cell++; all.length < n; count++) all.push(row + "." + cell + "." + all.length);
        return all.join(between);
    }
    function fill(band, depth) {
        var kind = below(depth < 2 ? 7 : 6);
        if (kind == 6) {
            var table = band.subtabla(depth == 0 ? "-1 -1" : "-1");
            for (var rows = below(5); rows >= 0; rows--) {
                fill(table, depth + 1);
                if (depth == 0 && below(2)) fill(table, 2);
                table.linea();
            }
        } else if (kind == 5) band.campo("{\\rtf1\\fs14 " + words(1 + below(14), "\\par ") + "}", "mv1");
        else if (kind == 4) band.campo(words(1 + below(16), "\r\n"), "mv1");
        else if (kind == 3) band.campo(words(1, ""), "v" + (3 + below(35)));
        else band.campo(words(1 + below(8), " "));
    }
    function report(first) {
        seed = first * 7919, p = document(), room = 6 + below(25), row = cell = count = 0;
        p.tabla("-1 -1");
        for (var rows = 1 + below(6); row < rows; row++) {
            for (var cells = below(2); cells >= 0; cells--) fill(p, 0);
            p.linea(below(4) ? "" : "r rg0.3", below(2));
            if (below(9) == 0) p.linea("v" + below(20));
            if (below(12) == 0) p.pagina();
        }
        p.linea();
        return [count, room];
    })";

struct Line {
    std::string text;
    double top; // in millimetres, below the header
};

struct Record {
    std::vector<Line> lines;
    int pages = 0;
};

// Keeps the texts of the pages, and nothing else.
class Recorder : public PageSink, canvas::Canvas {
public:
    explicit Recorder(Record& record)
        : record_(record)
    {
    }

private:
    int open(print::Cimpresora& job) override
    {
        job_ = &job;
        const int result = PageSink::open(job);
        device_ = job.device();
        return result;
    }
    int begin_page(int) override { return job_->contex(*this); }
    int end_page(int, bool) override
    {
        ++record_.pages;
        return job_->libera();
    }

    void text(Point corner, std::string_view text, const canvas::Font&, canvas::Colour,
              std::span<const int>) override
    {
        record_.lines.push_back({std::string{text}, corner.y / job_->pixels_per_millimetre() - 110});
    }
    canvas::Device device() const override { return device_; }
    void polyline(std::span<const Point>, const canvas::Pen&) override {}
    void shape(const canvas::Shape&, const canvas::Pen&, const canvas::Brush&) override {}
    void image(const canvas::Bitmap&, Rect, Rect) override {}
    void gradient(Rect, canvas::Colour, canvas::Colour) override {}
    void save() override {}
    void restore() override {}
    void clip(Rect) override {}
    void move_origin(Point) override {}
    void set_inverting(bool) override {}

    Record& record_;
    print::Cimpresora* job_ = nullptr;
    canvas::Device device_;
};

// One engine for all documents: making one costs more than a whole report.
class RandomReports : public ReportTest {
protected:
    RandomReports()
    {
        script::Names names;
        script::add_names(names, members);
        add_band_names(names);
        host.extend(globals, std::move(names));
        EXPECT_EQ(host.create_script_engine(), 0);
        EXPECT_EQ(host.run_script_text(random_report), 0) << core::last_error().message;
    }

    // The script's answer; empty after an error.
    std::vector<double> make(int seed, std::unique_ptr<PageSink> sink)
    {
        device = new_page_device_with(
            host, {.columns = 1 + seed % 3, .gap = 5, .margins_for_each_column = seed % 2 == 0},
            std::move(sink));
        script::Value answer;
        const bool is_made = device->inicia() == 0 &&
                             host.evaluate(core::text_printf("report(%d)", seed), answer) == 0 &&
                             device->termina() == 0;
        return is_made ? script::script_array_numbers(answer) : std::vector<double>{};
    }

    static constexpr script::Member<std::unique_ptr<Cimp>> members[] = {
        {"document", "", [](std::unique_ptr<Cimp>& device, script::Call& call) {
             return call.answer(new_band_object(*device));
         }}};

    Cimppag host;
    std::unique_ptr<Cimp> device;
    script::MemberTable<std::unique_ptr<Cimp>> globals{device, members};
};

void expect_each_word_in_its_turn(const Record& record, double words, double room)
{
    std::map<int, int> next_of_cell;
    int last_row = 0;
    for (const Line& line : record.lines) {
        ASSERT_TRUE(line.top > -0.1 && line.top < room - 2)
            << line.text << " at " << line.top << " of " << room;
        for (const std::string& word : core::split_to_list(core::str_collapse_blanks(line.text), ' ')) {
            int row = 0, cell = 0, place = 0;
            ASSERT_EQ(std::sscanf(word.c_str(), "%d.%d.%d", &row, &cell, &place), 3) << word;
            ASSERT_GE(row, std::exchange(last_row, row)) << word;
            ASSERT_EQ(place, next_of_cell[cell]++) << word;
            --words;
        }
    }
    EXPECT_EQ(words, 0) << "are missing";
}

TEST_F(RandomReports, ShowEveryWordOnceAndInOrderOnAsManyPagesAsWereCounted)
{
    for (int seed = 1; seed <= 2000 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        const std::vector<double> told =
            make(seed, std::make_unique<PageSink>()); // as the counting pass does
        ASSERT_EQ(told.size(), 2u) << core::last_error().message;
        const int counted = device->pages_ended;
        Record record;
        ASSERT_EQ(make(seed, std::make_unique<Recorder>(record)), told) << core::last_error().message;
        EXPECT_EQ(record.pages, counted);
        expect_each_word_in_its_turn(record, told[0], told[1]);
    }
}

} // namespace

} // namespace report
