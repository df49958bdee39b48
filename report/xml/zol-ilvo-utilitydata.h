// What a utility of the XML library points to.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "report/xml/zol-ilvo-document.h"

namespace Ilvo {

class cXML_UtilityData {
public:
    explicit cXML_UtilityData(unsigned int mode) : m_Mode(mode) {}
    // A view on an element of somebody else's document.
    explicit cXML_UtilityData(IlvoInternal::cDOM_Node* node)
        : m_IsNodeView(true), m_pRootNode(node) {}
    // The document stays with the other one.
    cXML_UtilityData(IlvoInternal::cDOM_Node* node, const cXML_UtilityData& other)
        : m_Mode(other.m_Mode), m_IsNodeView(other.m_IsNodeView), m_pRootNode(node) {}

    unsigned int m_Mode = 0;
    bool m_IsNodeView = false;
    std::unique_ptr<IlvoInternal::cDOM_Document> m_pDocument;
    // The element that the utility stands on, or null.
    IlvoInternal::cDOM_Node* m_pRootNode = nullptr;
    // The way back up.
    std::vector<IlvoInternal::cDOM_Node*> m_Activated;
};

}  // namespace Ilvo
