#pragma once

#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/XmlDocument.h"

namespace zunp_client {

// "FileZilla Server.xml": the directories of the platform's own FTP user. A directory may
// stand below "<quorin>", the platform's installation directory; callers and the saved file
// get it in full.
class QDataFTPConfig : public XmlDocument {
  public:
    // Where each kind of file is stored.
    enum { kMain = 1, kAlarmPictures, kTaggedVideo, kFinance };

    QDataFTPConfig();
    int Load(const char* path, int length, int* status) override;
    int Save() override;
    bool CanStore(int id) override;  // also needs a permission that has the field

  private:
    template <typename Visit>
    void visitPermissions(Visit visit);

    static constexpr int kFields = kFinance;
    std::string m_loaded[kFields + 1];       // the fields' texts as Load left them, by id
    std::vector<std::string> m_directories;  // of each permission, likewise
};

}  // namespace zunp_client
