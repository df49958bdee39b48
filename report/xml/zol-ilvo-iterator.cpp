#include "report/xml/zol-ilvo.h"

namespace Ilvo {

cXMLiterator cXML_Utility::CreateIterator(const std::string& name) const {
    Data("cXML_Utility::CreateIterator(): cannot create iterator for empty class!");
    return cXMLiterator(*this, name);
}

cXMLiterator::cXMLiterator(const cXML_Utility& parent, const std::string& elementName)
    : m_pParent(
          parent.Data("cXMLiterator::cXMLiterator(...): cannot create iterator from empty class!")
              .m_pRootNode),
      m_Name(elementName) {
    if (elementName.empty())
        throw cTextException("cXMLiterator::cXMLiterator(...): need real node name!");
    if (!m_pParent)
        throw cTextException("void cXMLiterator::FindNextNode(): cannot iterate to an empty Node!");
    m_Position = m_pParent->FindPosition(m_Name);
    m_pCurrent = m_pParent->GetNodeAt(m_Position, m_Name);
}

cXMLiterator& cXMLiterator::operator++() {
    m_pCurrent = m_pParent->GetNodeAt(++m_Position, m_Name);
    return *this;
}

cXMLiterator cXMLiterator::operator++(int) {
    const cXMLiterator before = *this;
    ++*this;
    return before;
}

cXML_Utility cXMLiterator::operator*() const {
    return m_pCurrent ? cXML_Utility(cXML_UtilityData(m_pCurrent)) : cXML_Utility();
}

}  // namespace Ilvo
