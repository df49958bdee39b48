// One line of a description: a word, its values, then pairs of an option and its value.
//
// The reader takes from the line what it knows; finish() complains about the rest. All complaints
// are std::runtime_error. The line's text must outlive it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace described {

class Line {
public:
    explicit Line(std::string_view text);

    // A line of blanks, or a comment.
    bool empty() const { return mWords.empty() || mWords[0].substr(0, 1) == "#"; }

    std::string next();
    int nextNumber();
    bool nextFlag();

    std::string option(const std::string& name, const std::string& otherwise);
    int option(const std::string& name, int otherwise);
    bool option(const std::string& name, bool otherwise);
    // An option that may stand several times.
    std::vector<std::string> options(const std::string& name);

    std::vector<std::string> rest();
    void finish() const;

private:
    std::vector<std::string_view> mWords;
    size_t mNext = 0;
};

}  // namespace described
