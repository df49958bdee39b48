/*
 * Puts the elements of a log under one root element: first those that an earlier report has
 * wrapped, then those appended behind them. The text is divided at each start of a check, so a
 * broken check cannot swallow the next one. Each piece loses a half-written tag, has its stray "&"
 * escaped and gets the end tags it lacks. These functions work on text alone and take no lock;
 * that is left to ZOL_CheckLogTurn.
 */
#include "report/zol-xmlchecklog.h"

#include <sys/file.h>

#include <algorithm>
#include <iterator>

#include "library/system/zol-descriptor.h"
#include "report/zol-preregcheckxmllogwriter.h"

namespace {

using Writer = ZOL_PreRegCheckXmlLogWriter;

constexpr char DECLARATION[] = "<?xml version=\"1.0\" encoding=\"UTF-8\" ?>";
const std::string DOCUMENT_START = DECLARATION + std::string("\n<") + Writer::EL_CHECK_ROOT + ">\n";
const std::string DOCUMENT_END = std::string("</") + Writer::EL_CHECK_ROOT + ">\n";
const std::string START = std::string("<") + Writer::EL_CHECK_START + " ";
const std::string END = std::string("</") + Writer::EL_CHECK_START + ">";

bool startsWith(std::string_view text, std::string_view start) {
    return text.substr(0, start.length()) == start;
}

bool startsWithReference(std::string_view text) {
    constexpr std::string_view NAMED[] = {"&amp;", "&lt;", "&gt;", "&quot;"};
    if (startsWith(text, "&#")) {
        const std::size_t end = text.find_first_not_of("0123456789", 2);
        // In "&#38;" end is 4, in "&#;" it is 2, for want of a digit. In "&#38" it is npos, which
        // also exceeds 2, hence the test against the length.
        return end > 2 && end < text.length() && text[end] == ';';
    }
    return std::any_of(std::begin(NAMED), std::end(NAMED),
                       [&](std::string_view name) { return startsWith(text, name); });
}

// Of a reference only the "&" is handled here, the rest follows as plain text: "a & b &lt;"
// becomes "a &amp; b &lt;". A second pass changes nothing more.
void append(std::string& document, std::string_view text) {
    for (std::size_t next; (next = text.find('&')) != text.npos; text.remove_prefix(next + 1)) {
        document += text.substr(0, next);
        document += startsWithReference(text.substr(next)) ? "&" : "&amp;";
    }
    document += text;
}

// The end tags that a broken check lacks. Its texts hold no "<".
std::string missingTags(std::string_view check) {
    if (!startsWith(check, START) || check.find(END) != check.npos)
        return "";
    // The last tag shows what is still open: after an end tag or the check's own start tag only
    // the check, after another start tag that element too.
    const std::string_view last = check.substr(check.rfind('<') + 1);
    if (last[0] == '/' || startsWith(last, Writer::EL_CHECK_START))
        return END + "\n";
    return "</" + std::string(last.substr(0, last.find(' '))) + ">\n" + END + "\n";
}

void appendCheck(std::string& document, std::string_view check) {
    // A tag without its ">" goes as a whole. If it was the check's own start tag, nothing is left
    // and missingTags adds nothing.
    const std::size_t lastTag = check.rfind('<');
    if (lastTag != check.npos && check.find('>', lastTag) == check.npos)
        check = check.substr(0, lastTag);
    append(document, check);
    document += missingTags(check);
}

void appendChecks(std::string& document, std::string_view checks) {
    while (!checks.empty()) {
        // The search starts at 1 because the rest may begin with START itself; a find at 0 would
        // take an empty piece for ever.
        const std::size_t next = std::min(checks.find(START, 1), checks.length());
        appendCheck(document, checks.substr(0, next));
        checks.remove_prefix(next);
    }
}

}  // namespace

bool ZOL_isDocument(std::string_view log) {
    // The first end of the root element must also end the log, so one appended check makes this
    // false.
    return startsWith(log, DECLARATION) &&
           (!startsWith(log, DOCUMENT_START) ||
            log.find(DOCUMENT_END) == log.length() - DOCUMENT_END.length());
}

std::string ZOL_makeDocument(std::string_view log) {
    std::string document = DOCUMENT_START;
    document.reserve(log.length() + log.length() / 8);
    if (startsWith(log, DOCUMENT_START)) {
        const std::size_t end = std::min(log.find(DOCUMENT_END), log.length());
        appendChecks(document, log.substr(0, end).substr(DOCUMENT_START.length()));
        // Without DOCUMENT_END, end is the whole length; the capped sum then leaves nothing for
        // the second appendChecks.
        log.remove_prefix(std::min(end + DOCUMENT_END.length(), log.length()));
    }
    appendChecks(document, log);
    return document + DOCUMENT_END;
}

ZOL_CheckLogTurn::ZOL_CheckLogTurn(int log) : mLog(log) {
    ZOL_Descriptor::lock(mLog, 1);
}

// The lock belongs to the open file, not to this object, and would last as long as the descriptor
// stays open.
ZOL_CheckLogTurn::~ZOL_CheckLogTurn() {
    ::flock(mLog, LOCK_UN);
}
