#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"

using namespace zunp_client;

namespace {

// The server's disks: at the right those that hold the platform's file system, at the left the
// others. A disk that changes sides is formatted.
class DiskPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override {
        ui.m_pushButtonBack->setEnabled(false);
        styleIntroduction(*ui.m_labelDiskIntrodu);
        m_window.InitDiskTable(ui.m_tableView, &m_state.offeredDisks);
        m_window.InitDiskTable(ui.m_tableViewTo, &m_state.chosenDisks);
    }

    // Appends to what the tables show.
    void load() override {
        if (!m_state.offeredDisks || !m_state.chosenDisks) return;  // not set up
        std::map<std::string, CDiskInfo> disks;
        CDataCenter::Instance()->GetDiskInfoList()->GetDiskList(disks);
        for (const auto& [name, disk] : disks) {
            const bool chosen = disk.IsTxvdDisk();
            m_window.AddOrUpdate(chosen ? ui.m_tableViewTo : ui.m_tableView,
                                 chosen ? m_state.chosenDisks : m_state.offeredDisks,
                                 QCommon::StdStringToQString(name));
        }
    }
};

}  // namespace

std::unique_ptr<ServicePage> createDiskPage(const PageContext& context) {
    return std::make_unique<DiskPage>(context);
}
