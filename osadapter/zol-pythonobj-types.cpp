#include "osadapter/zol-pythonobj.h"

namespace {

const ZOL_PythonApiLoader& python() {
    return *ZOL_PythonApiLoader::instance();
}

}  // namespace

ZOL_PythonSequence::ZOL_PythonSequence(const ZOL_PythonObj& object) : ZOL_PythonObj(object) {
    require(python().Sequence_Check(object), L"ZOL_PythonSequence", __LINE__);
}

ZOL_PythonSequence& ZOL_PythonSequence::operator=(const ZOL_PythonObj& object) {
    return *this = ZOL_PythonSequence(object);
}

ZOL_PythonString::ZOL_PythonString(const ZOL_PythonObj& object) : ZOL_PythonSequence(object) {
    require(python().String_Check(object), L"ZOL_PythonString", __LINE__);
}

ZOL_PythonString::ZOL_PythonString(const ZOL_CString& text)
    : ZOL_PythonSequence(python().String_FromString(text)) {}

ZOL_PythonString& ZOL_PythonString::operator=(const ZOL_PythonObj& object) {
    return *this = ZOL_PythonString(object);
}

const char* ZOL_PythonString::asPChar() const {
    return python().String_AsString(*this);
}

ZOL_PythonTuple::ZOL_PythonTuple(const ZOL_PythonObj& object) : ZOL_PythonSequence(object) {
    require(python().Tuple_Check(object), L"ZOL_PythonTuple", __LINE__);
}

ZOL_PythonObj ZOL_PythonTuple::GetItem(long position) const {
    return python().Tuple_GetItem(*this, position);
}

ZOL_PythonListBase::ZOL_PythonListBase() : ZOL_PythonListBase(python().List_New(0)) {}

ZOL_PythonListBase::ZOL_PythonListBase(const ZOL_PythonObj& object) : ZOL_PythonSequence(object) {
    require(python().List_Check(object), L"ZOL_PythonListBase", __LINE__);
}

long ZOL_PythonListBase::length() const {
    return python().List_Size(*this);
}

void ZOL_PythonListBase::clear() {
    python().List_RemoveSlice(*this, 0, length());
}

void ZOL_PythonListBase::append(const ZOL_PythonObj& item) {
    python().List_Append(*this, item);
}

int ZOL_PythonListBase::insertAt(long position, const ZOL_PythonObj& item) {
    return python().List_Insert(*this, position, item);
}

ZOL_PythonObj ZOL_PythonListBase::removeAt(long position) {
    const ZOL_PythonObj item = python().List_GetItem(*this, position);
    python().List_RemoveSlice(*this, position, position + 1);
    return item;
}

ZOL_PythonMapping::ZOL_PythonMapping(const ZOL_PythonObj& object) : ZOL_PythonObj(object) {
    require(python().Mapping_Check(object), L"ZOL_PythonMapping", __LINE__);
}

ZOL_PythonDict::ZOL_PythonDict() : ZOL_PythonDict(python().Dict_New()) {}

ZOL_PythonDict::ZOL_PythonDict(const ZOL_PythonObj& object) : ZOL_PythonMapping(object) {
    require(python().Dict_Check(object), L"ZOL_PythonDict", __LINE__);
}

ZOL_PythonObj ZOL_PythonDict::getItem(const ZOL_PythonObj& key) const {
    return python().Dict_GetItem(*this, key);
}

void ZOL_PythonDict::setItem(const ZOL_PythonObj& key, const ZOL_PythonObj& value) {
    python().Dict_SetItem(*this, key, value);
}

ZOL_PythonListBase ZOL_PythonDict::keys() const {
    return ZOL_PythonListBase(python().Dict_Keys(*this));
}

ZOL_PythonBoolean::ZOL_PythonBoolean(const ZOL_PythonObj& object) : ZOL_PythonObj(object) {
    require(python().Bool_Check(object), L"ZOL_PythonBoolean", __LINE__);
}

ZOL_PythonBoolean::ZOL_PythonBoolean(bool value)
    : ZOL_PythonBoolean(python().Bool_FromLong(value)) {}

ZOL_PythonInteger::ZOL_PythonInteger(const ZOL_PythonObj& object) : ZOL_PythonObj(object) {
    require(python().Int_Check(object), L"ZOL_PythonInteger", __LINE__);
}

ZOL_PythonInteger::ZOL_PythonInteger(int value) : ZOL_PythonInteger(python().Int_FromLong(value)) {}

ZOL_PythonInteger::operator long() const {
    return python().Int_AsLong(*this);
}

ZOL_PythonCallable::ZOL_PythonCallable(const ZOL_PythonObj& object) : ZOL_PythonObj(object) {
    require(python().Callable_Check(object), L"ZOL_PythonCallable", __LINE__);
}

ZOL_PythonCallable::ZOL_PythonCallable(const ZOL_PythonObj& object, const ZOL_CString& name)
    : ZOL_PythonCallable(python().Object_GetAttrString(object, name)) {}

ZOL_PythonModule::ZOL_PythonModule(const char* name)
    : ZOL_PythonObj(python().Import_ImportModule(name)) {
    require(python().Module_Check(*this), L"ZOL_PythonModule", __LINE__);
}
