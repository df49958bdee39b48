// The one list of what a ZOL_CollectorOs carries from run to run and from host to host. Streams,
// copies from other hosts and the way back from a failed collection follow it.
//
// The stream holds the fields in this order, and other releases read it: the order never changes. A
// new field goes to the end, together with a new version of the class; readFields and writeFields
// leave it out where the stream has an older one.
#pragma once

#include "collectors/zol-collectoros.h"

// What happens to a field besides being written and read. The visitor gets it as a constant.
enum ZOL_CollectorOs::FieldUse : int {
    KEPT = 0,
    // copyValuesHost2... copies the field of one file type from another host.
    OF_FILE_TYPE = 1,
    // copyDataFromHost copies what the other host knows of itself.
    OF_HOST = 2,
    // Forgotten when collecting fails: what was wrong may be mended before the next attempt.
    FINDING = 4
};

// Shows the visitor each field with its use, of one collector or of several side by side.
template <class Visitor, class... Collectors>
void ZOL_CollectorOs::visitFields(const Visitor& visit, Collectors&... of) {
    constexpr int HOST_FINDING = OF_HOST | FINDING;
    visit(Use<KEPT>(), of.mhsHost2Partition...);
    visit(Use<OF_FILE_TYPE>(), of.mhsMountPoint2Fs[DATA_FILE]...);
    visit(Use<OF_FILE_TYPE>(), of.mhsMountPoint2Fs[REDOLOG_FILE]...);
    visit(Use<KEPT>(), of.mhsMountPoint2ControlFs...);
    visit(Use<OF_FILE_TYPE>(), of.mhsVgName2Vg[DATA_FILE]...);
    visit(Use<OF_FILE_TYPE>(), of.mhsVgName2Vg[REDOLOG_FILE]...);
    visit(Use<OF_FILE_TYPE>(), of.mhsHost2FileList[DATA_FILE]...);
    visit(Use<OF_FILE_TYPE>(), of.mhsHost2FileList[REDOLOG_FILE]...);
    visit(Use<KEPT>(), of.mhsControlFile2MountPoint...);
    visit(Use<OF_FILE_TYPE>(), of.mhsMountPoint2FileList[DATA_FILE]...);
    visit(Use<OF_FILE_TYPE>(), of.mhsMountPoint2FileList[REDOLOG_FILE]...);
    visit(Use<KEPT>(), of.mhsMountPoint2ControlFileList...);
    visit(Use<FINDING>(), of.mIsNfsChecked...);
    visit(Use<HOST_FINDING>(), of.mIsNFSInstance...);
    visit(Use<KEPT>(), of.mIsFileListLoaded...);
    visit(Use<KEPT>(), of.mIsDataCollected...);
    visit(Use<HOST_FINDING>(), of.mOsErrorFileList...);
    visit(Use<HOST_FINDING>(), of.mBadFsTypeList...);
    visit(Use<HOST_FINDING>(), of.mhsBadFS2VgName...);
    visit(Use<OF_HOST>(), of.mhsHost2RootVg...);
    visit(Use<OF_HOST>(), of.mhsForbiddenFiles2Vg...);
    visit(Use<KEPT>(), of.mForbiddenFiles...);
    visit(Use<KEPT>(), of.mLogContents...);
    visit(Use<KEPT>(), of.mhsControlVgName2Vg...);
}
