// What the checks of earlier runs have told, by property name: their descriptions, and their
// failures and warnings. It comes from the XML check log, or from the plain log of the same runs.
//
// A property that no check has reported on has empty lists.
#pragma once

#include <string>
#include <unordered_set>

#include "library/base/zol-cstring.h"
#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "library/system/zol-descriptor.h"

class ZOL_LogfileToPrereqReport {
public:
    // Reads only what the checks would write to, see ZOL_openLog: anybody may have put something
    // else in the log's place.
    explicit ZOL_LogfileToPrereqReport(const ZOL_CString& pathToLogfile,
                                       unsigned int databaseOwner = 0);
    virtual ~ZOL_LogfileToPrereqReport() {}
    ZOL_LogfileToPrereqReport(const ZOL_LogfileToPrereqReport&) = delete;
    ZOL_LogfileToPrereqReport& operator=(const ZOL_LogfileToPrereqReport&) = delete;

    // Both return a summary of what they found. A log that is damaged raises cTextException.
    ZOL_CString parseLogfileXML();
    ZOL_CString parseLogfile();

    ZOL_List<ZOL_CString> getInfoMessageToCheck(const ZOL_CString& propertyName) const;
    ZOL_List<ZOL_CString> getErrorAndWarningMessageToCheck(const ZOL_CString& propertyName) const;

    // A description is kept once, however often it is added.
    void addInfoMessageToHm(const ZOL_CString& propertyName, const ZOL_CString& text);
    void addErrorMessageToHm(const ZOL_CString& propertyName, const ZOL_CString& text);

    // Makes the XML check log an XML document, for good: a declaration, and a root element around
    // the elements that the runs have appended. It is written in place, because runs that are at
    // work hold it open.
    void addXMLHeader() { makeDocument(); }

    // The last word of the message that starts a check.
    static ZOL_CString getPropertyName(const ZOL_CString& line);
    static bool isInfoMessage(const ZOL_CString& line);
    static bool isErrorMessage(const ZOL_CString& line);
    static bool isWarningMessage(const ZOL_CString& line);

private:
    using Messages = ZOL_HashSet<ZOL_CString, ZOL_List<ZOL_CString>, ZOL_ValHash<ZOL_CString>>;

    std::string readLog() const;
    // What the XML check log holds afterwards.
    std::string makeDocument();

    const ZOL_CString mPathToLogfile;
    const ZOL_Descriptor mLogfile;
    Messages mInfoMessages;
    Messages mErrorMessages;
    // Property names and texts of the descriptions so far.
    std::unordered_set<std::string> mDescriptions;
};
