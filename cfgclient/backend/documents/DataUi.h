#pragma once

#include <map>

#include "cfgclient/backend/documents/base/DataXmlBase.h"
#include "cfgclient/backend/documents/base/XmlFile.h"

namespace zunp_client {

// How the main window shows one of its pages.
struct UiItem {
    char NAME[32] = "";
    int SHOW = 1;
    int ENABLE = 1;
};

// The client's own UI profile, an XML file in spite of its name "ui.dll". Pages that it does
// not know are shown and enabled. It has no field ids.
class QDataUi : public QDATAXmlBase {
  public:
    enum { kSgs = 23, kQrtDms, kQrtWeb, kQrtFts };

    int Load(const char* path, int length, int* status) override;
    int Save() override;

    virtual int SetItem(int page, const UiItem& item);
    virtual int GetItem(int page, UiItem& item);

  private:
    XmlDom m_dom;
    std::map<int, UiItem> m_items;
};

}  // namespace zunp_client
