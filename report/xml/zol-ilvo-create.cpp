// Creating documents and writing them out.
#include <fstream>

#include "report/xml/zol-ilvo-writer.h"
#include "report/xml/zol-ilvo.h"

namespace Ilvo {

using IlvoInternal::cDOM_Document;
using IlvoInternal::cDOM_Node;

bool cXML_Utility::CreateDocument(const std::string& rootName) {
    if (!m_Data || m_Data->m_Mode != CREATE)
        return false;
    Init(CREATE);
    m_Data->m_pDocument = std::make_unique<cDOM_Document>();
    m_Data->m_pDocument->CreateRootNode(rootName);
    m_Data->m_pRootNode = m_Data->m_pDocument->GetRootNode();
    return true;
}

void cXML_Utility::SaveDataToNode(const std::string& text) {
    Node("cXML_Utility::SaveDataToNode(): cannot save data to an empty class!").SetData(text);
}

void cXML_Utility::SaveNodeData(const std::string& childName, const std::string& text) {
    Node("cXML_Utility::SaveNodeData(): cannot save data to an empty class!")
        .CreateNewNode(childName)
        .SetData(text);
}

void cXML_Utility::SaveNodeAttribute(const std::string& name, const std::string& value) {
    Node("cXML_Utility::SaveNodeAttribute(): cannot set an attribute to an empty class!")
        .CreateNodeAttribute(name, value);
}

cDOM_Node* cXML_Utility::CreateAndActivateNewElement(const std::string& name) {
    Data(
        "cXML_Utility::CreateAndActivateNewElement(): cannot create a new element in empty class!");
    cDOM_Node& parent =
        Node("cXML_Utility::CreateAndActivateNewElement(): m_pRootNode is undefined!");
    cDOM_Node& child = parent.CreateNewNode(name);
    m_Data->m_Activated.push_back(&parent);
    return m_Data->m_pRootNode = &child;
}

cXML_Utility cXML_Utility::CreateNewElement(const std::string& name) {
    const cXML_UtilityData& data = Data("cXML_Utility::CreateNewElement(): m_pData is undefined!");
    cDOM_Node& parent = Node("cXML_Utility::CreateNewElement(): m_pRootNode is undefined!");
    return cXML_Utility(cXML_UtilityData(&parent.CreateNewNode(name), data));
}

std::ostream& cXML_Utility::SaveToStream(std::ostream& stream) const {
    return stream << Document("cXML_Utility::SaveToStream(): cannot save an empty class!");
}

std::string& cXML_Utility::SaveToString(std::string& text) const {
    rqvostringstream stream;
    stream << Document("cXML_Utility::SaveToString(): cannot save an empty class!");
    return text = stream.str();
}

void cXML_Utility::SaveToFile(const std::string& fileName, int) const {
    const cDOM_Document& document =
        Document("cXML_Utility::SaveToFile(): cannot save an empty class!");
    std::ofstream file(fileName);
    file << document;
    file.close();
    if (!file)
        throw cTextException("cXML_Utility::SaveToFile(): cannot write \"%s\"!", fileName.c_str());
}

const cDOM_Document& cXML_Utility::Document(const char* otherwise) const {
    if (!Data(otherwise).m_pDocument)
        throw cTextException("%s", otherwise);
    return *m_Data->m_pDocument;
}

void SaveDataToNode(cXML_Utility& node, const std::string& text) {
    node.SaveDataToNode(text);
}

void SaveNodeData(cXML_Utility& node, const std::string& childName, const std::string& text) {
    node.SaveNodeData(childName, text);
}

void SaveNodeAttribute(cXML_Utility& node, const std::string& name, const std::string& value) {
    node.SaveNodeAttribute(name, value);
}

}  // namespace Ilvo
