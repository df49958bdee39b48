// How objects write and read their fields: texts, numbers, flags, other objects, and containers of
// all these, also inside each other. A container is the number of its elements and then the
// elements; a map writes each key in front of its value.
//
//     ZOL_writeField<int>(stream, mSegments);
//     ZOL_readField<int>(stream, mSegments);
//     ZOL_requireObjects(mSegments);
//
// The count of a container is a long, or what the caller names: int, unsigned int, unsigned long.
// Reading adds to what a container holds. A pointer stands for an object that the container or the
// field owns; null is read as it was written, and ZOL_requireObjects refuses it where somebody
// relies on the object.
//
// Another type joins in with two functions of the same form.
#pragma once

#include <utility>

#include "library/base/zol-collection.h"
#include "library/base/zol-hashmap.h"
#include "library/base/zol-hashset.h"
#include "library/base/zol-raise.h"
#include "library/base/zol-serializable.h"
#include "library/base/zol-serialization.h"

template <class Count = long>
void ZOL_writeField(ZOL_Serialization& stream, const ZOL_CString& text) {
    stream.pushString(text);
}
template <class Count = long>
void ZOL_writeField(ZOL_Serialization& stream, const ZOL_WString& text) {
    stream.pushString(text);
}
template <class Count = long>
void ZOL_writeField(ZOL_Serialization& stream, bool flag) {
    stream.pushInt(flag);
}
template <class Count = long>
void ZOL_writeField(ZOL_Serialization& stream, int number) {
    stream.pushInt(number);
}
template <class Count = long>
void ZOL_writeField(ZOL_Serialization& stream, unsigned int number) {
    stream.pushUInt(number);
}
template <class Count = long>
void ZOL_writeField(ZOL_Serialization& stream, long number) {
    stream.pushLong(number);
}
template <class Count = long>
void ZOL_writeField(ZOL_Serialization& stream, unsigned long number) {
    stream.pushULong(number);
}
// There are no records of 16 bits.
template <class Count = long>
void ZOL_writeField(ZOL_Serialization& stream, unsigned short number) {
    stream.pushUInt(number);
}
template <class Count = long, class Object>
void ZOL_writeField(ZOL_Serialization& stream, Object* const& object) {
    stream.push(object);
}
template <class Count = long, class Object>
void ZOL_writeField(ZOL_Serialization& stream, const ZOL_OnlyPointer<Object>& object) {
    stream.push(object.peek());
}
template <class Count = long, class Element>
void ZOL_writeField(ZOL_Serialization& stream, const ZOL_Collection<Element>& elements) {
    ZOL_writeField(stream, static_cast<Count>(elements.entries()));
    ZOL_UnsafeCollectionIterator<Element> element(elements);
    while (element())
        ZOL_writeField<Count>(stream, element.peek());
}
template <class Count = long, class Key, class Value, class Hash>
void ZOL_writeField(ZOL_Serialization& stream, const ZOL_Map<Key, Value, Hash>& map) {
    ZOL_writeField(stream, static_cast<Count>(map.entries()));
    ZOL_UnsafeMapIterator<Key, Value, Hash> entry(map);
    while (entry()) {
        ZOL_writeField<Count>(stream, entry.key());
        ZOL_writeField<Count>(stream, entry.peek());
    }
}

// A damaged record must not leave keys without their objects: whoever holds the map goes on with
// it.
template <class Map, class Step>
void ZOL_emptyOnFailure(Map& map, Step step) {
    try {
        step();
    } catch (...) {
        map.clear();
        throw;
    }
}

template <class Count = long>
void ZOL_readField(ZOL_Serialization& stream, ZOL_CString& text) {
    text = stream.popCString();
}
template <class Count = long>
void ZOL_readField(ZOL_Serialization& stream, ZOL_WString& text) {
    text = stream.popString();
}
template <class Count = long>
void ZOL_readField(ZOL_Serialization& stream, bool& flag) {
    flag = stream.popInt() != 0;
}
template <class Count = long>
void ZOL_readField(ZOL_Serialization& stream, int& number) {
    number = stream.popInt();
}
template <class Count = long>
void ZOL_readField(ZOL_Serialization& stream, unsigned int& number) {
    number = stream.popUInt();
}
template <class Count = long>
void ZOL_readField(ZOL_Serialization& stream, long& number) {
    number = stream.popLong();
}
template <class Count = long>
void ZOL_readField(ZOL_Serialization& stream, unsigned long& number) {
    number = stream.popULong();
}
template <class Count = long>
void ZOL_readField(ZOL_Serialization& stream, unsigned short& number) {
    number = static_cast<unsigned short>(stream.popUInt());
}
template <class Count = long, class Object>
void ZOL_readField(ZOL_Serialization& stream, ZOL_OnlyPointer<Object>& object) {
    const ZOL_OnlyPointer<ZOL_Serializable> read(stream.pop());
    if constexpr (std::is_same_v<Object, ZOL_Serializable>)
        object = read;
    else
        object = Object::cast(read);
}
template <class Count = long, class Object>
void ZOL_readField(ZOL_Serialization& stream, Object*& object) {
    ZOL_OnlyPointer<Object> read;
    ZOL_readField(stream, read);
    delete std::exchange(object, read.pop());
}
template <class Count = long, class Element>
void ZOL_readField(ZOL_Serialization& stream, ZOL_Collection<Element>& elements) {
    Count missing{};
    for (ZOL_readField(stream, missing); missing > 0; --missing) {
        Element element{};
        ZOL_readField<Count>(stream, element);
        elements.append(element);
    }
}
template <class Count = long, class Key, class Value, class Hash>
void ZOL_readField(ZOL_Serialization& stream, ZOL_HashSet<Key, Value, Hash>& map) {
    static_assert(!std::is_pointer_v<Key>, "nobody would own a key that is there already");
    ZOL_emptyOnFailure(map, [&] {
        Count missing{};
        for (ZOL_readField(stream, missing); missing > 0; --missing) {
            Key key{};
            ZOL_readField<Count>(stream, key);
            ZOL_readField<Count>(stream, map(key, ZOL_MapCreationType::CREATE));
        }
    });
}
template <class Count = long, class Key, class Value, class Hash>
void ZOL_readField(ZOL_Serialization& stream, ZOL_HashMap<Key, Value, Hash>& map) {
    static_assert(!std::is_pointer_v<Key> && !std::is_pointer_v<Value>, "nobody would own them");
    Count missing{};
    for (ZOL_readField(stream, missing); missing > 0; --missing) {
        Key key{};
        Value value{};
        ZOL_readField<Count>(stream, key);
        ZOL_readField<Count>(stream, value);
        map.insert(key, value);
    }
}

// Raise ZOL_InstantiationException where the field, or a container in it, holds null.
inline void ZOL_requireObjects(long) {}
inline void ZOL_requireObjects(const ZOL_CString&) {}
inline void ZOL_requireObjects(const ZOL_WString&) {}
template <class Object>
void ZOL_requireObjects(Object* const& object) {
    if (!object)
        ZOL_throwInstantiation(Object::className, "zol-streamedfields", __LINE__);
}
template <class Object>
void ZOL_requireObjects(const ZOL_OnlyPointer<Object>& object) {
    ZOL_requireObjects(object.peek());
}
template <class Element>
void ZOL_requireObjects(const ZOL_Collection<Element>& elements) {
    ZOL_UnsafeCollectionIterator<Element> element(elements);
    while (element())
        ZOL_requireObjects(element.peek());
}
template <class Key, class Value, class Hash>
void ZOL_requireObjects(ZOL_HashSet<Key, Value, Hash>& map) {
    ZOL_emptyOnFailure(map, [&] {
        ZOL_UnsafeMapIterator<Key, Value, Hash> entry(map);
        while (entry())
            ZOL_requireObjects(entry.peek());
    });
}
