// The plain vector: see zol-vectorbase.h.
#pragma once

#include "library/base/zol-vectorbase.h"

template <class T>
class ZOL_Vector : public ZOL_VectorBase<T, ZOL_ValEquality<T>> {
public:
    using ZOL_VectorBase<T, ZOL_ValEquality<T>>::ZOL_VectorBase;
};
