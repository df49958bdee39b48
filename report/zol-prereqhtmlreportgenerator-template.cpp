// The template language.
#include <algorithm>
#include <iterator>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "report/zol-prereqhtmlreportgenerator.h"

namespace {

constexpr char SOURCE[] = "zol-prereqhtmlreportgenerator";

// Encloses a tag on both sides. In "@@resultXml:once:data@A:B@@" the keywords stand before the
// single "@", and the path A, B behind it.
constexpr char TAG[] = "@@";
constexpr char TAGONCE[] = "once";
constexpr char TAGITER[] = "iter";
constexpr char TAGXMLSOURCE[] = "resultXml";
constexpr char TAGLOGSOURCE[] = "preUtil";
constexpr char TAGXMLDATA[] = "data";
constexpr char TAGXMLATTRIB[] = "attribute";
constexpr char TAGINFO[] = "info";
constexpr char TAGQUESTION[] = "question";
constexpr char TAGERROR[] = "error";
constexpr char TAGBLOCKS[] = "Blocks";
// Separates the keywords from the argument, and the names within both.
constexpr char TAGXMLPATHSEP[] = "@";
constexpr char TAGCOLSEP[] = ":";

// The opening mark is part of each entry, so words such as "iter:once" in the plain text of a page
// are not taken for a tag.
constexpr const char* ONCE_TAGS[] = {"@@resultXml:once", "@@preUtil:once", "@@iter:once"};
constexpr const char* ITERATOR_TAGS[] = {"@@resultXml:iter", "@@preUtil:iter"};
constexpr const char* FUNCTION_TAGS[] = {"@@nonXml"};

template <class Tags>
bool hasTag(const ZOL_CString& line, const Tags& tags) {
    return std::any_of(std::begin(tags), std::end(tags),
                       [&](const char* tag) { return line.contains(tag); });
}

[[noreturn]] void refuse(const ZOL_CString& line, int sourceLine) {
    // The caller passes its own line, so that the message tells which rule the template has
    // broken.
    throw ZOL_IllegalAccessException(ZOL_NlsWrapper_getMessage(
        9206, "HVT9206E", line.trim().data(), "a line of the template", SOURCE, sourceLine));
}

// The text up to a mark, and behind it. Without the mark everything is before it.
ZOL_CString before(const ZOL_CString& text, const char* mark) {
    const long position = text.index(mark);
    return position < 0 ? text : text(0, position);
}

ZOL_CString behind(const ZOL_CString& text, const char* mark) {
    // A missing mark gives a null string, not the whole text as before() does. Callers build on
    // this: a tag without "@" has an empty path.
    const long position = text.index(mark);
    return position < 0 ? ZOL_CString() : text(position + ZOL_CString(mark).length());
}

// The names that colons separate.
ZOL_List<ZOL_CString> names(const ZOL_CString& text) {
    ZOL_List<ZOL_CString> result;
    ZOL_CTokenizer tokens(text);
    for (ZOL_CString name = tokens(TAGCOLSEP); !name.isNull(); name = tokens(TAGCOLSEP))
        result.append(name);
    return result;
}

// A line around its first tag.
struct SlicedLine {
    // "<td>@@iter:once:data@Name@@</td>" gives the start "<td>", the tag "iter:once:data@Name" and
    // the end "</td>". A tag that is not closed on its own line is refused.
    explicit SlicedLine(const ZOL_CString& line) : start(before(line, TAG)) {
        const ZOL_CString rest = behind(line, TAG);
        if (!rest.contains(TAG))
            refuse(line, __LINE__);
        tag = before(rest, TAG);
        end = behind(rest, TAG);
    }

    ZOL_CString start;
    ZOL_CString tag;
    ZOL_CString end;
};

// How the element that holds an iterator tag begins: "<tr".
ZOL_CString startOfElement(const ZOL_CString& line, const SlicedLine& parts) {
    // The tag has to stand among the attributes of a start tag. For "  <tr
    // @@resultXml:iter@A:B@@>" the text from the last "<" is "<tr ", which gives "<tr". Without a
    // blank, or with a ">" before the iterator tag, the line is refused.
    const long start = parts.start.last('<');
    const ZOL_CString element = start < 0 ? ZOL_CString() : parts.start(start);
    if (!element.contains(" ") || element.contains(">"))
        refuse(line, __LINE__);
    return before(element, " ");
}

// The repeated element, without the attributes of its first line.
ZOL_List<ZOL_CString> takeElement(const ZOL_CString& line, const ZOL_CString& start,
                                  ZOL_UnsafeCollectionIterator<ZOL_CString>& next) {
    const ZOL_CString end = "</" + start(1);
    ZOL_List<ZOL_CString> element;
    // The iterator tag must not come along: handleLines goes through this element again and would
    // repeat it without end.
    element.append(start + ">");
    // The opening line is already taken, so the element ends when the depth falls to -1. With
    // "<tr>", "</tr>", "</tr>" the depth goes 1, 0, -1. A line counts at most one start and one
    // end, so a template should not put two of either on one line.
    for (int depth = 0; depth >= 0;) {
        // This moves the caller's iterator too, so handleLines goes on behind the element. A
        // template that ends before the element does is refused.
        if (!next())
            refuse(line, __LINE__);
        element.append(next.peek());
        depth += next.peek().contains(start) - next.peek().contains(end);
    }
    return element;
}

// "PXL9046I Finds out" becomes "Finds out". A message without a blank leaves no text.
ZOL_List<ZOL_CString> withoutIdentifiers(const ZOL_List<ZOL_CString>& messages) {
    ZOL_List<ZOL_CString> texts;
    ZOL_UnsafeCollectionIterator<ZOL_CString> message(messages);
    while (message())
        texts.append(behind(message.peek(), " "));
    return texts;
}

void appendAll(ZOL_List<ZOL_CString>& lines, const ZOL_List<ZOL_CString>& added) {
    ZOL_UnsafeCollectionIterator<ZOL_CString> line(added);
    while (line())
        lines.append(line.peek());
}

}  // namespace

ZOL_CString ZOL_PrereqHtmlReportGenerator::toHtml(const ZOL_CString& value) {
    // The ampersand goes first, otherwise the "&" of a new "&lt;" would be replaced as well.
    const ZOL_CString text =
        value.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
    // handleLines searches a line again after each replacement, so a value must not form a tag,
    // alone or with an "@" next to it. "a@b" stays as it is, while "@@x" becomes "&#64;&#64;x".
    return text.matchRegEx("^@|@@|@$") ? text.replaceAll("@", "&#64;") : text;
}

ZOL_PrereqHtmlReportGenerator::Lines ZOL_PrereqHtmlReportGenerator::handleLines(
    const Lines& lines) {
    ZOL_OPERATION(APPLICATION_MIN);
    Lines result;
    ZOL_UnsafeCollectionIterator<ZOL_CString> next(lines);
    while (next()) {
        ZOL_CString line = next.key();
        // Each round removes one tag, so a line may hold several. A replaced value is searched
        // along with the rest of its line.
        while (hasTag(line, ONCE_TAGS) || hasTag(line, ITERATOR_TAGS) ||
               hasTag(line, FUNCTION_TAGS)) {
            // Each takes the first tag of the line, so one line should hold one kind only.
            if (hasTag(line, ONCE_TAGS))
                replaceOnce(line);
            if (hasTag(line, ITERATOR_TAGS)) {
                appendAll(result, handleIterator(line, next));
                // The repeated elements are in the result already. The emptied line ends the loop
                // and follows them as an empty line.
                line = "";
            }
            if (hasTag(line, FUNCTION_TAGS))
                replaceNonXml(line);
        }
        result.append(line);
    }
    return result;
}

ZOL_PrereqHtmlReportGenerator::Lines ZOL_PrereqHtmlReportGenerator::handleIterator(
    const ZOL_CString& line, ZOL_UnsafeCollectionIterator<ZOL_CString>& next) {
    ZOL_OPERATION(APPLICATION_MIN);
    const SlicedLine parts(line);
    const ZOL_CString start = startOfElement(line, parts);
    const Lines element = takeElement(line, start, next);

    Lines result;
    // What follows the start tag on its line goes out once, before the repeated elements: "  <tr
    // @@...@@><!-- rows -->" leaves "  <!-- rows -->". When no further "<" follows, only the text
    // before the element is left.
    const ZOL_CString tail = behind(parts.end, "<");
    result.append(parts.start(0, parts.start.last('<')) + (tail.isNull() ? "" : "<") + tail);
    // An element may be repeated within another one.
    const ZOL_XmlToPrereqReport::ElementList outer = mElementIterator;
    // getIterData reads the current element from this member while handleLines works on the copy.
    // Without the restoring below, an outer loop would go on with the list of the inner one. No
    // elements found means that the repeated element is missing from the page.
    mElementIterator = findElements(parts.tag);
    while (mElementIterator.isValid() && (*mElementIterator)())
        appendAll(result, handleLines(element));
    mElementIterator = outer;
    return result;
}

ZOL_XmlToPrereqReport::ElementList ZOL_PrereqHtmlReportGenerator::findElements(
    const ZOL_CString& tag) {
    ZOL_OPERATION(APPLICATION_MIN);
    // For "resultXml:iter:Result=FAIL@A:B" the filter is "Result=FAIL": the name Result, the value
    // FAIL and the path A, B. Without a third keyword the filter's name and value are empty.
    const ZOL_CString filter = behind(behind(before(tag, TAGXMLPATHSEP), TAGCOLSEP), TAGCOLSEP);
    try {
        return mXmlReport->getXmlElementListFiltered(
            names(behind(tag, TAGXMLPATHSEP)), names(before(filter, "=")), behind(filter, "="));
    } catch (...) {
        // The report goes on without these elements; only the default log tells of it.
        reportUnexpected(tag + " (...)", __LINE__);
        return {};
    }
}

void ZOL_PrereqHtmlReportGenerator::replaceOnce(ZOL_CString& line) {
    ZOL_OPERATION(APPLICATION_MIN);
    const SlicedLine parts(line);
    // A tag that replaceTag does not know is replaced by nothing, so the loop in handleLines still
    // comes to an end.
    line = parts.start + replaceTag(parts.tag) + parts.end;
}

void ZOL_PrereqHtmlReportGenerator::replaceNonXml(ZOL_CString& line) {
    ZOL_OPERATION(APPLICATION_MIN);
    const SlicedLine parts(line);
    // The text of the function goes in as it is, without toHtml, so a function may return markup.
    line = parts.start + callFunction(behind(parts.tag, TAGXMLPATHSEP)) + parts.end;
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::replaceTag(const ZOL_CString& tag) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString value;
    if (!tag.contains(TAGONCE))
        return value;
    // Values from the XML results are escaped here. getLogData escapes each message itself,
    // because it puts markup between them.
    if (tag.contains(TAGXMLSOURCE))
        value = toHtml(getXMLData(tag));
    else if (tag.contains(TAGLOGSOURCE))
        value = getLogData(tag);
    else if (tag.contains(TAGITER) && tag.contains(TAGXMLDATA))
        value = toHtml(getIterData(names(behind(tag, TAGXMLPATHSEP))));
    // Only after toHtml, which would turn the "<br>" into visible text.
    return value.replaceAll("\n", "<br>");
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getXMLData(const ZOL_CString& tag) {
    ZOL_OPERATION(APPLICATION_MIN);
    const Path path = names(behind(tag, TAGXMLPATHSEP));
    // "data" is looked for first, in the whole tag. An attribute also needs a path that is not
    // empty.
    if (tag.contains(TAGXMLDATA))
        return mXmlReport->getXmlElementData(path);
    return tag.contains(TAGXMLATTRIB) && !path.isEmpty() ? mXmlReport->getXmlElementAttribute(path)
                                                         : ZOL_CString();
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getLogData(const ZOL_CString& tag) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString kind = behind(behind(before(tag, TAGXMLPATHSEP), TAGCOLSEP), TAGCOLSEP);
    ZOL_CString property = behind(tag, TAGXMLPATHSEP);
    // Without a colon the argument is the property name itself. With one it is a path within the
    // current repeated element, whose data is the name.
    if (property.contains(TAGCOLSEP))
        property = getIterData(names(property));
    if (kind.contains(TAGQUESTION))
        return concatenateLogMessages(
            withoutIdentifiers(mLogReport->getInfoMessageToCheck(property)), "", " ");
    if (kind.contains(TAGINFO))
        return concatenateLogMessages(mLogReport->getInfoMessageToCheck(property), "", "<br>");
    if (!kind.contains(TAGERROR))
        return ZOL_CString();
    // "errorBlocks" contains "error" as well, so "Blocks" only decides how the messages are
    // wrapped.
    const Lines failures = mLogReport->getErrorAndWarningMessageToCheck(property);
    return kind.contains(TAGBLOCKS) ? concatenateLogMessages(failures, "<p>", "</p>")
                                    : concatenateLogMessages(failures, "", "<br>");
}

// Outside of repeated elements there is nothing.
ZOL_CString ZOL_PrereqHtmlReportGenerator::getIterData(const Path& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    return mElementIterator.isValid()
               ? mXmlReport->getXmlElementDataFromListChildElement(mElementIterator, path)
               : ZOL_CString();
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::concatenateLogMessages(const Lines& messages,
                                                                  const char* start,
                                                                  const char* end) {
    // Only the messages are escaped; start and end are markup. Two failures a and b in blocks give
    // "<p>a</p><p>b</p>".
    ZOL_CString result;
    ZOL_UnsafeCollectionIterator<ZOL_CString> message(messages);
    while (message())
        result.append(start).append(toHtml(message.peek())).append(end);
    return result;
}
