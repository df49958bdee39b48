// Part of zol-snapshotbackup.h.
#pragma once

#include "library/base/zol-stringsearch.h"
#include "repository/zol-snapshotbackup.h"

// Says how backups are found: makes the query string of a backup, and compares those of others.
class ZOL_SnapshotBackup::QueryData {
public:
    virtual bool match(ZOL_CString queryString) = 0;
    virtual ZOL_CString createQueryString() = 0;
    virtual ~QueryData() noexcept(false) {}
};

// Finds the backups whose query string, a list with commas, has the text as one of its elements.
// "?" stands for any character and "*" for any text, also one with commas.
class ZOL_SnapshotBackup::DefaultQueryData : public QueryData {
public:
    explicit DefaultQueryData(const ZOL_CString& query);

    bool match(ZOL_CString queryString) override;
    ZOL_CString createQueryString() override { return mQuery; }

private:
    ZOL_CString mQuery;
    ZOL_StringSearch mSearch;
};
