// Writes the XML check log: one element per check, with its description, failures and warnings.
//
//     <CheckElement partitionNumber="0" propertyName="kdr.fileSystemType" >
//     <CheckDescription partitionNumber="0" >PXL9046I Finds out ...</CheckDescription>
//     <CheckFail partitionNumber="0" >PXL9039E ...</CheckFail>
//     </CheckElement>
//
// The writer follows the messages of the run. The start message of a check opens its element, the
// next information describes it, and the end message closes it; what comes outside of a check is
// left out. The file has no root element, because every run appends to it: each check with one
// call, so that runs at once do not write into each other's elements. What a full disk refuses is
// told once, as an error in the default log.
#pragma once

#include <string>

#include "library/system/zol-filelogwriter.h"

class ZOL_PreRegCheckXmlLogWriter : public ZOL_FileLogWriter {
public:
    // The messages that start and end a check.
    static constexpr char PROPRTY_MESSAGE[] = "PXL9040I";
    static constexpr char COMPLETING_CHECK_MESSAGE[] = "PXL9041I";

    static constexpr char EL_CHECK_START[] = "CheckElement";
    static constexpr char EL_CHECK_DESCRIPTION[] = "CheckDescription";
    static constexpr char EL_CHECK_ERROR[] = "CheckFail";
    static constexpr char EL_CHECK_WARNING[] = "CheckWarning";
    // What readers wrap around the whole file.
    static constexpr char EL_CHECK_ROOT[] = "root";
    static constexpr char ATR_PROPERTY_NAME[] = "propertyName";
    static constexpr char ATR_PARTITION_NR[] = "partitionNumber";
    static constexpr char FORBIDDEN_XML_LESS[] = "<";
    static constexpr char FORBIDDEN_XML_GREATER[] = ">";

    // Owns the file.
    ZOL_PreRegCheckXmlLogWriter(const ZOL_WString& prefix, unsigned long digits,
                                std::FILE* xmlFile);
    // What a run has found before it broke off is kept.
    ~ZOL_PreRegCheckXmlLogWriter() noexcept(false) override { writeCheck(); }
    // Assigning another writer raises ZOL_IllegalAccessException.
    ZOL_PreRegCheckXmlLogWriter& operator=(const ZOL_PreRegCheckXmlLogWriter& other) = default;

    void writeInfo(const ZOL_MsgString& message) override;
    void writeWarning(const ZOL_MsgString& message) override;
    void writeError(const ZOL_MsgString& message) override;
    void writeStackTrace(const ZOL_WString&) override {}

    // Puts parentheses for angle brackets.
    virtual void removeForbiddenChars(ZOL_CString& text);

    // Leaves both as they are when the message has no context of a check.
    static void getMsgContext(const ZOL_MsgContext* context, int& partitionNumber,
                              ZOL_CString& propertyName);

protected:
    void writeToLog(const ZOL_WString&) override {}

private:
    enum ElementState { NO_ELEMENT, AWAITS_DESCRIPTION, IS_DESCRIBED };

    void writeElement(const char* name, const ZOL_MsgString& message);
    void openCheck(const ZOL_MsgString& message);
    void writeLine(const ZOL_CString& line);
    void writeCheck();

    ElementState mElementState = NO_ELEMENT;
    // The lines of the check that is open.
    std::string mCheck;
    bool mIsFailureTold = false;
};
