// The plain list.
#pragma once

#include "library/base/zol-listbase.h"

template <class T>
class ZOL_List : public ZOL_ListBase<T, ZOL_ValEquality<T>> {
public:
    using ZOL_ListBase<T, ZOL_ValEquality<T>>::ZOL_ListBase;

    // Always raises, as for every list: see equals.
    bool operator==(const ZOL_List&) const { ZOL_throwIllegalAccess("library/base/zol-list", 111); }
};
