// Compares the records of a class with those that each of its releases wrote:
//
//     expectReleases(host, ZOL_Host(), [](ZOL_Host& host) { return host.getName(); },
//                    {{1, "\nstring=2,h1", "h1"}, {2, "\nstring=2,h1\nint=80", "h1"}});
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "library/base/zol-stringserialization.h"
#include "profile/zol-profile.h"
#include "tests/environment.h"

// Some releases store local times. Here 12:00 UTC was 14:00.
constexpr Environment::Variable SUMMER_TIME = {"TZ", "CET-1CEST,M3.5.0,M10.5.0/3"};
constexpr long IN_SUMMER = 1'498'824'000;

struct Release {
    unsigned int version;
    // What stands behind the version.
    std::string fields;
    // What a new object answers when it has read them.
    std::string answers;
};

template <class Object>
std::string recordOf(unsigned int version, const std::string& fields) {
    const std::string name = ZOL_WString(Object::className).toAscii().data();
    std::string bases = "\nversion=16,ZOL_Serializable,1";
    // Sections stand here without keywords.
    if constexpr (std::is_base_of_v<ZOL_Profile, Object> && !std::is_same_v<Object, ZOL_Profile>)
        bases = recordOf<ZOL_Profile>(
            3, "\n(\nstring=1,-\n)\nint=0\nint=0\nstring=0,\nint=0\nstring=0,");
    return bases + "\nversion=" + std::to_string(name.size()) + "," + name + "," +
           std::to_string(version) + fields;
}

template <class Section>
Section withoutKeywords(Section section) {
    section.peekAllNonDefaultProperties().clear();
    section.peekParameterDescriptors().clear();
    section.addDefaults({}, Section::DEFAULTS_REPLACE);
    return section;
}

// An object as a field of another one; null too.
inline std::string textOf(const ZOL_Serializable* object) {
    ZOL_StringSerialization stream;
    stream.push(object);
    return stream.getData().data();
}

template <class Object>
std::string writtenAs(unsigned int version, const Object& object) {
    ZOL_StringSerialization stream;
    stream.setVersionForSerializable(Object::className, version);
    object.serialize(stream);
    const ZOL_CString text = stream.getData();
    return {text.asConstData(), text.length()};
}

template <class Object>
void readRecord(Object& object, const std::string& record) {
    ZOL_StringSerialization stream(ZOL_CString(record.data(), record.size()));
    object.deserialize(stream);
}

template <class Object, class Answers>
void expectReleases(const Object& written, const Object& fresh, Answers answers,
                    const std::vector<Release>& releases) {
    for (const Release& release : releases) {
        SCOPED_TRACE(release.version);
        const std::string record = recordOf<Object>(release.version, release.fields);
        EXPECT_EQ(writtenAs(release.version, written), record);
        Object read(fresh);
        readRecord(read, record);
        EXPECT_EQ(answers(read), release.answers);
    }
    EXPECT_THROW(readRecord(*ZOL_OnlyPointer<Object>(fresh.clone()),
                            recordOf<Object>(releases.back().version + 1, "")),
                 ZOL_Exception);
}

// For fields that only records can set: the object that is written has been read itself.
template <class Object, class Answers>
void expectReleases(const Object& fresh, Answers answers, const std::vector<Release>& releases) {
    Object written(fresh);
    readRecord(written, recordOf<Object>(releases.back().version, releases.back().fields));
    expectReleases(written, fresh, answers, releases);
}
