#include "report/zol-preregcheckxmllogwriter.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

#include "report/zol-msgcontextprereqchecker.h"
#include "tests/scratch.h"

namespace {

// What a run leaves in its XML check log.
class XmlCheckLog {
public:
    void write(const wchar_t* text, ZOL_MsgContext* context = nullptr) {
        mWriter.writeMessage(ZOL_MsgString(1, text, context));
    }
    std::string content() const {
        std::fflush(mFile);
        return readFile(mScratch / "log");
    }

private:
    const ScratchDirectory mScratch;
    std::FILE* const mFile = std::fopen((mScratch / "log").c_str(), "w");
    ZOL_PreRegCheckXmlLogWriter mWriter{L"PXL", 4, mFile};
};

TEST(PreRegCheckXmlLogWriter, writesAnElementPerCheck) {
    ZOL_MsgContextPrereqChecker check(2, "kdr.fileSystemType");
    XmlCheckLog log;
    log.write(L"PXL9999E before any check\n");
    log.write(L"PXL9040I Start\n", &check);
    log.write(L"PXL9999E before the description\n");
    log.write(L"  PXL9046I What it\ndoes \t\n");
    log.write(L"PXL0001I more information\n");
    log.write(L"PXL9039S value <10>\n", &check);
    log.write(L"PXL9043W a & b\n");
    log.write(L"HVT9043E of another kind\n");
    log.write(L"PXL9041I End\n");
    log.write(L"PXL9043W behind the check\n");
    EXPECT_EQ(log.content(),
              "<CheckElement partitionNumber=\"2\" propertyName=\"kdr.fileSystemType\" >\n"
              "<CheckDescription partitionNumber=\"0\" >PXL9046I What it\ndoes"
              "</CheckDescription>\n"
              "<CheckFail partitionNumber=\"2\" >PXL9039S value  ( 10 ) </CheckFail>\n"
              "<CheckWarning partitionNumber=\"0\" >PXL9043W a & b</CheckWarning>\n"
              "</CheckElement>\n");
}

TEST(PreRegCheckXmlLogWriter, opensNoElementWithoutContextAndNoneInsideAnother) {
    ZOL_MsgContext other;
    XmlCheckLog log;
    log.write(L"PXL9040I Start\n");
    EXPECT_EQ(log.content(), "");
    log.write(L"PXL9040I Start\n", &other);
    log.write(L"PXL9041I End\n");
    log.write(L"PXL9040I Start\n", &other);
    EXPECT_EQ(log.content(),
              "<CheckElement partitionNumber=\"0\" propertyName=\"\" >\n"
              "<CheckDescription partitionNumber=\"0\" >PXL9041I End</CheckDescription>\n");
}

}  // namespace
