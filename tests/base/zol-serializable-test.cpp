/*
 * Checks how objects write themselves to a stream and come back, with small classes made for it.
 * Each framed class adds a line with its name and version, followed by its own fields, beginning
 * with the outermost base. Equality, checked casts and the registry of prototypes build on the
 * class and on that text. The registry is shared by the process, so what one test registers stays
 * there for the following ones.
 */
#include "library/base/zol-serializable.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-number.h"
#include "library/base/zol-stringserialization.h"

namespace {

using testing::HasSubstr;

class Host : public ZOL_Serializable {
    // The class appears in streams under this name, with version 2 unless the stream asks for an
    // older one.
    ZOL_SERIALIZABLE(Host, ZOL_Serializable, L"Host", 2)

public:
    Host() = default;
    Host(const ZOL_CString& name, int port, const ZOL_WString& password = ZOL_WString())
        : mName(name), mPort(port), mPassword(password) {}
    Host(const Host&) = default;
    ZOL_REFUSE_ASSIGNMENT(Host)

private:
    ZOL_CString mName;
    int mPort = 22;
    ZOL_WString mPassword;
};

void Host::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    stream.pushString(mName);
    // The port exists since version 2. Reading must use the same condition and the same order of
    // fields, or the values that follow are taken from the wrong place.
    if (version >= 2)
        stream.pushInt(mPort);
    stream.pushPassword(mPassword);
}

void Host::readFields(ZOL_Serialization& stream, unsigned int version) {
    mName = stream.popCString();
    // An older stream has no port, so the object keeps the one it had.
    if (version >= 2)
        mPort = stream.popInt();
    mPassword = stream.popPassword();
}

class Router : public Host {
    ZOL_SERIALIZABLE(Router, Host, L"Router", 1)

public:
    using Host::Host;
};

// There are no fields of its own, but the line with name and version is still written behind those
// of Host.
void Router::writeFields(ZOL_Serialization&, unsigned int) const {}
void Router::readFields(ZOL_Serialization&, unsigned int) {}

// Goes by the name of its base.
class Alias : public Host {
    // Without a frame of its own the class writes exactly what Host writes, which is why the two
    // compare as equal below.
    ZOL_SERIALIZABLE_CAST(Alias)

public:
    using Host::Host;
};

TEST(Serializable, framedClassWritesItsBasesFirst) {
    EXPECT_EQ(Router("r1", 80).toCString(),
              "\nversion=16,ZOL_Serializable,1\nversion=4,Host,2\nstring=2,r1\nint=80\nstring=0,"
              "\nversion=6,Router,1");
    ZOL_StringSerialization forTheFirstRelease;
    forTheFirstRelease.setVersionForSerializable(L"Host", 1);
    Host("h1", 80).serialize(forTheFirstRelease);
    EXPECT_EQ(forTheFirstRelease.getData(),
              "\nversion=16,ZOL_Serializable,1\nversion=4,Host,1\nstring=2,h1\nstring=0,");

    // The stream has version 1, so the name becomes h1 while the port stays 443.
    Host read("", 443);
    ZOL_StringSerialization stream(forTheFirstRelease.getData());
    read.deserialize(stream);
    EXPECT_TRUE(read == Host("h1", 443));
}

TEST(Serializable, equalObjectsHaveTheSameClassAndText) {
    const Host host("h1", 80);
    EXPECT_TRUE(host == Host("h1", 80));
    EXPECT_EQ(host.hash(), Host("h1", 80).hash());
    EXPECT_TRUE(host != Host("h1", 81));
    EXPECT_TRUE(host == Alias("h1", 80));
    // The fields are the same, but the class differs, and the answer must not depend on which side
    // is asked.
    EXPECT_FALSE(host == Router("h1", 80));
    EXPECT_FALSE(Router("h1", 80) == host);
}

TEST(Serializable, castChecksTheClassAndKeepsAWrongObject) {
    Router router("r1", 80);
    EXPECT_EQ(&Host::cast(router), &router);
    ZOL_OnlyPointer<ZOL_Serializable> object(new Host("h1", 80));
    try {
        // The failed cast must leave the object with the caller. The successful one below moves it
        // into the result and empties the source.
        Router::cast(object);
        FAIL();
    } catch (const ZOL_IllegalParameterException& failure) {
        EXPECT_THAT(failure.getMessage().toAscii().data(),
                    HasSubstr("Host is not acceptable as Router (zol-serializable-test, line "));
    }
    EXPECT_TRUE(object.isValid());
    EXPECT_TRUE(Host::cast(object).isValid());
    EXPECT_FALSE(object.isValid());
    // An empty pointer gives an empty result and no exception.
    EXPECT_FALSE(Host::cast(object).isValid());
    EXPECT_THROW(Alias::cast(router), ZOL_IllegalParameterException);
}

TEST(Serializable, assignmentIsRefusedExceptToItself) {
    Host host("h1", 80);
    const Host& same = host;
    host = same;
    EXPECT_THROW(host = Host("h2", 80), ZOL_IllegalAccessException);
}

TEST(Serializable, registryMakesCopiesOfTheLastPrototype) {
    EXPECT_THROW(ZOL_Serializable::getInstance(L"host"), ZOL_InstantiationException);
    ZOL_Serializable::registerPrototype(new Host("first", 1));
    auto* second = new Host("second", 2);
    ZOL_Serializable::registerPrototype(second);
    // Registering the present prototype once more must not destroy it, as the copy below is still
    // made from it.
    ZOL_Serializable::registerPrototype(second);
    ZOL_OnlyPointer<ZOL_Serializable> copy(ZOL_Serializable::getInstance(L"Host"));
    EXPECT_TRUE(*copy == Host("second", 2));
    // Names are compared with regard to case, so "host" stays unknown even after "Host" was
    // registered.
    EXPECT_THROW(ZOL_Serializable::getInstance(L"host"), ZOL_InstantiationException);
}

class Expensive : public ZOL_Serializable {
    ZOL_SERIALIZABLE(Expensive, ZOL_Serializable, L"Expensive", 1)

public:
    static inline int built = 0;

private:
    // Copies do not pass through here, so the counter shows how often a prototype was built and
    // not how many objects were made from it.
    explicit Expensive(int count) { built += count; }
};

ZOL_PROTOTYPE(Expensive, 1);

void Expensive::writeFields(ZOL_Serialization&, unsigned int) const {}
void Expensive::readFields(ZOL_Serialization&, unsigned int) {}

TEST(Serializable, aPrototypeIsBuiltWhenAStreamFirstNamesItsClass) {
    // Being static, this keeps the value of the first run when the test is repeated in one
    // process, where the prototype already exists.
    static const int builtAtStart = Expensive::built;
    EXPECT_EQ(builtAtStart, 0);
    // The first round builds the prototype, the second finds it, so the counter stays at 1.
    for (int i = 0; i < 2; ++i) {
        ZOL_StringSerialization stream(
            "\n(\nstring=9,Expensive\nversion=16,ZOL_Serializable,1\nversion=9,Expensive,1\n)");
        const ZOL_OnlyPointer<ZOL_Serializable> object(stream.pop());
        EXPECT_EQ(object->getClassName(), L"Expensive");
        EXPECT_EQ(Expensive::built, 1);
    }
}

TEST(Serializable, tracesShowNoPassword) {
    std::ostringstream shown;
    const Host host("h1", 80, L"secret");
    // The password shows as three stars whatever its length, here six letters, and a null pointer
    // is written as an object with the name "-".
    shown << &host << static_cast<const ZOL_Serializable*>(nullptr);
    EXPECT_EQ(shown.str(),
              "\n(\nstring=4,Host\nversion=16,ZOL_Serializable,1\nversion=4,Host,2\nstring=2,h1"
              "\nint=80\nstring=3,***\n)\n(\nstring=1,-\n)");
}

}  // namespace
