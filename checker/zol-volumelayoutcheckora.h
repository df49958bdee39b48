// Oracle databases on file systems are judged by the rules as they stand. The trace shows their
// control files as well.
#pragma once

#include "checker/zol-volumelayoutcheck.h"

class ZOL_VolumeLayoutCheckOra : public ZOL_VolumeLayoutCheck {
public:
    using ZOL_VolumeLayoutCheck::ZOL_VolumeLayoutCheck;

    void doValidate() override;
};

class ZOL_VolumeLayoutCheckOraPlain : public ZOL_VolumeLayoutCheckOra {
public:
    using ZOL_VolumeLayoutCheckOra::ZOL_VolumeLayoutCheckOra;
};

class ZOL_VolumeLayoutCheckOraSap : public ZOL_VolumeLayoutCheckOra {
public:
    using ZOL_VolumeLayoutCheckOra::ZOL_VolumeLayoutCheckOra;
};
