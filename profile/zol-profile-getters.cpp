// The values of a profile as texts, numbers, files and commands.
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/system/zol-system.h"
#include "profile/zol-profile.h"

namespace {

// What getFileNameProperty demands.
enum { MUST_EXIST = 1, DIRECTORY_MUST_EXIST = 2 };

ZOL_CString nameOf(ZOL_File::Type type) {
    if (type == ZOL_File::TYPE_FILE)
        return ZOL_NlsWrapper_getMessage(8346, "HVT8346X").toAscii();
    if (type == ZOL_File::TYPE_DIRECTORY)
        return ZOL_NlsWrapper_getMessage(8347, "HVT8347X").toAscii();
    return ZOL_NlsWrapper_getMessage(8348, "HVT8348X").toAscii();
}

void assertExists(const ZOL_CString& key, const ZOL_CString& path, ZOL_File::Type type) {
    if (!ZOL_File::exists(path, type))
        ZOL_Profile::throwNoSuchFile(key, path, type);
}

// From 2^63 on numbers count as negative, as they always have: a profile with one goes on working.
long toNumber(const ZOL_CString& key, const ZOL_CString& value) {
    try {
        if (ZOL_System::isDecimal(value))
            return ZOL_System::atoUINT64(value.data(), 10);
    } catch (const ZOL_ErrnoException&) {
        // Beyond all numbers.
    }
    throw ZOL_IllegalAccessException(ZOL_NlsWrapper_getMessage(8368, "HVT8368E", key.data()) +
                                     ZOL_Profile::describeValue(key, value) +
                                     ZOL_Profile::describeAllowed("0, 1, 2 ..."));
}

}  // namespace

ZOL_CString ZOL_Profile::getSingleProperty(const ZOL_CString& key, bool keepCase) {
    const Values values = getSinglePropertyForMultiKey(key, keepCase);
    if (values.entries() > 1)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8306, "HVT8306E", key.data()));
    return values.first();
}

long ZOL_Profile::getDecimalProperty(const ZOL_CString& key, long min, long max) {
    const long number = toNumber(key, getSingleProperty(key, true));
    if (number >= min && number <= max)
        return number;
    const long bound = number < min ? min : max;
    ZOL_DefaultLog::writeWarning(
        ZOL_NlsWrapper_getMessage(1003, "HVT1003W", key.data(), static_cast<int>(min),
                                  static_cast<int>(max), static_cast<int>(bound)));
    return bound;
}

long ZOL_Profile::getDecimalProperty(const ZOL_CString& key, long min, long max,
                                     long defaultValue) {
    const bool hasValue = hasProperty(key) && peekProperties(key, true)();
    return hasValue ? getDecimalProperty(key, min, max) : defaultValue;
}

ZOL_CString ZOL_Profile::getFileNameProperty(const ZOL_CString& key, ZOL_File::Type type, int mode,
                                             const ZOL_CString& placeholder,
                                             const ZOL_CString& replacement) {
    ZOL_CString path = getSingleProperty(key, true);
    if (!placeholder.isNull())
        path = path.replaceAll(placeholder, replacement);
    if (path.first('/') != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8332, "HVT8332E", key.data()) +
                            describeValue(key, path));
    path = ZOL_System::normalizeFileName(path);
    if (mode == MUST_EXIST)
        assertExists(key, path, type);
    const ZOL_CString directory = ZOL_System::dirname(path);
    if (mode == DIRECTORY_MUST_EXIST && !ZOL_File::exists(directory, ZOL_File::TYPE_DIRECTORY))
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(8312, "HVT8312E", key.data(), path.data(), directory.data()));
    return path;
}

ZOL_CString ZOL_Profile::getCommandProperty(const ZOL_CString& key) {
    ValueIterator value = peekProperties(key, true);
    if (!value())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8309, "HVT8309E", key.data()));
    ZOL_CString command = value.peek();
    assertExists(key, command, ZOL_File::TYPE_FILE);
    while (value())
        command += " " + value.peek();
    return command;
}

bool ZOL_Profile::isWord(const ZOL_CString& text, const ZOL_CString& word) {
    return text.compareTo(word, ZOL_CString::ignoreCase) == 0;
}

int ZOL_Profile::findWord(const char* const* words, const ZOL_CString& text) {
    for (int i = 0; words[i]; ++i)
        if (isWord(text, words[i]))
            return i;
    return -1;
}

int ZOL_Profile::findOption(const char* const* words, const ZOL_CString& key,
                            const ZOL_CString& value) {
    const int place = findWord(words, value);
    if (place < 0)
        throw ZOL_Exception(describeBadValue(key, value) + describeAllowed(words));
    return place;
}

ZOL_MsgString ZOL_Profile::describeBadValue(const ZOL_CString& key, const ZOL_CString& value,
                                            const ZOL_CString& allowed) {
    return ZOL_NlsWrapper_getMessage(8327, "HVT8327E", key.data(), value.data()) +
           describeAllowed(allowed);
}

void ZOL_Profile::throwBadValue(const ZOL_CString& key, const ZOL_CString& value,
                                const ZOL_CString& allowed) {
    throw ZOL_Exception(describeBadValue(key, value, allowed));
}

void ZOL_Profile::throwNoSuchFile(const ZOL_CString& key, const ZOL_CString& path,
                                  ZOL_File::Type type) {
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8345, "HVT8345E", key.data(), path.data(),
                                                  ::nameOf(type).data()));
}

ZOL_WString ZOL_Profile::describeValue(const ZOL_CString& key, const ZOL_CString& value) {
    return ZOL_NlsWrapper_getMessage(8274, "PROFILE_STATEMENT", key.data(), value.data());
}

ZOL_WString ZOL_Profile::describeAllowed(const ZOL_CString& allowed) {
    if (allowed.isNull())
        return {};
    return ZOL_NlsWrapper_getMessage(8328, "ALLOWED_VALUES") +
           ZOL_WString(allowed + "\n", ZOL_WString::ascii);
}

ZOL_WString ZOL_Profile::describeAllowed(const char* const* words) {
    Values list;
    while (*words)
        list.append(*words++);
    return describeAllowed(list);
}

ZOL_WString ZOL_Profile::describeAllowed(const Values& words) {
    ZOL_CString text;
    for (ValueIterator word(words); word();)
        text += (text.isNull() ? "" : ", ") + word.peek();
    return describeAllowed(text);
}
