#include "report/xml/zol-ilvo-parser.h"

#include <utility>

#include "report/xml/zol-ilvo-exception.h"

namespace IlvoInternal {

void cParser::Parse(std::string text, cDOM_Document& document, ScannerMode mode) {
    m_pScanner = std::make_unique<cScanner>(std::move(text), mode);
    if (m_pScanner->GetSym() == SYM_LESS)
        SkipDeclaration();
    if (m_pScanner->GetSym() != SYM_LESS)
        return;
    ignoreComments();
    ParseElement(document.CreateRootNode(ElementName()), 1);
}

void cParser::SkipDeclaration() {
    const char* const missing = "Versioninfo required!";
    Expect(SYM_QUESTION, missing);
    Expect(SYM_IDENT, missing);
    if (m_pScanner->GetString() != "xml")
        Fail(missing);
    unsigned long offset = 0;
    while (m_pScanner->GetSym() != SYM_GREATER) {
        // The end of the text, and a '!', are met again and again.
        if (m_pScanner->GetOffset() == offset)
            Fail("Greater expected!");
        offset = m_pScanner->GetOffset();
    }
}

Symbol cParser::ignoreComments() {
    for (;;) {
        switch (const Symbol symbol = m_pScanner->GetSym()) {
            case SYM_IDENT:
            case SYM_SLASH:
                return symbol;
            case SYM_LESS:
            case SYM_COMMENT:
            case SYM_GREATER:
                break;
            case SYM_END:
                Fail("no root node can be found in document");
            default:
                Fail("something wrong between version info and root ident!");
        }
    }
}

const std::string& cParser::ElementName() const {
    if (m_pScanner->GetLastSym() != SYM_IDENT)
        Fail("Identifier expected!");
    return m_pScanner->GetString();
}

void cParser::ParseElement(cDOM_Node& node, int depth) {
    if (depth > MAX_DEPTH)
        Fail("Elements are nested too deeply!");
    ParseAttributes(node);
    if (m_pScanner->GetLastSym() == SYM_SLASH)
        return Expect(SYM_GREATER, "Greater expected!");
    if (m_pScanner->GetLastSym() != SYM_GREATER)
        Fail("Greater expected!");
    ParseContent(node, depth);
    ParseEndTag(node);
}

void cParser::ParseAttributes(cDOM_Node& node) {
    while (m_pScanner->GetSym() == SYM_IDENT) {
        const std::string name = m_pScanner->GetString();
        Expect(SYM_EQUAL, "Equal expected!");
        Expect(SYM_DATA, "String expected!");
        node.CreateNodeAttribute(name, m_pScanner->GetString());
    }
}

void cParser::ParseContent(cDOM_Node& node, int depth) {
    if (m_pScanner->GetSym() == SYM_LESS)
        return ParseChildren(node, depth);
    // Behind a '>' everything else is text.
    node.SetData(m_pScanner->GetString());
    Expect(SYM_LESS, "Less expected!");
    Expect(SYM_SLASH, "Slash expected!");
}

void cParser::ParseChildren(cDOM_Node& node, int depth) {
    while (ignoreComments() != SYM_SLASH) {
        auto child = std::make_unique<cDOM_Node>(ElementName());
        ParseElement(*child, depth + 1);
        Expect(SYM_LESS, "Less expected!");
        node.LinkNode(std::move(child));
    }
}

void cParser::ParseEndTag(const cDOM_Node& node) {
    Expect(SYM_IDENT, "Identifier expected!");
    const std::string& name = m_pScanner->GetString();
    if (name != node.GetNodeName())
        throw cTextException("%s - Element closing \"%s\" expected found \"%s\"!",
                             m_pScanner->GetPos().c_str(), node.GetNodeName().c_str(),
                             name.c_str());
    Expect(SYM_GREATER, "Greater expected!");
}

void cParser::Expect(Symbol expected, const char* otherwise) {
    if (m_pScanner->GetSym() != expected)
        Fail(otherwise);
}

void cParser::Fail(const char* what) const {
    throw cTextException("%s - %s", m_pScanner->GetPos().c_str(), what);
}

}  // namespace IlvoInternal
