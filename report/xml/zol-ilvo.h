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
#include <sstream>
#include <string>
#include <vector>

#include "report/xml/zol-ilvo-document.h"
#include "report/xml/zol-ilvo-exception.h"
#include "report/xml/zol-ilvo-scanner.h"

using rqvostringstream = std::ostringstream;
using rqvistringstream = std::istringstream;

namespace Ilvo {

class cXMLiterator;
class cXML_UtilityData;

// What a utility is for: parsing a document or creating one.
enum Mode : unsigned int { READ = 0, CREATE = 1 };

class cXML_Utility {
public:
    // An empty utility.
    cXML_Utility();
    explicit cXML_Utility(unsigned int mode);
    explicit cXML_Utility(std::unique_ptr<cXML_UtilityData> data);
    cXML_Utility(const cXML_Utility& other);
    // Refuses an empty source.
    cXML_Utility& operator=(const cXML_Utility& other);
    ~cXML_Utility();

    void Init(unsigned int mode);
    // Leaves the utility empty.
    void CleanUp();

    // Utilities are equal when the names of their elements are.
    bool operator==(const cXML_Utility& other) const;
    bool operator!=(const cXML_Utility& other) const { return !(*this == other); }

    // The utility stands on the root afterwards. False, and nothing done, unless it is for reading.
    // The flag has no meaning.
    bool Parse(const std::string& fileName, bool flag = false);
    bool ParseString(const std::string& text, bool flag = false);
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

    bool ParseWith(const std::string& text, IlvoInternal::ScannerMode mode);
    // These raise the text when the utility is empty, or has no element or no document.
    cXML_UtilityData& Data(const char* otherwise) const;
    IlvoInternal::cDOM_Node& Node(const char* otherwise) const;
    const IlvoInternal::cDOM_Document& Document(const char* otherwise) const;

    std::unique_ptr<cXML_UtilityData> m_pData;
};

// Walks the children of one name:
//
//     for (Ilvo::cXMLiterator check(log, "CheckElement"); !check.end(); ++check)
//         (*check).ReadNodeAttribute("propertyName", name, "");
class cXMLiterator {
public:
    cXMLiterator(const cXML_Utility& parent, const std::string& elementName);

    cXMLiterator& operator++();
    cXMLiterator operator++(int);
    bool end() const { return m_Position == m_End; }
    // Behind the last child it is an empty utility.
    cXML_Utility operator*() const;
    // Iterators are equal when the utilities that they give are.
    bool operator==(const cXMLiterator& other) const { return **this == *other; }
    bool operator!=(const cXMLiterator& other) const { return **this != *other; }

private:
    IlvoInternal::cDOM_Node::NodeList::const_iterator m_Position;
    IlvoInternal::cDOM_Node::NodeList::const_iterator m_End;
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
