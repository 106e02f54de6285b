#include "cfgclient/backend/documents/ServerDocuments.h"

#include "cfgclient/backend/documents/DataMcdConfig.h"
#include "cfgclient/backend/documents/DataPtsConfig.h"
#include "cfgclient/backend/documents/DataSsConfig.h"
#include "tests/cfgclient/backend/documents/DocumentFile.h"

namespace {

using namespace zunp_client;

TEST(CmsConfig, CommonDatabaseFollowsWhatChangedOfTheMainOne) {
    const std::string text = sample("CMS/CMS.xml");
    DocumentFile<QDataCmsConfig> cms(text);
    cms.SetValue(2, "10.0.0.1:9000");
    EXPECT_EQ(cms.saved(), replaced(text, "192.168.1.10:9000", "10.0.0.1:9000"));

    cms.SetValue(14, "10.0.0.2");
    EXPECT_EQ(cms.get(21), "192.168.1.11");
    pugi::xml_document dom;
    dom.load_string(cms.saved().c_str());
    auto common = dom.child("CMS_Config").child("DatabaseCommon");
    EXPECT_STREQ(common.attribute("host").value(), "10.0.0.2");
    EXPECT_STREQ(common.attribute("name").value(), "plxcommon");
    EXPECT_STREQ(common.attribute("port").value(), "3307");
}

TEST(CmsConfig, WebAddressHasDefaults) {
    const std::string text = sample("CMS/CMS.xml");
    DocumentFile<QDataCmsConfig> cms(text);
    EXPECT_EQ(cms.get(27), "8080");
    cms.rewrite(replaced(text, " port=\"8080\"", ""));
    EXPECT_EQ(cms.get(26), "192.168.1.10");
    EXPECT_EQ(cms.get(27), "80");
    cms.rewrite(replaced(text, "<web ", "<net "));
    EXPECT_EQ(cms.get(26), "127.0.0.1");
    EXPECT_EQ(cms.saved(), cms.text());
}

TEST(MtsConfig, CountsTheAddressesThatTheFileKeeps) {
    DocumentFile<QDataMtsConfig> mts(sample("MTS/MTS.xml"));
    mts.SetValue(15, "NULL");
    mts.SetValue(18, "10.0.0.4:554");
    std::string saved = mts.saved();
    EXPECT_EQ(saved.find("<RtspUrlAddr1>"), std::string::npos);
    EXPECT_NE(saved.find("<RtspUrlAddr4>10.0.0.4:554<"), std::string::npos);
    EXPECT_NE(saved.find("<RtspUrlAddrNum>2<"), std::string::npos);
    EXPECT_EQ(mts.get(14), "2");

    // One that is too long to show is still an address.
    mts.rewrite(replaced(saved, "10.0.0.4:554", std::string(200, '4')));
    EXPECT_EQ(mts.get(18), "");
    mts.SetValue(16, "");
    saved = mts.saved();
    EXPECT_NE(saved.find(std::string(200, '4')), std::string::npos);
    EXPECT_NE(saved.find("<RtspUrlAddrNum>1<"), std::string::npos);

    // Elements without an address stay, and don't count.
    mts.rewrite(
        replaced(saved, "</Config>", "<RtspUrlAddr1/><RtspUrlAddr2>NULL</RtspUrlAddr2></Config>"));
    mts.SetValue(17, "10.0.0.3:554");
    EXPECT_NE(mts.saved().find("<RtspUrlAddrNum>2<"), std::string::npos);
}

TEST(ServerDocuments, ReadAddressesInARow) {
    DocumentFile<QDataPesConfig> pes(sample("PES/PES.xml"));
    EXPECT_EQ(pes.get(5), "10.0.1.10:9800");
    EXPECT_EQ(pes.get(6), "");
    DocumentFile<QDataAscConfig> asc(sample("ASC/ASC.xml"));
    EXPECT_EQ(asc.get(7), "10.0.3.10:9700");
    EXPECT_EQ(asc.get(14), "unset");
    DocumentFile<QDataDmsConfig> dms(sample("DMS/DMS.conf"));
    EXPECT_EQ(dms.get(16), "10.0.2.10:9101");
    EXPECT_EQ(dms.get(8), "100");
}

TEST(PcpsSipConfig, KeepsThePortOfItsServer) {
    const std::string text = sample("PCPS/SipModuleInfo.xml");
    DocumentFile<QDataPCPSSipConfig> sip(text);
    sip.SetValue(1, "10.0.0.1");
    EXPECT_EQ(sip.get(1), "unset");
    EXPECT_EQ(sip.saved(), replaced(text, "192.168.1.10:5060", "10.0.0.1:5060"));
    sip.rewrite(replaced(text, "192.168.1.10:5060", "old"));
    sip.SetValue(1, "10.0.0.1");
    EXPECT_NE(sip.saved().find("<Server>10.0.0.1:5060<"), std::string::npos);
}

TEST(QrtDmsConfig, ReportsOneAddress) {
    DocumentFile<QDataQrtDmsConfig> dms(sample("DMS-M/conf/DMS.xml"));
    dms.SetReportIp("10.0.0.1");
    EXPECT_EQ(dms.get(1) + dms.get(2), "10.0.0.110.0.0.1");
    EXPECT_EQ(dms.Load("DMS.xml", 0, nullptr), 2);
}

class SsConfig : public testing::Test {
  protected:
    const std::string m_text = sample("SS/SS.xml");
    DocumentFile<QDataSsConfig> m_ss{m_text};
    std::vector<IscsiDiskPortal> m_portals;
    std::vector<std::string> m_disks;
};

TEST_F(SsConfig, ChangedListKeepsTheEntriesOfTheFile) {
    m_ss.GetDiskLists(29, m_portals, m_disks);
    m_ss.GetDiskLists(37, m_portals, m_disks);
    ASSERT_EQ(m_portals.size(), 2u);
    EXPECT_EQ(m_portals[1].username, "");  // too long to show
    EXPECT_EQ(m_disks, (std::vector<std::string>{"D:\\vdisk\\disk1.vd", "E:\\vdisk\\disk2.vd"}));

    m_ss.SetDiskLists(29, m_portals, m_disks);
    m_ss.SetDiskLists(37, m_portals, m_disks);
    EXPECT_EQ(m_ss.saved(), m_text);

    m_portals.erase(m_portals.begin());
    m_portals.push_back({"10.0.0.9:3260", std::string(32, 'u'), "p"});
    m_ss.SetDiskLists(29, m_portals, {});
    m_ss.SetDiskLists(37, {}, {});
    std::string saved = m_ss.saved();
    EXPECT_EQ(saved, m_ss.saved());
    pugi::xml_document dom;
    dom.load_string(saved.c_str());
    auto disks = dom.child("Config").child("Disk_Config");
    auto portals = disks.child("ISCSIDisk");
    EXPECT_STREQ(portals.child_value("ISCSIDiskNum"), "2");
    EXPECT_STREQ(portals.child("ISCSIDiskPortal1").attribute("username").value(),
                 "storage operator of the second building");
    EXPECT_STREQ(portals.child("ISCSIDiskPortal2").attribute("addr").value(), "10.0.0.9:3260");
    EXPECT_STREQ(portals.child("ISCSIDiskPortal2").attribute("username").value(), "");
    EXPECT_FALSE(portals.child("ISCSIDiskPortal3"));
    EXPECT_STREQ(disks.child("VirtualDisk").child_value("VirtualDiskNum"), "0");
    EXPECT_FALSE(disks.child("VirtualDisk").child("VirtualDisk1"));
}

TEST_F(SsConfig, ListThatIsSetBackAfterASaveIsWrittenAgain) {
    m_ss.GetDiskLists(37, m_portals, m_disks);
    m_ss.SetDiskLists(37, {}, {"F:\\vdisk\\new.vd"});
    EXPECT_NE(m_ss.saved().find("new.vd"), std::string::npos);
    m_ss.SetDiskLists(37, {}, m_disks);
    EXPECT_EQ(m_ss.saved(), m_text);
}

// Else a save would remove what was not read.
TEST_F(SsConfig, ListShorterThanItsCountIsReadWholeAndSoIsTheNext) {
    for (const auto& text : {replaced(m_text, "<ISCSIDiskNum>2<", "<ISCSIDiskNum>2000000000<"),
                             replaced(replaced(m_text, "<ISCSIDiskNum>2<", "<ISCSIDiskNum>3<"),
                                      "<ISCSIDiskPortal2 ", "<ISCSIDiskPortal3 ")}) {
        EXPECT_EQ(m_ss.rewrite(text), 6);
        m_portals.clear();
        m_disks.clear();
        m_ss.GetDiskLists(m_ss.kPortals, m_portals, m_disks);
        m_ss.GetDiskLists(m_ss.kVirtualDisks, m_portals, m_disks);
        EXPECT_EQ(m_portals.size(), 2u);
        EXPECT_EQ(m_ss.saved(), text);

        m_disks.push_back("F:\\vdisk\\new.vd");
        m_ss.SetDiskLists(m_ss.kVirtualDisks, m_portals, m_disks);
        const std::string saved = m_ss.saved();
        for (const char* disk : {"disk1.vd", "disk2.vd", "new.vd"})
            EXPECT_NE(saved.find(disk), saved.npos) << disk;
    }
}

TEST(SsConfigDefaults, NumbersAreNotKnownBeforeALoad) {
    QDataSsConfig ss;
    std::string value;
    ss.GetValue(1, value);
    EXPECT_EQ(value, "-1");
    EXPECT_EQ(ss.GetValue(30, value), 0);
    EXPECT_EQ(value, "");
}

TEST(PtsConfig, HoldsItsStoragePaths) {
    const std::string text =
        replaced(sample("PTS/PTS.xml"), "<StoragePaths>", "<StoragePaths>\n\t\t\t<!-- in use -->");
    DocumentFile<QDataPtsConfig> pts(text);
    std::vector<std::string> paths;
    pts.GetStoragePaths(33, paths);
    EXPECT_TRUE(paths.empty());
    pts.load();
    pts.GetStoragePaths(34, paths);
    EXPECT_EQ(paths, (std::vector<std::string>{"D:\\卡口图片", "E:\\pictures"}));

    const std::string added = "F:\\新" + std::string(300, 'x');
    paths.push_back(added);
    pts.SetStoragePaths(34, paths);
    std::string line = "<StoragePath TruePath=\"E:\\pictures\">E:\\pictures</StoragePath>\n";
    EXPECT_EQ(pts.saved(), replaced(text, line,
                                    line + "\t\t\t<StoragePath TruePath=\"" + added + "\">" +
                                        added + "</StoragePath>\n"));
    pts.SetStoragePaths(33, paths);
    EXPECT_NE(pts.saved().find("<StoragePaths><!-- in use --></StoragePaths>"), std::string::npos);
}

class McdConfig : public testing::Test {
  protected:
    McdConfig() {
        for (int i = 0; i < 3; ++i) {
            m_folder.write(kNames[i], sample(kNames[i]));
            EXPECT_EQ(m_mcd.LoadAt(m_folder.path(kNames[i]).c_str(), 0, nullptr, i), 0);
        }
    }
    static constexpr const char* kNames[] = {"MCD_ALARM/MCD.xml", "MCD_DOOR/MCD.xml",
                                             "MCD_POWER/MCD.xml"};
    TempFolder m_folder;
    QDataMcdConfig m_mcd;
};

TEST_F(McdConfig, TakesAddressesForAllAndReplacesTheModelsItKnows) {
    m_mcd.SetValueAt(1, "77", 1);
    m_mcd.SetValueAt(2, "10.0.0.1:9000", 0);
    m_mcd.SetValueAt(3, "10.0.0.2", 0);
    QDataMcdConfig::Models models;
    m_mcd.GetModelList(0, models);
    EXPECT_EQ(models.size(), 3u);
    m_mcd.SetModelList(0, {{"AC_ALEAN_SDK", true}, {"AC_SITE_OWN", true}, {"HT_DOOR", true}});
    m_mcd.SetModelList(2, models);
    EXPECT_EQ(m_mcd.Save(), 0);

    auto expected = [](std::string text) {
        text = replaced(text, "192.168.1.10:9000", "10.0.0.1:9000");
        return replaced(text, "192.168.1.10:9900", "10.0.0.2:9900");
    };
    std::string alarm = m_folder.read(kNames[0]);
    EXPECT_EQ(alarm.find("AC_CKNU_SDK"), std::string::npos);
    EXPECT_NE(alarm.find("<SDK type=\"ALARM\" id=\"0x03ff01\" model=\"AC_SITE_OWN\">"),
              std::string::npos);
    EXPECT_NE(alarm.find("\t<SDK type=\"ALARM\" id=\"0x031b01,0x035a01,0x030c01\" "
                         "model=\"AC_ALEAN_SDK\">AC_ALEAN_SDK</SDK>\n</MCDConfig>"),
              std::string::npos);
    EXPECT_EQ(m_folder.read(kNames[1]), replaced(expected(sample(kNames[1])), "10002", "77"));
    EXPECT_EQ(m_folder.read(kNames[2]), expected(sample(kNames[2])));

    m_mcd.GetModelList(2, models);
    EXPECT_TRUE(models.empty());
    std::string value = "unset";
    EXPECT_EQ(m_mcd.GetValueAt(3, value, 0), 0);
    EXPECT_EQ(value, "unset");
    EXPECT_EQ(m_mcd.GetValue(1, value), -1);
}

TEST_F(McdConfig, EachServiceKeepsWhatIsItsOwn) {
    std::string texts[3];
    for (int i = 0; i < 3; ++i) {
        texts[i] = replaced(sample(kNames[i]), ":9900", ":990" + std::to_string(i));
        texts[i] = replaced(texts[i], ":9000", ":900" + std::to_string(i));
    }
    // What a site has added to a model that the pages offer.
    texts[0] = replaced(texts[0], "\"0x031901\"", "\"0x031901,0x031902\" port=\"7\"");
    for (int i = 0; i < 3; ++i)
        m_mcd.LoadAt(m_folder.write(kNames[i], texts[i]).c_str(), 0, nullptr, i);
    QDataMcdConfig::Models models;
    m_mcd.GetModelList(0, models);
    m_mcd.SetModelList(0, models);
    EXPECT_EQ(m_mcd.Save(), 0);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(m_folder.read(kNames[i]), texts[i]);
    for (const auto& chosen : {QDataMcdConfig::Models(), models}) {
        m_mcd.SetModelList(0, chosen);
        EXPECT_EQ(m_mcd.Save(), 0);
        EXPECT_EQ(m_folder.read(kNames[0]).find(",0x031902\" port=\"7\"") == std::string::npos,
                  chosen.empty());
    }
    m_folder.write(kNames[0], texts[0]);
    m_mcd.LoadAt(m_folder.path(kNames[0]).c_str(), 0, nullptr, 0);

    m_mcd.SetValueAt(m_mcd.kHost, "10.0.0.2", 0);
    EXPECT_EQ(m_mcd.Save(), 0);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(m_folder.read(kNames[i]), replaced(texts[i], "192.168.1.10:990", "10.0.0.2:990"));
}

TEST_F(McdConfig, AServiceWithoutAnAddressGetsNone) {
    const std::string text = replaced(sample(kNames[1]), "\t<Addr>192.168.1.10:9900</Addr>\n", "");
    m_mcd.LoadAt(m_folder.write(kNames[1], text).c_str(), 0, nullptr, 1);
    m_mcd.SetValueAt(m_mcd.kHost, "10.0.0.2", 0);
    EXPECT_EQ(m_mcd.Save(), 0);
    EXPECT_EQ(m_folder.read(kNames[1]), text);
}

TEST_F(McdConfig, SavesTheServicesThatAreThere) {
    std::string path = m_folder.write("MCD_ALARM/MCD.xml", "<Other/>");
    EXPECT_EQ(m_mcd.LoadAt(path.c_str(), 0, nullptr, 0), 6);
    m_mcd.SetValueAt(1, "77", 1);
    EXPECT_EQ(m_mcd.Save(), 6);
    EXPECT_EQ(m_folder.read(kNames[0]), "<Other/>");
    EXPECT_EQ(m_folder.read(kNames[1]), replaced(sample(kNames[1]), "10002", "77"));

    EXPECT_EQ(m_mcd.LoadAt(m_folder.path("none").c_str(), 0, nullptr, 0), 6);
    m_folder.write("bad", "<a>");
    EXPECT_EQ(m_mcd.LoadAt(m_folder.path("bad").c_str(), 0, nullptr, 0), 2);
}

}  // namespace
