/*
 * Covers what happens when a destructor throws: an installed handler decides, and without one the
 * failure is reported as an error with a stack dump. Handler and reporter are both global, so the
 * tests put them back before they end. The sink and the handler below write into variables of the
 * test, which makes calls and deletions visible.
 */
#include "library/base/zol-exceptionindestructorhandler.h"

#include <gtest/gtest.h>

#include "library/base/zol-exception.h"
#include "library/base/zol-ignoredexception.h"
#include "library/base/zol-protecteddelete.h"
#include "library/base/zol-reporter.h"
#include "tests/base/trace-capture.h"

namespace {

// The letter in front tells which method was called. The log is held by reference and must outlive
// the reporter.
class Sink : public ZOL_Reporter::ReporterImpl {
public:
    explicit Sink(ZOL_CString& log) : mLog(log) {}
    void writeWarning(ZOL_MsgString& message) override { mLog += "W " + message.toAscii(); }
    void writeInfo(ZOL_MsgString& message) override { mLog += "I " + message.toAscii(); }
    void writeError(ZOL_MsgString& message) override { mLog += "E " + message.toAscii(); }
    void stackDump() override { mLog += "stack"; }

private:
    ZOL_CString& mLog;
};

// The counter lives outside, so that it can still be read once the handler is gone.
class Swallow : public ZOL_ExceptionInDestructorHandler {
public:
    explicit Swallow(int& deleted) : mDeleted(deleted) {}
    ~Swallow() noexcept(false) override { ++mDeleted; }
    bool onExceptionInDestructor() override { return false; }

private:
    int& mDeleted;
};

TEST(ExceptionInDestructorHandler, reportsUnlessAnotherHandlerDecides) {
    using Handler = ZOL_ExceptionInDestructorHandler;
    ZOL_CString log;
    auto former =
        ZOL_Reporter::setReporter(ZOL_OnlyPointer<ZOL_Reporter::ReporterImpl>(new Sink(log)));
    EXPECT_TRUE(Handler::notifyExceptionInDestructor());
    EXPECT_EQ(log, "E PXL9214E Internal error while an object was being removed.\nstack");

    int deleted = 0;
    auto* handler = new Swallow(deleted);
    Handler::setExceptionInDestructorHandler(handler);
    // Installing the same handler again must not delete it, or the next notification would use a
    // dead object.
    Handler::setExceptionInDestructorHandler(handler);
    EXPECT_EQ(deleted, 0);
    EXPECT_FALSE(Handler::notifyExceptionInDestructor());
    // The setter owns the handler: replacing it with null deletes it and brings the reporting
    // back.
    Handler::setExceptionInDestructorHandler(nullptr);
    EXPECT_EQ(deleted, 1);
    EXPECT_TRUE(Handler::notifyExceptionInDestructor());

    ZOL_Reporter::setReporter(ZOL_OnlyPointer<ZOL_Reporter::ReporterImpl>());
    EXPECT_TRUE(ZOL_Reporter::isEmpty());
    ZOL_Reporter::writeError(ZOL_MsgString(0, L"dropped"));
    ZOL_Reporter::setReporter(former);
}

// Its message cannot be looked up, as while the catalogue is closed.
struct Speechless : ZOL_Exception {
    Speechless() : ZOL_Exception(LOG_MESSAGE_ONLY) {}
    ZOL_MsgString getMessage() const override { throw 1; }
};

// Destructors are noexcept by default; without noexcept(false) the throw would end the program
// before any handler was asked.
struct Failing {
    ~Failing() noexcept(false) { throw Speechless(); }
};

TEST(ExceptionInDestructorHandler, decidesAlsoWhenTheFailureCannotBeTraced) {
    int deleted = 0;
    ZOL_ExceptionInDestructorHandler::setExceptionInDestructorHandler(new Swallow(deleted));
    // Tracing is on so that the failure's message is wanted, and getMessage() then throws in turn.
    const TraceCapture trace(ALL);
    EXPECT_NO_THROW(ZOL_protectedDelete(new Failing));
    try {
        throw Speechless();
    } catch (...) {
        EXPECT_NO_THROW(ZOL_traceIgnoredException("file", 1));
    }
    ZOL_ExceptionInDestructorHandler::setExceptionInDestructorHandler(nullptr);
}

}  // namespace
