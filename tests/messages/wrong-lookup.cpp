// Must not compile: the text takes the error's number first.
#include "library/base/zol-nlswrapper.h"

ZOL_MsgString describe(int error, const char* text) {
    return ZOL_NlsWrapper_getMessage(9208, "HVT9208E", text, error, "zol-file", __LINE__);
}
