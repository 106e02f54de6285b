#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/wizard/settings/ModuleSet.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

// The pages of the modules that devices, streams and recordings pass through.
class ModulePages : public LegacyPageTest {
  protected:
    void set(const char* edit, const char* text) { find<QLineEdit>(edit)->setText(text); }
    void choose(const char* list, int index) { find<QComboBox>(list)->setCurrentIndex(index); }

    CDataCenter* documents = CDataCenter::Instance();
};

TEST_F(ModulePages, Dms) {
    m_window->InitDMSPage();
    m_window->SaveDMSConfig();
    EXPECT_EQ(changes(), "DMS.conf: <TcpListenInfo>0.0.0.0:9101</TcpListenInfo>\n");
    set("m_lineEditDMSPort3", "9103");
    set("m_lineEditDMSPort4", "");
    find<QCheckBox>("m_checkBoxIVSEnable")->setChecked(true);
    m_window->SaveDMSConfig();
    EXPECT_EQ(
        changes(),
        "DMS.conf: <TcpDmzAddr2>10.0.1.10:9103</TcpDmzAddr2>\n"
        "DMS.conf: <TcpDmzAddr3>NULL</TcpDmzAddr3>\nDMS.conf: <IVSEnable>enable</IVSEnable>\n");

    // Without a port, there is none to keep behind another host.
    auto* dms = documents->GetDmsConfig();
    dms->SetValue(dms->kTcpListenInfo, "192.168.1.10");
    m_window->SaveDMSConfig();
    EXPECT_EQ(changes(), "DMS.conf: <TcpListenInfo>192.168.1.10</TcpListenInfo>\n");
}

TEST_F(ModulePages, Mts) {
    m_window->InitMTSPage();
    m_window->SaveMTSConfig();
    EXPECT_EQ(changes(), "");
    set("m_lineEditMTSCapcity", "00120");
    set("m_lineEditMTSPort2", "555");
    choose("m_comBoxMTSRtpProtocol", 2);
    m_window->SaveMTSConfig();
    EXPECT_EQ(changes(),
              "MTS.xml: <Capcity>120</Capcity>\n"
              "MTS.xml: <RtpTransportProtocol>NVTP</RtpTransportProtocol>\n"
              "MTS.xml: <RtspUrlAddr2>10.0.0.10:555</RtspUrlAddr2>\n");
}

TEST_F(ModulePages, Ss) {
    m_window->InitSSPage();
    m_window->SaveSSConfig();
    EXPECT_EQ(changes(), "");
    set("m_lineEditSSRcdTimeLen", "030");
    set("m_lineEditSSPortTo", "26000");
    choose("m_comboBoxSSDomainProtocal", 0);
    m_window->SaveSSConfig();
    EXPECT_EQ(changes(),
              "SS.xml: <RtpPortRange begin=\"20000\" end=\"26000\" />\n"
              "SS.xml: <DomainRtpTransportProtocol>AUTO</DomainRtpTransportProtocol>\n"
              "SS.xml: <PacketTimeLen>30</PacketTimeLen>\n");
}

// The list of installed programs and the watchdog's follow the switch of each page.
TEST_F(ModulePages, StartAndStopTheirModules) {
    const struct {
        void (PageOperations::*init)();
        void (PageOperations::*save)();
        const char* box;
        int type;
        const char* entry;  // the watchdog's
    } pages[] = {
        {&PageOperations::InitDMSPage, &PageOperations::SaveDMSConfig, "m_checkBoxDMSStart",
         QDataServerConfig::kDms, "..\\DMS\\DMS.exe:::"},
        {&PageOperations::InitMTSPage, &PageOperations::SaveMTSConfig, "m_checkBoxMTSStart",
         QDataServerConfig::kMts, "..\\MTS\\MTS.exe:::"},
        {&PageOperations::InitSSPage, &PageOperations::SaveSSConfig, "m_checkBoxSSStart",
         QDataServerConfig::kSs, "..\\SS\\SS.exe:::"},
    };
    for (const auto& page : pages) {
        (m_window.get()->*page.init)();
        auto* box = find<QCheckBox>(page.box);
        const bool started = IsModuleStarted(page.type);
        EXPECT_EQ(box->isChecked(), started) << page.box;
        box->setChecked(!started);
        (m_window.get()->*page.save)();
        EXPECT_EQ(IsModuleStarted(page.type), !started) << page.box;
        EXPECT_NE(changes().find(page.entry + std::to_string(!started)), std::string::npos)
            << page.box;
    }
}

}  // namespace
