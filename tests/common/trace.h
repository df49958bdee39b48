// A trace for one test, in a directory of its own.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "tests/scratch.h"
#include "ut/trace.h"

class TraceFixture : public testing::Test {
protected:
    TraceFixture() { new_TraceObject(ctUtlAppl, 0, trTIDProc); }
    ~TraceFixture() override {
        trClose(1);
        delete_TraceObject();
        for (TestClass* row = TestClassTable; row->name; ++row)
            *row->flag = {};
    }

    // What the trace has written behind the first lines that name the program.
    std::string traced() const {
        constexpr std::string_view BEGIN = "BEGINNING NEW TRACE\n\n";
        const std::string content = readFile(file);
        const std::size_t begin = content.rfind(BEGIN);
        return begin == content.npos ? content : content.substr(begin + BEGIN.size());
    }

    const ScratchDirectory scratch;
    const std::filesystem::path directory = scratch.path();
    const std::filesystem::path file = directory / "trace.log";
};
