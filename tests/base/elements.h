// What the container tests share.
#pragma once

#include <sstream>
#include <stdexcept>
#include <string>

#include "library/base/zol-collection.h"
#include "library/base/zol-map.h"

// "1 2 3"
template <class T>
std::string elements(const ZOL_Collection<T>& collection) {
    // tellp() is 0 until something is written, so the blank goes before each element but the
    // first, and an empty collection gives an empty text.
    std::ostringstream text;
    ZOL_UnsafeCollectionIterator<T> element(collection);
    while (element())
        text << (text.tellp() > 0 ? " " : "") << element.key();
    return text.str();
}

// "1=a 2=b"
template <class K, class V, class H>
std::string elements(const ZOL_Map<K, V, H>& map) {
    std::ostringstream text;
    ZOL_UnsafeMapIterator<K, V, H> entry(map);
    while (entry())
        text << (text.tellp() > 0 ? " " : "") << entry.key() << "=" << entry.value();
    return text.str();
}

// Whether this thread holds the monitor.
inline bool isHeld(const ZOL_Monitor& monitor) {
    // Acquires first so that the release is matched in either case; release() answers false while
    // an earlier acquire() of this thread still counts.
    monitor.acquire();
    return !monitor.release();
}

template <class Container, class... Values>
void fill(Container& container, const Values&... values) {
    (container.append(values), ...);
}

// Copying and assigning number 13 fails.
struct Fragile {
    Fragile(int number = 0) : number(number) { ++alive; }
    // checked() throws before the body runs, so a failed copy does not raise alive, and no
    // destructor runs that would lower it.
    Fragile(const Fragile& other) : number(checked(other.number)) { ++alive; }
    Fragile& operator=(const Fragile& other) {
        // The check comes before the store: a failed assignment leaves the old number.
        number = checked(other.number);
        return *this;
    }
    ~Fragile() { --alive; }
    bool operator==(const Fragile& other) const { return number == other.number; }

    static int checked(int number) {
        return number == 13 ? throw std::runtime_error("thirteen") : number;
    }

    int number;
    static inline int alive = 0;
};

inline std::ostream& operator<<(std::ostream& stream, const Fragile& fragile) {
    return stream << fragile.number;
}
