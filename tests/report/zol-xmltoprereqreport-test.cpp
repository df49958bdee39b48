/*
 * Parses one small document and asks it for texts, attributes and lists of elements by paths of
 * names. The fixture's scratch directory does not outlive the constructor, so the answers have to
 * come from what parseXml() kept. Lists are checked by joining the numbers of their elements,
 * which shows choice and order at once.
 */
#include "report/zol-xmltoprereqreport.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "tests/scratch.h"

namespace {

// The names go from the outside in and leave out the root element.
ZOL_List<ZOL_CString> path(std::initializer_list<const char*> names) {
    ZOL_List<ZOL_CString> result;
    for (const char* name : names)
        result.append(name);
    return result;
}

class XmlToPrereqReport : public testing::Test {
protected:
    // The third e has no k, the second differs from its neighbours in case alone, and t stands in
    // the second list but not in the first.
    XmlToPrereqReport() {
        const ScratchDirectory directory;
        writeFile(directory / "result.xml",
                  "<?xml version=\"1.0\"?>\n<r>\n"
                  "<list><e n='1'><k>A</k></e><x/><e n='2'><k>a</k></e><e n='3'/>"
                  "<e n='4'><k>A</k></e></list>\n"
                  "<list><t>of the second</t></list>\n"
                  "<t>text</t></r>");
        report.parseXml((directory / "result.xml").c_str());
    }

    // The numbers of the listed elements.
    std::string filtered(const char* value) {
        const auto element =
            report.getXmlElementListFiltered(path({"list", "e"}), path({"k"}), value);
        std::string numbers;
        // The call moves on and tells whether there is an element, so it comes before the first
        // one is used too.
        while ((*element)())
            numbers += report.getXmlElementAttributeFromListElement(element, "n").data();
        return numbers;
    }

    ZOL_XmlToPrereqReport report;
};

TEST_F(XmlToPrereqReport, followsPaths) {
    EXPECT_EQ(report.getXmlElementData(path({"t"})), "text");
    EXPECT_EQ(report.getXmlElementData(path({"list", "e", "k"})), "A");
    // The path enters the first list and does not go back to try the second, which has a t.
    EXPECT_EQ(report.getXmlElementData(path({"list", "t"})), "");
    EXPECT_EQ(report.getXmlElementAttribute(path({"list", "e", "n"})), "1");
    EXPECT_EQ(report.getXmlElementAttribute(path({"list", "n"})), "");
    // The last name is that of the attribute, so an empty path names nothing.
    EXPECT_THROW(report.getXmlElementAttribute(path({})), ZOL_IllegalAccessException);
    EXPECT_EQ(ZOL_XmlToPrereqReport().getXmlElementData(path({"t"})), "");
}

TEST_F(XmlToPrereqReport, listsElements) {
    std::string seen;
    const auto element = report.getXmlElementList(path({"list", "e"}));
    for (; !element->end(); ++*element) {
        seen += report.getXmlElementAttributeFromListElement(element, "n").data();
        seen += report.getXmlElementDataFromListChildElement(element, path({"k"})).data();
        const auto child = report.getXmlElementListfromList(element, path({"k"}));
        if (!child->end())
            seen += report.getXmlElementDataFromList(child).data();
    }
    // An element adds its number and then its text twice, once for each way to reach it. The third
    // has no text and adds 3 alone.
    EXPECT_EQ(seen, "1AA2aa34AA");
    // If only the last name is missing, the list is empty. A missing name before it is an error.
    EXPECT_TRUE(report.getXmlElementList(path({"list", "missing"}))->end());
    EXPECT_THROW(report.getXmlElementList(path({"missing", "e"})), cTextException);
}

TEST_F(XmlToPrereqReport, filtersByTheTextAtAPath) {
    // The second element has a small a and is left out. An element without the k, the third,
    // counts as having an empty text.
    EXPECT_EQ(filtered("A"), "14");
    EXPECT_EQ(filtered(""), "3");
    EXPECT_EQ(filtered("B"), "");
}

}  // namespace
