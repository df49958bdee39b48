// A profile with sections:
//
//     >>> DEVICE_CLASS STANDARD
//     COPYSERVICES_HARDWARE_TYPE HR5577
//     <<<
//
// Behind ">>>" stand the type of the section and, for types with several sections, its instance
// name. Each section is read into a copy of the prototype that was added for its type, so that it
// has the keywords, defaults and checks of its class. Other types are read into a copy of the
// default prototype.
//
// A section is found under its type, or under type and instance with a colon between them:
// "DEVICE_CLASS:STANDARD". A section has sections of its own when its prototype is a
// ZOL_MultiSegmentProfile.
//
// Whoever changes a profile locks it before he reads it: what others save in between would be lost.
//
//     const ZOL_Descriptor lock = ZOL_ReplacedFile::lock(path);
//     ZOL_Profile::StandardParser(path).parse(profile);
//     profile.peekUniqueSegment("CLIENT")->replaceProperties("TIMEOUT_FLASH", ZOL_CString("90"));
//     ZOL_ReplacedFile file(path);
//     profile.saveProfile(file, ZOL_Profile::KEYWORDS_ALL);
//     file.close();
//
// A new section is made of the statements that a file would hold:
//
//     profile.addProperties(">>>", ZOL_CString("DEVICE_CLASS:MIRROR"));
//     profile.addProperties("COPYSERVICES_HARDWARE_TYPE", ZOL_CString("MVR"));
//     profile.addProperties("<<<", ZOL_CString());
//
// validate() judges what stands outside the sections. Each section judges itself: its validate()
// raises for the first keyword that is unknown or has a bad value. This tells all bad values, but
// one that decides on the keywords of its section, as the type of the application does, alone:
//
//     for (ZOL_MultiSegmentProfile::SegmentIterator found(profile.peekFoundSegments()); found();) {
//         ZOL_Profile& section = *found.peek().profile;
//         const auto tellProblem = [&section](const auto& read) {
//             try {
//                 read();
//             } catch (ZOL_Exception& problem) {
//                 section.updateExceptionDescription(problem);
//                 ZOL_DefaultLog::writeError(problem.getMessage());
//             }
//         };
//         ZOL_Profile::Values keywords;
//         tellProblem([&] {
//             keywords = section.getKeywords(section.KEYWORDS_ALL, section.KEYWORDS_STRICT);
//         });
//         for (ZOL_Profile::ValueIterator keyword(keywords); keyword();)
//             tellProblem([&] { section.validateData(keyword.peek()); });
//     }
#pragma once

#include "library/base/zol-hashmap.h"
#include "library/base/zol-owningmap.h"
#include "profile/zol-profile.h"

class ZOL_MultiSegmentProfile : public ZOL_Profile {
    ZOL_SERIALIZABLE(ZOL_MultiSegmentProfile, ZOL_Profile, L"ZOL_MultiSegmentProfile", 1)

public:
    struct SegmentDescription {
        // The words behind the section's type, as written.
        Values values;
        // Owned by the profile that found the section.
        ZOL_Profile* profile = nullptr;
    };
    using SegmentMap = ZOL_HashMap<ZOL_CString, SegmentDescription>;
    using SegmentIterator = ZOL_UnsafeMapIterator<ZOL_CString, SegmentDescription>;

    // Never destroyed: threads may still read profiles when the process ends.
    static inline const ZOL_CString& K_TYPE_INSTANCE_SEPARATOR = *new ZOL_CString(":");

    // Accepts sections of any type.
    ZOL_MultiSegmentProfile();
    // With an empty pointer, sections without a prototype of their own are errors.
    explicit ZOL_MultiSegmentProfile(ZOL_OnlyPointer<ZOL_Profile> defaultPrototype);
    ZOL_MultiSegmentProfile(const ZOL_MultiSegmentProfile& other);
    ZOL_MultiSegmentProfile& operator=(const ZOL_MultiSegmentProfile& other);
    ~ZOL_MultiSegmentProfile() noexcept(false) override;

    using ZOL_Profile::addProperties;
    using ZOL_Profile::saveProfile;
    // Gives the statement to the section that is being read.
    void addProperties(ZOL_CString key, const Values& values) override;
    // The same for a section with sections in it.
    void saveProfile(ZOL_File& file, KeywordType type, const Values& noDefaultLines) override;

    // Writes what stands outside the sections, and the sections with the name under which they were
    // found. One that cannot be written raises before anything is; the message names it.
    virtual void saveProfile(ZOL_File& file, KeywordType type);
    // The type name in upper case. The prototype replaces an earlier one.
    virtual void addSegment(ZOL_CString typeName, ZOL_OnlyPointer<ZOL_Profile> prototype);
    // A copy of a found section, or of the prototype of that name.
    virtual ZOL_OnlyPointer<ZOL_Profile> getUniqueSegment(ZOL_CString name);
    // The section itself. Where the profile has none, it gets one: an empty copy of the prototype.
    // Ask isFoundSegment before.
    virtual ZOL_Profile* peekUniqueSegment(ZOL_CString name);
    // A copy of the section of that type whose first further word is the identifier, or of one
    // without further words.
    virtual ZOL_OnlyPointer<ZOL_Profile> getSegmentWithID(ZOL_CString typeName, ZOL_CString id);
    // Found, or known by a prototype.
    virtual bool containsSegment(ZOL_CString name);
    virtual Values getSegments();
    virtual bool isFoundSegment(ZOL_CString name);
    virtual Values getFoundSegmentNames();

    SegmentMap& peekFoundSegments() { return mFoundSegments; }
    void setCurrentSection(ZOL_Profile* section) { mpCurrentSection = section; }
    ZOL_Profile* peekCurrentSection();
    // Forgets sections and prototypes, and that a section was being read. A profile that could not
    // be read to its end needs this before it reads again; what stands outside the sections stays.
    void clean();

private:
    static ZOL_OnlyPointer<ZOL_Profile> copyOf(const ZOL_Profile& profile) {
        return ZOL_OnlyPointer<ZOL_Profile>(profile.clone());
    }

    void openSection(const Values& words);
    void openOwnSection(const Values& words);
    void closeSection(const Values& words);
    Values splitFoundName(const Values& words);
    bool isDefaultType(const ZOL_CString& type);
    ZOL_OnlyPointer<ZOL_Profile> createSection(ZOL_CString& type, ZOL_CString& instance);
    void assertCanBeSaved(KeywordType type);
    void copyFoundSegments(const ZOL_MultiSegmentProfile& other);
    // Takes the profile over and returns it.
    ZOL_Profile* addFoundSegment(const ZOL_CString& name, const Values& values,
                                 const ZOL_OnlyPointer<ZOL_Profile>& profile);

    ZOL_OnlyPointer<ZOL_Profile> mpDefaultPrototype;
    ZOL_OwningMap<ZOL_CString, ZOL_Profile> mPrototypes;
    SegmentMap mFoundSegments;
    // How many sections are open.
    int mDepth = 0;
    // The section that is being read, or this profile.
    ZOL_Profile* mpCurrentSection = this;
};
