#include "report/xml/zol-ilvo-utilitydata.h"
#include "report/xml/zol-ilvo.h"

namespace Ilvo {

cXMLiterator cXML_Utility::CreateIterator(const std::string& name) const {
    Data("cXML_Utility::CreateIterator(): cannot create iterator for empty class!");
    return cXMLiterator(*this, name);
}

cXMLiterator::cXMLiterator(const cXML_Utility& parent, const std::string& elementName) {
    parent.Data("cXMLiterator::cXMLiterator(...): cannot create iterator from empty class!");
    if (elementName.empty())
        throw cTextException("cXMLiterator::cXMLiterator(...): need real node name!");
    const auto& children =
        parent.Node("void cXMLiterator::FindNextNode(): cannot iterate to an empty Node!")
            .GetNodeList();
    std::tie(m_Position, m_End) = children.equal_range(elementName);
}

cXMLiterator& cXMLiterator::operator++() {
    if (!end())
        ++m_Position;
    return *this;
}

cXMLiterator cXMLiterator::operator++(int) {
    const cXMLiterator before = *this;
    ++*this;
    return before;
}

cXML_Utility cXMLiterator::operator*() const {
    if (end())
        return cXML_Utility();
    return cXML_Utility(std::make_unique<cXML_UtilityData>(m_Position->second.get()));
}

}  // namespace Ilvo
