// A text for people together with its number in the message catalogue.
//
// Assignment takes over number and text and keeps the target's own context; a copy takes all three.
#pragma once

#include "library/base/zol-msgcontext.h"
#include "library/base/zol-wstring.h"

class ZOL_MsgString : public ZOL_WString {
public:
    // The number of a text that does not come from the catalogue.
    static constexpr int NON_CATALOGED_ID = 0;
    static constexpr wchar_t className[] = L"ZOL_MsgString";

    ZOL_MsgString() = default;
    ZOL_MsgString(int messageId, const ZOL_WString& text, ZOL_MsgContext* context = nullptr);
    ZOL_MsgString(const ZOL_MsgString& other) = default;
    ZOL_MsgString& operator=(const ZOL_MsgString& other);
    virtual ~ZOL_MsgString() {}

    virtual bool instanceOf(const ZOL_WString& name) const { return name == className; }
    virtual ZOL_WString getClassName() const { return className; }

    ZOL_MsgString operator+(const wchar_t* text) const;
    ZOL_MsgString operator+(const ZOL_WString& text) const;

    int getMessageId() const { return mMessageId; }
    ZOL_MsgContext* getContextWithinOneProcess() const { return mContext; }
    void setContextWithinOneProcess(ZOL_MsgContext* context) { mContext = context; }

private:
    int mMessageId = -1;
    ZOL_MsgContext* mContext = nullptr;
};
