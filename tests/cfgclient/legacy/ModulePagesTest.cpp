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
    EXPECT_EQ(changes(), "");
    set("m_lineEditDMSPort3", "9103");
    set("m_lineEditDMSPort4", "");
    find<QCheckBox>("m_checkBoxIVSEnable")->setChecked(true);
    m_window->SaveDMSConfig();
    EXPECT_EQ(
        changes(),
        "DMS.conf: <TcpListenInfo>0.0.0.0:9101</TcpListenInfo>\n"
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

TEST_F(ModulePages, Ars) {
    m_window->InitARSPage();
    auto* ars = documents->GetArsConfig();
    ars->SetValue(ars->kARSIP2, "NULL");
    changes();
    m_window->LoadARSConfig();
    EXPECT_EQ(find<QLineEdit>("m_lineEditARSListenAddr1")->text(), "");
    m_window->SaveARSConfig();
    EXPECT_EQ(changes(), "");
    set("m_lineEditARSListenAddr2", "10.0.0.3");
    set("m_lineEditARSListenPort", "");
    choose("m_comboBoxStreamType", 2);
    m_window->SaveARSConfig();
    EXPECT_EQ(changes(),
              "ARS.xml: <ARSIP3>10.0.0.3</ARSIP3>\n"
              "ARS.xml: <RegListenAddr>NULL</RegListenAddr>\n"
              "ARS.xml: <StreamType>2</StreamType>\n");
}

TEST_F(ModulePages, Pcps) {
    m_window->InitPCPSPage();
    m_window->SavePCPSConfig();
    EXPECT_EQ(changes(), "");
    set("m_lineEditPCPSListenPort", "9422");
    m_window->SavePCPSConfig();
    EXPECT_EQ(changes(), "ARS.xml: <RegListenAddr>192.168.1.10:9422</RegListenAddr>\n");
}

TEST_F(ModulePages, Asc) {
    m_window->InitDBPage();
    m_window->InitASCPage();
    m_window->SaveASCConfig();
    EXPECT_EQ(changes(), "");

    // The module's own address comes first, wherever it stands in the list.
    auto* asc = documents->GetAscConfig();
    asc->SetValue(asc->kASC, "10.0.2.10:9700");
    changes();
    m_window->LoadASCConfig();
    EXPECT_EQ(find<QLineEdit>("m_lineEditASCIP1")->text(), "10.0.2.10");
    EXPECT_EQ(find<QLineEdit>("m_lineEditASCIP3")->text(), "10.0.0.10");
    set("m_lineEditASCPort1", "9701");
    set("m_lineEditDBName", "other");
    m_window->SaveASCConfig();
    EXPECT_EQ(changes(),
              "ASC.xml: <ASC unitID=\"8001\">10.0.2.10:9701</ASC>\n"
              "ASC.xml: <Database type=\"2\" name=\"other\" user=\"plx\" password=\"Plx#db01\" "
              "host=\"192.168.1.10\" port=\"3306\" path=\"/plxdb\" />\n");
}

TEST_F(ModulePages, Pes) {
    m_window->InitPESPage();
    m_window->SavePESConfig();
    EXPECT_EQ(changes(), "");
    set("m_lineEditPESPort2", "9801");
    m_window->SavePESConfig();
    EXPECT_EQ(changes(), "PES.xml: <PES unitID=\"9001\">0.0.0.0:9800</PES>\n");
    set("m_lineEditPESIP2", "");
    m_window->SavePESConfig();
    EXPECT_EQ(changes(), "PES.xml: <PES unitID=\"9001\">10.0.0.10:9800</PES>\n");

    auto* pes = documents->GetPesConfig();
    for (int field = pes->kDMZ1; field <= pes->kDMZ4; ++field) pes->SetValue(field, "NULL");
    changes();
    m_window->LoadPESConfig();
    m_window->SavePESConfig();
    EXPECT_EQ(changes(), "");
    set("m_lineEditPESPort2", "9802");  // of no address
    m_window->SavePESConfig();
    EXPECT_EQ(changes(), "");
}

TEST_F(ModulePages, Ads) {
    m_window->InitDBPage();
    m_window->InitADSPage();
    m_window->SaveADSConfig();
    EXPECT_EQ(changes(), "");
    set("m_lineEditADSPort2", "9601");
    set("m_lineEditADSQuenSize", "");
    set("m_lineEditDBServerPort", "3307");
    m_window->SaveADSConfig();
    EXPECT_EQ(changes(),
              "ADS.conf: <TcpADSAddr1>10.0.0.10:9601</TcpADSAddr1>\n"
              "ADS.conf: <Database type=\"2\" name=\"plxdb\" user=\"plx\" password=\"Plx#db01\" "
              "host=\"192.168.1.10\" port=\"3307\" />\n"
              "ADS.conf: <Dispatch threadamount=\"4\" queuesize=\"\" printlog=\"false\" />\n");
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
        {&PageOperations::InitARSPage, &PageOperations::SaveARSConfig, "m_checkBoxARStart",
         QDataServerConfig::kArs, "..\\ARS\\ARS.exe:::"},
        {&PageOperations::InitPCPSPage, &PageOperations::SavePCPSConfig, "m_checkBoxPCPSStart",
         QDataServerConfig::kPcps, "..\\PCPS\\PCPS.exe:::"},
        {&PageOperations::InitASCPage, &PageOperations::SaveASCConfig, "m_checkBoxASCStart",
         QDataServerConfig::kAsc, "..\\ASC\\ASC.exe:::"},
        {&PageOperations::InitPESPage, &PageOperations::SavePESConfig, "m_checkBoxPESStart",
         QDataServerConfig::kPes, "..\\PES\\PES.exe:::"},
        {&PageOperations::InitADSPage, &PageOperations::SaveADSConfig, "m_checkBoxADStart",
         QDataServerConfig::kAds, "..\\ADS\\ADS.exe:::"},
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

// Back in main mode, the programs stay away that every main server decides on itself.
TEST_F(ModulePages, FollowTheServerMode) {
    using Server = QDataServerConfig;
    SetModuleStarted(Server::kAds, true);
    auto started = [&] {
        m_window->ApplyPageMode();
        std::string types;
        for (int type : {Server::kCms, Server::kVms, Server::kAds, Server::kDms, Server::kLogarch})
            types += IsModuleStarted(type) ? '1' : '0';
        return types;
    };
    m_window->TogglePageMode();
    EXPECT_EQ(started(), "00011");
    m_window->TogglePageMode();
    EXPECT_EQ(started(), "11011");
}

}  // namespace
