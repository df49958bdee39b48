// An ASM instance beside the database, in the same hands. Root asks it through su, as the product
// does; the tests of others run its tools themselves.
#pragma once

#include <set>

#include "dbcontrol/oracle/zol-oracleasmctl.h"
#include "tests/oracle/described-oracle.h"

class DescribedAsm : public DescribedOracle {
protected:
    static constexpr char DISK_GROUPS[] = R"(
asm +ASM
diskgroup DATA redundancy NORMAL
disk ORCL:VOL1 failgroup LEFT
disk ORCL:VOL2 failgroup LEFT online no
disk ORCL:VOL3 failgroup RIGHT
volume /dev/asm/plain-1
volume /dev/asm/acfs-1 mounted /acfs
asmfile +DATA/ORCL/DATAFILE/SYSTEM.256.1028
asmfile "+DATA/my files/system" of 256.1028
asmfile +DATA/ORCL/DATAFILE/USERS.257.1029
diskgroup LOST mounted no
disk ORCL:VOL4
diskgroup FRA redundancy HIGH
disk /dev/fra
disk /dev/gone failgroup GONE missing yes
)";

    void SetUp() override {
        DescribedOracle::SetUp();
        describe(std::string(DATABASE) + DISK_GROUPS);
        workAsRoot();
    }

    static const char* prefix() { return geteuid() == 0 ? "/bin/su - oracle -c " : "/bin/sh -c "; }
    static ZOL_OnlyPointer<ZOL_OracleAsmCtl> asmControl() {
        return ZOL_OnlyPointer<ZOL_OracleAsmCtl>(new ZOL_OracleAsmCtl(prefix(), "+ASM", "SYSASM"));
    }

    static std::string joined(const ZOL_OracleAsmCtl::Names& names) {
        return DescribedOracle::joined(ZOL_OracleCtl::NameIterator(names));
    }
    // Sorted: "key=value key=value".
    static std::string joined(ZOL_OracleAsmCtl::NameIterator pair) {
        std::set<std::string> pairs;
        while (pair())
            pairs.insert(std::string(pair.key().data()) + '=' + pair.peek().data());
        std::string text;
        for (const std::string& one : pairs)
            text += (text.empty() ? "" : " ") + one;
        return text;
    }
};
