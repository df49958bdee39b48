// A section of a nested configuration file. It owns its values and sections, which keep their
// order. A value's name stands only once in a section; of several sections with one name the first
// counts.
#pragma once

#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "profile/zol-inestedelement.h"

class ZOL_NestedValue;

class ZOL_NestedSection : public ZOL_INestedElement {
public:
    ZOL_NestedSection(const ZOL_CString& name, const ZOL_CString& comment, int line = 0)
        : mName(name), mComment(comment), mLine(line) {}
    ZOL_NestedSection(const ZOL_NestedSection& other);
    ZOL_NestedSection& operator=(const ZOL_NestedSection&) = delete;
    ~ZOL_NestedSection() noexcept(false) override;

    bool isNestedSection() const override { return true; }
    ZOL_CString getName() const override { return mName; }
    ZOL_CString getComment() const override { return mComment; }
    ZOL_NestedSection* clone() const override { return new ZOL_NestedSection(*this); }
    // Where it begins in its file, for messages. 0 for a section that was not read.
    int getLine() const { return mLine; }

    ZOL_UnsafeCollectionIterator<ZOL_INestedElement*> getIterator() const;

    // Takes the section over.
    void addSection(ZOL_NestedSection* section);
    // Null when there is none.
    ZOL_NestedSection* getSectionByName(const ZOL_CString& name) const;
    // ZOL_ResourceNotAvailableException when there is none.
    ZOL_NestedSection* querySection(const ZOL_CString& name) const;

    // Changes the value of that name, or appends one.
    void setValue(const ZOL_CString& name, const ZOL_CString& value, const ZOL_CString& comment);
    bool hasValue(const ZOL_CString& name) const { return getValueByName(name) != nullptr; }
    // ZOL_ResourceNotAvailableException when there is none.
    ZOL_CString getValue(const ZOL_CString& name) const;
    // Null when there is none.
    ZOL_NestedValue* getValueByName(const ZOL_CString& name) const;

    // Deletes everything in the section.
    void reset();

private:
    void appendValue(ZOL_NestedValue* value);

    ZOL_CString mName;
    ZOL_CString mComment;
    int mLine;
    ZOL_List<ZOL_INestedElement*> mChildren;
    // The values by their names, each of which stands only once.
    ZOL_HashSet<ZOL_CString, ZOL_NestedValue*> mValues{1};
};
