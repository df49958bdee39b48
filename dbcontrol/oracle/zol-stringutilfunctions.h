// Splits, joins and traces lists of texts.
#pragma once

#include "library/base/zol-cstring.h"
#include "library/base/zol-list.h"

class ZOL_StringUtilFunctions {
public:
    virtual ~ZOL_StringUtilFunctions() {}
    // Assigning another object raises ZOL_IllegalAccessException.
    ZOL_StringUtilFunctions& operator=(const ZOL_StringUtilFunctions& other);

    // Appends the pieces of the text that are not empty.
    static void getTokenListBySeparator(const ZOL_CString& text, const ZOL_CString& separator,
                                        ZOL_List<ZOL_CString>& list);
    static ZOL_CString concatentateStringListWithSeparator(const ZOL_List<ZOL_CString>& list,
                                                           const ZOL_CString& separator);
    static void traceStringList(const ZOL_List<ZOL_CString>& stringList);
};
