// A host with one user, kv7prd, who owns the KV7 instance that the test describes.
#pragma once

#include <gtest/gtest.h>

#include <optional>
#include <utility>

#include "dbcontrol/zol-kv7ctl.h"
#include "library/base/zol-defaultlog.h"
#include "tests/base/recording-writer.h"
#include "tests/host/private-host.h"
#include "tests/platform-kv7/kv7-home.h"
#include "tests/scratch.h"

class Kv7Owner : public testing::Test {
protected:
    static constexpr char OWNER[] = "kv7prd";
    static constexpr uid_t UID = 1500;

    static void SetUpTestSuite() {
        if (geteuid() == 0)
            enterPrivateHost("kv7prd:1500");
    }
    void SetUp() override {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        mRecorder = new RecordingWriter;
        ZOL_DefaultLog::addToDefault(ZOL_CountedPointer<ZOL_LogWriter>(mRecorder));
    }
    void TearDown() override { ZOL_DefaultLog::clear(); }

    // Every description gets a home, and so a client library, of its own.
    void describe(const std::string& description) {
        const std::filesystem::path login = "/home/kv7prd";
        mHome.emplace(description);
        writeFile(file("calls.log"), "");
        for (const auto& entry : std::filesystem::recursive_directory_iterator(mHome->path()))
            give(entry.path());
        give(mHome->path());
        std::filesystem::remove_all(login);
        std::filesystem::create_directory_symlink(mHome->path(), login);
    }

    std::string file(const std::string& name) const { return mHome->path() + "/sqllib/" + name; }

    ZOL_OnlyPointer<ZOL_KV7Ctl> control(const char* database = "PRD") const {
        return ZOL_OnlyPointer<ZOL_KV7Ctl>(new ZOL_KV7Ctl(file("bin").c_str(), OWNER, database));
    }
    // With the client library.
    ZOL_OnlyPointer<ZOL_KV7Ctl> boundControl() const {
        ZOL_OnlyPointer<ZOL_KV7Ctl> bound = control();
        bound->InitializeLib();
        return bound;
    }

    // What the library and the tools were asked since the last time.
    std::string calls() const {
        const std::string calls = readFile(file("calls.log"));
        std::filesystem::resize_file(file("calls.log"), 0);
        return calls;
    }
    // What was logged since the last time.
    std::string logged() const { return std::exchange(mRecorder->received, ""); }

    static std::string joined(ZOL_UnsafeCollectionIterator<ZOL_CString> names) {
        std::string text;
        while (names())
            text += std::string(text.empty() ? "" : " ") + names.key().data();
        return text;
    }

private:
    static void give(const std::string& path) {
        if (lchown(path.c_str(), UID, -1) != 0)
            throw std::runtime_error("cannot give " + path);
    }

    std::optional<Kv7Home> mHome;
    // Belongs to the log.
    RecordingWriter* mRecorder = nullptr;
};
