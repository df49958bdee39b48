// What sqlplus has answered, cut into the pieces that its readers need. The tools of a cluster
// answer in lines and words as well. Lines come without their line feed and without blanks at the
// end, words without any blanks or tabs around them.
//
//     for (const ZOL_CString& path : ZOL_SqlAnswer::ofFile(output).values())
#pragma once

#include <vector>

#include "library/base/zol-cstring.h"

class ZOL_SqlAnswer {
public:
    using Texts = std::vector<ZOL_CString>;

    explicit ZOL_SqlAnswer(const ZOL_CString& text) : mText(text) {}
    static ZOL_SqlAnswer ofFile(const ZOL_CString& name);
    // What a script has printed behind ZOL_sqlBeginning; all of it when it has not come so far.
    // When the logon was refused, the reason stands in front.
    static ZOL_SqlAnswer ofScript(const ZOL_CString& output);
    // The line by which that beginning ends.
    static constexpr char ANSWER_FOLLOWS[] = "\"answer follows\"\n";

    // As it was printed, for messages.
    const ZOL_CString& text() const { return mText; }
    // For messages that take it behind their own text: sqlplus may have printed without end.
    ZOL_CString beginning() const { return mText(0, 9999); }

    // All lines, empty ones too.
    Texts lines() const;
    // The lines that are not empty, without blanks at both ends: one value each.
    Texts values() const;
    // All words of all lines.
    Texts words() const;
    // The words in groups of so many, wherever the lines end; an incomplete group is left out.
    std::vector<Texts> rows(unsigned long size) const;
    static Texts wordsOf(const ZOL_CString& line);

    // The first and the last value, the last word, and that of the first line; empty without one.
    ZOL_CString firstValue() const;
    ZOL_CString lastValue() const;
    ZOL_CString lastWord() const;
    ZOL_CString lastWordOfFirstLine() const;

    // Whether a line begins with these words, whatever blanks stand before and between them.
    bool tells(const ZOL_CString& words) const;
    // Whether a line begins so with its first character: this is how Oracle confirms a change.
    bool hasLineBeginning(const ZOL_CString& text) const;
    // Whether an error stands in place of the values, or behind the first of them.
    bool tellsError() const;

    // To so many questions that ZOL_sqlTogether has put into one session, in their order. Where the
    // session has ended too early, the last ones are errors.
    std::vector<ZOL_SqlAnswer> answers(unsigned long count) const;
    // Stands around each of them. No name in Oracle holds a double quote.
    static constexpr char SEPARATOR[] = "\"next answer\"\n";

private:
    ZOL_CString mText;
};
