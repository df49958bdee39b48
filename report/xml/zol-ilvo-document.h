// The document tree of the XML library. Users of the library work with Ilvo::cXML_Utility, which
// stands on it.
//
// An element has either a text or children. Children and attributes are sorted by name, byte by
// byte; children of the same name keep their order.
#pragma once

#include <map>
#include <memory>
#include <string>

namespace IlvoInternal {

class cDOM_Attribute {
public:
    cDOM_Attribute(const std::string& name, const std::string& data) : m_Name(name), m_Data(data) {}

    const std::string& GetAttributeName() const { return m_Name; }
    const std::string& GetAttributeData() const { return m_Data; }

private:
    std::string m_Name;
    std::string m_Data;
};

class cDOM_Node {
public:
    using NodeList = std::multimap<std::string, std::unique_ptr<cDOM_Node>>;
    using AttributeList = std::map<std::string, cDOM_Attribute>;

    cDOM_Node() = default;
    explicit cDOM_Node(const std::string& name) : m_Name(name) {}

    const std::string& GetNodeName() const { return m_Name; }
    void SetNodeName(const std::string& name) { m_Name = name; }
    const std::string& GetData() const { return m_Data; }
    void SetData(const std::string& data) { m_Data = data; }
    const NodeList& GetNodeList() const { return m_Children; }
    const AttributeList& GetAttributeList() const { return m_Attributes; }

    // The child is found by the name that it has now. An element with a text refuses children.
    cDOM_Node& LinkNode(std::unique_ptr<cDOM_Node> child);
    cDOM_Node& CreateNewNode(const std::string& name);
    // The first child of that name, or null.
    cDOM_Node* GetNodeByName(const std::string& name) const;

    // A second attribute of the same name is refused.
    const cDOM_Attribute& CreateNodeAttribute(const std::string& name, const std::string& data);
    // The value is empty when there is no such attribute.
    bool GetNamedAttributeValue(const std::string& name, std::string& value) const;

    // Nodes are equal when their names are.
    bool operator==(const cDOM_Node& other) const { return m_Name == other.m_Name; }
    bool operator!=(const cDOM_Node& other) const { return m_Name != other.m_Name; }

private:
    std::string m_Name;
    std::string m_Data;
    NodeList m_Children;
    AttributeList m_Attributes;
};

class cDOM_Document {
public:
    // Replaces the root.
    cDOM_Node& CreateRootNode();
    void Create(const std::string& rootName) { CreateRootNode().SetNodeName(rootName); }
    // Null until a root is created.
    cDOM_Node* GetRootNode() const { return m_pDOM_RootNode.get(); }

    // The declaration. A parsed document has this one too, whatever stood in its text.
    const std::string& GetDocumentTyp() const { return m_DocumentTyp; }
    void SetDocumentTyp(const std::string& text) { m_DocumentTyp = text; }

private:
    std::string m_DocumentTyp = "<?xml version='1.0' encoding='ISO-8859-1' ?>";
    std::unique_ptr<cDOM_Node> m_pDOM_RootNode;
};

}  // namespace IlvoInternal
