// A configuration file with sections in sections, as storage adapters describe their parameters:
//
//     <PARAMETERSET>
//         NAME = "POOL"       /* shown in the profile */
//         <LIMITS>
//             MAX = "10"
//         </LIMITS>
//     </PARAMETERSET>
//
// The object is the root section. Lines of any other form are skipped. Values keep quotes inside
// them, but not those at their ends.
#pragma once

#include "profile/zol-nestedsection.h"

class ZOL_NestedConfigFile : public ZOL_NestedSection {
public:
    explicit ZOL_NestedConfigFile(const ZOL_CString& name) : ZOL_NestedSection(name, "") {}
    ZOL_NestedConfigFile* clone() const override { return new ZOL_NestedConfigFile(*this); }

    // These replace the content. A value without quotes, or sections deeper than any file of use
    // has them, raise ZOL_IllegalStateException, which names the line; what was read before stays.
    void loadFile(const ZOL_CString& path);
    void loadStream(const ZOL_CString& text);
    // Adds what stands from the position on, up to the line that closes the section.
    void loadRecursively(const ZOL_CString& text, int& position, ZOL_NestedSection* section);

    // Replaces the file once the new one is complete.
    void storeFile(const ZOL_CString& path) const;
    // These append to the text.
    void storeStream(ZOL_CString& text) const;
    void storeRecursively(ZOL_CString& text, const ZOL_NestedSection* section, long depth) const;
};
