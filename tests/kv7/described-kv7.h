// A KV7 instance as the test describes it, with its tools in the PATH, and what was logged about
// it.
#pragma once

#include <gtest/gtest.h>

#include <optional>
#include <utility>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-defaultlog.h"
#include "sample/private-host.h"
#include "tests/described-home.h"
#include "tests/recording-writer.h"
#include "tests/scratch.h"

class DescribedKv7 : public testing::Test {
protected:
    void SetUp() override { ZOL_DefaultLog::addToDefault(mRecorder); }
    void TearDown() override {
        ZOL_DefaultLog::clear();
        setenv("PATH", mPath.c_str(), 1);
    }

    // Every description gets a home, and so a client library, of its own.
    void describe(const std::string& description) {
        mHome.emplace(description);
        writeFile(file("calls.log"), "");
        setenv("PATH", (file("bin:") + mPath).c_str(), 1);
    }
    std::string home() const { return mHome->path(); }
    std::string file(const std::string& name) const { return mHome->file(name); }

    // For the database PRD, as the user of the process.
    ZOL_OnlyPointer<ZOL_KV7Ctl> control() const {
        const std::string library = file("lib64/libkv7.so.1");
        ZOL_OnlyPointer<ZOL_KV7Ctl> control(
            new ZOL_KV7Ctl(library.c_str(), "server.site", "", "", "secret", "PRD", 0));
        control->InitializeLib();
        return control;
    }

    // What the library and the tools were asked since the last time.
    std::string calls() const {
        const std::string calls = readFile(file("calls.log"));
        std::filesystem::resize_file(file("calls.log"), 0);
        return calls;
    }
    std::string logged() { return std::exchange(mRecorder->received, ""); }

    static std::string joined(ZOL_UnsafeCollectionIterator<ZOL_CString> names) {
        std::string text;
        while (names())
            text += std::string(text.empty() ? "" : " ") + names.key().data();
        return text;
    }

    std::optional<Kv7Home> mHome;

private:
    const std::string mPath = getenv("PATH");
    // Belongs to the log.
    RecordingWriter* mRecorder = new RecordingWriter;
};

// The instance belongs to kv7prd, who can log in.
class Kv7Owner : public DescribedKv7 {
protected:
    static constexpr char OWNER[] = "kv7prd";
    static constexpr uid_t UID = 1500;

    static void SetUpTestSuite() { enterPrivateHost("kv7prd:1500"); }
    void SetUp() override {
        DescribedKv7::SetUp();
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
    }

    void describe(const std::string& description) {
        DescribedKv7::describe(description);
        mHome->giveTo(UID);
        std::filesystem::remove_all("/home/kv7prd");
        std::filesystem::create_directory_symlink(home(), "/home/kv7prd");
    }
};
