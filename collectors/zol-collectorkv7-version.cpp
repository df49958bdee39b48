#include "collectors/zol-collectorkv7.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-collectorkv7";

// What stands in front of the next quotation mark; the text goes on behind it. False without one.
bool takeToQuote(ZOL_CString& text, ZOL_CString& taken) {
    const long quote = text.first('"');
    if (quote < 0)
        return false;
    taken = text(0, quote);
    text = text(quote + 1);
    return true;
}

const char* startToken(const ZOL_CString& line) {
    for (const char* token : {"\"KV7 v", "\"KV7 V"})
        if (line.contains(token))
            return token;
    return nullptr;
}

// Everything between the words "KV7 v and the quotation mark that ends the sentence.
ZOL_CString versionSentence(const ZOL_CString& output) {
    const char* start = nullptr;
    ZOL_CString sentence;
    ZOL_CTokenizer lines(output);
    for (ZOL_CString line = lines("\n"); !line.isNull(); line = lines("\n")) {
        if (!start)
            start = startToken(line);
        if (!start)
            continue;
        sentence.append(line);
        if (line.contains("\"."))
            break;
    }
    return start ? sentence(sentence.index(start) + ZOL_CString(start).length()) : sentence;
}

// "9.7" or, with a fix pack, "9.7FP4". Empty when the tool has not told any.
ZOL_CString versionOf(const ZOL_CString& output) {
    ZOL_CString sentence = versionSentence(output);
    if (sentence.isNull())
        return "";
    const long pack = sentence.index("Pack");
    ZOL_CString packSentence = pack < 0 ? "" : sentence(pack);
    ZOL_CString version, level;
    if (!takeToQuote(sentence, version) || version.isNull() || pack < 0)
        return version;
    if (!takeToQuote(packSentence, level) || !takeToQuote(packSentence, level))
        return "";
    return level.isNull() ? version : version + "FP" + level;
}

}  // namespace

ZOL_CString ZOL_CollectorKv7::getDbVersion() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!mDatabaseVersionKnown) {
        const ZOL_CString output =
            ZOL_UserCommand("kv7level", mUser, ZOL_UserCommand::LANG_C).answer(1);
        mDatabaseVersion = versionOf(output);
        if (mDatabaseVersion.isNull())
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1220, "SYSTEM_COMMAND_NOT_SUCCESSFUL",
                                                          "kv7level", output.data()));
        mDatabaseVersionKnown = true;
    }
    return ZOL_CollectorApplication::getDbVersion();
}
