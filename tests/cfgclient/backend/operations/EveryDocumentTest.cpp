#include <functional>
#include <map>
#include <utility>

#include "cfgclient/backend/documents/DataCenter.h"
#include "tests/cfgclient/backend/operations/LoggedInClient.h"

using zunp_client::CDataCenter;

namespace {

constexpr char kWholeFile[] = "";
using Replacements = std::vector<std::pair<std::string, std::string>>;

// A change of one field, and what it must do to the text of the file on the server.
struct Change {
    int file;
    std::function<int()> apply;
    Replacements expected;
};

template <auto Get>
std::function<int()> set(int field, const char* value) {
    return [=] {
        auto* document = (CDataCenter::Instance()->*Get)();
        document->SetValue(field, value);
        return document->Save();
    };
}

std::function<int()> setController(int index, const char* serverId) {
    return [=] {
        auto* document = CDataCenter::Instance()->GetMcdConfig();
        document->SetValueAt(1, serverId, index);
        return document->Save();
    };
}

std::string replaced(std::string text, const Replacements& replacements) {
    for (const auto& [from, to] : replacements) {
        size_t at = text.find(from);
        EXPECT_NE(at, std::string::npos) << from;
        if (from == kWholeFile)
            text = to;
        else if (at != std::string::npos)
            text.replace(at, from.size(), to);
    }
    return text;
}

std::vector<Change> changes() {
    using D = CDataCenter;
    const std::string installFolder = std::filesystem::path(windows::programFolder()).parent_path();
    const std::pair<std::string, std::string> resolved{"&lt;quorin&gt;", installFolder};
    // clang-format off
    return {
        {0, set<&D::GetCmsConfig>(2, "10.1.1.1:9"), {{"<ListenInfo>192.168.1.10:9000", "<ListenInfo>10.1.1.1:9"}}},
        {1, set<&D::GetDmsConfig>(9, "600"), {{"<Capacity>500", "<Capacity>600"}}},
        {2, set<&D::GetMtsConfig>(24, "16"), {{"<ThreadNum>8", "<ThreadNum>16"}}},
        {3, set<&D::GetSsConfig>(20, "9"), {{"<TimeZoneDiff>8", "<TimeZoneDiff>9"}}},
        {4, set<&D::GetVmsConfig>(7, "relay"), {{"direct", "relay"}}},
        {5, set<&D::GetArsConfig>(10, "2"), {{"<StreamType>1", "<StreamType>2"}}},
        {6, set<&D::GetMgwConfig>(2, "10.1.1.1:9"), {{"<BLS>192.168.1.10:9000", "<BLS>10.1.1.1:9"}}},
        {7, set<&D::GetAdsConfig>(17, "8"), {{"threadamount=\"4\"", "threadamount=\"8\""}}},
        {8, set<&D::GetAscConfig>(7, "10.1.1.1:9"), {{"10.0.3.10:9700", "10.1.1.1:9"}}},
        {9, set<&D::GetPesConfig>(5, "10.1.1.1:9"), {{"10.0.1.10:9800", "10.1.1.1:9"}}},
        {10, setController(0, "20001"), {{"10001", "20001"}}},
        {11, setController(1, "20002"), {{"10002", "20002"}}},
        {12, setController(2, "20003"), {{"10003", "20003"}}},
        {13, set<&D::GetAppMailAppConfig>(2, "1"), {{"unitID=\"11001\"", "unitID=\"1\""}}},
        {14, set<&D::GetAppMailConfig>(2, "mail.local"), {{"smtp.example.com", "mail.local"}}},
        {15, set<&D::GetAppSmsAppConfig>(2, "2"), {{"unitID=\"11002\"", "unitID=\"2\""}}},
        {16, set<&D::GetAppSmsConfig>(6, "99"), {{"<LimitPerDay>100", "<LimitPerDay>99"}}},
        {17, set<&D::GetAppSsAppConfig>(2, "3"), {{"unitID=\"11003\"", "unitID=\"3\""}}},
        {18, set<&D::GetAppMatrixAppConfig>(2, "4"), {{"unitID=\"11004\"", "unitID=\"4\""}}},
        {19, set<&D::GetADPConfig>(5, "false"), {{"true", "false"}}},
        {20, set<&D::GetAlarmPushConfig>(1, "http://p"), {{"http://192.168.1.10:8080/push/services/alarm", "http://p"}}},
        {21, set<&D::GetPtsConfig>(36, "cache2"), {{"ptscache", "cache2"}}},
        {22, set<&D::GetPcsConfig>(9, "3"), {{"<LogLevel>2", "<LogLevel>3"}}},
        {23, set<&D::GetEasConfig>(15, "4"), {{"level=\"2\"", "level=\"4\""}}},
        {24, set<&D::GetRecogConfig>(1, "沪苏浙"), {{"京津冀鲁", "沪苏浙"}}},
        {25, set<&D::GetPicServerConfig>(2, "8091"), {{"8090", "8091"}}},
        {26, set<&D::GetPicServerConfig>(3, "rem new\r\n"), {{kWholeFile, "rem new\r\n"}}},
        {27, set<&D::GetWebServiceConfig>(1, "平台二"), {{"视频监控平台", "平台二"}}},
        {28, set<&D::GetJDBCConfig>(3, "root"), {{"jdbc.user=plx", "jdbc.user=root"}}},
        {29, set<&D::GetSourceConfig>(3, "root"), {{"user=\"plx\"", "user=\"root\""}}},
        {30, set<&D::GetDBScriptConfig>(5, "rem 5"), {{kWholeFile, "rem 5"}}},
        {31, set<&D::GetDBScriptConfig>(6, "[client]"), {{kWholeFile, "[client]"}}},
        {32, set<&D::GetStayupServiceConfig>(5, "1"), {{"VMS.exe:::0", "VMS.exe:::1"}}},
        {33, set<&D::GetDBScriptConfig>(1, "rem 1"), {{kWholeFile, "rem 1"}}},
        {35, set<&D::GetDBScriptConfig>(2, "-- 2"), {{kWholeFile, "-- 2"}}},
        {36, set<&D::GetDBScriptConfig>(3, "rem 3"), {{kWholeFile, "rem 3"}}},
        {38, set<&D::GetDBScriptConfig>(4, "-- 4"), {{kWholeFile, "-- 4"}}},
        {39, set<&D::GetEMapConfig>(12, "2"), {{"gisMode=1", "gisMode=2"}}},
        {40, set<&D::GetAdminConfig>(7, "9701"), {{"port=9700", "port=9701"}}},
        {41, set<&D::GetBindToolConfig>(5, "5"), {{"15001", "5"}}},
        {42, set<&D::GetPCPSConfig>(4, "10.1.1.1:9"), {{"192.168.1.10:9420", "10.1.1.1:9"}}},
        {43, set<&D::GetPCPSSipConfig>(1, "10.1.1.1"), {{"192.168.1.10", "10.1.1.1"}}},
        {44, set<&D::GetFTPConfig>(4, "F:/money"), {{"E:/finance", "F:/money"}, resolved, resolved, resolved}},
        {45, set<&D::GetSnapAppConfig>(2, "5"), {{"unitID=\"11005\"", "unitID=\"5\""}}},
        {46, set<&D::GetSnapConfig>(3, "9001"), {{"9000", "9001"}}},
        {48, set<&D::GetDBScriptConfig>(7, "rem 7"), {{kWholeFile, "rem 7"}}},
        {49, set<&D::GetDBScriptConfig>(8, "rem 8"), {{kWholeFile, "rem 8"}}},
        {50, set<&D::GetLogin>(4, "9093"), {{"9092", "9093"}}},
        {51, set<&D::GetSGSConfig>(3, "10.1.1.1"), {{"reportInnerIp=192.168.1.10", "reportInnerIp=10.1.1.1"}}},
        {52, set<&D::GetQrtFtsConfig>(1, "10.1.1.1"), {{"192.168.1.10", "10.1.1.1"}}},
        {53, set<&D::GetQrtDmsConfig>(2, "10.1.1.1"), {{"<ClientReportIP>192.168.1.10", "<ClientReportIP>10.1.1.1"}}},
        {54, set<&D::GetQrtWebConfig>(7, "tcp://mq:1"), {{"tcp://192.168.1.10:61616", "tcp://mq:1"}}},
        {55, set<&D::GetServerConfig>(21, "add"), {{"../ARS/ARS ", "../ARS/ARS ../PTS/PTS "}}},
    };
    // clang-format on
}

using EveryDocument = LoggedInClient;

// The whole way of the files: from the server into the documents, changed, and back.
TEST_F(EveryDocument, ChangesItsPlaceInTheServersFileAndNothingElse) {
    FakeAgent agent;
    login(agent);
    ASSERT_EQ(m_common.GetAllConfig(), 0);
    ASSERT_EQ(awaitDownload(), opt_net::COptCommon::kFinished);

    std::map<int, std::string> expected;
    for (int id = 0; id < m_common.GetFileCount(); ++id) {
        expected[id] = agent.read(serverFile(id));
        EXPECT_EQ(read(localFile(id)), expected[id]) << localFile(id);
    }
    for (const Change& change : changes()) {
        EXPECT_EQ(change.apply(), 0) << serverFile(change.file);
        expected[change.file] = replaced(expected[change.file], change.expected);
    }

    ASSERT_EQ(m_common.SetAllConfig(), 0);
    EXPECT_FALSE(m_common.IsSendFailed());
    EXPECT_EQ(m_common.GetDoneCount(), 56);
    ASSERT_TRUE(agent.awaitLog("put *\\Util\\servers.cfg"));
    for (const auto& [id, text] : expected)
        EXPECT_EQ(agent.read(serverFile(id)), text) << serverFile(id);
    EXPECT_EQ(agent.log().find("error"), std::string::npos) << agent.log();
}

}  // namespace
