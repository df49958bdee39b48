// The lists that the storage adapters hand out do not delete their objects. Here they become
// objects that delete themselves:
//
//     for (const auto& volume : ZOL_takeObjects(volumeGroup->getLogicalVolumes()))
//         use(volume->getName());
#pragma once

#include <memory>
#include <vector>

#include "osadapter/zol-osadapterinterface.h"

template <class T>
using ZOL_OwnedObjects = std::vector<std::unique_ptr<T>>;

template <class T>
ZOL_OwnedObjects<T> ZOL_takeObjects(const ZOL_OsAdapterInterface::OwnedList<T>& list) {
    ZOL_OwnedObjects<T> objects;
    objects.reserve(list->entries());
    while (!list->isEmpty())
        objects.emplace_back(list->removeAt(0));
    return objects;
}

// And back: the caller of an adapter owns the list and its objects.
template <class T>
ZOL_OsAdapterInterface::OwnedList<T> ZOL_giveObjects(ZOL_OwnedObjects<T> objects) {
    ZOL_OsAdapterInterface::OwnedList<T> list(new ZOL_List<T*>);
    for (std::unique_ptr<T>& object : objects) {
        list->append(object.get());
        object.release();
    }
    return list;
}
