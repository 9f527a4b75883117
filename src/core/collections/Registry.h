#pragma once

#include <initializer_list>
#include <vector>

namespace game {

// A table whose rows are spread over the features' source files: each defines a constant of this type, and the
// constant's constructor adds its rows before main runs. Nothing may depend on the order of the files.
template <class Row>
struct Registry {
    Registry(std::initializer_list<Row> rows) { Rows().insert(Rows().end(), rows); }

    static std::vector<Row>& Rows() {
        static std::vector<Row> rows;
        return rows;
    }
};

}  // namespace game
