// The facts of an Oracle database in ASM disk groups. About these it asks the ASM instance, anew at
// every call: ask once per check.
#pragma once

#include <functional>
#include <initializer_list>
#include <map>

#include "collectors/zol-collectororacleplain.h"
#include "library/base/zol-exception.h"

class ZOL_OracleAsmCtl;

class ZOL_CollectorOracleASM : public ZOL_CollectorOraclePlain {
    ZOL_SERIALIZABLE(ZOL_CollectorOracleASM, ZOL_CollectorOraclePlain, L"ZOL_CollectorOracleASM", 1)

public:
    // Disks of a disk group that can fail together; the disk group mirrors its files between such
    // groups. With external redundancy it does not, and all its disks count as one group.
    class FailGroup2Disk {
    public:
        explicit FailGroup2Disk(const ZOL_CString& name = "") : mFailGroupName(name) {}

        // Disks go by the numbers of their devices: "8_17". ASM has another name for them.
        void addDisk(const ZOL_CString& identifier, const ZOL_CString& asmName = "") {
            mDisks.append(identifier);
            mAsmNames[identifier] = asmName;
        }
        ZOL_CString getAsmName(const ZOL_CString& identifier) const {
            return mAsmNames.at(identifier);
        }
        void setIsExternalRedundancy(bool isExternal) { mIsExternalRedundancy = isExternal; }
        ZOL_CString getFailGroupName() const { return mFailGroupName; }
        const ZOL_List<ZOL_CString>& getDisks() const { return mDisks; }
        bool isIsExternalRedundancy() const { return mIsExternalRedundancy; }

    private:
        ZOL_CString mFailGroupName;
        ZOL_List<ZOL_CString> mDisks;
        std::map<ZOL_CString, ZOL_CString> mAsmNames;
        bool mIsExternalRedundancy = false;
    };
    // By the names of the disk groups.
    using FailGroups = ZOL_HashMap<ZOL_CString, FailGroup2Disk>;

    static constexpr char ASMDEFAULTUSER[] = "grid";
    static constexpr char ASMDEFAULTINSTANCE[] = "+ASM";
    static constexpr char EXTERNAL_REDUNDANCY[] = "EXTERN";

    // The owner of the ASM instance, "@" and its SID; empty for the defaults. A -g holds over it.
    explicit ZOL_CollectorOracleASM(ZOL_CheckerCmdline& params, const ZOL_CString& asmInfo = "")
        : ZOL_CollectorOraclePlain(params), mAsmInfo(asmInfo) {}
    // Takes over what the other one has learned.
    explicit ZOL_CollectorOracleASM(const ZOL_CollectorOraclePlain& database);
    ZOL_CollectorOracleASM(const ZOL_CollectorOracleASM&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOracleASM)

    void setASMInfo(const ZOL_CString& asmInfo) { mAsmInfo = asmInfo; }

    // In capitals, as ASM names it: a database keeps the names of its files as they were typed.
    static ZOL_CString getDiskGroup(const ZOL_CString& file);
    // That of each file, once. A file outside ASM raises ZOL_IllegalStateException.
    static ZOL_Set<ZOL_CString> getDiskGroups(std::initializer_list<NameIterator> files);

    ZOL_CString getDBInfo() override;
    bool isAsm() override { return true; }
    using ZOL_CollectorOraclePlain::getExtraFiles;
    // What the disk groups of the data and control files hold that the database does not name. A
    // file with several names stands there once:
    //     name <-> alias
    NameIterator getExtraFiles() override;
    virtual FailGroups getFailGroups(const ZOL_Collection<ZOL_CString>& diskGroups);
    // Without the disks that cannot be followed. The reason of each is told while it is handled.
    FailGroups getKnownFailGroups(const ZOL_Collection<ZOL_CString>& diskGroups,
                                  const std::function<void(const ZOL_Exception&)>& tell);
    virtual FailGroups getLogAndDataFailGroups();

private:
    // To be read from a stream.
    ZOL_CollectorOracleASM() = default;

    ZOL_OnlyPointer<ZOL_OracleAsmCtl> askAsm();

    // As the last command line with -g has told.
    ZOL_CString mAsmInfo;
};
