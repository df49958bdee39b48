// Names as messages list them: each in a line of its own.
#pragma once

#include "library/base/zol-collection.h"
#include "library/base/zol-cstring.h"

inline ZOL_CString ZOL_linesOf(ZOL_UnsafeCollectionIterator<ZOL_CString> names) {
    ZOL_CString lines;
    while (names())
        lines.append(names.peek()).append('\n');
    return lines;
}
