// Walks over the elements of one name that a ZOL_XmlToPrereqReport has found. An iterator points
// into the reader's document and must not outlive the reader.
#pragma once

#include "library/base/zol-cstring.h"
#include "library/base/zol-list.h"
#include "report/xml/zol-ilvo.h"

class ZOL_XmlElemtListIterator {
public:
    virtual ~ZOL_XmlElemtListIterator() noexcept(false) {}

    // Both step to the next element and tell whether there is one.
    virtual bool operator()() = 0;
    bool operator++() { return (*this)(); }
    virtual bool end() = 0;
    // The current element.
    virtual Ilvo::cXML_Utility getListNode() = 0;
};

// All elements. It starts on the first one:
//
//     for (; !element->end(); ++*element)
class ZOL_XmlElemtListUnfilteredIterator : public ZOL_XmlElemtListIterator {
public:
    ZOL_XmlElemtListUnfilteredIterator(const Ilvo::cXML_Utility& parent, const ZOL_CString& name)
        : mElement(parent, name.data()) {}

    bool operator()() override { return !(++mElement).end(); }
    bool end() override { return mElement.end(); }
    Ilvo::cXML_Utility getListNode() override { return *mElement; }

private:
    Ilvo::cXMLiterator mElement;
};

// The elements that have a certain text at a path below them. It starts before the first one, and
// end is never true:
//
//     while ((*element)())
class ZOL_XmlElemtListFilteredIterator : public ZOL_XmlElemtListIterator {
public:
    ZOL_XmlElemtListFilteredIterator(const Ilvo::cXML_Utility& parent, const ZOL_CString& name,
                                     const ZOL_List<ZOL_CString>& filterPath,
                                     const ZOL_CString& filterValue)
        : mElement(parent, name.data()), mFilterPath(filterPath), mFilterValue(filterValue) {}

    bool operator()() override;
    bool end() override { return false; }
    Ilvo::cXML_Utility getListNode() override { return *mElement; }

private:
    Ilvo::cXMLiterator mElement;
    bool mIsStarted = false;
    const ZOL_List<ZOL_CString> mFilterPath;
    const ZOL_CString mFilterValue;
};
