// Cuts an XML text into symbols for the parser. What the next characters mean depends on the symbol
// before them: behind a '>' there is a text, behind an '=' a value, else a name.
//
// Bytes are taken as they are, whatever their encoding. A byte 0 ends the text.
#pragma once

#include <string>

namespace IlvoInternal {

enum Symbol {
    // Also what stands before the first symbol.
    SYM_END = -1,
    SYM_LESS = 1,
    SYM_GREATER = 2,
    SYM_QUESTION = 3,
    SYM_EQUAL = 4,
    SYM_SLASH = 6,
    // The text of an element, or the value of an attribute.
    SYM_DATA = 100,
    SYM_IDENT = 101,
    SYM_COMMENT = 102
};

enum ScannerMode { READ_FILE = 0, READ_TEXT = 1 };

class cScanner {
public:
    // The text itself, or the name of the file that holds it.
    cScanner(std::string text, ScannerMode mode);
    // It points into its own buffer.
    cScanner(const cScanner&) = delete;
    cScanner& operator=(const cScanner&) = delete;

    Symbol GetSym();
    Symbol GetLastSym() const { return m_LastSym; }
    // The text of the last SYM_DATA or SYM_IDENT.
    const std::string& GetString() const { return m_Token; }
    // Where the scanner stands, for messages.
    std::string GetPos() const;
    // How many characters lie behind.
    unsigned long GetOffset() const { return m_pChar - m_Buffer.data(); }

private:
    void ReadWholeFile();
    Symbol NextSym();
    Symbol ReadIdent();
    Symbol ReadData();
    Symbol ReadComment();
    // The quote that encloses the data at hand, or 0.
    char EnclosingQuote() const;
    // Replaces the references in the data that was read last.
    std::string TranscodeString(const std::string& data) const;

    // Line and column, as in "12:5".
    std::string PositionOf(const char* character) const;
    [[noreturn]] void Fail(const std::string& what) const;

    std::string m_FileName;
    // The whole text. The 0 behind it ends every search.
    std::string m_Buffer;
    const char* m_pChar;
    Symbol m_LastSym = SYM_END;
    std::string m_Token;
    bool m_IsFile;
};

}  // namespace IlvoInternal
