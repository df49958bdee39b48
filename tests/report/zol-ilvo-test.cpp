/*
 * Pins down how cXML_Utility reads, navigates, changes and writes documents, including the exact
 * wording of its failures. The tables of texts go through parsed(), which reads a text and writes
 * it again, so one string shows either the document or the reason why there is none. The other
 * tests work on a document directly: they parse or create it, move the active node, and look at
 * elements through views and iterators.
 */
#include "report/xml/zol-ilvo.h"

#include <gtest/gtest.h>

#include "tests/scratch.h"

namespace {

using Ilvo::cXML_Utility;

const std::string DECLARATION = "<?xml version=\"1.0\"?>\n";

// What the library makes of a text: the document as it writes it, without the declaration, or the
// text of the failure.
std::string parsed(const std::string& text) {
    cXML_Utility document(Ilvo::READ);
    try {
        document.ParseString(text);
        std::string written;
        document.SaveToString(written);
        // The declaration is the first line of what is written, so the rest starts behind the
        // first newline.
        return written.substr(written.find('\n') + 1);
    } catch (const cTextException& failure) {
        return failure.what();
    }
}

// An element without data gives "(none)", which no document here contains, so that it differs from
// empty data.
std::string dataOf(const cXML_Utility& element) {
    std::string data;
    element.ReadNodeData(data, "(none)");
    return data;
}

// Children and attributes come back sorted by name, and children of the same name stay in the
// order of the text. Comments and blanks before the data are dropped, blanks behind it stay. A
// numeric reference keeps only its low byte: 833 is 3 * 256 + 65, so it reads as A, just as 65
// does.
TEST(Ilvo, readsItsDialect) {
    const struct {
        const char* text;
        const char* written;
    } cases[] = {
        {"<a/>", "<a/>\n"},
        {"<a></a>\nnot read", "<a/>\n"},
        {"<!-- -> - --><a><!----><b/><!-- c --></a>", "<a>\n<b/>\n</a>\n"},
        {"<r><c/><a>1</a><b/><a>2</a></r>", "<r>\n<a>1</a>\n<a>2</a>\n<b/>\n<c/>\n</r>\n"},
        {"<a y='<\n>' x = \"it's\"\n/>", "<a x=\"it's\" y=\"&lt;\n&gt;\"/>\n"},
        {"<a> \n\t5 > 4 \n</a>", "<a>5 &gt; 4 \n</a>\n"},
        {"<a>&lt;b&gt; &amp;amp; &quot;&#65;&#833;&quot;</a>",
         "<a>&lt;b&gt; &amp;amp; &quot;AA&quot;</a>\n"},
        {"<a>\xC3\xBC\xFF</a>", "<a>\xC3\xBC\xFF</a>\n"},
        // A text in quotes loses them, but not every quote encloses a text.
        {"<a>'/db'</a>", "<a>/db</a>\n"},
        {"<a>'/db' is full</a>", "<a>'/db' is full</a>\n"},
        {"<r><a>'t is</a><a>it'</a></r>", "<r>\n<a>'t is</a>\n<a>it'</a>\n</r>\n"},
    };
    for (const auto& [text, written] : cases)
        EXPECT_EQ(parsed(DECLARATION + text), written);
}

// A failure names either line and column or, behind STRINGMODE, a position in the text. Both count
// from 1 and may point just behind the last character: "<?xml ?>" has 8 characters, so its
// unexpected end is at 1:9.
TEST(Ilvo, tellsWhatIsWrongWithAText) {
    const struct {
        const char* text;
        const char* failure;
    } cases[] = {
        {"", "cXML_Utility::Parse(): File is empty!"},
        {"text", "cXML_Utility::Parse(): File is empty!"},
        {"\xEF\xBB\xBF<a/>", "1:1 - Unknown charakter \"\xEF\"\n"},
        {"<a/>", "STRINGMODE: 3 - Versioninfo required!"},
        {"<?xml version=\"1.0\"", "STRINGMODE: 20 - Greater expected!"},
        {"<?xml version=\"1.0\"!?><a/>", "STRINGMODE: 20 - Greater expected!"},
        {"<?xml?>", "1:6 - Error in identifier\n"},
        {"<?xml ?>", "1:9 - Unexpected end of File! - Attribute starts at 1:9\n"},
        {"<?xml ?><!DOCTYPE a>", "1:12 - Should be comment!\n"},
        {"<?xml ?><!-- ->", "1:16 - Unexpected end of File! - Attribute starts at 1:12\n"},
        {"<?xml ?><!-- --> a <a/>",
         "STRINGMODE: 20 - something wrong between version info and root ident!"},
        {"<?xml ?><", "STRINGMODE: 10 - no root node can be found in document"},
        {"<?xml ?></a>", "STRINGMODE: 11 - Identifier expected!"},
        {"<?xml ?><1/>", "1:10 - Idents must start with [a-zA-Z_:]\n"},
        {"<?xml ?><a", "1:11 - Unexpected end of File! - Ident starts at 1:10\n"},
        {"<?xml ?><a b>", "STRINGMODE: 14 - Equal expected!"},
        {"<?xml ?><a b=>", "STRINGMODE: 15 - String expected!"},
        {"<?xml ?><a b='1' b='2'/>", "Cannot create same Attribute!"},
        {"<?xml ?><a b='1'", "STRINGMODE: 17 - Greater expected!"},
        {"<?xml ?><a>1<b/></a>", "STRINGMODE: 15 - Slash expected!"},
        {"<?xml ?><a><b/>1</a>", "STRINGMODE: 17 - Less expected!"},
        {"<?xml ?><a><b></a></b>", "STRINGMODE: 18 - Element closing \"b\" expected found \"a\"!"},
        {"<?xml ?><a>&apos;</a>", "1:18 - Unknown code \"&apos;\"\n"},
        {"<?xml ?><a>R&D</a>", "1:15 - Unknown code \"&D\"\n"},
    };
    for (const auto& [text, failure] : cases)
        EXPECT_EQ(parsed(text), failure) << text;
}

// Nesting has a limit, so that a deep text ends in the parser's own exception.
TEST(Ilvo, refusesWhatIsNestedWithoutEnd) {
    const auto nested = [](int depth) {
        std::string text = DECLARATION;
        for (int i = 0; i < depth; ++i)
            text += "<a>";
        for (int i = 0; i < depth; ++i)
            text += "</a>";
        return text;
    };
    // A failure would come back as text too, so the start of the document has to stand at position
    // 0.
    EXPECT_EQ(parsed(nested(1000)).find("<a>\n<a>\n"), 0u);
    // The element number 1001 is the first one refused: 22 characters of declaration, 1000 times
    // "<a>" and the next "<a" make 3024, and the position is the one behind them.
    EXPECT_EQ(parsed(nested(100'000)), "STRINGMODE: 3025 - Elements are nested too deeply!");
}

TEST(Ilvo, readsFilesAndNamesThePlaceOfAFault) {
    const ScratchDirectory directory;
    const std::string name = directory / "result.xml";
    cXML_Utility document(Ilvo::READ);

    writeFile(name, DECLARATION + "<a>\n<b>1</b>\n</a>");
    EXPECT_TRUE(document.Parse(name));

    // The wrong name is the seventh character of the third line, and the failure names the column
    // behind it, 3:8. For a file, its name takes the place of STRINGMODE.
    writeFile(name, DECLARATION + "<a>\n<b>1</c>\n</a>\n");
    try {
        document.Parse(name);
        FAIL();
    } catch (const cTextException& failure) {
        EXPECT_EQ(failure.what(), name + ":3:8 - Element closing \"b\" expected found \"c\"!");
    }
    EXPECT_THROW(document.Parse(directory / "missing"), cTextException);
    // Linux lets a directory be opened for reading and fails only when it is read, so this is
    // another case than a missing file.
    EXPECT_THROW(document.Parse(directory.path()), cTextException);
    // What was read before is still there.
    EXPECT_EQ(dataOf(document.GetNodeByName("b")), "1");
}

TEST(Ilvo, findsItsWayByNames) {
    cXML_Utility document(Ilvo::READ);
    document.ParseString(DECLARATION + "<r><a n='1'>x</a><b><c>y</c></b><a n='2'>z</a></r>");

    // Only children of the active node can be activated, and c is a grandchild of r. At the root
    // there is no way further up, so DeactivateNode answers false and r stays active.
    EXPECT_FALSE(document.ActivateNode("c"));
    EXPECT_FALSE(document.DeactivateNode());
    EXPECT_TRUE(document.ActivateNode("b"));
    EXPECT_EQ(dataOf(document.GetNodeByName("c")), "y");
    EXPECT_TRUE(document.DeactivateNode());
    EXPECT_EQ(document.GetNodeName(), "r");

    // No element is called d, so this is a view of nothing. Reading data or attributes from it
    // gives the default, so a chain of names needs no check at each step, but asking for its name
    // or its children throws.
    cXML_Utility missing = document.GetNodeByName("c").GetNodeByName("d");
    std::string text;
    EXPECT_EQ(dataOf(missing), "(none)");
    EXPECT_FALSE(missing.ReadNodeDataFrom("e", text, "none"));
    EXPECT_FALSE(missing.ReadNodeAttribute("e", text, "none"));
    EXPECT_THROW(missing.GetNodeName(), cTextException);
    EXPECT_THROW(missing.CreateIterator("e"), cTextException);
    // A default-constructed view throws even where a missing node gives the default.
    EXPECT_THROW(dataOf(cXML_Utility()), cTextException);

    std::string seen;
    // Visits the children named a and passes over the b between them.
    Ilvo::cXMLiterator element = document.CreateIterator("a");
    for (; !element.end(); element++) {
        element->ReadNodeAttribute("n", text, "");
        seen += text + dataOf(*element);
    }
    EXPECT_EQ(seen, "1x2z");
    // Moving on behind the end is allowed and still gives the empty element.
    EXPECT_EQ(*++element, cXML_Utility());
    EXPECT_NE(*element, document.GetNodeByName("a"));
}

TEST(Ilvo, aViewParsesADocumentOfItsOwn) {
    cXML_Utility document(Ilvo::READ);
    document.ParseString(DECLARATION + "<r><a>1</a></r>");
    // A view of the element a inside the document. Parsing into it must not replace or change the
    // document it came from.
    cXML_Utility view = document.getAllChildNodes().front();
    view.ParseString(DECLARATION + "<other/>");
    EXPECT_EQ(view.GetNodeName(), "other");
    EXPECT_EQ(dataOf(document.GetNodeByName("a")), "1");
}

TEST(Ilvo, writesWhatWasCreated) {
    cXML_Utility document(Ilvo::CREATE);
    // An object made with CREATE does not parse; it says so by its result and not by an exception.
    EXPECT_FALSE(document.ParseString(DECLARATION + "<a/>"));
    document.CreateDocument("r");
    document.SaveNodeAttribute("q", "\"");
    document.SaveNodeData("c", "1 & 2");
    // From here on new elements belong to a, until DeactivateNode goes back to r. So there are two
    // elements b: an empty one in a, and one with data in r.
    document.CreateAndActivateNewElement("a");
    document.CreateNewElement("b");
    document.DeactivateNode();
    document.SaveNodeData("b", "'<>'");
    // The element c was saved first and is still written last, because the order is by name.
    // Single quotes around data are written as they are.
    const std::string text =
        "<?xml version='1.0' encoding='ISO-8859-1' ?>\n"
        "<r q=\"&quot;\">\n"
        "<a>\n"
        "<b/>\n"
        "</a>\n"
        "<b>'&lt;&gt;'</b>\n"
        "<c>1 &amp; 2</c>\n"
        "</r>\n";
    std::string written;
    EXPECT_EQ(document.SaveToString(written), text);

    const ScratchDirectory directory;
    document.SaveToFile(directory / "document.xml");
    EXPECT_EQ(readFile(directory / "document.xml"), text);
    EXPECT_THROW(document.SaveToFile(directory / "missing/document.xml"), cTextException);

    // A view of a node can be read, but neither changed nor saved; that takes the document itself.
    cXML_Utility child = document.GetNodeByName("c");
    EXPECT_THROW(child.SaveNodeData("d", ""), cTextException);
    EXPECT_THROW(child.SaveToString(written), cTextException);
}

}  // namespace
