// The sample profile: read, changed, written and read again.
#include <gtest/gtest.h>

#include "library/system/zol-replacedfile.h"
#include "tests/places.h"
#include "tests/profile/statements.h"

namespace {

TEST(SampleProfile, KeepsItsValuesThroughAChange) {
    ZOL_MultiSegmentProfile profile;
    ZOL_Profile::StandardParser(SAMPLE_DIR "/profile").parse(profile);
    EXPECT_EQ(valuesIn(profile, "CLIENT", "DEVICE_CLASS"),
              "STANDARD|USE_AT|MON|TUE|WED|THU|FRI|/|MIRROR|USE_AT|SAT|SUN|FROM|08:00|TO|20:00");
    EXPECT_EQ(valuesIn(profile, "DEVICE_CLASS:MIRROR", "TARGET_SETS"), "DAY|NIGHT|SPARE");

    ZOL_Profile& client = *profile.peekUniqueSegment("CLIENT");
    client.replaceProperties("TIMEOUT_FLASH", ZOL_CString("90"));
    ScratchDirectory scratch;
    const ZOL_CString path((scratch / "profile").c_str());
    ZOL_ReplacedFile file(path);
    profile.saveProfile(file, ZOL_Profile::KEYWORDS_ALL);
    file.close();

    ZOL_MultiSegmentProfile read;
    ZOL_Profile::StandardParser(path).parse(read);
    EXPECT_EQ(valuesIn(read, "CLIENT", "TIMEOUT_FLASH"), "90");
    const ZOL_Profile::Values names = profile.getFoundSegmentNames();
    EXPECT_EQ(read.getFoundSegmentNames().entries(), names.entries());
    for (ZOL_Profile::ValueIterator name(names); name();)
        EXPECT_TRUE(*read.peekUniqueSegment(name.key()) == *profile.peekUniqueSegment(name.key()))
            << name.key();
}

}  // namespace
