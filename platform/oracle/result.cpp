/*
 * Turns the answer to a statement into a text report on standard output. print works on a copy in
 * which empty cells carry the layout's null text and hidden columns are gone. From it a Printer
 * first decides which columns share a line, then writes the rows, with headings at the start of a
 * page. The feedback comes last and is judged by the number of rows, not of printed lines.
 */
#include "platform/oracle/result.h"

#include <algorithm>
#include <iostream>

namespace oracle {

namespace {

// Columns that do not fit beside the others stand in a line of their own, and so do their headings.
using LineOfColumns = std::vector<size_t>;

class Printer {
public:
    Printer(const Result& result, const Layout& layout) : mResult(result), mLayout(layout) {
        size_t used = 0;
        for (const Column& column : result.columns) {
            const size_t width = std::min(widthOf(column), layout.lineSize);
            // The separator is counted behind each column, so the gap before the next is included.
            // With a line of 80, a one-blank separator and widths 30, 40 and 20, the second column
            // ends at 31 + 40 = 71 and fits; the third would end at 72 + 20 = 92 and opens a new
            // line.
            if (mLines.empty() || used + width > layout.lineSize) {
                mLines.emplace_back();
                used = 0;
            }
            mLines.back().push_back(mWidths.size());
            mWidths.push_back(width);
            used += width + layout.separator.size();
        }
    }

    void print() {
        for (const auto& row : mResult.rows) {
            if (mLayout.pageSize > 0 && mLeftOnPage < mLines.size())
                printHeadings();
            printRow(row);
        }
    }

private:
    size_t widthOf(const Column& column) const {
        const auto chosen = mLayout.widths.find(column.heading);
        if (chosen != mLayout.widths.end())
            return chosen->second;
        return column.isNumber ? mLayout.numberWidth : column.width;
    }

    void printHeadings() {
        std::cout << '\n';
        // Set behind the empty line, which is therefore not counted. printLine takes off headings
        // and dashes, so a page of 14 with one line of columns has room for 12 rows.
        mLeftOnPage = mLayout.pageSize;
        if (!mLayout.headings)
            return;
        for (const LineOfColumns& line : mLines) {
            std::string headings, dashes;
            for (size_t column : line) {
                headings += between(headings) + cell(mResult.columns[column].heading, column);
                dashes += between(dashes) + std::string(mWidths[column], '-');
            }
            printLine(headings);
            printLine(dashes);
        }
    }

    // A row of several lines is followed by an empty one.
    void printRow(std::vector<std::string> row) {
        size_t printed = 0;
        for (const LineOfColumns& line : mLines) {
            bool isWhole;
            do {
                std::string text;
                isWhole = true;
                for (size_t column : line) {
                    text += between(text) + cell(row[column].substr(0, mWidths[column]), column);
                    // The printed piece is cut off and the loop runs until the cells of this line
                    // are used up: "ABCDEFGHIJ" at width 4 gives ABCD, EFGH and IJ. Without
                    // wrapping the rest is dropped at once.
                    row[column].erase(0, mLayout.wraps ? mWidths[column] : std::string::npos);
                    isWhole &= row[column].empty();
                }
                printLine(text);
                ++printed;
            } while (!isWhole);
        }
        if (printed > 1)
            printLine("");
    }

    std::string between(const std::string& cells) const {
        return cells.empty() ? "" : mLayout.separator;
    }

    std::string cell(const std::string& text, size_t column) const {
        const std::string blanks(mWidths[column] - std::min(mWidths[column], text.size()), ' ');
        return mResult.columns[column].isNumber ? blanks + text : text + blanks;
    }

    void printLine(const std::string& text) {
        // For a text of blanks the search gives npos, and npos + 1 is 0, so an empty line remains.
        std::cout << text.substr(0, text.find_last_not_of(' ') + 1) << '\n';
        mLeftOnPage -= mLeftOnPage > 0;
    }

    const Result& mResult;
    const Layout& mLayout;
    std::vector<LineOfColumns> mLines;
    std::vector<size_t> mWidths;
    size_t mLeftOnPage = 0;
};

Result visiblePart(Result result, const Layout& layout) {
    for (auto& row : result.rows)
        std::replace(row.begin(), row.end(), std::string(), layout.null);
    // From last to first, so that erasing a column does not shift the indexes still to be visited.
    for (size_t column = result.columns.size(); column-- > 0;) {
        if (layout.hidden.count(result.columns[column].heading) == 0)
            continue;
        result.columns.erase(result.columns.begin() + column);
        for (auto& row : result.rows)
            row.erase(row.begin() + column);
    }
    return result;
}

void printFeedback(const Result& result, size_t shortest) {
    const size_t count = result.rows.size();
    if (!result.message.empty())
        std::cout << '\n' << result.message << "\n";
    else if (count == 0)
        std::cout << "\nno rows selected\n";
    else if (count >= shortest)
        std::cout << '\n' << count << " rows selected.\n";
    std::cout << '\n';
}

}  // namespace

void print(const Result& result, const Layout& layout) {
    // The Printer keeps references; the temporary copy lives until the end of this statement, so
    // print() must be called within it.
    Printer(visiblePart(result, layout), layout).print();
    if (layout.feedback > 0)
        printFeedback(result, layout.feedback);
}

}  // namespace oracle
