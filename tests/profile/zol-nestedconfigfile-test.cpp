#include "profile/zol-nestedconfigfile.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

std::string rewritten(const std::string& text) {
    ZOL_NestedConfigFile file("root");
    file.loadStream(text.c_str());
    ZOL_CString written;
    file.storeStream(written);
    return written.data();
}

TEST(NestedConfigFile, ReadsEachKindOfLine) {
    const struct {
        const char* text;
        const char* written;
    } cases[] = {
        {" <S> /* the first */\n\t K = \"v\" /* a \"b\" */ x\n</T>\nL=\"\"",
         "<S>\t/* the first */\n\tK = \"v\"\t/* a \"b\" */\n</S>\nL = \"\"\n"},
        {"free text\n<S>\n<T>\n</T>", "<S>\n\t<T>\n\t</T>\n</S>\n"},
        {"K = \"a\"\nL = \"b\"\nK = \"c\"", "K = \"c\"\nL = \"b\"\n"},
        {"K = \"a \"b\" c\"", "K = \"a \"b\" c\"\n"},
        {"K = \"/dev/*/disk*/1\" /* all */", "K = \"/dev/*/disk*/1\"\t/* all */\n"},
        {"K = \"a\"\n</S>\nL = \"b\"", "K = \"a\"\n"},
        {"<S> /* no </S> here */\nK = \"a\"", "K = \"a\"\n"},
        {"/* speed = fast */\n/* K = \"b\" */\nK = \"a\"", "K = \"a\"\n"},
    };
    for (const auto& [text, written] : cases) {
        EXPECT_EQ(rewritten(text), written);
        EXPECT_EQ(rewritten(written), written);
    }
}

TEST(NestedConfigFile, BlankLinesEndNoSection) {
    EXPECT_EQ(rewritten("<S>\n" + std::string(100, '\n') + "K = \"v\"\n</S>\n"),
              "<S>\n\tK = \"v\"\n</S>\n");
}

TEST(NestedConfigFile, RefusesDamagedTexts) {
    for (const char* line : {"K = v", "# K = v", "/* a */ K = \"v\""})
        EXPECT_TRUE(raises("PXL8277E Line 3 ", line, [&] {
            rewritten("<S>\n\n" + std::string(line) + "\n");
        })) << line;
    std::string deep;
    for (int i = 0; i < 100000; ++i)
        deep += "<x>\n";
    EXPECT_THROW(rewritten(deep), ZOL_IllegalStateException);
}

TEST(NestedConfigFile, AnswersByName) {
    ZOL_NestedConfigFile file("root");
    file.loadStream("K = \"v\"\n<K>\nL = \"1\"\n</K>\n<K>\n</K>");
    const ZOL_NestedConfigFile copy(file);
    file.reset();
    EXPECT_FALSE(file.hasValue("K"));
    EXPECT_EQ(copy.getValue("K"), "v");
    EXPECT_EQ(copy.querySection("K")->getValue("L"), "1");
    EXPECT_THROW(copy.getValue("L"), ZOL_ResourceNotAvailableException);
    EXPECT_THROW(copy.querySection("L"), ZOL_ResourceNotAvailableException);
}

TEST(NestedConfigFile, LivesInAFile) {
    ScratchDirectory scratch;
    const ZOL_CString path((scratch / "customparameters.cfg").c_str());
    ZOL_NestedConfigFile file("root");
    EXPECT_TRUE(raises("PXL1210E", path.data(), [&] { file.loadFile(path); }));
    file.setValue("K", "v", "");
    file.storeFile(path);
    file.setValue("K", "changed", "");
    file.loadFile(path);
    EXPECT_EQ(file.getValue("K"), "v");
}

}  // namespace
