#include <algorithm>
#include <map>
#include <memory>
#include <sstream>

#include "cfgclient/backend/documents/DataCenter.h"
#include "tests/cfgclient/backend/documents/DocumentFile.h"
#include "tests/support/XmlTexts.h"

namespace {

using namespace zunp_client;

struct Case {
    const char* file;
    std::unique_ptr<QDATAXmlBase> (*make)();
    int changes;  // texts in the file that differ after every field was set
};

template <typename Document>
std::unique_ptr<QDATAXmlBase> make() {
    return std::make_unique<Document>();
}

const char kWebFiles[] = "WEBCLIENT/webclient/apache-tomcat-6.0.35/webapps/";

const Case kCases[] = {
    {"CMS/CMS.xml", make<QDataCmsConfig>, 27},  // six of them in the common database
    {"DMS/DMS.conf", make<QDataDmsConfig>, 20},
    {"MTS/MTS.xml", make<QDataMtsConfig>, 25},
    {"SS/SS.xml", make<QDataSsConfig>, 28},
    {"VMS/VMS.conf", make<QDataVmsConfig>, 16},
    {"ARS/ARS.xml", make<QDataArsConfig>, 10},
    {"MediaGateway/MGW.xml", make<QDataMgwConfig>, 10},
    {"ADS/ADS.conf", make<QDataAdsConfig>, 20},  // this file's database has no path
    {"ASC/ASC.xml", make<QDataAscConfig>, 14},
    {"PES/PES.xml", make<QDataPesConfig>, 5},  // and this one has two addresses in a row
    {"APP_Mail/APP.xml", make<QDataAppConfig>, 5},
    {"APP_Mail/Mail.xml", make<QDataAppMailConfig>, 6},
    {"APP_SMS/SMS.xml", make<QDataAppSmsConfig>, 7},
    {"APP_SS/APP.xml", make<QDataAppConfig>, 5},  // in another code page
    {"ADP/ADP.conf", make<QDataADPConfig>, 9},
    {"APP_AlarmPush/AlarmPush.xml", make<QDataAlarmPushConfig>, 1},
    {"PTS/PTS.xml", make<QDataPtsConfig>, 45},
    {"PCS/PCS.xml", make<QDataPcsConfig>, 10},
    {"EAS/EAS.xml", make<QDataEasConfig>, 15},
    {"PTS/PicService/HttpServerEngine.xml", make<QDataPicServerConfig>, 4},
    {"tpz/WEB-INF/classes/config.xml", make<QDataWebServiceConfig>, 4},
    {"WebReport/WEB-INF/resources/datasource.xml", make<QDataSourceConfig>, 4},
    {"BindTool/bindTool/BindTool.xml", make<QDataBindToolConfig>, 5},
    {"PCPS/ARS.xml", make<QDataPCPSConfig>, 10},
    {"PCPS/SipModuleInfo.xml", make<QDataPCPSSipConfig>, 1},
    {"APP_SNAP/APP.xml", make<QDataSnapAppConfig>, 2},
    {"APP_SNAP/SNAP.xml", make<QDataSnapConfig>, 5},
    {"CfgdeskClient/logininfo.xml", make<QDataLogin>, 4},
    {"DMS-M/conf/DMS.xml", make<QDataQrtDmsConfig>, 2},
};

class AllXmlDocuments : public testing::TestWithParam<Case> {
  protected:
    void SetUp() override {
        std::string name = GetParam().file;
        bool web = name.starts_with("tpz") || name.starts_with("WebReport");
        m_original = sample(web ? kWebFiles + name : name);
        m_path = m_folder.write(name, m_original);
        m_document = GetParam().make();
        ASSERT_EQ(m_document->Load(m_path.c_str(), 0, nullptr), 0);
    }
    std::string saved() {
        EXPECT_EQ(m_document->Save(), 0);
        return m_folder.read(GetParam().file);
    }

    TempFolder m_folder;
    std::string m_original;
    std::string m_path;
    std::unique_ptr<QDATAXmlBase> m_document;
};

TEST_P(AllXmlDocuments, KeepsTheBytesOfAnUnchangedFile) {
    EXPECT_EQ(saved(), m_original);
    EXPECT_EQ(saved(), m_original);
}

TEST_P(AllXmlDocuments, KeepsTheFileWhenATextIsTooLong) {
    for (int id = -1; id <= 60; ++id) {
        std::string old, now;
        m_document->GetValue(id, old);
        m_document->SetValue(id, std::string(30000, 'x'));
        m_document->GetValue(id, now);
        if (now == "0")  // a number, which this text would set
            m_document->SetValue(id, old);
        else
            EXPECT_EQ(now, "") << id;
    }
    EXPECT_EQ(textsOf(saved()), textsOf(m_original));
}

TEST_P(AllXmlDocuments, WritesEachFieldToItsOwnPlaceOnly) {
    auto before = textsOf(m_original);
    for (int id = -1; id <= 60; ++id)
        EXPECT_EQ(m_document->SetValue(id, std::to_string(100 + id)), 0);
    auto after = textsOf(saved());

    int changes = 0;
    for (const auto& [place, text] : after) {
        auto old = before.find(place);
        if (old == before.end() || old->second != text) ++changes;
    }
    EXPECT_EQ(changes, GetParam().changes);
    for (const auto& [place, text] : before) EXPECT_TRUE(after.contains(place)) << place;

    auto again = GetParam().make();
    ASSERT_EQ(again->Load(m_path.c_str(), 0, nullptr), 0);
    std::string saved = m_folder.read(GetParam().file);
    ASSERT_EQ(again->Save(), 0);
    EXPECT_EQ(m_folder.read(GetParam().file), saved);
}

// Of a whole file, and of one that lacks attributes and texts.
TEST_P(AllXmlDocuments, TellsWhichFieldsItCanStore) {
    if (std::string(GetParam().file).ends_with("logininfo.xml")) return;  // never its password
    pugi::xml_document dom;
    ASSERT_TRUE(dom.load_string(m_original.c_str()));
    for (const auto& found : dom.document_element().select_nodes("//*[@*][not(*)]"))
        found.node().remove_attribute(found.node().last_attribute());
    for (const auto& found : dom.document_element().select_nodes("//*[not(@*)][not(*)]"))
        found.node().remove_children();
    std::ostringstream gaps;
    dom.save(gaps);
    for (const std::string& text : {m_original, gaps.str()})
        for (int id = 1; id <= 60; ++id) {
            m_folder.write(GetParam().file, text);
            ASSERT_EQ(m_document->Load(m_path.c_str(), 0, nullptr), 0);
            std::string value = "unset";
            m_document->GetValue(id, value);
            if (value == "unset") continue;
            m_document->SetValue(id, "77");
            EXPECT_EQ(m_document->CanStore(id), textsOf(saved()) != textsOf(text)) << id;
        }
}

TEST_P(AllXmlDocuments, LeavesAFileWithoutItsRootAlone) {
    if (std::string(GetParam().file).ends_with("logininfo.xml")) return;  // makes its root
    std::string other = "<?xml version='1.0'?><Other><a/></Other>";
    m_folder.write(GetParam().file, other);
    std::string value, old;
    m_document->GetValue(1, old);
    EXPECT_EQ(m_document->Load(m_path.c_str(), 0, nullptr), 6);
    m_document->GetValue(1, value);
    EXPECT_EQ(value, old);
    EXPECT_EQ(m_document->Save(), 6);
    EXPECT_FALSE(m_document->CanStore(1));
    EXPECT_EQ(m_folder.read(GetParam().file), other);

    m_folder.write(GetParam().file, m_original.substr(0, m_original.size() / 2));
    EXPECT_EQ(m_document->Load(m_path.c_str(), 0, nullptr), 2);
    EXPECT_EQ(m_document->Save(), 6);
    EXPECT_EQ(m_folder.read(GetParam().file), m_original.substr(0, m_original.size() / 2));
}

INSTANTIATE_TEST_SUITE_P(Files, AllXmlDocuments, testing::ValuesIn(kCases), [](const auto& info) {
    std::string name = info.param.file;
    std::replace_if(
        name.begin(), name.end(), [](char c) { return !isalnum(c); }, '_');
    return name;
});

}  // namespace
