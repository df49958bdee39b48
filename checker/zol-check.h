// The base of every check: collect gathers the facts, validate judges them, writes its findings to
// the default log and returns the result text.
#pragma once

#include "library/base/zol-lines.h"

class ZOL_CheckerCmdline;
class ZOL_CollectorApplication;
class ZOL_CollectorOs;

class ZOL_Check {
public:
    static const ZOL_CString PASSED;
    static const ZOL_CString FAILED;
    // The check could not be carried out.
    static const ZOL_CString ERROR;
    // The fact asked for is not available.
    static const ZOL_CString UNAVAILABLE;

    virtual ~ZOL_Check() noexcept(false) {}
    ZOL_Check(const ZOL_Check&) = delete;
    // Assigning another check raises ZOL_IllegalAccessException.
    ZOL_Check& operator=(const ZOL_Check& other);

    virtual void collect() = 0;
    virtual ZOL_CString validate() = 0;

    // What collect stored; the collector factory owns the collectors. ZOL_IllegalAccessException
    // when there is none.
    virtual ZOL_CollectorApplication* getApp();
    virtual ZOL_CollectorOs* getOs();
    virtual ZOL_CheckerCmdline* getParams() { return mpParams; }

protected:
    // The database, for checks that are made for one kind of it. Raises ZOL_IllegalAccessException
    // for another one.
    template <class Collector>
    Collector& getAppOfKind() {
        requireApp(Collector::className);
        return Collector::cast(*getApp());
    }

    [[noreturn]] void refuseOtherKind();

    explicit ZOL_Check(ZOL_CheckerCmdline& params) : mpParams(&params) {}

    ZOL_CheckerCmdline* mpParams;
    ZOL_CollectorApplication* mpApp = nullptr;
    ZOL_CollectorOs* mpOs = nullptr;

private:
    void requireApp(const wchar_t* className);
};
