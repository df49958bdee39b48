// The plain list with fast access by position: see zol-arraylistbase.h.
#pragma once

#include "library/base/zol-arraylistbase.h"

template <class T>
class ZOL_ArrayList : public ZOL_ArrayListBase<T, ZOL_ValEquality<T>> {
public:
    using ZOL_ArrayListBase<T, ZOL_ValEquality<T>>::ZOL_ArrayListBase;
};
