/*
 * Checks what the exception classes have in common: copying, rethrowing, message texts,
 * serialization, class names and assignment. Most objects are made with a fixed file name and
 * line, so that their messages can be compared with ones fetched straight from the catalogue by
 * number. Tables of cases pair an exception with its expected message, and a new class or error
 * case is covered by adding a row. The calls often go through a ZOL_Exception reference or
 * pointer, because that is where a class without its own override would show.
 */
#include "library/base/zol-exceptionfamily.h"

#include <gtest/gtest.h>
#include <netdb.h>

#include <memory>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stringserialization.h"
#include "library/base/zol-timeoutexception.h"
#include "library/system/zol-fstypeexception.h"

namespace {

// Class is the static type of the argument, while clone() and rethrow() are called through the
// root class. If a derived class inherited either of them unchanged, the result would be cut down
// to its base and typeid would differ.
template <class Class>
void expectCopiesOfTheSameClass(const Class& object) {
    const ZOL_Exception& root = object;
    // clone() hands out an object that the caller has to delete, hence the unique_ptr.
    std::unique_ptr<ZOL_Serializable> copy(root.clone());
    EXPECT_EQ(typeid(*copy), typeid(Class));
    try {
        root.rethrow();
    } catch (const ZOL_Exception& thrown) {
        // The handler catches by reference. Catching by value would slice the object and make this
        // comparison fail for the derived classes.
        EXPECT_EQ(typeid(thrown), typeid(Class));
        EXPECT_EQ(thrown.getMessage().toAscii(), object.getMessage().toAscii());
    }
}

TEST(ExceptionFamily, copiesKeepTheirClass) {
    // Some classes take a finished message instead of a file and line, and share this one.
    const ZOL_MsgString message(42, L"text");
    expectCopiesOfTheSameClass(ZOL_Exception("file", 1));
    expectCopiesOfTheSameClass(ZOL_IllegalAccessException("file", 1));
    expectCopiesOfTheSameClass(ZOL_IllegalStateException("file", 1));
    expectCopiesOfTheSameClass(ZOL_NullPointerException("file", 1));
    expectCopiesOfTheSameClass(ZOL_ResourceNotAvailableException("file", 1));
    expectCopiesOfTheSameClass(ZOL_UnknownException(L"text", "file", 1));
    expectCopiesOfTheSameClass(ZOL_InstantiationException(L"Class", "file", 1));
    expectCopiesOfTheSameClass(ZOL_IllegalParameterException("value", "name", "file", 1));
    expectCopiesOfTheSameClass(ZOL_OverflowException("file", 1));
    expectCopiesOfTheSameClass(ZOL_OutOfMemoryException("file", 1));
    expectCopiesOfTheSameClass(ZOL_BinaryNotFoundException("df", "/bin"));
    expectCopiesOfTheSameClass(ZOL_MsgCatException(message));
    expectCopiesOfTheSameClass(ZOL_ErrnoException(ENOENT, "file", 1));
    expectCopiesOfTheSameClass(ZOL_CmdlineException(message));
    expectCopiesOfTheSameClass(ZOL_TimeoutException("file", 1));
    expectCopiesOfTheSameClass(ZOL_InterruptedException("file", 1));
    expectCopiesOfTheSameClass(ZOL_FSTypeException("/db", "tmpfs", 1));
    expectCopiesOfTheSameClass(
        ZOL_FileIOException("/db", ENOENT, ZOL_FileIOException::OPEN_FAILED));
}

TEST(ExceptionFamily, messagesHoldTheInsertsInTheirOrder) {
    const char* noEntry = "No such file or directory";
    // The inserts follow the order of the catalogue text, not that of the constructor: 9211 has
    // the reason behind file and line, whereas 9205 has the class name before them. Two classes
    // share number 9203. The errno rows show that both argument orders lead to the same text, that
    // ADDRINFO_ERROR takes its words from gai_strerror, and that an unknown error type such as 2
    // puts message 9219 where the system's words would be.
    struct {
        ZOL_MsgString actual;
        ZOL_MsgString expected;
    } cases[] = {
        {ZOL_Exception("file", 1).getMessage(), ZOL_NlsWrapper_getMessage(9200, "", "file", 1)},
        {ZOL_IllegalAccessException("file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9201, "", "file", 1)},
        {ZOL_IllegalStateException("file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9202, "", "file", 1)},
        {ZOL_IllegalStateException(L"why", "file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9211, "", "file", 1, "why")},
        {ZOL_NullPointerException("file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9203, "", "file", 1)},
        {ZOL_ResourceNotAvailableException("file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9203, "", "file", 1)},
        {ZOL_UnknownException(L"what", "file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9204, "", "file", 1, "what")},
        {ZOL_InstantiationException(L"Class", "file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9205, "", "Class", "file", 1)},
        {ZOL_IllegalParameterException(L"value", L"name", "file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9206, "", "value", "name", "file", 1)},
        {ZOL_OverflowException("file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9207, "", "file", 1)},
        {ZOL_OutOfMemoryException("file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9213, "", "file", 1)},
        {ZOL_BinaryNotFoundException("df", "/bin").getMessage(),
         ZOL_NlsWrapper_getMessage(6568, "", "df", "/bin")},
        {ZOL_TimeoutException("file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9216, "", "file", 1)},
        {ZOL_InterruptedException("file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9217, "", "file", 1)},
        {ZOL_ErrnoException(ENOENT, "file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9208, "", ENOENT, noEntry, "file", 1)},
        {ZOL_ErrnoException("file", 1, ENOENT).getMessage(),
         ZOL_NlsWrapper_getMessage(9208, "", ENOENT, noEntry, "file", 1)},
        {ZOL_ErrnoException(EAI_FAMILY, ZOL_ErrnoException::ADDRINFO_ERROR, "file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9208, "", EAI_FAMILY, gai_strerror(EAI_FAMILY), "file", 1)},
        {ZOL_ErrnoException(5, ZOL_ErrnoException::ErrorType(2), "file", 1).getMessage(),
         ZOL_NlsWrapper_getMessage(9208, "", 5, "PXL9219E unknown kind of error: 2", "file", 1)},
    };
    // The number is compared as well, since two catalogue entries could yield the same text.
    for (const auto& each : cases) {
        EXPECT_EQ(each.actual.toAscii(), each.expected.toAscii());
        EXPECT_EQ(each.actual.getMessageId(), each.expected.getMessageId());
    }
}

// The catalogue message is used for its words only: OPEN_FAILED has the text of 4008, but the
// number reported is -1. That holds for each row, also for the error case 0, which has no text at
// all.
TEST(ExceptionFamily, fileExceptionsTakeOverTheTextAlone) {
    using Failure = ZOL_FileIOException;
    const char* noEntry = "No such file or directory";
    // OTHER_FAILURE is the one numbered case whose message leaves out the error number and its
    // words, even though the constructor is given ENOENT like the others.
    struct {
        Failure::ErrorCase errorCase;
        ZOL_MsgString expected;
    } cases[] = {
        {Failure::RENAME_FAILED, ZOL_NlsWrapper_getMessage(4001, "", "/db", ENOENT, noEntry)},
        {Failure::OPEN_FAILED, ZOL_NlsWrapper_getMessage(4008, "", "/db", ENOENT, noEntry)},
        {Failure::WRITE_FAILED, ZOL_NlsWrapper_getMessage(4002, "", "/db", ENOENT, noEntry)},
        {Failure::READ_FAILED, ZOL_NlsWrapper_getMessage(4007, "", "/db", ENOENT, noEntry)},
        {Failure::RESOLVE_FAILED, ZOL_NlsWrapper_getMessage(4014, "", "/db", ENOENT, noEntry)},
        {Failure::OTHER_FAILURE, ZOL_NlsWrapper_getMessage(4009, "", "/db")},
        {Failure::ErrorCase(0), ZOL_MsgString()},
    };
    for (const auto& each : cases) {
        const ZOL_MsgString message = Failure("/db", ENOENT, each.errorCase).getMessage();
        EXPECT_EQ(message.toAscii(), each.expected.toAscii());
        EXPECT_EQ(message.getMessageId(), -1);
    }
}

TEST(ExceptionFamily, descriptionHidesTheGeneratedMessage) {
    ZOL_ErrnoException failedCall(ENOENT, "file", 1);
    ZOL_TimeoutException timeout("file", 1);
    ZOL_InterruptedException interruption("file", 1);
    // The list holds plain pointers to the three locals, so getMessage() is reached through the
    // base class. A class that built its text without looking for a description would fail here.
    for (ZOL_Exception* each :
         std::initializer_list<ZOL_Exception*>{&failedCall, &timeout, &interruption}) {
        each->setDescription(L"own words");
        EXPECT_EQ(each->getMessage().toAscii(), "own words");
    }
}

// Written for a reader of the first release, the record lacks the fields that came later.
TEST(ExceptionFamily, recordsOfTheFirstVersionAreReadWithoutDetails) {
    // The version is set per class name and has to be set before serialize() is called, because it
    // decides which fields are written.
    ZOL_StringSerialization first;
    first.setVersionForSerializable(ZOL_CmdlineException::className, 1);
    first.setVersionForSerializable(ZOL_FSTypeException::className, 1);
    ZOL_CmdlineException("df", 2, "output", "file", 1).serialize(first);
    ZOL_FSTypeException("/db", "tmpfs", 1).serialize(first);
    // The file system type is one of the later fields, so it must not appear in the old record.
    EXPECT_FALSE(first.getData().contains("tmpfs"));

    // Records carry on from one another in the stream, so they are read in the order in which they
    // were written: the command first, then the file system type.
    ZOL_StringSerialization stream(first.getData());
    // These values differ from the written ones to show where each field comes from after reading.
    // Command and output keep "ls" and "other" from this constructor, while the return code is 0
    // and not 3.
    ZOL_CmdlineException command("ls", 3, "other", "file", 1);
    command.deserialize(stream);
    // "ext4" must outlast the reading, since the old record has nothing to put in its place.
    ZOL_FSTypeException fsType("", "ext4", 1);
    fsType.deserialize(stream);
    EXPECT_EQ(fsType.getFSType(), "ext4");
    // The fields behind the last version record: details, command, output, return code.
    EXPECT_TRUE(command.toCString().contains("\nint=0\nstring=2,ls\nstring=5,other\nint=0"));
}

// An empty output must not be taken as the sign of a missing command. What counts is the
// constructor: the one with a command line yields true, the one with just a message yields false.
TEST(ExceptionFamily, aCommandThatFailedSilentlyIsNotOurOwnCommandLine) {
    EXPECT_TRUE(ZOL_CmdlineException("cp -r a b", 1, "", "file", 1).isFromShellCommand());
    EXPECT_FALSE(ZOL_CmdlineException(ZOL_MsgString(64, L"wrong option")).isFromShellCommand());
}

TEST(ExceptionFamily, classesAreToldApartByCatchingThem) {
    // ZOL_OverflowException has no class name of its own and answers with that of its base, so
    // instanceOf() cannot find it by name. Code that needs to tell it apart has to catch it by
    // type.
    EXPECT_EQ(ZOL_OverflowException("file", 1).getClassName().toAscii(), "ZOL_Exception");
    EXPECT_FALSE(ZOL_OverflowException("file", 1).instanceOf(L"ZOL_OverflowException"));
    ZOL_TimeoutException timeout("file", 1);
    // ZOL_TimeoutException does have a name, and instanceOf() also accepts the names of its bases.
    for (const wchar_t* name : {L"ZOL_TimeoutException", L"ZOL_Exception", L"ZOL_Serializable"})
        EXPECT_TRUE(timeout.instanceOf(name));
    // A cast to an unrelated class of the family throws instead of returning a null pointer.
    EXPECT_THROW(ZOL_CmdlineException::cast(timeout), ZOL_IllegalParameterException);
}

TEST(ExceptionFamily, assignmentIsRefusedExceptToItself) {
    ZOL_OverflowException one("file", 1);
    const ZOL_OverflowException& same = one;
    // Assigning an object to itself changes nothing and is let through. With another object the
    // operator throws, even though both have the same class.
    one = same;
    EXPECT_THROW(one = ZOL_OverflowException("file", 2), ZOL_IllegalAccessException);
    ZOL_IllegalParameterException value("a", "b", "file", 1);
    EXPECT_THROW(value = ZOL_IllegalParameterException("c", "d", "file", 1),
                 ZOL_IllegalAccessException);
}

}  // namespace
