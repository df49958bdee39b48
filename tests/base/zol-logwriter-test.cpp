/*
 * Sends messages to log writers and checks under which kind each one arrives. A single writer
 * takes the kind from the text itself, with the help of a list of prefixes; a fan-out writer
 * passes its calls on to its members. The recorders turn each call into a line of kind, colon and
 * text, so the tests compare plain strings. The fixture builds two recorders and their handles but
 * adds none of them, so each test decides who is a member and when.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <deque>
#include <regex>
#include <thread>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-list.h"
#include "library/base/zol-multilogwriter.h"
#include "tests/catalogue.h"
#include "tests/recording-writer.h"

namespace {

// The kind is the letter directly behind prefix and number. In "PXL0364E text" three letters and
// four digits precede index 7, where E stands. Whatever does not match exactly, such as a leading
// blank, small letters, a foreign prefix or no letter at all, falls back to info.
TEST(LogWriter, sortsMessagesByTheLetterBehindTheirIdentifier) {
    const struct {
        const wchar_t* text;
        const char* kind;
    } cases[] = {
        {L"PXL9040I text", "info"},
        {L"PXL0364W text", "warning"},
        {L"PXL0364E text", "error"},
        {L"PXL0364S text", "error"},
        {L"PXL0364E", "error"},
        {L"PXL0364", "info"},
        {L" PXL0364E text", "info"},
        {L"pxl0364E text", "info"},
        {L"HVT0364E text", "info"},
        {L"PXL0364e text", "info"},
        {L"", "info"},
        {L"KVZ0364E text", "error"},
    };
    ZOL_List<ZOL_WString> prefixes;
    prefixes.append(L"PXL");
    prefixes.append(L"KVZ");
    for (const auto& [text, kind] : cases) {
        RecordingWriter writer(prefixes, 4);
        // The number is 364 in each row, even for the text with 9040, so the kind can come from
        // the text alone.
        writer.writeMessage(ZOL_MsgString(364, text));
        EXPECT_EQ(writer.received.substr(0, writer.received.find(':')), kind)
            << ZOL_WString(text).toAscii();
    }
}

// The prefixes share their buffers with the list and with all writers made from it.
TEST(LogWriter, sortsMessagesOfSeveralThreads) {
    ZOL_List<ZOL_WString> prefixes;
    prefixes.append(L"PXL");
    // A deque builds its elements in place and never moves them when it grows, so the writers need
    // not be movable.
    std::deque<ZOL_LogWriter> writers;
    for (int i = 0; i < 5000; ++i)
        writers.emplace_back(prefixes, 4);

    // The threads count this down and spin until it reaches 0, so that all four start reading
    // together. Without it the first could be done before the last has begun.
    std::atomic<int> waiting{4};
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            --waiting;
            while (waiting > 0)
                std::this_thread::yield();
            for (const ZOL_LogWriter& writer : writers)
                EXPECT_EQ(writer.getMsgType(L"PXL0364E text"), L'E');
        });
    // The threads refer to the local writers, so they must end before these go out of scope.
    for (std::thread& thread : threads)
        thread.join();
}

TEST(LogWriter, refusesPrefixesItCannotTellApart) {
    ZOL_List<ZOL_WString> prefixes;
    // An empty list is refused, and so is a list that mixes prefixes of three and six letters.
    EXPECT_THROW(ZOL_LogWriter(prefixes, 4), ZOL_IllegalAccessException);
    prefixes.append(L"PXL");
    prefixes.append(L"LONGER");
    EXPECT_THROW(ZOL_LogWriter(prefixes, 4), ZOL_IllegalAccessException);
}

class MultiLogWriter : public testing::Test {
protected:
    // The base destructor does not throw, so this one must promise the same even if the destructor
    // of a member may throw.
    ~MultiLogWriter() noexcept override {}

    // The raw pointers let a test look into a recorder after its handle has been passed on.
    RecordingWriter* const first = new RecordingWriter;
    RecordingWriter* const second = new RecordingWriter;
    ZOL_MultiLogWriter::Member firstMember = first;
    ZOL_MultiLogWriter::Member secondMember = second;
    ZOL_MultiLogWriter writers;
};

TEST_F(MultiLogWriter, answersForItsMembers) {
    EXPECT_FALSE(writers.containsError());
    EXPECT_FALSE(writers.addLogWriter(nullptr).isValid());
    writers.addLogWriter(firstMember);
    writers.addLogWriter(secondMember);
    writers.writeMessage(ZOL_MsgString(1, L"PXL0001I first"));
    // This goes past the fan-out writer, so the first recorder never sees it. One member with an
    // error is enough for the whole group to report one.
    second->writeError(ZOL_MsgString(1, L"to the second only"));
    EXPECT_EQ(first->received, "info: PXL0001I first\n");
    EXPECT_TRUE(writers.containsInfo() && writers.containsError());
    EXPECT_FALSE(writers.containsWarning());
    EXPECT_EQ(writers.getTarget(), "recorder, recorder");
}

TEST_F(MultiLogWriter, changesMembers) {
    // The new writer comes first, the one to be replaced second. With true, a missing old member
    // leaves the group unchanged and gives an empty result; with false the new writer comes back.
    EXPECT_FALSE(writers.changeLogWriter(firstMember, secondMember, true).isValid());
    EXPECT_EQ(writers.getTarget(), "");
    EXPECT_EQ(writers.changeLogWriter(firstMember, secondMember, false).peek(), first);
    writers.addLogWriter(firstMember);
    EXPECT_EQ(writers.changeLogWriter(secondMember, firstMember, true).peek(), second);
    writers.writeInfo(ZOL_MsgString(1, L"x"));
    EXPECT_EQ(first->received, "");
    EXPECT_EQ(second->received, "info: x\n");
}

TEST_F(MultiLogWriter, timeStampsDoNotHideTheKindOfAMessage) {
    writers.addLogWriter(firstMember);
    writers.doLogTimeStamp(true);
    // A time stamp in front of the text would hide the prefix, as the leading blank does above, so
    // the kind must be settled before the stamp is added. Stack traces get no stamp.
    writers.writeMessage(ZOL_MsgString(364, L"PXL0364E wrong"));
    writers.writeWarning(ZOL_MsgString(5, L"careful"));
    writers.writeStackTrace(L"stack");
    const std::regex time("\\d+/\\d+/\\d+ \\d+:\\d+:\\d+ ");
    EXPECT_EQ(std::regex_replace(first->received, time, "TIME "),
              "error: TIME PXL0364E wrong\nwarning: TIME careful\nstack: stack\n");
}

}  // namespace
