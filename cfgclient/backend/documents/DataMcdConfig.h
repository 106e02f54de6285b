#pragma once

#include <map>
#include <string>

#include "cfgclient/backend/documents/base/DataXmlBase.h"
#include "cfgclient/backend/documents/base/XmlFile.h"

namespace zunp_client {

// The MCD.xml files of the three controller services, by index: 0 alarm, 1 door, 2 power.
// A CMS or a host that is set goes to all three; each keeps its own port. For alarm and door the
// document also holds the models of controllers that the service loads drivers for. The operations
// without index fail.
class QDataMcdConfig : public QDATAXmlBase {
  public:
    using Models = std::map<std::string, bool>;
    enum {
        kServerId = 1,  // the index's own
        kCMS,
        kHost,  // in the services' own address; can only be set
    };
    enum { kAlarm, kDoor, kPower };  // the indexes

    int Save() override;
    void Forget() override;

    virtual int LoadAt(const char* path, int length, int* status, int index);
    virtual int SetValueAt(int id, const std::string& value, int index);
    virtual int GetValueAt(int id, std::string& value, int index);
    bool CanStoreAt(int index);

    int SetModelList(int which, const Models& models);
    int GetModelList(int which, Models& models);

  private:
    // What is one service's own.
    struct Service {
        XmlDom dom;
        std::string path;
        Field serverId{kInteger};
        Field cms{128};
        Field addr{128};
        Models models;
        kbl::pugi::xml_document removed;  // elements of models, in case they are chosen again
    };
    static void clearFields(Service& service);
    void loadModels(Node root, int index);
    void saveModels(Node root, int index);
    bool saveService(int index);

    static constexpr int kServices = 3;
    Service m_services[kServices];
};

}  // namespace zunp_client
