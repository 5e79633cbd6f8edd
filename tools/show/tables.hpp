#pragma once

#include "forms/form.hpp"

#include <map>

namespace show {

// The records behind the grids, sheets and trees of a form: rows of texts, in which the field of the list's
// id + 1 is the first column.
class Tables {
public:
    // From a text of lines with tabs between their cells. An error when the form has no such list.
    [[nodiscard]] int fill(forms::Cven& form, int list, std::string_view text);
    bool answer(const forms::EventMessage& event); // whether it was a request or a report of one of them
    void print(forms::Cven& form) const;

private:
    struct Table {
        std::vector<std::vector<std::string>> rows;
        int columns = 0;

        std::string* cell(int row, int column);
        void apply(int row, int event);
    };

    std::map<int, Table> tables_;
};

} // namespace show
