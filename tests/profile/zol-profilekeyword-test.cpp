// A section class made of its table of keywords, and what profiles do with such sections: list,
// validate and write their keywords.
#include "profile/zol-profilekeyword.h"

#include <gtest/gtest.h>

#include "tests/failure.h"
#include "tests/profile/statements.h"

namespace {

// The constructor describes the keywords and installs their defaults from the same table that the
// two overrides consult later, so a new keyword needs only a new row. The helpers receive the
// section itself because a row can ask for its current values.
class Printer : public ZOL_Profile {
public:
    Printer() : ZOL_Profile(VALIDATE_KEYWORDS, "PRINTER") {
        ZOL_describeKeywords(KEYWORDS, *this);
        addDefaults(ZOL_defaultsOf(KEYWORDS), DEFAULTS_REPLACE);
    }

    Values getKeywords(KeywordType type, KeywordMode mode) override {
        return ZOL_listKeywords(KEYWORDS, *this, type, mode);
    }
    void validateData(ZOL_CString key) override { ZOL_checkKeyword(KEYWORDS, *this, key); }

private:
    // Defined after the class, as a static member, so that its rows can use the private functions
    // and option lists.
    static const ZOL_ProfileKeywords<Printer> KEYWORDS;

    // The option lists end with nullptr, and findOption() answers the position in them: A4 is 0,
    // A3 is 1. Reading with false turns the value into upper case first, so "a3" matches.
    int getPaper() { return findOption(PAPERS, "PAPER", getSingleProperty("PAPER", false)); }
    bool isPlotter() { return findOption(KINDS, "KIND", getSingleProperty("KIND", false)) == 1; }

    static constexpr const char* PAPERS[] = {"A4", "A3", nullptr};
    static constexpr const char* KINDS[] = {"LASER", "PLOTTER", nullptr};
};

using Value = ZOL_ParameterDescriptor;

// A row gives the name, group and type, then the options, the default, a check, a condition under
// which the keyword applies, and the multiplicity. Later parts may be left out, but HOST has to
// fill the ones between with nullptr to reach its -1. JOB belongs to no group, so it is neither
// listed nor accepted.
const ZOL_ProfileKeywords<Printer> Printer::KEYWORDS = {
    {"QUEUE", KEYWORDS_MANDATORY, Value::TYPE_TEXT},
    {"KIND", KEYWORDS_OPTIONAL, Value::TYPE_OPTION, KINDS, "LASER"},
    {"PAPER", KEYWORDS_OPTIONAL, Value::TYPE_OPTION, PAPERS, "A4", ZOL_checkBy<&Printer::getPaper>,
     [](Printer& printer) { return !printer.isPlotter(); }},
    {"HOST", KEYWORDS_OPTIONAL, Value::TYPE_HOST, "", nullptr, nullptr, nullptr, -1},
    {"TRAY", KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "AUTO", "AUTO"},
    {"JOB", KEYWORDS_NONE, Value::TYPE_TEXT},
};

Printer printer(const std::string& text) {
    Printer section;
    parse(text, section);
    return section;
}

// Reads with a plain profile, which has no table and so keeps any key.
std::string valuesIn(const std::string& text, const char* key) {
    ZOL_Profile profile = parsed(text);
    return valuesOf(profile, key);
}

TEST(ProfileKeywords, FollowTheStateOfTheSection) {
    Printer laser = printer("");
    EXPECT_EQ(textOf(laser.getKeywords(ZOL_Profile::KEYWORDS_ALL, ZOL_Profile::KEYWORDS_STRICT)),
              "QUEUE|KIND|PAPER|HOST|TRAY");
    EXPECT_EQ(textOf(laser.getParameterDescriptor("KIND").getOptions()), "LASER|PLOTTER");
    EXPECT_EQ(laser.getParameterDescriptor("HOST").getMultiplicity(), -1);
    EXPECT_EQ(laser.getSingleProperty("TRAY", true), "AUTO");

    // The condition in the row of PAPER no longer holds for a plotter, so the keyword drops out of
    // the list.
    Printer plotter = printer("KIND plotter");
    EXPECT_EQ(
        textOf(plotter.getKeywords(ZOL_Profile::KEYWORDS_OPTIONAL, ZOL_Profile::KEYWORDS_STRICT)),
        "KIND|HOST");

    // PEN is no known kind, so the condition of PAPER cannot be decided. The tolerant list ends
    // there, without HOST and TRAY, while the strict one passes the error on.
    Printer unknown = printer("KIND pen");
    const auto list = [&](ZOL_Profile::KeywordMode mode) {
        return textOf(unknown.getKeywords(ZOL_Profile::KEYWORDS_ALL, mode));
    };
    EXPECT_EQ(list(ZOL_Profile::KEYWORDS_TOLERANT), "QUEUE|KIND");
    EXPECT_TRUE(raises("PXL8327E", "PEN", [&] { list(ZOL_Profile::KEYWORDS_STRICT); }));
}

TEST(ProfileKeywords, AreValidatedInTheNameOfTheSection) {
    // The complaints have different sources: A5 fails the check of its row, PAPER does not apply
    // to a plotter, JOB belongs to no group and COLOUR is not in the table.
    const struct {
        const char* text;
        const char* complaint;
    } cases[] = {
        {"PAPER a5", "PXL8327E"},
        {"KIND plotter\nPAPER a4", "PXL8310E PAPER"},
        {"JOB 1", "PXL8310E JOB"},
        {"COLOUR red", "PXL8310E COLOUR"},
    };
    for (const auto& [text, complaint] : cases) {
        Printer section = printer(text);
        section.setSectionInstanceName("HALL");
        const auto validate = [&] { section.validate(); };
        // The outer message names the section by type and instance, and the cause is found in the
        // same text.
        EXPECT_TRUE(raises("PXL8304W", "section PRINTER:HALL", validate)) << text;
        EXPECT_TRUE(raises("PXL8304W", complaint, validate)) << text;
    }
    // QUEUE is mandatory and missing, yet this passes: validation looks at the keywords that are
    // set, and a missing one shows only when the section is written.
    EXPECT_NO_THROW(printer("PAPER a3\nTRAY 2").validate());
}

TEST(ProfileKeywords, AreWrittenWithTheirDefaults) {
    Printer section = printer("HOST a b\nHOST \"c d\"\nTRAY 2\nQUEUE q\nCOLOUR red");
    // Unknown keywords come first, then the others in the order of the table, not of the text.
    // Defaults are written as comments, so they do not become user defined when the file is read
    // again.
    EXPECT_EQ(save(section),
              "COLOUR red\nQUEUE q\n# KIND LASER\n# PAPER A4\nHOST a b\nHOST \"c d\"\nTRAY 2\n");

    // TRAY is an advanced keyword and not set, so it is not mentioned at all.
    Printer fresh = printer("HOST");
    EXPECT_EQ(save(fresh),
              "# QUEUE !!! WARNING: MANDATORY PARAMETER HAS NO VALUE SET !!!\n"
              "# KIND LASER\n# PAPER A4\n"
              "# HOST !!! WARNING: PARAMETER IS USER DEFINED BUT HAS NO VALUE SET !!!\n"
              "incomplete");

    // TRAY is set without a value and has a default, so the default is written as a real
    // statement. HOST in the case before had none to fall back on.
    Printer empty = printer("TRAY\nQUEUE q");
    EXPECT_EQ(save(empty), "QUEUE q\n# KIND LASER\n# PAPER A4\n# HOST\nTRAY AUTO\n");

    // An empty value is read as none: it must be what the defaults say.
    empty.replaceProperties("HOST", ZOL_CString());
    EXPECT_EQ(save(empty), "QUEUE q\n# KIND LASER\n# PAPER A4\nTRAY AUTO\n");
    // One empty value spoils the whole statement: of 1, "", 3 nothing is written, since leaving
    // out the middle would move 3 to another position.
    for (const ZOL_Profile::Values& lost : {listOf({""}), listOf({"1", "", "3"})}) {
        empty.replaceProperties("TRAY", lost);
        EXPECT_EQ(
            save(empty),
            "QUEUE q\n# KIND LASER\n# PAPER A4\n"
            "# TRAY !!! WARNING: PARAMETER IS USER DEFINED BUT HAS NO VALUE SET !!!\nincomplete");
    }
}

TEST(ProfileKeywords, KeepTheirValuesThroughAFile) {
    // These values contain what the parser treats specially: blanks, quotes, #, backslashes and
    // line ends. Each is tried between other values and alone at the end of a line, where a bare
    // backslash would join the next line.
    for (const char* value :
         {"plain", "with blank", "C:\\new folder", "a\"b", "say \"hi there\"", "a#b", "#", "end\\",
          "\\\\server\\share", "\\\"", "\ttab\t", "line\r", " ", "\\ ", "d'accord", "\xe4\xf6"}) {
        ZOL_Profile profile = parsed("");
        profile.addProperties("K", listOf({"first", value, "last"}));
        profile.addProperties("K", ZOL_CString(value));
        const std::string text = save(profile);
        EXPECT_EQ(valuesOf(profile, "K"), valuesIn(text, "K")) << text;
    }
}

TEST(ProfileKeywords, ALineFeedCannotSmuggleInAStatement) {
    Printer section = printer("");
    // A line feed ends a statement, so written as it is this value would come back as QUEUE q and
    // a second statement, TRAY 9. The same holds for a key.
    section.addProperties("QUEUE", ZOL_CString("q\nTRAY 9"));
    EXPECT_EQ(valuesIn(save(section), "TRAY"), "not set");
    ZOL_Profile plain = parsed("");
    plain.addProperties("K\nTRAY", ZOL_CString("9"));
    EXPECT_EQ(valuesIn(save(plain), "TRAY"), "not set");
}

}  // namespace
