// Fills an HTML template with what the prerequisite scanner and the checks have found.
//
// The template lies beside the program: template_passed.html for a host that has passed, else
// template.html. KDR_TEMPLATE_NAME names another one. Report and scanner's result are result.html
// and result.xml in the directory KDR_OUTFILE, unless KDR_OUTPUT_FILENAME or
// KDR_XMLRESULTS_FILENAME name other files. What the checks said comes from the XML check log.
//
// In the template a tag between two "@@" stands for a value; it begins and ends on one line.
//
//     @@resultXml:once:data@ResultSummary:OverallResult@@   text at a path of the scanner's result;
//                                                           attribute: the path ends with its name
//     @@preUtil:once:error@kdr.fileSystemType@@             failures and warnings of a check;
//                                                           errorBlocks: each in a paragraph
//                                                           info: its descriptions
//                                                           question: without their identifiers
//     @@nonXml@getDate@@                                    one of the functions below
//     @@nonXml@label,6579@@                                 a text of the message catalogue
//
// This one repeats the element around it, up to the line that closes it, for each element of the
// scanner's result whose text at the path before the "@" has that value:
//
//     <li @@resultXml:iter:Result=FAIL@DetailedResults:ProductResults:ResultElement@@>
//     @@iter:once:data@PropertyName@@                       text at a path below that element
//     @@preUtil:once:error@PropertyName:@@                  of the check that this text names
//     </li>
#pragma once

#include "library/base/zol-cstring.h"
#include "library/base/zol-list.h"
#include "library/base/zol-msgstring.h"
#include "library/base/zol-onlypointer.h"
#include "library/system/zol-file.h"
#include "report/zol-logfiletoprereqreport.h"
#include "report/zol-xmltoprereqreport.h"

class ZOL_CheckerCmdline;

class ZOL_PrereqHtmlReportGenerator {
public:
    // The overall status for which there is a template of its own.
    static constexpr char OUROVERALLPASS[] = "Passed";

    explicit ZOL_PrereqHtmlReportGenerator(const ZOL_CheckerCmdline& cmdline);
    virtual ~ZOL_PrereqHtmlReportGenerator() {}
    ZOL_PrereqHtmlReportGenerator(const ZOL_PrereqHtmlReportGenerator&) = delete;
    ZOL_PrereqHtmlReportGenerator& operator=(const ZOL_PrereqHtmlReportGenerator&) = delete;

    // A missing or damaged file is a message in the default log and leaves the report empty. What
    // is wrong in the template is raised.
    void generateHtmlReport();

private:
    using Lines = ZOL_List<ZOL_CString>;
    using Path = ZOL_XmlToPrereqReport::Path;

    // False when a failure was reported.
    bool openFiles();
    void initOutputFile();
    void initXMLWrapper();
    void initLogWrapper();
    void initInputFile();
    ZOL_CString xmlLog() const;
    // An error in the default log.
    static void reportUnexpected(const ZOL_CString& text, int line);

    // The template language.
    Lines handleLines(const Lines& lines);
    // Takes the lines of the repeated element from the template.
    Lines handleIterator(const ZOL_CString& line, ZOL_UnsafeCollectionIterator<ZOL_CString>& next);
    void replaceOnce(ZOL_CString& line);
    void replaceNonXml(ZOL_CString& line);
    ZOL_CString replaceTag(const ZOL_CString& tag);
    ZOL_CString getXMLData(const ZOL_CString& tag);
    ZOL_CString getLogData(const ZOL_CString& tag);
    ZOL_CString getIterData(const Path& path);
    // The elements that an iterator tag names. None, after a message, when they have no parent.
    ZOL_XmlToPrereqReport::ElementList findElements(const ZOL_CString& tag);
    // Each between these two.
    static ZOL_CString concatenateLogMessages(const Lines& messages, const char* start,
                                              const char* end);
    // A value shows as it is: neither markup nor a tag of the template begins in it.
    static ZOL_CString toHtml(const ZOL_CString& value);

    // The values of function tags.
    struct Function;
    static const Function FUNCTIONS[];
    ZOL_CString callFunction(const ZOL_CString& name);
    static ZOL_CString getLabel(const ZOL_CString& number);
    ZOL_CString testFunction() { return "42"; }
    ZOL_CString getOverAllResultsIcon();
    ZOL_CString getOverAllResultsStatus() { return mOverallStatus; }
    ZOL_CString getVersion();
    ZOL_CString getBuild();
    ZOL_CString getDate();
    ZOL_CString getHostName();
    ZOL_CString getSummaryHeading();
    ZOL_CString getNumberCritical() { return mNumberCritical; }
    ZOL_CString getNumberPassed() { return mNumberPassed; }
    ZOL_CString getNumberWarning() { return mNumberWarning; }

    // Learned from the scanner's result, ahead of the template's lines.
    ZOL_CString getOverallResult();
    void countChecks();
    ZOL_CString countCheck(const char* result);

    const ZOL_CheckerCmdline& mCmdline;
    ZOL_OnlyPointer<ZOL_XmlToPrereqReport> mXmlReport;
    ZOL_OnlyPointer<ZOL_LogfileToPrereqReport> mLogReport;
    ZOL_File mTemplateFile;
    // The elements for which a part of the template is being repeated.
    ZOL_XmlToPrereqReport::ElementList mElementIterator;
    // Passed, Warning, Failed, or empty when the scanner gives none of its results.
    ZOL_CString mOverallStatus;
    ZOL_CString mNumberCritical;
    ZOL_CString mNumberPassed;
    ZOL_CString mNumberWarning;
};
