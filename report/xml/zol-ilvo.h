// The XML library: reads a document, finds its way through it by the names of elements, makes
// documents and writes them.
//
//     Ilvo::cXML_Utility scan(Ilvo::READ);
//     scan.Parse("result.xml");
//     scan.GetNodeByName("ResultSummary").ReadNodeDataFrom("OverallResult", result, "");
//
// A utility is a cursor. Only the one that parsed or created a document owns it: copies, iterators
// and the utilities that other operations return point into the document and must not outlive it.
// Failures are cTextException, also when an operation is asked of an empty utility.
#pragma once

#include <iosfwd>
#include <memory>
#include <optional>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "report/xml/zol-ilvo-document.h"
#include "report/xml/zol-ilvo-exception.h"
#include "report/xml/zol-ilvo-scanner.h"

// The string streams under the library's names.
using rqvostringstream = std::ostringstream;
using rqvistringstream = std::istringstream;

namespace Ilvo {

class cXMLiterator;

// What a utility is for: parsing a document or creating one.
enum Mode : unsigned int { READ = 0, CREATE = 1 };

// What a utility holds.
class cXML_UtilityData {
public:
    explicit cXML_UtilityData(unsigned int mode) : m_Mode(mode) {}
    // A view on an element of somebody else's document.
    explicit cXML_UtilityData(IlvoInternal::cDOM_Node* node)
        : m_IsNodeView(true), m_pRootNode(node) {}
    // The document stays with the other one.
    cXML_UtilityData(IlvoInternal::cDOM_Node* node, const cXML_UtilityData& other)
        : m_Mode(other.m_Mode), m_IsNodeView(other.m_IsNodeView), m_pRootNode(node) {}
    cXML_UtilityData(const cXML_UtilityData& other) : cXML_UtilityData(other.m_pRootNode, other) {
        m_Activated = other.m_Activated;
    }
    cXML_UtilityData(cXML_UtilityData&&) = default;
    cXML_UtilityData& operator=(cXML_UtilityData&&) = default;

    unsigned int m_Mode = READ;
    bool m_IsNodeView = false;
    std::unique_ptr<IlvoInternal::cDOM_Document> m_pDocument;
    // The element that the utility stands on, or null.
    IlvoInternal::cDOM_Node* m_pRootNode = nullptr;
    // The way back up.
    std::vector<IlvoInternal::cDOM_Node*> m_Activated;
};

class cXML_Utility {
public:
    // An empty utility.
    cXML_Utility() = default;
    explicit cXML_Utility(unsigned int mode) : m_Data(mode) {}
    explicit cXML_Utility(cXML_UtilityData data) : m_Data(std::move(data)) {}
    cXML_Utility(const cXML_Utility& other) = default;
    // Refuses an empty source.
    cXML_Utility& operator=(const cXML_Utility& other);

    void Init(unsigned int mode) { m_Data.emplace(mode); }
    // Leaves the utility empty.
    void CleanUp() { m_Data.reset(); }

    // Utilities are equal when the names of their elements are.
    bool operator==(const cXML_Utility& other) const;
    bool operator!=(const cXML_Utility& other) const { return !(*this == other); }

    // The utility stands on the root afterwards. False, and nothing done, unless it is for reading.
    // The flag has no meaning.
    bool Parse(const std::string& fileName, bool flag = false);
    bool ParseString(const std::string& text, bool flag = false);
    bool ParseString(std::string&& text);
    // Always false: streams are not read.
    bool ParseStream(std::istream& stream, bool flag = false);

    // Down to the first child of that name, and back up again. False, and nothing done, when there
    // is no such way.
    bool ActivateNode(const std::string& name);
    bool DeactivateNode();
    // On the first child of that name. Without such a child the result stands on no element, where
    // reading finds nothing but the defaults.
    cXML_Utility GetNodeByName(const std::string& name) const;
    std::string GetNodeName() const;
    std::vector<cXML_Utility> getAllChildNodes() const;
    cXMLiterator CreateIterator(const std::string& name) const;

    // False, and the default, when there is nothing to read.
    bool ReadNodeData(std::string& text, const std::string& defaultText) const;
    bool ReadNodeDataFrom(const std::string& childName, std::string& text,
                          const std::string& defaultText) const;
    bool ReadNodeAttribute(const std::string& name, std::string& value,
                           const std::string& defaultValue) const;

    // False, and nothing done, unless the utility is for creating.
    bool CreateDocument(const std::string& rootName);
    void SaveDataToNode(const std::string& text);
    // Adds a child, also when there is one of that name.
    void SaveNodeData(const std::string& childName, const std::string& text);
    void SaveNodeAttribute(const std::string& name, const std::string& value);
    IlvoInternal::cDOM_Node* CreateAndActivateNewElement(const std::string& name);
    cXML_Utility CreateNewElement(const std::string& name);

    // Only the owner of a document can write it.
    std::ostream& SaveToStream(std::ostream& stream) const;
    std::string& SaveToString(std::string& text) const;
    // The number has no meaning.
    void SaveToFile(const std::string& fileName, int number = 0) const;

private:
    friend cXMLiterator;

    bool ParseWith(std::string text, IlvoInternal::ScannerMode mode);
    // These raise the text when the utility is empty, or has no element or no document.
    const cXML_UtilityData& Data(const char* otherwise) const;
    IlvoInternal::cDOM_Node& Node(const char* otherwise) const;
    const IlvoInternal::cDOM_Document& Document(const char* otherwise) const;

    std::optional<cXML_UtilityData> m_Data;
};

// Walks the children of one name:
//
//     for (Ilvo::cXMLiterator check(log, "CheckElement"); !check.end(); ++check)
//         check->ReadNodeAttribute("propertyName", name, "");
class cXMLiterator {
public:
    cXMLiterator(const cXML_Utility& parent, const std::string& elementName);

    cXMLiterator& operator++();
    cXMLiterator operator++(int);
    bool end() const { return !m_pCurrent; }
    // Behind the last child it is an empty utility.
    cXML_Utility operator*() const;
    std::unique_ptr<cXML_Utility> operator->() const {
        return std::make_unique<cXML_Utility>(**this);
    }
    // Iterators are equal when the utilities that they give are.
    bool operator==(const cXMLiterator& other) const { return **this == *other; }
    bool operator!=(const cXMLiterator& other) const { return **this != *other; }

private:
    const IlvoInternal::cDOM_Node* m_pParent;
    std::string m_Name;
    std::size_t m_Position;
    // Null behind the last one.
    IlvoInternal::cDOM_Node* m_pCurrent;
};

// These do what the members do.
void SaveDataToNode(cXML_Utility& node, const std::string& text);
void SaveNodeData(cXML_Utility& node, const std::string& childName, const std::string& text);
void SaveNodeAttribute(cXML_Utility& node, const std::string& name, const std::string& value);
bool ReadNodeData(const cXML_Utility& node, std::string& text, const std::string& defaultText);
bool ReadNodeData(const cXML_Utility& node, const std::string& childName, std::string& text,
                  const std::string& defaultText);
bool ReadNodeAttribute(const cXML_Utility& node, const std::string& name, std::string& value,
                       const std::string& defaultValue);

}  // namespace Ilvo
