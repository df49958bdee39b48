/*
 * Self-assignment passes without effect; assigning from a different adapter throws before anything
 * is copied.
 */
#include "osadapter/zol-osadapterinterface.h"

#include "library/base/zol-exceptionfamily.h"

ZOL_OsAdapterInterface& ZOL_OsAdapterInterface::operator=(const ZOL_OsAdapterInterface& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException("zol-osadapterinterface", __LINE__);
    return *this;
}
