// What the parsers of statements have in common: a word that grows, inside quotes or outside, and a
// statement that may go on in the next piece of text.
#pragma once

#include <string>

#include "library/base/zol-cstring.h"
#include "library/base/zol-list.h"

class ZOL_WordParser {
public:
    // Before the first piece of a text.
    void init() {
        mState = NORMAL;
        mIsContinued = false;
    }
    // At the end of the text: the list is empty afterwards unless a statement was not finished.
    void exit(ZOL_List<ZOL_CString>& words) {
        if (mIsContinued)
            endWord(words);
        else
            words.clear();
    }

protected:
    enum State { NORMAL, ESCAPED, QUOTED, ESCAPED_IN_QUOTES };

    ~ZOL_WordParser() = default;

    bool isQuoted() const { return mState == QUOTED || mState == ESCAPED_IN_QUOTES; }
    bool isEscaped() const { return mState == ESCAPED || mState == ESCAPED_IN_QUOTES; }
    // An empty word is none.
    void endWord(ZOL_List<ZOL_CString>& words) {
        if (!mWord.empty())
            words.append(ZOL_CString(mWord.data(), mWord.size()));
        mWord.clear();
    }

    State mState = NORMAL;
    std::string mWord;
    bool mIsContinued = false;
};
