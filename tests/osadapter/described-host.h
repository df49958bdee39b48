// The storage adapter on the host that host.json describes, and a way to run Python code there.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "library/system/zol-system.h"
#include "osadapter/zol-pythonobj.h"
#include "osadapter/zol-pythonosadapter.h"

class DescribedHost : public testing::Test {
protected:
    ~DescribedHost() noexcept override {}

    // Makes this the directory in which lumv lies.
    static void install(const std::string& directory) {
        static std::string program;
        static char* arguments[1];
        program = directory + "/test";
        arguments[0] = program.data();
        ZOL_System::setArgs(1, arguments);
    }

    // Every test finds the host as it is described.
    void SetUp() override { run("import nqf.host; nqf.host._host = None"); }

    void run(const char* statements) {
        ZOL_PythonObj::Create("builtins.exec",
                              ZOL_PythonTuple::Create(ZOL_PythonString(statements), mNames));
    }
    // An expression may use what earlier statements have defined.
    ZOL_PythonObj value(const std::string& expression) {
        const ZOL_PythonString text(expression.c_str());
        return ZOL_PythonObj::Create("builtins.eval", ZOL_PythonTuple::Create(text, mNames));
    }

    const ZOL_CountedPointer<ZOL_OsAdapterInterface> adapter = start();

private:
    static ZOL_CountedPointer<ZOL_OsAdapterInterface> start() {
        install(DESCRIBED_HOST);
        return ZOL_PythonOsAdapter::getInstanceExternal();
    }

    const ZOL_PythonDict mNames;
};
