// Reads the keywords that a storage adapter adds to its section.
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "profile/zol-nestedconfigfile.h"
#include "sections/zol-gendevprofile.h"

namespace {

constexpr char SOURCE[] = "zol-gendevprofile";

// Calls act for those elements of the parent that are sections of the given name. The cast relies
// on the isNestedSection test before it.
template <class Action>
void forEachSection(const ZOL_NestedSection& parent, const char* name, Action act) {
    ZOL_UnsafeCollectionIterator<ZOL_INestedElement*> element = parent.getIterator();
    while (element())
        if (element.peek()->isNestedSection() && element.peek()->getName() == name)
            act(static_cast<const ZOL_NestedSection&>(*element.peek()));
}

ZOL_CString valueOf(const ZOL_NestedSection& section, const char* name, const ZOL_CString& file) {
    if (section.hasValue(name))
        return section.getValue(name);
    ZOL_ResourceNotAvailableException failure(SOURCE, __LINE__);
    failure.setDescription(ZOL_NlsWrapper_getMessage(8280, "CUSTOMPARAMETERCFG_MISSING_VALUE",
                                                     file.data(), section.getLine(),
                                                     section.getName().data(), name));
    throw failure;
}

}  // namespace

// Returns whether the parameters are known. Without a usable adapter the answer is false and a
// later call can try again, but an adapter whose folder lacks the parameter file raises.
bool ZOL_GenericDeviceProfile::initCustomParameters() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mCustomParametersInitialized)
        return true;
    ZOL_CString adapter;
    try {
        adapter = getAdapterPath();
    } catch (const ZOL_Exception&) {
        return false;
    }
    const ZOL_CString file = ZOL_System::dirname(adapter) + "/" + K_CUSTOM_PARAMETER_SPEC_FILE;
    if (!ZOL_File::exists(file, ZOL_File::TYPE_FILE))
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(8577, "CUSTOM_PARAMETER_FILE_MISSING", file.data()));
    initCustomParameters(file);
    return mCustomParametersInitialized;
}

void ZOL_GenericDeviceProfile::initCustomParameters(const ZOL_CString& file) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, file.data());
    ZOL_NestedConfigFile description("");
    description.loadFile(file);
    // A load that raised halfway may have left names behind, so every attempt starts with empty
    // lists.
    for (Values* parameters :
         {&mMandatoryCustomParameters, &mOptionalCustomParameters, &mUndocumentedCustomParameters})
        parameters->clear();
    forEachSection(description, K_PARAMETERSET_SECTION,
                   [&](const ZOL_NestedSection& group) { loadParameters(group, file); });
    // Set last: if a group raises, the flag stays false and the next initCustomParameters() reads
    // the file anew.
    mCustomParametersInitialized = true;
}

void ZOL_GenericDeviceProfile::loadParameters(const ZOL_NestedSection& group,
                                              const ZOL_CString& file) {
    const ZOL_CString type = valueOf(group, K_TYPE, file);
    // The group's type picks the list that its parameters go to. A word that is none of the three
    // gives null, which is refused below.
    Values* const parameters = type == K_MANDATORY      ? &mMandatoryCustomParameters
                               : type == K_OPTIONAL     ? &mOptionalCustomParameters
                               : type == K_UNDOCUMENTED ? &mUndocumentedCustomParameters
                                                        : nullptr;
    if (!parameters)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8674, "CUSTOMPARAMETERCFG_SYNTAX_ERROR",
                                                      file.data(), type.data()));

    forEachSection(group, K_SINGLEPARAMETER_SECTION, [&](const ZOL_NestedSection& parameter) {
        const ZOL_CString name = valueOf(parameter, K_NAME, file);
        // A name repeated under the same type is listed once, yet its later default wins: 5 and
        // then 7 leaves one entry with default 7.
        if (!parameters->contains(name))
            parameters->append(name);
        const bool hasDefault = parameter.hasValue(K_DEFAULT_VALUE);
        // Only mandatory parameters may come without a default.
        if (!hasDefault && type != K_MANDATORY)
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
                8675, "CUSTOMPARAMETERCFG_MISSING_DEFAULT", file.data(), name.data()));
        // K_DEFAULT_SET_PROGRAMMATICALLY meets the demand for a default without storing one. Other
        // defaults lie behind the device class, so a value in the section or in the device class
        // comes first.
        if (hasDefault && parameter.getValue(K_DEFAULT_VALUE) != K_DEFAULT_SET_PROGRAMMATICALLY)
            builtInDefaults().replaceProperties(name, parameter.getValue(K_DEFAULT_VALUE));
        // Keywords already described keep their descriptor, so the file doesn't turn a known
        // keyword into plain text.
        if (!peekParameterDescriptors().contains(name))
            peekParameterDescriptors().insert(
                name, ParameterDescriptor(name.data(), ParameterDescriptor::TYPE_TEXT, "", 1)
                          .setIsCustom(true));
    });
}
