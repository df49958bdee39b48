// Whether a snapshot of the volume groups copies the whole database and nothing else. On every host
//
// - all files of the database were followed down to their volume groups,
// - data and log files share no volume group and no disk,
// - no file of the database lies in the root volume group,
// - the disks of the database hold no foreign file system or volume group
// - and no directory that must stay out of a snapshot.
//
// Every finding becomes a message. getInstance chooses the variant for the kind of database.
#pragma once

#include "checker/zol-layoutcheck.h"
#include "collectors/zol-collectoros.h"
#include "library/base/zol-onlypointer.h"

class ZOL_VolumeLayoutCheck : public ZOL_LayoutCheck {
public:
    using Names = ZOL_Set<ZOL_CString>;

    explicit ZOL_VolumeLayoutCheck(ZOL_CheckerCmdline& params) : ZOL_LayoutCheck(params) {}

    static ZOL_OnlyPointer<ZOL_VolumeLayoutCheck> getInstance(ZOL_CheckerCmdline& params);

    ZOL_CString validate() override;
    ZOL_CString compileOverallStatus() const;

    // Applies the rules, each of which tells whether it found a problem. The volume groups are
    // those of the host's data files and of its log files.
    virtual void doValidate();
    virtual bool validateDataLogVG(const Names& listVgData, const Names& listVgLog,
                                   const ZOL_CString& host);
    virtual bool validateRootVG(const Names& listVgData, const Names& listVgLog,
                                const ZOL_CString& host);
    virtual bool validateForbiddenFolders(const Names& listVgData, const Names& listVgLog,
                                          const ZOL_CString& host);
    virtual bool checkForBadFileSystems(const ZOL_CString& host);
    // Writes what the rules will judge to the trace.
    virtual void traceEnv();

protected:
    // File systems with their places; without a place it is the reason why one cannot be read.
    bool reportBadFileSystems(const ZOL_CollectorOs::Names& fileSystems, const ZOL_CString& host);

    // What each rule has told.
    ZOL_List<bool> mFindings;
    // Without a finding nobody can tell then whether the layout is sound.
    bool mIsAllReadable = true;

private:
    bool takeOutSystem(ZOL_CollectorOs::Names& fileSystems, const ZOL_CString& host);
    void examineSharedVG(const ZOL_CString& volumeGroup, const ZOL_CString& host);

    // In zol-volumelayoutcheck-findings.cpp.
    void reportSharedFileSystem(const ZOL_CString& mountPoint, const ZOL_CString& volumeGroup,
                                const ZOL_CString& host);
    void reportSharedVG(const ZOL_CString& volumeGroup, const ZOL_CString& host);
    void reportFilesInRootVG(const ZOL_CollectorOs::VolumeGroup& root,
                             ZOL_CollectorOs::FILE_TYPE type, const ZOL_CString& host);
    void reportFilesBesideSystem(const Names& mountPoints, const ZOL_CString& host);
    ZOL_CString filesAt(const Names& mountPoints, ZOL_CollectorOs::FILE_TYPE type,
                        const ZOL_CString& host);
    void reportUnreadable(const ZOL_CString& reason, const ZOL_CString& host);
    void reportBadFileSystem(const ZOL_CString& fileSystem, const ZOL_CString& volumeGroup,
                             const ZOL_CString& host);
    void reportForbiddenFolder(const ZOL_CString& path, const ZOL_CString& volumeGroup,
                               const ZOL_CString& host);
};
