// Tells tools that show or write profiles what a keyword takes: the kind of its value, the words it
// offers, and how often it may be given.
//
// An option word can be switched off; it keeps its place. Users of profiles know the class as
// ZOL_Profile::ParameterDescriptor.
#pragma once

#include "library/base/zol-list.h"
#include "library/base/zol-serializable.h"

class ZOL_ParameterDescriptor : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_ParameterDescriptor, ZOL_Serializable, L"ZOL_Profile::ParameterDescriptor",
                     1)

public:
    // The numbers stand in serialized profiles. Options are the only words that TYPE_OPTION takes;
    // the others take them beside their own kind of value.
    enum Type : int {
        // For keywords that are not described: see zol-profilekeyword.h.
        TYPE_NONE = -1,
        TYPE_TEXT = 0,
        TYPE_NUMBER = 1,
        TYPE_OPTION = 3,
        TYPE_FILE = 4,
        TYPE_DIRECTORY = 5,
        TYPE_HOST = 6,
        TYPE_PORT = 7,
        TYPE_HOST_PORT = 8,
        TYPE_STRING = TYPE_TEXT,
        TYPE_DECIMAL = TYPE_NUMBER
    };

    struct Option {
        bool operator==(const Option& other) const { return text == other.text; }

        ZOL_CString text;
        bool active = false;
    };

    ZOL_ParameterDescriptor() = default;
    // The words stand in a table that null ends, or in one text between bars: "YES|NO". A keyword
    // with the multiplicity -1 may be given any number of times.
    ZOL_ParameterDescriptor(const char* name, Type type, const char* const* options,
                            int multiplicity);
    ZOL_ParameterDescriptor(const char* name, Type type, const char* options, int multiplicity);

    const ZOL_CString& getName() const { return mName; }
    Type getType() const { return mType; }
    int getMultiplicity() const { return mMultiplicity; }
    void setMultiplicity(int multiplicity) { mMultiplicity = multiplicity; }
    // Whether the keyword comes from a storage adapter's own file.
    bool isCustom() const { return mIsCustom; }
    ZOL_ParameterDescriptor& setIsCustom(bool isCustom) {
        mIsCustom = isCustom;
        return *this;
    }
    // Names another meaning that the keyword has at the moment.
    ZOL_CString getVariant() const { return mVariant; }
    void setVariant(ZOL_CString variant) { mVariant = variant; }

    // The active words.
    ZOL_List<ZOL_CString> getOptions() const;
    bool isValidOption(const ZOL_CString& text) const;
    // These see the others too. A text that is no option raises ZOL_IllegalAccessException.
    const ZOL_CString& getOption(int index) const { return mOptions.at(index).text; }
    int getOptionIndex(const ZOL_CString& text) const;
    void addOption(const ZOL_CString& text);
    void activateOption(const ZOL_CString& text);
    void deactivateOption(const ZOL_CString& text);

private:
    ZOL_CString mName;
    Type mType = TYPE_TEXT;
    ZOL_List<Option> mOptions;
    int mMultiplicity = 1;
    ZOL_CString mVariant;
    bool mIsCustom = false;
};
