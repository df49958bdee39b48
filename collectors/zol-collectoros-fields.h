// The one list of what a ZOL_CollectorOs carries from run to run and from host to host. Streams,
// copies from other hosts and new attempts to collect follow it.
//
// The stream holds the fields in this order, and other releases read it: the order never changes. A
// new field goes to the end, together with a new version of the class; readFields and writeFields
// leave it out where the stream has an older one.
#pragma once

#include "collectors/zol-collectoros.h"

// What happens to a field besides being written and read. The visitor gets it as a constant.
enum ZOL_CollectorOs::FieldUse : int {
    KEPT,
    // Found by collecting, and found anew after a failure.
    FINDING,
    // A finding, too. copyDataFromHost copies what the other host knows of itself.
    HOST_FINDING
};

// Shows the visitor each field with its use, of one collector or of several side by side.
template <class Visitor, class... Collectors>
void ZOL_CollectorOs::visitFields(const Visitor& visit, Collectors&... of) {
    visit(Use<KEPT>(), of.mhsHost2Partition...);
    visit(Use<FINDING>(), of.mhsMountPoint2Fs[DATA_FILE]...);
    visit(Use<FINDING>(), of.mhsMountPoint2Fs[REDOLOG_FILE]...);
    visit(Use<FINDING>(), of.mhsMountPoint2ControlFs...);
    visit(Use<FINDING>(), of.mhsVgName2Vg[DATA_FILE]...);
    visit(Use<FINDING>(), of.mhsVgName2Vg[REDOLOG_FILE]...);
    visit(Use<KEPT>(), of.mhsHost2FileList[DATA_FILE]...);
    visit(Use<KEPT>(), of.mhsHost2FileList[REDOLOG_FILE]...);
    visit(Use<KEPT>(), of.mhsControlFile2MountPoint...);
    visit(Use<FINDING>(), of.mhsMountPoint2FileList[DATA_FILE]...);
    visit(Use<FINDING>(), of.mhsMountPoint2FileList[REDOLOG_FILE]...);
    visit(Use<FINDING>(), of.mhsMountPoint2ControlFileList...);
    visit(Use<FINDING>(), of.mIsNfsChecked...);
    visit(Use<HOST_FINDING>(), of.mIsNFSInstance...);
    visit(Use<KEPT>(), of.mIsFileListLoaded...);
    visit(Use<KEPT>(), of.mIsDataCollected...);
    visit(Use<HOST_FINDING>(), of.mOsErrorFileList...);
    visit(Use<HOST_FINDING>(), of.mBadFsTypeList...);
    visit(Use<HOST_FINDING>(), of.mhsBadFS2VgName...);
    visit(Use<HOST_FINDING>(), of.mhsHost2RootVg...);
    visit(Use<HOST_FINDING>(), of.mhsForbiddenFiles2Vg...);
    visit(Use<KEPT>(), of.mForbiddenFiles...);
    visit(Use<KEPT>(), of.mLogContents...);
    visit(Use<FINDING>(), of.mhsControlVgName2Vg...);
}
