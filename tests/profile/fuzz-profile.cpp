// Feeds random texts to the readers of profiles, of nested configuration files, of password files,
// of serialized profiles and of target-volumes files; the first byte chooses the reader. Whatever
// the text, the reader ends with an exception of its own, or with an object that can be written and
// read again.
//
// tests/fuzz.h tells how to build and run it, with -max_len=20000 -malloc_limit_mb=64.
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-system.h"
#include "profile/zol-hvtfile.h"
#include "profile/zol-multisegmentprofile.h"
#include "profile/zol-nestedconfigfile.h"
#include "profile/zol-profileparser.h"
#include "profile/zol-profilestringparser.h"
#include "repository/zol-zptfiletargetset.h"
#include "tests/fuzz.h"

namespace {

void require(bool condition) {
    if (!condition)
        std::abort();
}

// A file in memory.
class MemoryFile {
public:
    explicit MemoryFile(const std::string& text = "") : mDescriptor(memfd_create("fuzz", 0)) {
        require(write(mDescriptor, text.data(), text.size()) == static_cast<long>(text.size()));
    }
    ~MemoryFile() { close(mDescriptor); }

    ZOL_CString path() const { return ("/proc/self/fd/" + std::to_string(mDescriptor)).c_str(); }

private:
    int mDescriptor;
};

ZOL_MultiSegmentProfile parse(const ZOL_CString& path) {
    ZOL_MultiSegmentProfile profile;
    profile.addSegment("A", ZOL_OnlyPointer<ZOL_Profile>(new ZOL_MultiSegmentProfile));
    ZOL_Profile::StandardParser(path).parse(profile);
    return profile;
}

// Colons in the names of sections move between type and instance.
ZOL_CString statementsOf(ZOL_Profile& section) {
    ZOL_Profile plain(section);
    plain.setSectionTypeName("");
    plain.setSectionInstanceName("");
    return plain.toCString();
}

void readProfile(std::string text) {
    ZOL_MultiSegmentProfile profile = parse(MemoryFile(text).path());
    const MemoryFile written;
    ZOL_File file(written.path(), "w");
    profile.saveProfile(file, ZOL_Profile::KEYWORDS_ALL, {});
    file.close();
    ZOL_MultiSegmentProfile again = parse(written.path());
    ZOL_Profile::Values names = profile.getFoundSegmentNames();
    for (ZOL_Profile::ValueIterator name(names); name();) {
        require(again.isFoundSegment(name.key()));
        require(statementsOf(*again.peekUniqueSegment(name.key())) ==
                statementsOf(*profile.peekUniqueSegment(name.key())));
    }
}

void readStatements(std::string text) {
    ZOL_Profile profile(ZOL_Profile::VALIDATE_KEYWORDS, "");
    ZOL_Profile::StringParser::ProfileMap profiles;
    profiles.insert("A", &profile);
    ZOL_Profile::StringParser::KeywordMap keywords;
    keywords.insert("A", "B");
    ZOL_Profile::StandardStringParser(ZOL_CString(text.data(), text.size()))
        .parse(profiles, keywords);
}

ZOL_CString rewritten(const ZOL_CString& text) {
    ZOL_NestedConfigFile file("");
    file.loadStream(text);
    ZOL_CString written;
    file.storeStream(written);
    return written;
}

void readNestedFile(std::string text) {
    // Names with angle brackets read as something else.
    rewritten(rewritten(ZOL_CString(text.data(), text.size())));
}

// The text as the body of a password file.
void readPasswords(std::string text) {
    ZOL_HvtFile::crypt(text.data(), text.size(), text.data());
    const std::string length = std::to_string(text.size());
    const std::string header(
        "This file contains information for Oskane, do not change or delete.\n\n\0", 70);
    ZOL_HvtFile::loadHvtfile(
        MemoryFile(header + std::string(6 - length.size(), ' ') + length + text).path());
}

void readObject(std::string text) {
    ZOL_StringSerialization stream(ZOL_CString(text.data(), text.size()));
    const ZOL_OnlyPointer<ZOL_Serializable> object(stream.pop());
    if (object.isValid())
        require(*ZOL_OnlyPointer<ZOL_Serializable>(object->clone()) == *object);
}

void readTargetVolumes(std::string text) {
    ZOL_ZptFileTargetSet sets(MemoryFile(text).path(), "P", "D",
                              ZOL_ZptFileTargetSet::PARTITIONS_OPTIONAL);
    const ZOL_CString record = ZOL_System::toCString(&sets);
    ZOL_StringSerialization stream(record);
    require(*ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()) == sets);
    ZOL_List<ZOL_CString> ids = sets.getTargetSetNames("");
    for (ZOL_Profile::ValueIterator id(ids); id();) {
        ZOL_TargetSet::Recommendation sources;
        sets.selectTargetSet(id.peek(), sources);
        sets.getMatchingList(ids);
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t count) {
    constexpr void (*READERS[])(std::string) = {readProfile,   readStatements, readNestedFile,
                                                readPasswords, readObject,     readTargetVolumes};
    if (count == 0)
        return 0;
    try {
        READERS[static_cast<unsigned char>(bytes[0]) % std::size(READERS)](
            std::string(bytes + 1, count - 1));
    } catch (const ZOL_Exception&) {
    }
    return 0;
}
