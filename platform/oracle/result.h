// The answer to an SQL statement, and how SQL*Plus prints it.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

namespace oracle {

struct Column {
    std::string heading;
    size_t width;
    bool isNumber = false;
};

struct Result {
    std::vector<Column> columns;
    std::vector<std::vector<std::string>> rows;
    // Of a statement without rows: "System altered."
    std::string message;
};

// What the commands "set" and "column" have chosen.
struct Layout {
    size_t lineSize = 80;
    size_t pageSize = 14;
    size_t numberWidth = 10;
    // So many rows are counted; 0 confirms nothing.
    size_t feedback = 6;
    bool headings = true;
    bool wraps = true;
    std::string separator = " ";
    // Stands where there is no value.
    std::string null;
    std::map<std::string, size_t> widths;
    std::set<std::string> hidden;
};

void print(const Result& result, const Layout& layout);

}  // namespace oracle
