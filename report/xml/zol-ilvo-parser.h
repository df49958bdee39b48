// Builds the document tree from a small dialect of XML 1.0: the declaration, then one root element.
// An element holds a text or children, never both. Comments are skipped; document types, CDATA
// sections and processing instructions are refused. What follows the root is not read.
//
// Every failure is a cTextException. The document then holds what was read so far.
#pragma once

#include <memory>

#include "report/xml/zol-ilvo-document.h"
#include "report/xml/zol-ilvo-scanner.h"

namespace IlvoInternal {

class cParser {
public:
    // Elements nested deeper are refused.
    static constexpr int MAX_DEPTH = 1000;

    // A text without elements leaves the document without a root.
    void Parse(std::string text, cDOM_Document& document, ScannerMode mode);

private:
    void SkipDeclaration();
    const std::string& ElementName() const;
    // What follows the name.
    void ParseElement(cDOM_Node& node, int depth);
    void ParseAttributes(cDOM_Node& node);
    void ParseContent(cDOM_Node& node, int depth);
    void ParseChildren(cDOM_Node& node, int depth);
    void ParseEndTag(const cDOM_Node& node);
    // Behind a '<': goes on to the name or the '/' of the next tag that is no comment.
    Symbol ignoreComments();

    void Expect(Symbol expected, const char* otherwise);
    [[noreturn]] void Fail(const char* what) const;

    std::unique_ptr<cScanner> m_pScanner;
};

}  // namespace IlvoInternal
