#include "dbcontrol/oracle/zol-stringutilfunctions.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"

namespace {

constexpr char SOURCE[] = "zol-stringutilfunctions";

}  // namespace

ZOL_StringUtilFunctions& ZOL_StringUtilFunctions::operator=(const ZOL_StringUtilFunctions& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

void ZOL_StringUtilFunctions::getTokenListBySeparator(const ZOL_CString& text,
                                                      const ZOL_CString& separator,
                                                      ZOL_List<ZOL_CString>& list) {
    ZOL_CTokenizer pieces(text);
    for (ZOL_CString piece = pieces(separator); !piece.isNull(); piece = pieces(separator))
        list.append(piece);
}

ZOL_CString ZOL_StringUtilFunctions::concatentateStringListWithSeparator(
    const ZOL_List<ZOL_CString>& list, const ZOL_CString& separator) {
    ZOL_CString text;
    ZOL_UnsafeCollectionIterator<ZOL_CString> element(list);
    for (bool isFirst = true; element(); isFirst = false)
        text += (isFirst ? "" : separator) + element.peek();
    return text;
}

void ZOL_StringUtilFunctions::traceStringList(const ZOL_List<ZOL_CString>& stringList) {
    if (ZOL_DefaultTrace::isTraced(APPLICATION_MIN))
        ZOL_TRACE(APPLICATION_MIN, "stringList.data()=\n"
                                       << concatentateStringListWithSeparator(stringList, "\n")
                                       << (stringList.isEmpty() ? "" : "\n"));
}
