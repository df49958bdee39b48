// A DEVICE_CLASS section for storage that is driven by a storage adapter, a program of its own.
//
// Each operation of the adapter has a getter for the command line that starts it. The lines are all
// the same: which operation is wanted, and every password, the adapter learns from its input.
#pragma once

#include "sections/zol-cimbivaneprofile.h"

class ZOL_ScriptedProfileInterface : public ZOL_CimBivaneProfile {
    ZOL_SERIALIZABLE(ZOL_ScriptedProfileInterface, ZOL_CimBivaneProfile,
                     L"ZOL_ScriptedProfileInterface", 1)

public:
    // The storage, as its adapter knows it.
    static constexpr const char* K_COPYSERVICES_SERVERNAME = "COPYSERVICES_SERVERNAME";
    static constexpr const char* K_COPYSERVICES_PASSWORD = "COPYSERVICES_PASSWORD";
    static constexpr const char* K_COPYSERVICES_REMOTE_PASSWORD = "COPYSERVICES_REMOTE_PASSWORD";
    static constexpr const char* K_QOR_SNAPSHOT_PRIORITY = "QOR_SNAPSHOT_PRIORITY";
    static constexpr const char* V_USE_WRITABLE_SNAPSHOTS[] = {V_YES, V_NO, V_AUTO, nullptr};

    ZOL_ScriptedProfileInterface(ZOL_CString ntrDir, bool trace,
                                 ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
                                 ZOL_OnlyPointer<BivaneReference> reference);
    ZOL_ScriptedProfileInterface(const ZOL_ScriptedProfileInterface&) = default;
    ~ZOL_ScriptedProfileInterface() noexcept(false) override;
    ZOL_REFUSE_ASSIGNMENT(ZOL_ScriptedProfileInterface)

    virtual ZOL_CString getPartition() { return composeCommand(); }
    virtual ZOL_CString getPrepare() { return composeCommand(); }
    virtual ZOL_CString getFlash() { return composeCommand(); }
    virtual ZOL_CString getResume() { return composeCommand(); }
    virtual ZOL_CString getPreRestore() { return composeCommand(); }
    virtual ZOL_CString getRestore() { return composeCommand(); }
    virtual ZOL_CString getCompleteRestore() { return composeCommand(); }
    virtual ZOL_CString getRemove() { return composeCommand(); }
    virtual ZOL_CString getReconcile() { return composeCommand(); }
    virtual ZOL_CString getMount() { return composeCommand(); }
    virtual ZOL_CString getUnmount() { return composeCommand(); }
    virtual ZOL_CString getPasswordVerification() { return composeCommand(); }
    virtual ZOL_CString getGetCapabilities() { return composeCommand(); }
    // Raises ZOL_IllegalAccessException here: the sections for certain adapters know the line.
    virtual ZOL_CString composeCommand();

protected:
    // For streams.
    ZOL_ScriptedProfileInterface() = default;

    // The value of a keyword that the adapter reads by itself: only there letter case counts.
    ZOL_CString readOptionForAdapter(const ZOL_CString& key);
    // The word in V_USE_WRITABLE_SNAPSHOTS, which adapters need.
    ZOL_CString readUseWriteableSnapshots();
    // A command line: the Java runtime of the product with these arguments, which are ready for a
    // shell, and the switch for the adapter's trace.
    ZOL_CString composeJavaCommand(const ZOL_CString& arguments) const;
};
