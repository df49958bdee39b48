// The XML check log is a row of elements to which run after run appends. A report makes a document
// of it: with a declaration and a root element. What runs append later stands behind the root
// element, until the next report takes it in.
//
// A run that was killed leaves its element open, perhaps in the middle of a text. The element is
// closed where it breaks off, so that nothing is lost of what this run and the others have found.
// Messages may hold any "&": one that begins no reference becomes one.
#pragma once

#include <string>
#include <string_view>

bool ZOL_isDocument(std::string_view log);
std::string ZOL_makeDocument(std::string_view log);

// While it lives, neither a run nor another report writes to the log. Everybody who may read the
// log could hold it for ever, so nobody waits longer than a second.
class ZOL_CheckLogTurn {
public:
    // The descriptor must stay open as long.
    explicit ZOL_CheckLogTurn(int log);
    ~ZOL_CheckLogTurn();
    ZOL_CheckLogTurn(const ZOL_CheckLogTurn&) = delete;
    ZOL_CheckLogTurn& operator=(const ZOL_CheckLogTurn&) = delete;

private:
    const int mLog;
};
