/*
 * Describes the type of a Python object as a list of words for messages. Object_FeaturesStr()
 * translates the bits of tp_flags through two tables and then adds what the runtime says about the
 * sequence and mapping interfaces. FeatureNames puts the commas between the words.
 */
#include "osadapter/zol-pythonobj.h"

namespace {

struct Feature {
    long flag;
    const char* name;
};

// What every class of today has.
constexpr Feature DEFAULT_FEATURES[] = {
    {0x1, "getcharbuf"}, {0x2, "sq_contains"}, {0x8, "in-place ops"}, {0x20, "richcmp"},
    {0x40, "canweak"},   {0x80, "haveiter"},   {0x100, "newclass"},   {0x20000, "haveindex"},
};
// All flags of the table above in one mask: 0xeb for the first six, 0x100 and 0x20000. A change to
// the table has to be made here as well.
constexpr long DEFAULT = 0x201eb;

constexpr Feature OTHER_FEATURES[] = {
    {0x10, "own coercion"},   {0x200, "heaptype"},       {0x400, "basetype"},
    {0x1000, "ready"},        {0x2000, "readying"},      {0x4000, "havegc"},
    {0x40000, "haveversion"}, {0x80000, "validversion"}, {0x100000, "abstract"},
    {0x800000, "int"},        {0x1000000, "long"},       {0x2000000, "list"},
    {0x4000000, "tuple"},     {0x8000000, "string"},     {0x10000000, "unicode"},
    {0x20000000, "dict"},     {0x40000000, "base_exc"},  {0x80000000, "type-sub"},
};

class FeatureNames {
public:
    void add(const char* name) {
        mNames += mNames.isNull() ? "" : ",";
        mNames += name;
    }
    template <unsigned long count>
    void add(const Feature (&features)[count], long flags) {
        for (const Feature& feature : features)
            if (flags & feature.flag)
                add(feature.name);
    }
    const ZOL_CString& names() const { return mNames; }

private:
    ZOL_CString mNames;
};

}  // namespace

long ZOL_PythonApiLoader::Object_Features(const ZOL_PythonObj& object) const {
    return static_cast<_object*>(object)->ob_type->tp_flags;
}

ZOL_CString ZOL_PythonApiLoader::Object_FeaturesStr(const ZOL_PythonObj& object) const {
    const long flags = Object_Features(object);
    FeatureNames features;
    // One word replaces the eight names only if all eight bits are set. Flags of 0x20201eb begin
    // with "default,list"; without 0x20000 the remaining seven are named one by one.
    if ((flags & DEFAULT) == DEFAULT)
        features.add("default");
    else
        features.add(DEFAULT_FEATURES, flags);
    features.add(OTHER_FEATURES, flags);
    if (Sequence_Check(object))
        features.add("sequence");
    if (Mapping_Check(object))
        features.add("mapping");
    return features.names();
}
