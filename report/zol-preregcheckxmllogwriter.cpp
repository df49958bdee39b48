/*
 * Gathers the messages of a check as lines of XML and hands them to the file with one fwrite when
 * the check ends. writeInfo moves mElementState from no element, through awaiting a description,
 * to described and back; writeWarning and writeError add elements only in the described state. The
 * lines collect in mCheck until writeCheck takes them, either at the end message or from the
 * destructor.
 */
#include "report/zol-preregcheckxmllogwriter.h"

#include <cerrno>
#include <utility>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-defaulttrace.h"
#include "library/base/zol-errnoexception.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"
#include "report/zol-msgcontextprereqchecker.h"
#include "report/zol-xmlchecklog.h"

namespace {

constexpr char SOURCE[] = "zol-preregcheckxmllogwriter";

// name="value"
ZOL_CString attribute(const char* name, const ZOL_CString& value) {
    return ZOL_CString(name) + "=\"" + value + "\"";
}

}  // namespace

// Without a buffer the stream passes on each text as a whole.
ZOL_PreRegCheckXmlLogWriter::ZOL_PreRegCheckXmlLogWriter(const ZOL_WString& prefix,
                                                         unsigned long digits, std::FILE* xmlFile)
    : ZOL_FileLogWriter(prefix, digits, xmlFile, nullptr) {
    // setvbuf has to come before any other use of the stream. A null file is accepted here;
    // writeCheck then drops what was gathered.
    if (xmlFile)
        std::setvbuf(xmlFile, nullptr, _IONBF, 0);
}

void ZOL_PreRegCheckXmlLogWriter::writeInfo(const ZOL_MsgString& message) {
    mContainsInfo = true;
    switch (mElementState) {
        case NO_ELEMENT:
            // A start message without a context opens nothing, since the partition and the
            // property name come from the context.
            if (message.getContextWithinOneProcess() && message.toAscii().contains(PROPRTY_MESSAGE))
                openCheck(message);
            break;
        case AWAITS_DESCRIPTION:
            // Whatever information comes next becomes the description; its identifier is not
            // looked at.
            writeElement(EL_CHECK_DESCRIPTION, message);
            mElementState = IS_DESCRIBED;
            break;
        case IS_DESCRIBED:
            // Other information within a described check is not recorded.
            if (message.toAscii().contains(COMPLETING_CHECK_MESSAGE)) {
                writeLine(ZOL_CString("</") + EL_CHECK_START + ">");
                writeCheck();
                mElementState = NO_ELEMENT;
            }
            break;
    }
}

void ZOL_PreRegCheckXmlLogWriter::writeWarning(const ZOL_MsgString& message) {
    mContainsWarning = true;
    // The flag is set for each warning, but the element is written only within a described check.
    if (mElementState == IS_DESCRIBED)
        writeElement(EL_CHECK_WARNING, message);
}

void ZOL_PreRegCheckXmlLogWriter::writeError(const ZOL_MsgString& message) {
    mContainsError = true;
    if (mElementState == IS_DESCRIBED)
        writeElement(EL_CHECK_ERROR, message);
}

void ZOL_PreRegCheckXmlLogWriter::openCheck(const ZOL_MsgString& message) {
    int partition = 0;
    ZOL_CString property;
    // A context of another class leaves the values as they start out: partition 0 and a name
    // without text.
    getMsgContext(message.getContextWithinOneProcess(), partition, property);
    writeLine(ZOL_CString("<") + EL_CHECK_START + " " +
              attribute(ATR_PARTITION_NR, ZOL_System::toCString(partition)) + " " +
              attribute(ATR_PROPERTY_NAME, property) + " >");
    mElementState = AWAITS_DESCRIPTION;
}

void ZOL_PreRegCheckXmlLogWriter::writeElement(const char* name, const ZOL_MsgString& message) {
    int partition = 0;
    ZOL_CString property;
    getMsgContext(message.getContextWithinOneProcess(), partition, property);
    ZOL_CString text = message.toAscii().trim();
    // The text "a<b" becomes "a ( b", so it cannot open or close an element of the log.
    removeForbiddenChars(text);
    writeLine(ZOL_CString("<") + name + " " +
              attribute(ATR_PARTITION_NR, ZOL_System::toCString(partition)) + " >" + text + "</" +
              name + ">");
}

void ZOL_PreRegCheckXmlLogWriter::writeLine(const ZOL_CString& line) {
    mCheck.append(line.data(), line.length()).append("\n");
}

void ZOL_PreRegCheckXmlLogWriter::writeCheck() {
    // Emptied before the write, so that the destructor does not write a check again after a
    // failure.
    const std::string check = std::exchange(mCheck, "");
    if (!pLogFile || check.empty())
        return;
    const ZOL_CheckLogTurn turn(fileno(pLogFile));
    // A complete write returns here without touching the flag. A short one sets it, and returns
    // here from the second failure on.
    if (std::fwrite(check.data(), 1, check.length(), pLogFile) == check.length() ||
        std::exchange(mIsFailureTold, true))
        return;
    // Kept at once, because the calls that look up the file's name may change errno.
    const int error = errno;
    const ZOL_CString log = ZOL_File::symLink(ZOL_Descriptor::pathOf(fileno(pLogFile)));
    ZOL_DefaultLog::writeError(
        ZOL_FileIOException(log, error, ZOL_FileIOException::WRITE_FAILED).getMessage());
}

void ZOL_PreRegCheckXmlLogWriter::removeForbiddenChars(ZOL_CString& text) {
    text = text.replaceAll(FORBIDDEN_XML_LESS, " ( ").replaceAll(FORBIDDEN_XML_GREATER, " ) ");
}

void ZOL_PreRegCheckXmlLogWriter::getMsgContext(const ZOL_MsgContext* context, int& partitionNumber,
                                                ZOL_CString& propertyName) {
    const auto* check = ZOL_MsgContextPrereqChecker::cast(context, SOURCE, __LINE__);
    if (!check)
        return;
    partitionNumber = check->getPartitionNumber();
    propertyName = check->getPropertyName();
}
