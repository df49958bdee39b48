// The values that a template asks for by the name of a function.
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-number.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/base/zol-time.h"
#include "library/system/zol-system.h"
#include "report/xml/zol-ilvo-base64.h"
#include "report/zol-prereqhtmlreportgenerator.h"
#include "report/zol-reporticons.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-prereqhtmlreportgenerator";

// The scanner's overall results, and how the report shows them.
constexpr struct {
    const char* result;
    // getOverallResult goes from the result to this text, and getOverAllResultsIcon from this text
    // to the icon, so the texts have to differ from row to row.
    const char* status;
    const char* icon;
} RESULTS[] = {
    {"PASS", ZOL_PrereqHtmlReportGenerator::OUROVERALLPASS, ZOL_ICON_PASSED},
    {"WARNING", "Warning", ZOL_ICON_WARNING},
    {"FAIL", "Failed", ZOL_ICON_FAILED},
};

// Of the lines that are not empty.
ZOL_CString lineOfHeader(int number) {
    // Counts from 1: for 2 the loop skips one line, and the next one is returned.
    ZOL_CTokenizer lines(createHeader().toAscii());
    while (--number > 0)
        lines("\n");
    return lines("\n").trim();
}

ZOL_XmlToPrereqReport::Path path(const char* parent, const char* child) {
    ZOL_XmlToPrereqReport::Path path;
    path.append(parent);
    path.append(child);
    return path;
}

}  // namespace

struct ZOL_PrereqHtmlReportGenerator::Function {
    const char* name;
    ZOL_CString (ZOL_PrereqHtmlReportGenerator::*value)();
};

// What a template may call. A new function needs a row here and a method without parameters that
// returns its text.
const ZOL_PrereqHtmlReportGenerator::Function ZOL_PrereqHtmlReportGenerator::FUNCTIONS[] = {
    {"testFunction", &ZOL_PrereqHtmlReportGenerator::testFunction},
    {"getOverAllResultsIcon", &ZOL_PrereqHtmlReportGenerator::getOverAllResultsIcon},
    {"getOverAllResultsStatus", &ZOL_PrereqHtmlReportGenerator::getOverAllResultsStatus},
    {"getVersion", &ZOL_PrereqHtmlReportGenerator::getVersion},
    {"getBuild", &ZOL_PrereqHtmlReportGenerator::getBuild},
    {"getDate", &ZOL_PrereqHtmlReportGenerator::getDate},
    {"getHostName", &ZOL_PrereqHtmlReportGenerator::getHostName},
    {"getSummaryHeading", &ZOL_PrereqHtmlReportGenerator::getSummaryHeading},
    {"getNumberCritical", &ZOL_PrereqHtmlReportGenerator::getNumberCritical},
    {"getNumberPassed", &ZOL_PrereqHtmlReportGenerator::getNumberPassed},
    {"getNumberWarning", &ZOL_PrereqHtmlReportGenerator::getNumberWarning},
};

// The name may have the wildcards "*" and "?".
ZOL_CString ZOL_PrereqHtmlReportGenerator::callFunction(const ZOL_CString& name) {
    ZOL_OPERATION(APPLICATION_MIN);
    // "getLabel,6579" asks for the label 6579. The part before the comma is not looked at.
    const long comma = name.first(',');
    if (comma >= 0)
        return getLabel(name(comma + 1));
    // The first row that matches wins, so the order counts for wildcards: "getNumber*" gives
    // getNumberCritical. A name that matches no row gives an empty text.
    for (const Function& function : FUNCTIONS)
        if (ZOL_CString(function.name).match(name))
            return (this->*function.value)();
    return ZOL_CString();
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getLabel(const ZOL_CString& number) {
    ZOL_OPERATION(APPLICATION_MIN);
    // The number is read as decimal and names a message that takes no inserts.
    const ZOL_Number id(ZOL_System::atoUINT64(number.data(), 10));
    return ZOL_NlsWrapper_getMessageNoInserts(id).toAscii();
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getOverAllResultsIcon() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Depends on mOverallStatus, which getOverallResult sets while the files are opened. A status
    // that is in no row leaves the icon empty.
    std::string icon;
    for (const auto& row : RESULTS)
        if (mOverallStatus == row.status)
            Ilvo::ConvertStringToBase64(row.icon, icon);
    return ZOL_CString(icon.data());
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getVersion() {
    ZOL_OPERATION(APPLICATION_MIN);
    // "- abc 1.2 -" becomes "abc 1.2". A dash between blanks within the line goes too: "a - b"
    // becomes "a b".
    return lineOfHeader(2).replaceAll("- ", "").replaceAll(" -", "");
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getBuild() {
    ZOL_OPERATION(APPLICATION_MIN);
    return lineOfHeader(3);
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getDate() {
    ZOL_OPERATION(APPLICATION_MIN);
    // The end time that the command line object holds, not the moment at which the page is
    // written.
    return ZOL_Time(static_cast<long>(mCmdline.getEndTime())).asString("%c");
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getHostName() {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_System::getHostname();
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getSummaryHeading() {
    ZOL_OPERATION(APPLICATION_MIN);
    // The database name is escaped here because replaceNonXml inserts the heading as it is.
    return ZOL_NlsWrapper_getMessage(6579, "PREINST_LABEL_SUMMARY",
                                     toHtml(mCmdline.getDbName()).data())
        .toAscii();
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::getOverallResult() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Needs mXmlReport, so initXMLWrapper has to come first.
    const ZOL_CString result =
        mXmlReport->getXmlElementData(path("ResultSummary", "OverallResult"));
    // A result that is in no row leaves the status empty. initInputFile then does not take it for
    // a pass, and there is no icon.
    mOverallStatus = "";
    for (const auto& row : RESULTS)
        if (result == row.result)
            mOverallStatus = row.status;
    return mOverallStatus;
}

void ZOL_PrereqHtmlReportGenerator::countChecks() {
    // Runs before the template is handled, so the numbers are ready wherever the page asks for
    // them.
    ZOL_OPERATION(APPLICATION_MIN);
    mNumberPassed = countCheck("PASS");
    // Single checks are counted by "WARN", while the overall result in RESULTS is "WARNING".
    mNumberWarning = countCheck("WARN");
    mNumberCritical = countCheck("FAIL");
}

ZOL_CString ZOL_PrereqHtmlReportGenerator::countCheck(const char* result) {
    // Builds the same kind of tag that a template would hold, so that findElements does the
    // filtering: for FAIL the filter is "Result=FAIL".
    const auto element =
        findElements(ZOL_CString("resultXml:iter:Result=") + result +
                     "@DetailedResults:DetailedProductResultsElement:ResultElement");
    long count = 0;
    // findElements returns an empty handle after an error, and the count is then 0.
    while (element.isValid() && (*element)())
        ++count;
    return ZOL_System::toCString(count);
}
