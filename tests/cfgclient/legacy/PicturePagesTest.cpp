#include <QTimeEdit>

#include "cfgclient/backend/documents/DataCenter.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

// The PTS's page, with the settings of the modules beside it.
class PicturePages : public LegacyPageTest {
  protected:
    PicturePages() {
        m_window->InitDBPage();
        m_window->InitIDPage();
        m_window->InitPTSPage();
    }
    void set(const char* edit, const char* text) { find<QLineEdit>(edit)->setText(text); }
    QString text(const char* edit) { return find<QLineEdit>(edit)->text(); }
    QString chosen(const char* list) { return find<QComboBox>(list)->currentText(); }

    CDataCenter* documents = CDataCenter::Instance();
};

TEST_F(PicturePages, ASaveChangesWhatTheUserChangedAndWhatFollows) {
    m_window->SavePTSConfig();
    m_window->SaveEASConfig();
    m_window->SavePicServerConfig();
    EXPECT_EQ(changes(), "");

    set("m_lineEditCMS_IP", "10.0.0.9");
    set("m_lineEditPTSListenPort", "9300");
    set("m_lineEditReserveDiskSpace", "1024");
    set("m_lineEditLocalSecordWord", "沪苏");
    find<QTimeEdit>("m_timeEditClearTime")->setTime({2, 30});
    find<QCheckBox>("m_checkBoxBindToolStart")->setChecked(true);
    set("m_lineEditPicSaveRootPath", "D:\\my pictures");
    m_window->SavePTSConfig();
    m_window->SaveEASConfig();
    m_window->SavePicServerConfig();
    EXPECT_EQ(changes(), R"(EAS.xml: <BLSIP>10.0.0.9:9001</BLSIP>
PTS.xml: <BLS>10.0.0.9:9001</BLS>
PTS.xml: <ListenInfo>0.0.0.0:9300</ListenInfo>
PTS.xml: <RtpListenIP>0.0.0.0</RtpListenIP>
PTS.xml: <ClearTime>23000</ClearTime>
PTS.xml: <ReserveDiskSpace>1073741824</ReserveDiskSpace>
HttpServerEngine.xml: <RootCatolg>D:\my pictures</RootCatolg>
MapDisk.bat: md "D:\my pictures\D"
MapDisk.bat: md D:\卡口图片
MapDisk.bat: junction "D:\my pictures\D" D:\卡口图片
MapDisk.bat: md "D:\my pictures\E"
MapDisk.bat: md E:\pictures
MapDisk.bat: junction "D:\my pictures\E" E:\pictures
Recog0.ini: Neib=沪苏
servers.cfg: ../CMS/cms ../DMS/DMS ../MTS/MTS ../SS/SS ../ASC/ASC.exe ../ARS/ARS ../WEBCLIENT/webclient/apache-tomcat-6.0.35/bin/startup.bat ../BindTool/BindTool ../CfgdeskServer/CfgdeskServer.exe 
config.ini: Process_28=..\BindTool\BindTool.exe:::1
)");
}

TEST_F(PicturePages, ShowsTheBeginningOfNumberPlates) {
    auto* web = documents->GetWebServiceConfig();
    for (auto [plate, province, letter] : {std::tuple{"浙A", "浙", "A"},
                                           {"滇B", "云", "B"},
                                           {"浙a", "浙", ""},
                                           {"浙", "浙", ""},
                                           {"", "", ""}}) {
        web->SetValue(web->kCarNum, plate);
        m_window->LoadPTSConfig();
        EXPECT_EQ(chosen("m_comboBoxLocalFirstWord1"), province) << plate;
        EXPECT_EQ(chosen("m_comboBoxLocalFirstWord2"), letter) << plate;
    }
}

// Values that the page can't show come from a file that someone edited.
TEST_F(PicturePages, KeepsWhatItCannotShow) {
    m_window->SavePTSConfig();
    changes();
    auto* pts = documents->GetPtsConfig();
    const std::pair<int, const char*> odd[] = {{pts->kIdentifyDLLNum, "7"},
                                               {pts->kIdentifyType, "2"},
                                               {pts->kReserveDiskSpace, "1500000"},
                                               {pts->kListenInfo, "192.168.1.10"}};
    for (auto [field, value] : odd) pts->SetValue(field, value);
    m_window->LoadPTSConfig();
    EXPECT_EQ(text("m_lineEditReserveDiskSpace"), "1");
    m_window->SavePTSConfig();
    for (auto [field, value] : odd) {
        std::string stored;
        pts->GetValue(field, stored);
        EXPECT_EQ(stored, value);
    }
}

}  // namespace
