// A trace for one test, in a directory of its own.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "ut/trace.h"

class TraceFixture : public testing::Test {
protected:
    TraceFixture() {
        char name[] = "/tmp/trace-XXXXXX";
        directory = mkdtemp(name);
        file = directory / "trace.log";
        new_TraceObject(ctUtlAppl, 0, trTIDProc);
    }
    ~TraceFixture() override {
        trClose(1);
        delete_TraceObject();
        for (TestClass* row = TestClassTable; row->name; ++row)
            *row->flag = {};
        std::filesystem::remove_all(directory);
    }

    // What the trace has written behind the first lines that name the program.
    static std::string read(const std::filesystem::path& path) {
        std::ifstream stream(path);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    std::string traced() const {
        constexpr std::string_view BEGIN = "BEGINNING NEW TRACE\n\n";
        const std::string content = read(file);
        const std::size_t begin = content.rfind(BEGIN);
        return begin == content.npos ? content : content.substr(begin + BEGIN.size());
    }

    std::filesystem::path directory;
    std::filesystem::path file;
};
