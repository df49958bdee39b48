#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-system-lists";

using Matrix = ZOL_List<ZOL_ArrayList<ZOL_CString>>;

ZOL_CString mapToString(const ZOL_Map<ZOL_CString, ZOL_CString, ZOL_ValHash<ZOL_CString>>& map) {
    ZOL_CString text;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> entry(map);
    while (entry())
        text += "'" + entry.key() + "' -> '" + entry.peek() + "'\n";
    return text;
}

ZOL_CString matrixToString(const Matrix& matrix) {
    ZOL_CString text = "\n\n";
    ZOL_UnsafeCollectionIterator<ZOL_ArrayList<ZOL_CString>> row(matrix);
    while (row()) {
        ZOL_UnsafeCollectionIterator<ZOL_CString> column(row.peek());
        while (column())
            text.append(" -> ").append(column.peek());
        text.append('\n');
    }
    return text;
}

ZOL_ArrayList<ZOL_CString> columnsOf(const ZOL_CString& line, const ZOL_CString& separator) {
    ZOL_ArrayList<ZOL_CString> columns;
    // No column of a line is a line feed, but one may be empty.
    const ZOL_CString atEnd = "\n";
    ZOL_CTokenizer tokens(line);
    for (ZOL_CString column = tokens(separator, true, atEnd); column != atEnd;
         column = tokens(separator, true, atEnd))
        columns.append(column);
    return columns;
}

}  // namespace

ZOL_CString ZOL_System::toCString(ZOL_Serializable* object) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    ZOL_StringSerialization stream;
    stream.push(object);
    return stream.getData();
}

ZOL_WString ZOL_System::toString(ZOL_Serializable* object) {
    return ZOL_WString(toCString(object), ZOL_WString::ascii);
}

ZOL_CString ZOL_System::adjustBid(const ZOL_CString& text) {
    return text(text.last(',') + 1);
}

ZOL_CString ZOL_System::listToString(ZOL_List<ZOL_CString>& list) {
    ZOL_CString text;
    ZOL_UnsafeCollectionIterator<ZOL_CString> element(list);
    while (element())
        text.append(' ').append(element.peek());
    return text;
}

void ZOL_System::traceList(ZOL_List<ZOL_CString>& list) {
    ZOL_TRACE(APPLICATION_MIN, "\nTracing list:" << listToString(list));
}

void ZOL_System::traceMap(ZOL_Map<ZOL_CString, ZOL_CString, ZOL_ValHash<ZOL_CString>>& map) {
    ZOL_TRACE(APPLICATION_MIN, "\nTracing map:\n" << mapToString(map));
}

void ZOL_System::traceNestedArrayStringList(Matrix& matrix) {
    ZOL_TRACE(APPLICATION_MIN, "outString.data()=" << matrixToString(matrix));
}

void ZOL_System::parseStringMatrix(const ZOL_CString& text, const ZOL_CString& separator,
                                   Matrix& matrix, bool skipOtherLines) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CTokenizer lines(text);
    for (ZOL_CString line = lines("\n"); !line.isNull(); line = lines("\n")) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, line.data());
        if (skipOtherLines && !line.contains(separator))
            ZOL_TRACE(APPLICATION_MIN, "Ignoring current line");
        else
            matrix.append(columnsOf(line, separator));
    }
    traceNestedArrayStringList(matrix);
}
