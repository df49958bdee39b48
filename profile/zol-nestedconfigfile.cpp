#include "profile/zol-nestedconfigfile.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "library/base/zol-defaulttrace.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/system/zol-file.h"
#include "library/system/zol-replacedfile.h"
#include "profile/zol-nestedvalue.h"

namespace {

constexpr char SOURCE[] = "zol-nestedconfigfile";
// Copying and deleting a section goes down into those inside it.
constexpr std::size_t DEEPEST_NESTING = 500;

using Text = std::string_view;

Text trim(Text text, Text unwanted) {
    const std::size_t start = text.find_first_not_of(unwanted);
    return start == text.npos ? Text()
                              : text.substr(start, text.find_last_not_of(unwanted) + 1 - start);
}

Text trim(Text text) {
    return trim(text, " \t\r\n");
}

ZOL_CString toCString(Text text) {
    return ZOL_CString(text.data(), text.size());
}

Text cutLine(Text text, int& position) {
    const Text rest = text.substr(position);
    const std::size_t end = rest.find('\n');
    position += end == rest.npos ? rest.size() : end + 1;
    return trim(rest.substr(0, end));
}

// Takes a comment off the text.
Text cutComment(Text& text, std::size_t start) {
    const std::size_t end = start == text.npos ? start : text.find("*/", start + 2);
    if (end == text.npos)
        return Text();
    const Text comment = trim(text.substr(start + 2, end - start - 2));
    text = text.substr(0, start);
    return comment;
}

// Where a comment starts behind a value, which may hold the same characters in its quotes.
std::size_t findComment(Text text) {
    std::size_t start = text.find("/*");
    while (start != text.npos) {
        const Text value = trim(text.substr(0, start));
        const bool isInQuotes =
            !value.empty() && value.front() == '"' && (value.size() == 1 || value.back() != '"');
        if (!isInQuotes)
            break;
        start = text.find("/*", start + 2);
    }
    return start;
}

// Whether nothing stands behind the comment that the line begins with.
bool isComment(Text line) {
    return line.find("/*") == 0 &&
           line.find('=', std::min(line.find("*/"), line.size())) == line.npos;
}

void readValue(Text line, int lineNumber, ZOL_NestedSection& section) {
    const std::size_t end = line.find('=');
    Text value = line.substr(end + 1);
    const Text comment = cutComment(value, findComment(value));
    const bool isInComment = line.substr(0, end).find("/*") != line.npos;
    if (isInComment || value.find('"') == value.npos)
        throw ZOL_IllegalStateException(ZOL_NlsWrapper_getMessage(
            8277, "BAD_LINE_IN_CONFIGURATION", lineNumber, toCString(line).data()));
    section.setValue(toCString(trim(line.substr(0, end))), toCString(trim(trim(value), "\"")),
                     toCString(comment));
}

ZOL_NestedSection* createSection(Text line, int lineNumber) {
    const std::size_t end = line.find('>');
    Text rest = line.substr(end + 1);
    const Text comment = cutComment(rest, rest.find("/*"));
    return new ZOL_NestedSection(toCString(line.substr(1, end - 1)), toCString(comment),
                                 lineNumber);
}

ZOL_CString commentOf(const ZOL_INestedElement& element) {
    const ZOL_CString comment = element.getComment();
    return comment.isNull() ? comment : "\t/* " + comment + " */";
}

}  // namespace

void ZOL_NestedConfigFile::loadFile(const ZOL_CString& path) {
    if (!ZOL_File::exists(path, ZOL_File::TYPE_FILE))
        throw ZOL_IllegalStateException(
            ZOL_NlsWrapper_getMessage(1210, "HVT1210E", ZOL_CString(path).data()));
    reset();
    ZOL_File file(path, "r");
    try {
        // The text ends at a zero byte.
        loadStream(file.readToEnd().data());
    } catch (ZOL_IllegalStateException& failure) {
        failure.setDescription(
            failure.getPrivateDescription() +
            ZOL_NlsWrapper_getMessage(8279, "CONFIGURATION_FILE", ZOL_CString(path).data()));
        throw;
    }
}

void ZOL_NestedConfigFile::loadStream(const ZOL_CString& text) {
    reset();
    int position = 0;
    loadRecursively(text, position, this);
}

void ZOL_NestedConfigFile::loadRecursively(const ZOL_CString& text, int& position,
                                           ZOL_NestedSection* section) {
    ZOL_TRACE(APPLICATION_MIN, "loadRecursively");
    if (!section)
        throw ZOL_NullPointerException(SOURCE, __LINE__);
    const Text all(text.asConstData(), text.length());
    std::vector<ZOL_NestedSection*> open = {section};
    const Text before = all.substr(0, position);
    int lineNumber = std::count(before.begin(), before.end(), '\n');
    while (!open.empty() && static_cast<std::size_t>(position) < all.size()) {
        const Text line = cutLine(all, position);
        ++lineNumber;
        const bool isTag = !line.empty() && line.front() == '<' && line.find('>') != line.npos;
        if (isTag && line.find("</") == line.npos) {
            if (open.size() > DEEPEST_NESTING)
                throw ZOL_IllegalStateException(
                    ZOL_NlsWrapper_getMessage(8278, "CONFIGURATION_TOO_DEEP", lineNumber));
            ZOL_NestedSection* child = createSection(line, lineNumber);
            open.back()->addSection(child);
            open.push_back(child);
        } else if (isTag && line.find("</") == 0) {
            open.pop_back();
        } else if (line.find('=') != line.npos && !isComment(line)) {
            readValue(line, lineNumber, *open.back());
        }
    }
}

void ZOL_NestedConfigFile::storeFile(const ZOL_CString& path) const {
    ZOL_CString text;
    storeStream(text);
    ZOL_ReplacedFile file(path, 0666);
    file.write(text);
    file.close();
}

void ZOL_NestedConfigFile::storeStream(ZOL_CString& text) const {
    storeRecursively(text, this, 0);
}

void ZOL_NestedConfigFile::storeRecursively(ZOL_CString& text, const ZOL_NestedSection* section,
                                            long depth) const {
    if (!section)
        throw ZOL_NullPointerException(SOURCE, __LINE__);
    const std::string tabs(depth, '\t');
    const ZOL_CString indentation(tabs.data(), tabs.size());
    auto child = section->getIterator();
    while (child()) {
        const ZOL_INestedElement& element = *child.peek();
        const ZOL_CString name = element.getName();
        if (element.isNestedSection()) {
            text += indentation + "<" + name + ">" + commentOf(element) + "\n";
            storeRecursively(text, static_cast<const ZOL_NestedSection*>(&element), depth + 1);
            text += indentation + "</" + name + ">\n";
        } else {
            const ZOL_CString value = static_cast<const ZOL_NestedValue&>(element).getAsString();
            text += indentation + name + " = \"" + value + "\"" + commentOf(element) + "\n";
        }
    }
}
