#include "report/zol-logfiletoprereqreport.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <string_view>

#include "library/base/zol-directory.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-stacktracemark.h"
#include "report/zol-preregcheckxmllogwriter.h"
#include "report/zol-xmlchecklog.h"
#include "report/zol-xmltoprereqreport.h"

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

// Replaces the content of the log. Its directory may belong to the database owner, who must not
// lead root to another file by a link.
void rewrite(const ZOL_CString& path, std::size_t oldLength, std::string_view text) {
    const ZOL_Descriptor file = ZOL_openOutput(path, 0);
    int error = file.isValid() ? 0 : errno;
    // Room comes first, so that a full disk does not cost the log. NFS and others would have to
    // read what is there already, for which this descriptor is no good.
    if (error == 0 && text.length() > oldLength)
        error = ::posix_fallocate(file.get(), oldLength, text.length() - oldLength);
    for (std::size_t written = 0; error == 0 && written < text.length();) {
        const ssize_t count = ::write(file.get(), text.data() + written, text.length() - written);
        error = count == -1 ? errno : 0;
        written += count;
    }
    if (error == 0 && ::ftruncate(file.get(), text.length()) != 0)
        error = errno;
    if (error != 0)
        throw ZOL_FileIOException(path, error, ZOL_FileIOException::WRITE_FAILED);
}

// Whether "PXL", four digits, the letter and white space stand somewhere in the line.
bool hasIdentifier(const ZOL_CString& line, char severity) {
    constexpr std::string_view DIGITS = "0123456789";
    constexpr std::string_view PREFIX = "PXL";
    const std::string_view text(line.data(), line.length());
    for (auto at = text.find(PREFIX); at != text.npos; at = text.find(PREFIX, at + 1)) {
        const std::string_view behind = text.substr(at + PREFIX.length());
        if (behind.find_first_not_of(DIGITS) == 4 && behind[4] == severity &&
            behind.find_first_of(" \t\r\n", 5) == 5)
            return true;
    }
    return false;
}

}  // namespace

ZOL_LogfileToPrereqReport::ZOL_LogfileToPrereqReport(const ZOL_CString& pathToLogfile)
    : mPathToLogfile(pathToLogfile), mLogfile(pathToLogfile, "r") {}

ZOL_CString ZOL_LogfileToPrereqReport::parseLogfileXML() {
    ZOL_OPERATION(APPLICATION_MIN);
    addXMLHeader();
    const ZOL_XmlToPrereqReport log(mPathToLogfile);
    ZOL_XmlToPrereqReport::Path path;
    path.append(Writer::EL_CHECK_START);
    ZOL_CString summary(static_cast<unsigned long>(ZOL_File::getFileSize(mPathToLogfile)));
    const auto check = log.getXmlElementList(path);
    for (; !check->end(); ++*check) {
        const ZOL_CString name =
            log.getXmlElementAttributeFromListElement(check, Writer::ATR_PROPERTY_NAME);
        summary.append(name).append(": \n");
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

void ZOL_LogfileToPrereqReport::addXMLHeader() {
    ZOL_OPERATION(APPLICATION_MIN);
    mLogfile.seekToBegin();
    if (mLogfile.getLine().contains(ZOL_XML_DECLARATION))
        return;
    mLogfile.seekToBegin();
    const ZOL_CString log = mLogfile.readToEnd();
    rewrite(mPathToLogfile, log.length(), ZOL_makeDocument({log.data(), log.length()}));
}

ZOL_CString ZOL_LogfileToPrereqReport::parseLogfile() {
    ZOL_OPERATION(APPLICATION_MIN);
    // After a failure, lines without an identifier belong to it.
    enum { OUTSIDE, STARTED, DESCRIBED, FAILED } state = OUTSIDE;
    ZOL_CString summary;
    ZOL_CString name;
    mLogfile.seekToBegin();
    while (!mLogfile.eof()) {
        const ZOL_CString line = mLogfile.getLine().trim();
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
            if (state == STARTED) {
                addInfoMessageToHm(name, line);
                summary += "\ndescription of property: " + name + "\n" + line + "\n";
            }
            state = DESCRIBED;
        } else if (state == FAILED) {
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
    if (mDescriptions.insert(std::string(propertyName.data()) + '\0' + text.data()).second)
        mInfoMessages(propertyName, ZOL_MapCreationType::CREATE).append(text);
}

void ZOL_LogfileToPrereqReport::addErrorMessageToHm(const ZOL_CString& propertyName,
                                                    const ZOL_CString& text) {
    ZOL_OPERATION(APPLICATION_MIN);
    mErrorMessages(propertyName, ZOL_MapCreationType::CREATE).append(text);
}

ZOL_CString ZOL_LogfileToPrereqReport::getPropertyName(const ZOL_CString& line) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString text = line.trim();
    return text(text.last(' ') + 1).strip(ZOL_CString::both, '\'');
}

bool ZOL_LogfileToPrereqReport::isInfoMessage(const ZOL_CString& line) {
    return hasIdentifier(line, 'I');
}

bool ZOL_LogfileToPrereqReport::isErrorMessage(const ZOL_CString& line) {
    return hasIdentifier(line, 'E');
}

bool ZOL_LogfileToPrereqReport::isWarningMessage(const ZOL_CString& line) {
    return hasIdentifier(line, 'W');
}
