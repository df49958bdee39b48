#include "ut/globalrc.h"

#include <memory>

#include "tests/common/compiled-catalogue.h"
#include "tests/common/trace.h"
#include "ut/enterexit.h"

namespace {

class ReturnCode : public TraceFixture {
protected:
    ReturnCode()
        : catalogue(R"(
1 "PXL0001I \001text"
2 "PXL0002W \001text"
3 "PXL0003E \001text")") {
        catalogue.open();
    }

    std::string codes() const {
        return std::to_string(keeper->get()) + ' ' + std::to_string(keeper->getMacroMax()) + ' ' +
               std::to_string(keeper->getMax());
    }

    Catalogue catalogue;
    std::unique_ptr<GlobalRC> keeper{GlobalRC::Instance()};
};

TEST_F(ReturnCode, isTheHighestOfTheMessages) {
    const struct {
        int message;
        int raised;
        const char* codes;
    } cases[] = {{1, 0, "0 0 0"},     {99, 0, "0 0 0"},   {14005, 1, "4 4 4"},  {2, 1, "8 8 8"},
                 {14005, 0, "8 8 8"}, {3, 1, "12 12 12"}, {9999, 0, "12 12 12"}};
    for (const auto& each : cases) {
        EXPECT_EQ(keeper->set(each.message), each.raised) << each.message;
        EXPECT_EQ(codes(), each.codes);
    }
    keeper->clearRC();
    EXPECT_EQ(codes(), "0 12 12");
    keeper->set(2);
    EXPECT_EQ(codes(), "8 12 12");
    keeper->clearMacroRC();
    EXPECT_EQ(codes(), "0 0 12");
    EXPECT_EQ(keeper->overrideMaxRCs(4), 1);
    EXPECT_EQ(codes(), "4 4 4");
    keeper->clearAllRC();
    EXPECT_EQ(codes(), "0 0 0");
}

TEST_F(ReturnCode, ofAFailedAuditLogCanBeChosen) {
    const struct {
        const char* flag;
        int code;
    } cases[] = {{"", 12}, {"AUDITLOGRC", 8}, {"AUDITLOGRC:20", 20}};
    for (const auto& each : cases) {
        keeper->clearAllRC();
        trProcTestFlags(each.flag);
        keeper->set(2046);
        EXPECT_EQ(keeper->get(), each.code);
    }
}

TEST_F(ReturnCode, isTracedWhenARoutineEnds) {
    trBegin(file.c_str(), 0);
    trEnable("ENTER EXIT -TIMESTAMP", 1);
    {
        int rc = 0;
        const TREnterExit<char> trace("tests/globalrc", 7, "routine()", &rc);
        const TREnterExit<char> inner("tests/globalrc", 8, "inner()");
        rc = 109;
    }
    EXPECT_EQ(traced(),
              "tests/globalrc      (   7): ENTER =====> routine()\n"
              "tests/globalrc      (   8): ENTER =====> inner()\n"
              "tests/globalrc      (   8): EXIT  <===== inner()\n"
              "tests/globalrc      (   7): EXIT  <===== routine(), rc = 109\n");
}

}  // namespace
