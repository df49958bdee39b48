// Writes documents as XML text. Every element begins a line of its own, without indentation.
#pragma once

#include <iosfwd>
#include <string>

#include "report/xml/zol-ilvo-document.h"

namespace IlvoInternal {

std::ostream& operator<<(std::ostream& stream, const cDOM_Document& document);
std::ostream& operator<<(std::ostream& stream, const cDOM_Node& node);

// With references for the characters that XML reserves.
std::string TranscodeString(const std::string& text);

}  // namespace IlvoInternal
