// The XML check log is a row of elements to which run after run appends. This makes a document of
// it: with a declaration and a root element.
//
// A run that was killed leaves its element open, perhaps in the middle of a text. The element is
// closed where it breaks off, so that nothing is lost of what this run and the others have found.
// Messages may hold any "&": one that begins no reference becomes one.
#pragma once

#include <string>
#include <string_view>

constexpr char ZOL_XML_DECLARATION[] = "<?xml version=\"1.0\" encoding=\"UTF-8\" ?>";

std::string ZOL_makeDocument(std::string_view log);
