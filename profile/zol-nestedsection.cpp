#include "profile/zol-nestedsection.h"

#include "library/base/zol-defaulttrace.h"
#include "library/base/zol-exceptionfamily.h"
#include "profile/zol-nestedvalue.h"

namespace {

constexpr char SOURCE[] = "zol-nestedsection";

}  // namespace

ZOL_NestedSection::ZOL_NestedSection(const ZOL_NestedSection& other)
    : ZOL_NestedSection(other.mName, other.mComment, other.mLine) {
    auto child = other.getIterator();
    while (child())
        if (child.peek()->isNestedSection())
            mChildren.append(child.peek()->clone());
        else
            appendValue(static_cast<ZOL_NestedValue*>(child.peek()->clone()));
}

ZOL_NestedSection::~ZOL_NestedSection() noexcept(false) {
    ZOL_TRACE(APPLICATION_MIN, "~ZOL_NestedSection");
    reset();
}

void ZOL_NestedSection::reset() {
    ZOL_TRACE(APPLICATION_MIN, "reset");
    mValues.clear();
    while (!mChildren.isEmpty()) {
        const ZOL_OnlyPointer<ZOL_INestedElement> child(mChildren.removeAt(0));
        ZOL_TRACE(APPLICATION_MIN, (child->isNestedSection() ? "deleting pElem NestedSection"
                                                             : "deleting pElem NestedValue"));
    }
}

ZOL_UnsafeCollectionIterator<ZOL_INestedElement*> ZOL_NestedSection::getIterator() const {
    return mChildren.getUnsafeCollectionIterator();
}

void ZOL_NestedSection::addSection(ZOL_NestedSection* section) {
    if (!section)
        throw ZOL_NullPointerException(SOURCE, __LINE__);
    mChildren.append(section);
}

ZOL_NestedSection* ZOL_NestedSection::getSectionByName(const ZOL_CString& name) const {
    auto child = getIterator();
    while (child())
        if (child.peek()->isNestedSection() && child.peek()->getName() == name)
            return static_cast<ZOL_NestedSection*>(child.peek());
    return nullptr;
}

ZOL_NestedSection* ZOL_NestedSection::querySection(const ZOL_CString& name) const {
    if (ZOL_NestedSection* section = getSectionByName(name))
        return section;
    throw ZOL_ResourceNotAvailableException(SOURCE, __LINE__);
}

void ZOL_NestedSection::setValue(const ZOL_CString& name, const ZOL_CString& value,
                                 const ZOL_CString& comment) {
    if (ZOL_NestedValue* present = getValueByName(name))
        present->setString(value, comment);
    else
        appendValue(new ZOL_NestedValue(name, value, comment));
}

// The section has no value of that name yet.
void ZOL_NestedSection::appendValue(ZOL_NestedValue* value) {
    mChildren.append(value);
    mValues.insert(value->getName(), value);
}

ZOL_NestedValue* ZOL_NestedSection::getValueByName(const ZOL_CString& name) const {
    ZOL_NestedValue* const* value = mValues.peekValue(name);
    return value ? *value : nullptr;
}

ZOL_CString ZOL_NestedSection::getValue(const ZOL_CString& name) const {
    if (const ZOL_NestedValue* value = getValueByName(name))
        return value->getAsString();
    throw ZOL_ResourceNotAvailableException(SOURCE, __LINE__);
}
