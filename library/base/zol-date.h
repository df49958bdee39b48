// A calendar date.
#pragma once

#include <ctime>

#include "library/base/zol-cstring.h"

class ZOL_Time;

class ZOL_Date {
public:
    // Today.
    ZOL_Date();
    // The month counts from 1.
    ZOL_Date(unsigned int dayOfMonth, unsigned int month, unsigned int year);
    // Reads a date in the form of a build date, "Feb 16 2020". A text without an English month
    // abbreviation raises ZOL_Exception.
    ZOL_Date(ZOL_CString text);
    ZOL_Date(const ZOL_Time& time);
    ZOL_Date(const ZOL_Date& other) = default;
    ZOL_Date& operator=(const ZOL_Date& other) = default;
    virtual ~ZOL_Date() {}

    void getDate(tm& fields) const { fields = mFields; }
    int getOffset() const { return YEAR_OFFSET; }
    int year() const { return mFields.tm_year + YEAR_OFFSET; }

private:
    static constexpr int YEAR_OFFSET = 1900;

    tm mFields = {};
};
