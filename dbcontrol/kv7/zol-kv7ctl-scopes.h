// What ends with the scope when an operation on the instance fails. This clean-up reports nothing:
// the failure that led to it counts.
#pragma once

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7library.h"

// Detaches unless the operation has done so.
class ZOL_KV7Ctl::Attachment {
public:
    explicit Attachment(ZOL_KV7Ctl& control) : mControl(control) {}
    ~Attachment() {
        sqlca ignored;
        if (mControl.mIsAttached)
            p_sqledtin(&ignored);
        mControl.mIsAttached = false;
    }
    Attachment(const Attachment&) = delete;
    Attachment& operator=(const Attachment&) = delete;

private:
    ZOL_KV7Ctl& mControl;
};

// Keeps the current partition of the database active, from begin to end.
class ZOL_KV7Ctl::Activation {
public:
    explicit Activation(ZOL_KV7Ctl& control) : mControl(control) {}
    ~Activation() {
        sqlca ignored;
        if (mIsActive)
            p_sqle_deactivate_db(mControl.mDBName.data(), nullptr, nullptr, nullptr, &ignored);
    }
    Activation(const Activation&) = delete;
    Activation& operator=(const Activation&) = delete;

    // Both may fail with a warning, and the partition is active then.
    void begin() {
        mIsActive = true;
        mControl.activate();
    }
    void end() {
        mControl.deactivate();
        mIsActive = false;
    }

private:
    ZOL_KV7Ctl& mControl;
    bool mIsActive = false;
};
