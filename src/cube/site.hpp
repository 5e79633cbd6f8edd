#pragma once

#include "cube/definition.hpp"
#include "cube/view.hpp"

#include <functional>

namespace cube {

// A cube with its view, and what may be done to it. It knows no windows.
class CubeSite {
public:
    std::function<void()> on_change = [] {};

    CubeSite() = default;
    CubeSite(const CubeSite&) = delete;
    CubeSite& operator=(const CubeSite&) = delete;

    const Pivot& pivot() const { return pivot_; }
    const PivotView& view() const { return *view_; }
    bool is_filled() const { return is_filled_; }
    void show(Pivot pivot);
    void change(const std::function<void(Pivot&)>& how);

    void transpose();
    void expand_all();
    void collapse_all();
    void toggle_tree_mode();
    static std::string version_text() { return "4"; }

private:
    Pivot pivot_;
    std::optional<PivotView> view_{pivot_};
    bool is_filled_ = false;
};

// All answer 0, or -1 with the reason. A cube that cannot be filled or read leaves the one before.
[[nodiscard]] int fill_cube_from_query(CubeSite& site, Ccubo& definition); // takes its rows away
[[nodiscard]] int open_microcube_file(CubeSite& site,
                                      const Ccubo& definition); // with a view that lies beside it
[[nodiscard]] int load_cube_file(CubeSite& site, std::string_view path);
[[nodiscard]] int save_cube_file(const CubeSite& site, std::string_view path);
[[nodiscard]] int serialize_cube_configuration(const CubeSite& site, std::string_view path);
[[nodiscard]] int apply_cube_configuration(CubeSite& site, std::string_view path);

void keep_arrangement(const CubeSite& site, const Ccubo& definition); // under its configuration name, if any

} // namespace cube
