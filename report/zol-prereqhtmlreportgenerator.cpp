/*
 * Makes the HTML report from a template, the scanner's XML results and the XML check log.
 * generateHtmlReport lets openFiles prepare the output, the results, the log and the template,
 * then counts the results, expands the template with handleLines and writes the page as UTF-8. The
 * order in openFiles matters: choosing the template needs the overall result, which comes from the
 * parsed results. Failures while opening are logged and end the work without a page; those of the
 * later steps mostly reach the caller as exceptions.
 */
#include "report/zol-prereqhtmlreportgenerator.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-replacedfile.h"
#include "library/system/zol-system.h"
#include "library/system/zol-trustedfile.h"
#include "library/system/zol-uidguard.h"
#include "report/zol-utf8.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-prereqhtmlreportgenerator";
constexpr char XMLLOGSUFFIX[] = "XML";

// The file that the variable names, or the one in the output directory.
ZOL_CString pathOf(const ZOL_CString& variable, const char* name) {
    // The variable wins over the directory. With KDR_OUTFILE set to "/out" and no variable for the
    // name, the report is "/out/result.html". With neither there is an exception.
    if (ZOL_System::hasenv(variable))
        return ZOL_System::getenv(variable);
    const ZOL_CString directory = ZOL_System::getenv(ZOL_CString("KDR_OUTFILE"));
    if (directory.isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6583, "NO_DIRECTORY_FOR_REPORT"));
    return directory + "/" + name;
}

ZOL_CString reportPath() {
    return pathOf("KDR_OUTPUT_FILENAME", "result.html");
}

ZOL_CString scannerResult() {
    return pathOf("KDR_XMLRESULTS_FILENAME", "result.xml");
}

}  // namespace

ZOL_PrereqHtmlReportGenerator::ZOL_PrereqHtmlReportGenerator(const ZOL_CheckerCmdline& cmdline)
    : mCmdline(cmdline) {}

void ZOL_PrereqHtmlReportGenerator::generateHtmlReport() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Whoever has started the program chooses the files.
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    // The reason is in the default log by then.
    if (!openFiles())
        return;
    Lines lines;
    while (!mTemplateFile.eof())
        lines.append(mTemplateFile.getLine());
    // An empty page would pass for a report.
    if (lines.isEmpty() || lines.first().isNull())
        throw ZOL_IllegalParameterException(mTemplateFile.getFileName(), "a template", SOURCE,
                                            __LINE__);
    countChecks();
    // The whole page is built before the output is opened for it, so a template line that is
    // refused leaves no half-written report.
    const Lines report = handleLines(lines);
    ZOL_UnsafeCollectionIterator<ZOL_CString> line(report);
    ZOL_ReplacedFile page(reportPath());
    while (line())
        page.write(ZOL_toUtf8(line.peek()));
    page.close();
}

bool ZOL_PrereqHtmlReportGenerator::openFiles() {
    ZOL_OPERATION(APPLICATION_MIN);
    try {
        initOutputFile();
        initXMLWrapper();
        initLogWrapper();
        initInputFile();
        return true;
    } catch (const ZOL_Exception& e) {
        ZOL_DefaultLog::writeError(e.getMessage());
    } catch (const cTextException& e) {
        // Some of these texts name the file, all of them the place in it.
        const ZOL_CString text = ZOL_CString(e.what()).trim();
        // mXmlReport is set only after the results have been parsed. Until then an error belongs
        // to them, afterwards to the check log.
        const ZOL_CString file = mXmlReport.isValid() ? xmlLog() : scannerResult();
        // A text "12: bad" gets the file's name and a colon in front; one that already names the
        // file stays as it is.
        reportUnexpected("cTextException: " + (text.contains(file) ? text : file + ":" + text),
                         __LINE__);
    } catch (...) {
        reportUnexpected("(...)", __LINE__);
    }
    return false;
}

void ZOL_PrereqHtmlReportGenerator::reportUnexpected(const ZOL_CString& text, int line) {
    ZOL_DefaultLog::writeError(
        ZOL_UnknownException(ZOL_WString(text, ZOL_WString::ascii), SOURCE, line).getMessage());
}

// Emptied first: no older report passes for this one. The directory may belong to the database
// owner, who must not lead root to another file by a link.
void ZOL_PrereqHtmlReportGenerator::initOutputFile() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString path = reportPath();
    // The descriptor is not kept: opening with O_TRUNC is all that is needed here, and
    // generateHtmlReport opens the page by itself later.
    if (!ZOL_openOutput(path, O_CREAT | O_TRUNC).isValid())
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
}

void ZOL_PrereqHtmlReportGenerator::initXMLWrapper() {
    ZOL_OPERATION(APPLICATION_MIN);
    using Rule = ZOL_TrustRule;
    const ZOL_CString results = scannerResult();
    const ZOL_FilePlace place = ZOL_findPlaceOf(results);
    const ZOL_Descriptor file = ZOL_openInput(place);
    // Whoever starts the checks may have written it, but must not have given it this name.
    int allowances = Rule::ANY_OWNER | Rule::OTHERS_MAY_WRITE;
    // A second name is allowed only in a directory that passes ZOL_isRootsOwn; elsewhere the
    // allowance is left out.
    if (file.isValid() && ZOL_isRootsOwn(place.directory))
        allowances |= Rule::SECOND_NAME;
    // The message takes its reason from errno, so no other call should come between opening,
    // checking and this.
    if (!ZOL_isTrusted(file, {{}, allowances}))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6584, "NO_RESULTS_FOR_REPORT", results.data(),
                                                      errno, zol_errno_text(errno).data()));
    try {
        // The path comes from the descriptor that was checked, not from the name, so that the
        // parser reads that same file.
        mXmlReport = new ZOL_XmlToPrereqReport(file.path());
    } catch (const cTextException& e) {
        // Readers know the file by its name.
        const ZOL_CString text = e.what(), path = file.path() + ":";
        // Only a leading path is cut off: with the path "P", "P:12: bad" becomes "12: bad", and
        // openFiles puts the known name in front. The "%s" keeps percent signs in the text from
        // being read as a format.
        throw cTextException("%s", text(text.index(path) == 0 ? path.length() : 0).data());
    }
}

void ZOL_PrereqHtmlReportGenerator::initLogWrapper() {
    ZOL_OPERATION(APPLICATION_MIN);
    mLogReport = new ZOL_LogfileToPrereqReport(xmlLog(), mCmdline.getUserId());
    // Has to be done before the template is handled, because getLogData takes its messages from
    // this object.
    mLogReport->parseLogfileXML();
}

void ZOL_PrereqHtmlReportGenerator::initInputFile() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Called even when the variable names the template, because it also sets mOverallStatus, which
    // the icon needs.
    const bool isPassed = getOverallResult() == OUROVERALLPASS;
    const ZOL_CString variable = "KDR_TEMPLATE_NAME";
    mTemplateFile.open(ZOL_System::hasenv(variable)
                           ? ZOL_System::getenv(variable)
                           : ZOL_System::dirname(mCmdline.getExecutable()) +
                                 (isPassed ? "/template_passed.html" : "/template.html"),
                       "r", false);
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::xmlLog() const {
    // The suffix follows the name directly: "check.log" gives "check.logXML".
    return mCmdline.getLogFile() + XMLLOGSUFFIX;
}
