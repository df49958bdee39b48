// Work that is done for several things. One that fails keeps neither the others from being done nor
// their failures from being told:
//
//     ZOL_Attempts attempts;
//     for (Host& host : hosts)
//         attempts.make([&] { takeAnswerOf(host); });
//     attempts.requireSuccess();
#pragma once

#include <optional>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exception.h"

class ZOL_Attempts {
public:
    template <class Work>
    void make(Work work) {
        try {
            work();
        } catch (const ZOL_Exception& e) {
            if (mFailure)
                ZOL_DefaultLog::writeError(mFailure->getMessage());
            mFailure = ZOL_Exception(e.getMessage());
        }
    }

    // Raises the last failure. Those before it are in the log.
    void requireSuccess() const {
        if (mFailure)
            throw *mFailure;
    }

private:
    std::optional<ZOL_Exception> mFailure;
};
