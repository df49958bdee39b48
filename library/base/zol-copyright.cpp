#include "library/base/zol-date.h"
#include "library/base/zol-nlswrapper.h"

// The rights notice stands in English first, and again in the user's language when that differs.
ZOL_MsgString createCopyright() {
    int year = ZOL_Date(ZOL_CString(__DATE__)).year();
    ZOL_MsgString title = ZOL_NlsWrapper_getMessage(107, "PXL0107T");
    ZOL_MsgString english = ZOL_NlsWrapper_getEngMessage(110, "PXL0110T", year);
    ZOL_MsgString local = ZOL_NlsWrapper_getMessage(110, "PXL0110T", year);
    ZOL_MsgString closing = ZOL_NlsWrapper_getMessage(109, "PXL0109T");

    ZOL_WString text = title + english;
    if (local != english)
        text += local;
    return ZOL_MsgString(107, text + closing);
}

ZOL_MsgString createHeader() {
    return ZOL_NlsWrapper_getMessage(6569, "KDR_CHECKER_SPLASH", 8, 1, 0, 1, "", "Linux x86_64",
                                     ZOL_BUILD, "Feb 16 2017");
}
