// Turns the lists of the storage framework into those that the adapter hands out.
#pragma once

#include "osadapter/zol-pythonlist.h"
#include "osadapter/zol-pythonosadapter-objects.h"

// A new object for each element, in the framework's order.
template <class Interface, class Object>
ZOL_OsAdapterInterface::OwnedList<Interface> newObjects(const ZOL_PythonList<Object>& elements) {
    ZOL_OwnedObjects<Interface> objects;
    for (long position = 0; position < elements.entries(); ++position)
        objects.push_back(std::make_unique<Object>(elements.at(position)));
    return ZOL_giveObjects(std::move(objects));
}

inline ZOL_List<ZOL_CString> textsOf(const ZOL_PythonObj& list) {
    const ZOL_PythonList<ZOL_PythonString> elements(list);
    ZOL_List<ZOL_CString> texts;
    for (long position = 0; position < elements.entries(); ++position)
        texts.append(elements.at(position));
    return texts;
}
