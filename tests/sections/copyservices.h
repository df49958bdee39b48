// Sections for the storage of a device class, made of statements as a profile has them.
#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "sections/zol-cimbivaneprofile.h"
#include "tests/places.h"
#include "tests/sections/outcome.h"
#include "tests/started-as.h"

// An install directory.
class InstalledProduct : public testing::Test {
protected:
    // Members are built in the order of declaration and destroyed in reverse, so the directory
    // must stay above the member whose initializer uses it.
    ScratchDirectory mInstalled;
    StartedAs mProgram{mInstalled / "program"};
};

// The storage adapters of the sample.
inline void installAdapters(const std::string& folder) {
    std::filesystem::copy(SAMPLE_DIR "/storageadapters", folder,
                          std::filesystem::copy_options::recursive);
    // The empty archives only have to exist. Their folders must come from the copy above, because
    // writeFile creates no directories and reports no failure.
    for (const char* archive :
         {"/mvr/MvrAdapter.jar", "/qor/QorAdapter.jar", "/filer/FilerAdapter.jar"})
        writeFile(folder + archive, "");
}

// Callers pass a new reference and leave it to the pointer made here.
template <class Section>
std::unique_ptr<Section> sectionFor(const std::string& statements,
                                    ZOL_SnapshotBackup::BivaneReference* reference = nullptr,
                                    bool trace = false) {
    ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device(new ZOL_ZephmarkProfileDevice(""));
    device->setTransferAttributes({}, "production", "/repository");
    parse("COPYSERVICES_HARDWARE_TYPE " + statements, *device);
    return std::make_unique<Section>(
        "/ntr", trace, device, ZOL_OnlyPointer<ZOL_SnapshotBackup::BivaneReference>(reference));
}

// The groups are bits that can be added: 3 asks for the groups 1 and 2 together, 7 for 4 as well.
inline std::string keywordsOf(ZOL_Profile& section, int groups,
                              ZOL_Profile::KeywordMode mode = ZOL_Profile::KEYWORDS_STRICT) {
    return textOf(section.getKeywords(ZOL_Profile::KeywordType(groups), mode));
}
