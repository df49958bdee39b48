/*
 * Carries the message number and the context along when texts are assigned or joined.
 */
#include "library/base/zol-msgstring.h"

ZOL_MsgString::ZOL_MsgString(int messageId, const ZOL_WString& text, ZOL_MsgContext* context)
    : ZOL_WString(text), mMessageId(messageId), mContext(context) {}

ZOL_MsgString& ZOL_MsgString::operator=(const ZOL_MsgString& other) {
    ZOL_WString::operator=(other);
    mMessageId = other.mMessageId;
    return *this;
}

// The base's operator yields only the text; wrapping it again keeps number and context of the left
// operand.
ZOL_MsgString ZOL_MsgString::operator+(const wchar_t* text) const {
    return ZOL_MsgString(mMessageId, ZOL_WString::operator+(text), mContext);
}

ZOL_MsgString ZOL_MsgString::operator+(const ZOL_WString& text) const {
    return ZOL_MsgString(mMessageId, ZOL_WString::operator+(text), mContext);
}
