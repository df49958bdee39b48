// How the collectors write and read their fields: a container is the number of its elements, a
// long, and then the elements; a map writes each key in front of its value. Flags are 0 or 1, and
// pointers stand for records that the container owns.
//
// Reading adds to what a container holds.
#pragma once

#include <utility>

#include "library/base/zol-hashset.h"
#include "library/base/zol-serializable.h"
#include "library/base/zol-serialization.h"

inline void ZOL_writeField(ZOL_Serialization& stream, const ZOL_CString& text) {
    stream.pushString(text);
}
inline void ZOL_writeField(ZOL_Serialization& stream, const bool& flag) {
    stream.pushInt(flag);
}
template <class Record>
void ZOL_writeField(ZOL_Serialization& stream, Record* const& record) {
    stream.push(record);
}
template <class Element>
void ZOL_writeField(ZOL_Serialization& stream, const ZOL_Collection<Element>& elements) {
    stream.pushLong(elements.entries());
    ZOL_UnsafeCollectionIterator<Element> element(elements);
    while (element())
        ZOL_writeField(stream, element.peek());
}
template <class Value>
void ZOL_writeField(ZOL_Serialization& stream, const ZOL_HashSet<ZOL_CString, Value>& map) {
    stream.pushLong(map.entries());
    ZOL_UnsafeMapIterator<ZOL_CString, Value> entry(map);
    while (entry()) {
        ZOL_writeField(stream, entry.key());
        ZOL_writeField(stream, entry.peek());
    }
}

inline void ZOL_readField(ZOL_Serialization& stream, ZOL_CString& text) {
    text = stream.popCString();
}
inline void ZOL_readField(ZOL_Serialization& stream, bool& flag) {
    flag = stream.popInt() != 0;
}
template <class Record>
void ZOL_readField(ZOL_Serialization& stream, Record*& record) {
    const ZOL_OnlyPointer<ZOL_Serializable> object(stream.pop());
    delete std::exchange(record, Record::cast(object).pop());
}
template <class Element>
void ZOL_readField(ZOL_Serialization& stream, ZOL_Collection<Element>& elements) {
    for (long missing = stream.popLong(); missing > 0; --missing) {
        Element element{};
        ZOL_readField(stream, element);
        elements.append(element);
    }
}
template <class Value>
void ZOL_readField(ZOL_Serialization& stream, ZOL_HashSet<ZOL_CString, Value>& map) {
    for (long missing = stream.popLong(); missing > 0; --missing) {
        const ZOL_CString key = stream.popCString();
        ZOL_readField(stream, map(key, ZOL_MapCreationType::CREATE));
    }
}
