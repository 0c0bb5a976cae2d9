#include "p1/edit/p190_line.h"

namespace Domain {

void SetColumns(std::string &line, Columns columns, std::string_view text) {
    if (line.size() < columns.last) {
        line.resize(columns.last, ' ');
    }
    char *const first = line.data() + columns.first - 1;
    std::fill(first + text.copy(first, columns.last - columns.first + 1), line.data() + columns.last, ' ');
}

} // namespace Domain
