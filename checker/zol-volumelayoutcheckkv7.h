// KV7 databases are judged by the rules as they stand.
#pragma once

#include "checker/zol-volumelayoutcheck.h"

class ZOL_VolumeLayoutCheckKv7 : public ZOL_VolumeLayoutCheck {
public:
    using ZOL_VolumeLayoutCheck::ZOL_VolumeLayoutCheck;
};
