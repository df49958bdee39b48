#include "profile/zol-parameterdescriptor.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-serialization.h"
#include "library/base/zol-string.h"

namespace {

constexpr char SOURCE[] = "zol-profile";

}  // namespace

ZOL_PROTOTYPE(ZOL_ParameterDescriptor);

ZOL_ParameterDescriptor::ZOL_ParameterDescriptor(const char* name, Type type,
                                                 const char* const* options, int multiplicity)
    : mName(name), mType(type), mMultiplicity(multiplicity) {
    for (; *options; ++options)
        mOptions.append({*options, true});
}

ZOL_ParameterDescriptor::ZOL_ParameterDescriptor(const char* name, Type type, const char* options,
                                                 int multiplicity)
    : mName(name), mType(type), mMultiplicity(multiplicity) {
    ZOL_CTokenizer words(options);
    for (ZOL_CString word = words("|"); !word.isNull(); word = words("|"))
        mOptions.append({word, true});
}

ZOL_List<ZOL_CString> ZOL_ParameterDescriptor::getOptions() const {
    ZOL_List<ZOL_CString> texts;
    ZOL_UnsafeCollectionIterator<Option> option(mOptions);
    while (option())
        if (option.peek().active)
            texts.append(option.peek().text);
    return texts;
}

bool ZOL_ParameterDescriptor::isValidOption(const ZOL_CString& text) const {
    return getOptions().contains(text);
}

int ZOL_ParameterDescriptor::getOptionIndex(const ZOL_CString& text) const {
    const long index = mOptions.index({text, true});
    if (index < 0)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return index;
}

void ZOL_ParameterDescriptor::addOption(const ZOL_CString& text) {
    if (!isValidOption(text))
        mOptions.append({text, true});
}

void ZOL_ParameterDescriptor::activateOption(const ZOL_CString& text) {
    mOptions[getOptionIndex(text)].active = true;
}

void ZOL_ParameterDescriptor::deactivateOption(const ZOL_CString& text) {
    mOptions[getOptionIndex(text)].active = false;
}

void ZOL_ParameterDescriptor::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushString(mName);
    stream.pushInt(mType);
    stream.pushInt(mMultiplicity);
    stream.pushInt(mOptions.entries());
    ZOL_UnsafeCollectionIterator<Option> option(mOptions);
    while (option()) {
        stream.pushString(option.peek().text);
        stream.pushInt(option.peek().active);
    }
}

void ZOL_ParameterDescriptor::readFields(ZOL_Serialization& stream, unsigned int) {
    mName = stream.popCString();
    mType = static_cast<Type>(stream.popInt());
    mMultiplicity = stream.popInt();
    mOptions.clear();
    for (int missing = stream.popInt(); missing > 0; --missing) {
        const ZOL_CString text = stream.popCString();
        mOptions.append({text, stream.popInt() != 0});
    }
}
