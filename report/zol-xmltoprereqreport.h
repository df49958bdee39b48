// Reads one XML file and answers questions about it: the result of the prerequisite scanner, or an
// XML check log. A path names elements from the one below the root downwards; where several have
// the same name, it leads through the first.
//
// What is not there is an empty text. Only a list needs its parent: without it, cTextException is
// raised, as for a file that cannot be parsed.
#pragma once

#include "library/base/zol-onlypointer.h"
#include "report/zol-xmlelemtlistiterator.h"

class ZOL_XmlToPrereqReport {
public:
    using Path = ZOL_List<ZOL_CString>;
    using ElementList = ZOL_OnlyPointer<ZOL_XmlElemtListIterator>;

    ZOL_XmlToPrereqReport() : mDocument(Ilvo::READ) {}
    explicit ZOL_XmlToPrereqReport(const ZOL_CString& file);
    virtual ~ZOL_XmlToPrereqReport() {}
    ZOL_XmlToPrereqReport(const ZOL_XmlToPrereqReport&) = delete;
    ZOL_XmlToPrereqReport& operator=(const ZOL_XmlToPrereqReport&) = delete;

    void parseXml(const ZOL_CString& file);
    void parseText(std::string text) { mDocument.ParseString(std::move(text)); }

    ZOL_CString getXmlElementData(const Path& path) const;
    // The path ends with the name of the attribute.
    ZOL_CString getXmlElementAttribute(Path path) const;
    // The path ends with the name of the listed elements.
    ElementList getXmlElementList(Path path) const;
    // Only the elements with this text at the filter path below them.
    ElementList getXmlElementListFiltered(Path path, const Path& filterPath,
                                          const ZOL_CString& filterValue) const;

    // The same for the current element of a list. An empty path leads to the element itself.
    ZOL_CString getXmlElementDataFromList(const ElementList& list) const;
    ZOL_CString getXmlElementDataFromListChildElement(const ElementList& list,
                                                      const Path& path) const;
    ZOL_CString getXmlElementAttributeFromListElement(const ElementList& list,
                                                      const ZOL_CString& name) const;
    ElementList getXmlElementListfromList(const ElementList& list, Path path) const;

    static Ilvo::cXML_Utility getlElementFromPath(const Path& path,
                                                  const Ilvo::cXML_Utility& start);
    static ZOL_CString dataOf(const Ilvo::cXML_Utility& element);

private:
    Ilvo::cXML_Utility mDocument;
};
