// What programs attach to the section: transfer attributes, passwords and other sections.
#include "library/base/zol-exceptionfamily.h"
#include "profile/zol-hvtfile.h"
#include "repository/zol-targetset.h"
#include "sections/zol-zephmarkprofiledevice.h"
#include "sections/zol-zephmarkprofileoracle.h"
#include "sections/zol-zephmarkprofilevmware.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofiledevice";

}  // namespace

void ZOL_ZephmarkProfileDevice::setTransferAttributes(const Lvm& attributes,
                                                      const ZOL_CString& productionHost,
                                                      const ZOL_CString& repositoryLocation) {
    updateLvm(attributes);
    mProductionHost = productionHost;
    mRepositoryLocation = repositoryLocation;
}

void ZOL_ZephmarkProfileDevice::updateLvm(const Lvm& attributes) {
    mpoLvmData = new Lvm(attributes);
}

ZOL_ZephmarkProfileDevice::Lvm ZOL_ZephmarkProfileDevice::getLvm() const {
    return *mpoLvmData;
}

ZOL_CString ZOL_ZephmarkProfileDevice::getProductionHost() const {
    if (!hasTransferAttributes())
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    return mProductionHost;
}

ZOL_CString ZOL_ZephmarkProfileDevice::getRepositoryLocation() const {
    if (!hasTransferAttributes())
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    return mRepositoryLocation;
}

void ZOL_ZephmarkProfileDevice::setPassword(const ZOL_CString& password) {
    mpoPasswordFile = new ZOL_HvtFile;
    mpoPasswordFile->setPassword(password);
}

void ZOL_ZephmarkProfileDevice::setPassword(const ZOL_HvtFile& passwords) {
    mpoPasswordFile = new ZOL_HvtFile(passwords);
}

void ZOL_ZephmarkProfileDevice::setServerPassword(const ZOL_CString& server,
                                                  const ZOL_CString& password) {
    if (!mpoPasswordFile.isValid())
        mpoPasswordFile = new ZOL_HvtFile;
    mpoPasswordFile->updatePassword(server, password);
}

ZOL_CString ZOL_ZephmarkProfileDevice::getPassword() const {
    return mpoPasswordFile->getPassword();
}

ZOL_CString ZOL_ZephmarkProfileDevice::getServerPassword(const ZOL_CString& server) const {
    return mpoPasswordFile->getPassword(server);
}

void ZOL_ZephmarkProfileDevice::setOracleProfileSection(ZOL_ZephmarkProfileOracle& section) {
    mpoOracleProfile = section.clone();
}

void ZOL_ZephmarkProfileDevice::setVmwareProfileSection(ZOL_ZephmarkProfileVmware& section) {
    mpoVmwareProfile = section.clone();
}
