/*
 * Answers queries by walking from the root, or from the current element of a list, to the element
 * that a path names. getlElementFromPath does this walk for both; dataOf, attributeOf or a new
 * iterator then takes the answer from where it ended. A file or text has to be parsed before the
 * first query. The step of the filtered iterator stands here too, since it compares by the same
 * walk and the same dataOf.
 */
#include "report/zol-xmltoprereqreport.h"

#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-xmltoprereqreport";

using Path = ZOL_XmlToPrereqReport::Path;
using ElementList = ZOL_XmlToPrereqReport::ElementList;

// The path keeps the way to the parent.
ZOL_CString takeLast(Path& path) {
    // The path needs at least one name. Callers take theirs by value, as it gets shorter here.
    return path.removeAt(path.entries() - 1);
}

ZOL_CString attributeOf(const Ilvo::cXML_Utility& element, const ZOL_CString& name) {
    std::string value;
    element.ReadNodeAttribute(name.data(), value, "");
    ZOL_TRACE_VALUE(APPLICATION_MIN, value);
    return ZOL_CString(value.data(), value.length());
}

}  // namespace

// The delegated constructor has finished when parsing begins, so the destructor still runs if
// parseXml raises.
ZOL_XmlToPrereqReport::ZOL_XmlToPrereqReport(const ZOL_CString& file) : ZOL_XmlToPrereqReport() {
    ZOL_OPERATION(APPLICATION_MIN);
    parseXml(file);
}

void ZOL_XmlToPrereqReport::parseXml(const ZOL_CString& file) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, file);
    mDocument.Parse(file.data());
}

ZOL_CString ZOL_XmlToPrereqReport::getXmlElementData(const Path& path) const {
    ZOL_OPERATION(APPLICATION_MIN);
    return dataOf(getlElementFromPath(path, mDocument));
}

ZOL_CString ZOL_XmlToPrereqReport::getXmlElementAttribute(Path path) const {
    ZOL_OPERATION(APPLICATION_MIN);
    // The name must leave the path before the walk, which would otherwise look for an element
    // called like the attribute: of A, B, id the walk gets A, B.
    const ZOL_CString name = takeLast(path);
    return attributeOf(getlElementFromPath(path, mDocument), name);
}

ElementList ZOL_XmlToPrereqReport::getXmlElementList(Path path) const {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString name = takeLast(path);
    return ElementList(
        new ZOL_XmlElemtListUnfilteredIterator(getlElementFromPath(path, mDocument), name));
}

ElementList ZOL_XmlToPrereqReport::getXmlElementListFiltered(Path path, const Path& filterPath,
                                                             const ZOL_CString& filterValue) const {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString name = takeLast(path);
    // No element is compared yet. The list has to be stepped once before its current element may
    // be asked for.
    return ElementList(new ZOL_XmlElemtListFilteredIterator(getlElementFromPath(path, mDocument),
                                                            name, filterPath, filterValue));
}

ZOL_CString ZOL_XmlToPrereqReport::getXmlElementDataFromList(const ElementList& list) const {
    ZOL_OPERATION(APPLICATION_MIN);
    // The list must stand on an element, for its end is not tested here.
    return dataOf(list->getListNode());
}

ZOL_CString ZOL_XmlToPrereqReport::getXmlElementDataFromListChildElement(const ElementList& list,
                                                                         const Path& path) const {
    ZOL_OPERATION(APPLICATION_MIN);
    return dataOf(getlElementFromPath(path, list->getListNode()));
}

ZOL_CString ZOL_XmlToPrereqReport::getXmlElementAttributeFromListElement(
    const ElementList& list, const ZOL_CString& name) const {
    ZOL_OPERATION(APPLICATION_MIN);
    return attributeOf(list->getListNode(), name);
}

ElementList ZOL_XmlToPrereqReport::getXmlElementListfromList(const ElementList& list,
                                                             Path path) const {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString name = takeLast(path);
    // The parent is sought below the element on which the given list stands at the time of the
    // call.
    return ElementList(new ZOL_XmlElemtListUnfilteredIterator(
        getlElementFromPath(path, list->getListNode()), name));
}

Ilvo::cXML_Utility ZOL_XmlToPrereqReport::getlElementFromPath(const Path& path,
                                                              const Ilvo::cXML_Utility& start) {
    Ilvo::cXML_Utility element = start;
    ZOL_UnsafeCollectionIterator<ZOL_CString> name(path);
    // Each name is looked up below the element found before it. The loop does not stop at a
    // missing one; that shows only in the result. With an empty path it never runs and start
    // itself is returned.
    while (name()) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, name.peek());
        element = element.GetNodeByName(name.peek().data());
    }
    return element;
}

ZOL_CString ZOL_XmlToPrereqReport::dataOf(const Ilvo::cXML_Utility& element) {
    std::string data;
    element.ReadNodeData(data, "");
    ZOL_TRACE_VALUE(APPLICATION_MIN, data);
    return ZOL_CString(data.data(), data.length());
}

bool ZOL_XmlElemtListFilteredIterator::operator()() {
    // The underlying iterator already stands on the first element, so the first call must not
    // step, or that element would go untested. With the results PASS, FAIL, FAIL and the filter
    // FAIL, the calls stop at the second and the third, then return false.
    if (mIsStarted)
        ++mElement;
    mIsStarted = true;
    // The end is tested before the element is touched. An element that lacks the filter path
    // counts as having an empty text, so it matches an empty filter value.
    while (!mElement.end() &&
           ZOL_XmlToPrereqReport::dataOf(
               ZOL_XmlToPrereqReport::getlElementFromPath(mFilterPath, *mElement)) != mFilterValue)
        ++mElement;
    return !mElement.end();
}
