/*
 * Collects the messages of a check log by property name and returns a readable summary of them.
 * There are two ways in: parseLogfileXML has makeDocument turn a plain log into an XML document,
 * which also replaces the log on disk, and walks its elements; parseLogfile goes through the file
 * line by line as it stands. Both fill mInfoMessages and mErrorMessages, so one of them has to run
 * before the two getters have anything to give. Once the log is replaced, parseLogfile reads the
 * document instead of the plain lines.
 */
#include "report/zol-logfiletoprereqreport.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <sstream>
#include <string_view>
#include <utility>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-stacktracemark.h"
#include "report/zol-preregcheckxmllogwriter.h"
#include "report/zol-xmlchecklog.h"
#include "report/zol-xmltoprereqreport.h"
#include "run/zol-openlog.h"

namespace {

constexpr char SOURCE[] = "zol-logfiletoprereqreport";

using Writer = ZOL_PreRegCheckXmlLogWriter;

// Calls the function with the text of each child of that name.
template <class Function>
void forEachText(const ZOL_XmlToPrereqReport& log, const ZOL_XmlToPrereqReport::ElementList& check,
                 const char* name, Function function) {
    ZOL_XmlToPrereqReport::Path path;
    path.append(name);
    const auto text = log.getXmlElementListfromList(check, path);
    for (; !text->end(); ++*text)
        function(log.getXmlElementDataFromList(text));
}

// Whether "PXL", four digits, the letter and white space stand somewhere in the line.
bool hasIdentifier(const ZOL_CString& line, char severity) {
    constexpr std::string_view DIGITS = "0123456789";
    constexpr std::string_view PREFIX = "PXL";
    const std::string_view text(line.data(), line.length());
    for (auto at = text.find(PREFIX); at != text.npos; at = text.find(PREFIX, at + 1)) {
        const std::string_view behind = text.substr(at + PREFIX.length());
        // In "PXL1234E text" the part behind the prefix is "1234E text": its first non-digit is at
        // 4, and the first white space from 5 on is at 5. "PXL12345E " fails, as its first
        // non-digit is at 5. The first test also ensures that there is a character at 4 before it
        // is read.
        if (behind.find_first_not_of(DIGITS) == 4 && behind[4] == severity &&
            behind.find_first_of(" \t\r\n", 5) == 5)
            return true;
    }
    return false;
}

bool writeWhole(const ZOL_Descriptor& file, std::string_view text) {
    std::size_t written = 0;
    while (written < text.length()) {
        const ssize_t count =
            ::pwrite(file.get(), text.data() + written, text.length() - written, written);
        if (count < 0)
            return false;
        written += count;
    }
    // Comes last, so that what remains of a longer old content is cut off only once the new text
    // is complete.
    return ::ftruncate(file.get(), text.length()) == 0;
}

}  // namespace

ZOL_LogfileToPrereqReport::ZOL_LogfileToPrereqReport(const ZOL_CString& pathToLogfile,
                                                     unsigned int databaseOwner)
    : mPathToLogfile(pathToLogfile), mLogfile(ZOL_openWrittenLog(pathToLogfile, databaseOwner)) {}

// A file that is nothing but zeros can be larger than the memory.
std::string ZOL_LogfileToPrereqReport::readLog() const {
    std::string log;
    char part[65536];
    // Reads at the offset that the log has reached, not at the file position of the descriptor, so
    // every call of the method starts at the beginning of the file. A length of 0 is the end.
    while (const ssize_t length = ::pread(mLogfile.get(), part, sizeof part, log.length())) {
        if (length < 0)
            throw ZOL_FileIOException(mPathToLogfile, errno, ZOL_FileIOException::READ_FAILED);
        if (std::memchr(part, '\0', length))
            throw cTextException("%s: The file is damaged, it holds a zero byte.",
                                 mPathToLogfile.data());
        log.append(part, length);
    }
    return log;
}

std::string ZOL_LogfileToPrereqReport::makeDocument() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Lives until the method returns and so spans the reading, the test and the rewriting. Created
    // any later, it would leave the reading outside.
    const ZOL_CheckLogTurn turn(mLogfile.get());
    std::string log = readLog();
    if (ZOL_isDocument(log))
        return log;
    std::string document = ZOL_makeDocument(log);
    // Opened without O_TRUNC, so the old content stays until it is overwritten, and without
    // O_APPEND, with which pwrite on Linux ignores its offset.
    const ZOL_Descriptor file(::open(mLogfile.path().data(), O_WRONLY | O_CLOEXEC));
    if (!file.isValid())
        throw ZOL_FileIOException(mPathToLogfile, errno, ZOL_FileIOException::OPEN_FAILED);
    if (!writeWhole(file, document)) {
        // Kept first, because putting the log back can change errno. The caller learns of the
        // first error, whatever becomes of the second write.
        const int error = errno;
        writeWhole(file, log);
        throw ZOL_FileIOException(mPathToLogfile, error, ZOL_FileIOException::WRITE_FAILED);
    }
    return document;
}

ZOL_CString ZOL_LogfileToPrereqReport::parseLogfileXML() {
    ZOL_OPERATION(APPLICATION_MIN);
    std::string document = makeDocument();
    // The length has to be taken before the document is moved into the parser.
    ZOL_CString summary(document.length());
    ZOL_XmlToPrereqReport log;
    log.parseText(std::move(document));
    ZOL_XmlToPrereqReport::Path path;
    path.append(Writer::EL_CHECK_START);
    const auto check = log.getXmlElementList(path);
    for (; !check->end(); ++*check) {
        const ZOL_CString name =
            log.getXmlElementAttributeFromListElement(check, Writer::ATR_PROPERTY_NAME);
        summary.append(name).append(": \n");
        // Errors and warnings go into the same lists and into the summary, all errors of a check
        // before its warnings. Descriptions are collected but stay out of the summary.
        const auto addFailure = [&](const ZOL_CString& text) {
            addErrorMessageToHm(name, text);
            summary.append(text).append("\n");
        };
        forEachText(log, check, Writer::EL_CHECK_ERROR, addFailure);
        forEachText(log, check, Writer::EL_CHECK_WARNING, addFailure);
        forEachText(log, check, Writer::EL_CHECK_DESCRIPTION,
                    [&](const ZOL_CString& text) { addInfoMessageToHm(name, text); });
        summary.append("\n");
    }
    return summary;
}

ZOL_CString ZOL_LogfileToPrereqReport::parseLogfile() {
    ZOL_OPERATION(APPLICATION_MIN);
    // After a failure, lines without an identifier belong to it.
    enum { OUTSIDE, STARTED, DESCRIBED, FAILED } state = OUTSIDE;
    ZOL_CString summary;
    ZOL_CString name;
    std::istringstream log(readLog());
    for (std::string text; std::getline(log, text);) {
        const ZOL_CString line = ZOL_CString(text.data()).trim();
        // Tested before the state, so the next property also ends one that had no completing line.
        if (line.contains(Writer::PROPRTY_MESSAGE)) {
            name = getPropertyName(line);
            state = STARTED;
        } else if (state == OUTSIDE) {
            continue;
        } else if (line.contains(Writer::COMPLETING_CHECK_MESSAGE)) {
            state = OUTSIDE;
        } else if (isErrorMessage(line) || isWarningMessage(line)) {
            addErrorMessageToHm(name, line);
            summary += "\n Error of property: " + name + ":" + line + "\n";
            state = FAILED;
        } else if (isInfoMessage(line)) {
            // Only an info line that comes before any failure or other info line of the property
            // is kept as its description. One behind a failure still changes the state, so the
            // lines after it no longer join that failure.
            if (state == STARTED) {
                addInfoMessageToHm(name, line);
                summary += "\ndescription of property: " + name + "\n" + line + "\n";
            }
            state = DESCRIBED;
        } else if (state == FAILED) {
            // The entry exists, because FAILED is set only after a message was added under this
            // name. "PXL1234E Low memory" followed by "4 GB needed" becomes one message of two
            // lines.
            mErrorMessages.peekValue(name)->last().append("\n").append(line);
            summary.append(line).append("\n");
        }
    }
    return summary;
}

ZOL_List<ZOL_CString> ZOL_LogfileToPrereqReport::getInfoMessageToCheck(
    const ZOL_CString& propertyName) const {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_List<ZOL_CString> texts;
    mInfoMessages.findValue(propertyName, texts);
    return texts;
}

ZOL_List<ZOL_CString> ZOL_LogfileToPrereqReport::getErrorAndWarningMessageToCheck(
    const ZOL_CString& propertyName) const {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_List<ZOL_CString> texts;
    mErrorMessages.findValue(propertyName, texts);
    return texts;
}

void ZOL_LogfileToPrereqReport::addInfoMessageToHm(const ZOL_CString& propertyName,
                                                   const ZOL_CString& text) {
    ZOL_OPERATION(APPLICATION_MIN);
    // A description is kept once for each property, however often it is parsed. The zero byte
    // cannot occur in either part, so it keeps the name "ab" with the text "c" apart from "a" with
    // "bc".
    if (mDescriptions.insert(std::string(propertyName.data()) + '\0' + text.data()).second)
        mInfoMessages(propertyName, ZOL_MapCreationType::CREATE).append(text);
}

void ZOL_LogfileToPrereqReport::addErrorMessageToHm(const ZOL_CString& propertyName,
                                                    const ZOL_CString& text) {
    ZOL_OPERATION(APPLICATION_MIN);
    // Repeated failures are all kept, so parsing the same log twice lists them twice.
    mErrorMessages(propertyName, ZOL_MapCreationType::CREATE).append(text);
}

ZOL_CString ZOL_LogfileToPrereqReport::getPropertyName(const ZOL_CString& line) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString text = line.trim();
    // The name is the last word without its quotes: "Checking property 'swap'" gives swap. Without
    // the trim, a trailing blank would count as the last one and leave nothing behind it.
    return text(text.last(' ') + 1).strip(ZOL_CString::both, '\'');
}

// The three tests differ only in the letter. A line with several identifiers can pass more than
// one of them; parseLogfile asks for errors and warnings first, so there it counts as a failure.
bool ZOL_LogfileToPrereqReport::isInfoMessage(const ZOL_CString& line) {
    return hasIdentifier(line, 'I');
}

bool ZOL_LogfileToPrereqReport::isErrorMessage(const ZOL_CString& line) {
    return hasIdentifier(line, 'E');
}

bool ZOL_LogfileToPrereqReport::isWarningMessage(const ZOL_CString& line) {
    return hasIdentifier(line, 'W');
}
