#include "cfgclient/backend/documents/DataCenter.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

using DiskPage = LegacyPageTest;

TEST_F(DiskPage, DisksStandOnTheirSides) {
    auto& disks = *CDataCenter::Instance()->GetDiskInfoList();
    CDiskInfo formatted;
    formatted.SetState(CDiskInfo::kTxvdState);
    disks.AddDisk("Disk1", formatted);
    disks.AddDisk("Disk2", {});
    auto shown = [&](const char* table) {
        QStringList names;
        const QAbstractItemModel* model = find<QTableView>(table)->model();
        for (int row = 0; model && row < model->rowCount(); ++row)
            names << model->index(row, 1).data().toString();
        return names.join(' ');
    };
    m_window->LoadDiskTables();  // not set up
    m_window->InitDiskPage();
    EXPECT_EQ(shown("m_tableView"), "Disk2");
    EXPECT_EQ(shown("m_tableViewTo"), "Disk1");
    m_window->UpdateTransferButtons();
    EXPECT_TRUE(find("m_pushButtonBack")->isEnabled());
    disks.RemoveDisk("Disk1");
    disks.RemoveDisk("Disk2");
}

}  // namespace
