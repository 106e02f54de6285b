#include "cfgclient/backend/documents/DataDBScriptConfig.h"
#include "cfgclient/backend/documents/DataServerConfig.h"
#include "cfgclient/backend/documents/IniDocuments.h"
#include "cfgclient/backend/documents/PropertiesDocuments.h"
#include "tests/cfgclient/backend/documents/DocumentFile.h"

namespace {

using namespace zunp_client;

const std::string kWebApps = "WEBCLIENT/webclient/apache-tomcat-6.0.35/webapps/";

template <typename Document>
std::string savedAs(const std::string& text) {
    return DocumentFile<Document>(text).saved();
}

TEST(PropertiesDocuments, ChangeNothingButTheValue) {
    const std::string text =
        "# a = b \r\n\r\n  reportIp = 1 2 \t\r\nno value\r\n=x\r\nkey=a = b\nlast = 1";
    EXPECT_EQ(savedAs<QDataAdminConfig>(text), text);
    EXPECT_EQ(savedAs<QDataJDBCConfig>(text), text);
    EXPECT_EQ(savedAs<QDataEMapConfig>(""), "");
    DocumentFile<QDataSGSConfig> sgs(text);
    EXPECT_EQ(sgs.get(1), "1 2");
    EXPECT_EQ(sgs.saved(), text);
    sgs.SetValue(1, "3");
    sgs.EnterValue(3, "4");
    EXPECT_EQ(sgs.saved(), replaced(text, "1 2 \t", "3") + "\nreportInnerIp=4\n");
}

TEST(PropertiesDocuments, AValueMayGoOnInTheNextLines) {
    for (const std::string end : {"\n", "\r\n"}) {
        const std::string value = "a,\\" + end + "  b=1,\\" + end + "c";
        const std::string text = "reportIp=" + value + end + "path=D:\\\\" + end + "last=1\\";
        DocumentFile<QDataSGSConfig> sgs(text);
        EXPECT_EQ(sgs.get(1), "a,b=1,c");
        EXPECT_EQ(sgs.saved(), text);
        sgs.SetValue(1, "new");
        EXPECT_EQ(sgs.saved(), replaced(text, value, "new"));
        sgs.EnterValue(3, "not of the last line's value");
        EXPECT_TRUE(sgs.saved().ends_with("\n\nreportInnerIp=not of the last line's value\n"));
    }
}

// As older clients wrote folders: what Java takes for the rest of the value was never meant as one.
TEST(PropertiesDocuments, AFoldersLastBackslashTakesNoLineAlong) {
    for (const std::string next : {"reportIp=x\n", "# x\n", "\n", ""}) {
        const std::string text = "local.root.path=D:\\pics\\\n" + next;
        DocumentFile<QDataSGSConfig> sgs(text);
        EXPECT_EQ(sgs.get(2), "D:\\pics\\");
        EXPECT_EQ(sgs.saved(), text);
        sgs.SetValue(2, "D:/new");
        EXPECT_EQ(sgs.saved(), "local.root.path=D:/new\n" + next);
    }
}

TEST(PropertiesDocuments, ACommentEndsWithItsLine) {
    for (const std::string comment : {"# D:\\", "  # D:\\", "! D:\\"})
        EXPECT_EQ(DocumentFile<QDataSGSConfig>(comment + "\n  reportIp=1").get(1), "1") << comment;
}

// What is written is what Java's Properties reads as typed.
TEST(PropertiesDocuments, ShowAndWriteTextsByJavasRules) {
    const struct {
        std::string stored, shown, typed, written;
    } cases[] = {
        {"http\\://a\\:81/b", "http://a:81/b", "http://a:82/b", "http://a:82/b"},
        {R"(D:\\pics\\)", R"(D:\pics\)", R"(D:\new\)", R"(D:\\new\\)"},
        {R"(D:\pics\new)", R"(D:\pics\new)", R"(D:\pics)", R"(D:\\pics)"},
        {R"(D:\pics\)", R"(D:\pics\)", "D:/pics/", "D:/pics/"},  // has taken the next line
        {R"(\u62a5\u8b66\ud83d\ude00\users)", R"(报警😀\users)", "图😀", R"(\u56FE\uD83D\uDE00)"},
        {"报警", "报警", R"(图\片)", R"(图\\片)"},
        {"a\\ ", "a\\ ", "b", "b"},
    };
    for (const auto& c : cases) {
        const std::string text = "# 图片\nreportIp=" + c.stored + "\nreportInnerIp=x\n";
        DocumentFile<QDataSGSConfig> sgs(text);
        EXPECT_EQ(sgs.get(1), c.shown);
        EXPECT_EQ(sgs.saved(), text);
        EXPECT_EQ(sgs.SetValue(1, c.typed), 0);
        EXPECT_EQ(sgs.get(1), c.typed);
        EXPECT_EQ(sgs.saved(), replaced(text, "=" + c.stored, "=" + c.written));
    }
    const std::string address = R"(FILE_SERVER_PATH=http\://old\:81/a\b)";
    DocumentFile<QDataQrtWebConfig> web(address + "\n");
    web.SetAllAddresses("new");
    EXPECT_EQ(web.saved(), "FILE_SERVER_PATH=http\\://new:81/a\\b\n");
}

TEST(PropertiesDocuments, KeepTheirSampleFiles) {
    std::string text = sample("J-SGS/properties/sgs.properties");
    EXPECT_EQ(savedAs<QDataSGSConfig>(text), text);
    text = sample("WEBCLIENT/webclient/apache-tomcat-6.0.35/webapps-conf/emap/config.properties");
    DocumentFile<QDataEMapConfig> map(text);
    EXPECT_EQ(map.get(21), "15");
    EXPECT_EQ(map.get(22), "unset");
    EXPECT_EQ(map.SetValue(22, "x"), -1);
    EXPECT_EQ(map.SetValue(21, "16"), 0);
    EXPECT_EQ(map.saved(), replaced(text, "googleMapLevel=15", "googleMapLevel=16"));
}

TEST(PropertiesDocuments, AnswerEachInItsOwnWay) {
    DocumentFile<QDataSGSConfig> sgs("reportIp=a\nlocal.root.path=\nreportIp=b\n");
    std::string value = "unset";
    EXPECT_EQ(sgs.GetValue(4, value), 8);
    EXPECT_EQ(sgs.SetValue(4, value), 8);
    EXPECT_EQ(sgs.get(3), "unset");
    EXPECT_EQ(sgs.SetValue(3, "x"), -1);
    EXPECT_EQ(sgs.SetAddressValue(2, "x"), 8);
    EXPECT_TRUE(sgs.IsRootPathExist());
    sgs.SetValue(2, sgs.path());
    EXPECT_FALSE(sgs.IsRootPathExist());  // a file
    EXPECT_EQ(sgs.SetReportIp(" c "), 0);
    EXPECT_EQ(sgs.saved(), "reportIp= c \nlocal.root.path=" + sgs.path() + "\nreportIp=b\n");
    EXPECT_EQ(sgs.Reset(), -1);
    EXPECT_EQ(sgs.Save(), 2);
    EXPECT_EQ(sgs.Load("/none/x", 0, nullptr), 2);

    DocumentFile<QDataQrtFtsConfig> fts("reportIp=a");
    fts.Reset();
    fts.SetReportIp("b");
    EXPECT_EQ(fts.saved(), "reportIp=b");

    DocumentFile<QDataAdminConfig> admin("jdbc.url=u\nZELKConfig.portal=x\nZELKConfig.port=1\n");
    EXPECT_EQ(admin.get(1), "unset");
    EXPECT_EQ(admin.get(7), "1");
    EXPECT_EQ(admin.SetValue(8, "plx"), -1);
    EXPECT_EQ(admin.get(8), "plx");
    EXPECT_EQ(admin.saved(),
              "jdbc.url=u\nZELKConfig.portal=x\nZELKConfig.port=1\nZELKConfig.userName=plx\n");

    DocumentFile<QDataQrtWebConfig> web("serverIp=a\n");
    EXPECT_EQ(web.SetValue(web.kMessagePath, "b"), -1);
    EXPECT_EQ(web.EnterValue(web.kMessagePath, "c"), 0);
    EXPECT_EQ(web.EnterValue(web.kFileServerPath, ""), -1);
    EXPECT_EQ(web.saved(), "serverIp=a\nMESSAGE_PATH=c\n");

    web.rewrite("");
    EXPECT_EQ(web.EnterValue(web.kMessagePath, "c"), -1);
    EXPECT_EQ(web.saved(), "");

    DocumentFile<QDataJDBCConfig> jdbc(sample(kWebApps + "tpz/WEB-INF/classes/jdbc.properties"));
    EXPECT_EQ(jdbc.get(3), "unset");
    EXPECT_EQ(jdbc.SetValue(3, "x"), 0);
}

TEST(QrtWebConfig, ReplacesHostsAndPorts) {
    struct {
        const char *value, *withHost, *withPort;
        int portResult;
    } cases[] = {
        {"http://old:81", "http://h:81", "http://old:99", 0},
        {"http://old:81/a/b:c", "http://h:81/a/b:c", "http://old:81/a/b:c", -1},
        {"http://old:81/a", "http://h:81/a", "http://old:99/a", 0},
        {"http://old/a", "http://h/a", "http://old/a", -1},
        {"old:81", "h:81", "old:99", 0},
        {"old:", "old:", "old:99", 0},
        {"old", "old", "old", -1},
        {"/a/b:81", "/a/b:81", "/a/b:99", 0},
        {"", "", "", -1},
    };
    for (const auto& c : cases) {
        const std::string text = std::string("PLX_T_ADDRESS=") + c.value + "\n";
        DocumentFile<QDataQrtWebConfig> web(text);
        EXPECT_EQ(web.SetAddressHost(2, "h"), 0);
        EXPECT_EQ(web.get(2), c.withHost);
        web.load();
        EXPECT_EQ(web.SetAddress(2, "99"), c.portResult) << c.value;
        EXPECT_EQ(web.get(2), c.withPort);
        EXPECT_EQ(web.SetAddressHost(3, "h"), -1);
        EXPECT_EQ(web.SetAddressHost(8, "h"), 8);
        EXPECT_EQ(web.SetAddress(4, "99"), -1);
    }
    DocumentFile<QDataQrtWebConfig> web(
        sample("tomcat/webapps/mps/WEB-INF/config/basic.properties"));
    EXPECT_EQ(web.SetAllAddresses("h"), 0);
    EXPECT_EQ(web.get(1), "jdbc:mysql://192.168.1.10:3306/mps");
    EXPECT_EQ(web.get(6), "http://h:8082/delete");
    EXPECT_EQ(web.SetAddress(8, "99"), 0);
    EXPECT_NE(web.saved().find("serverIp=192.168.1.10:99\n"), std::string::npos);
}

TEST(QrtWebConfig, OuterAddressKeepsAHostOfItsOwn) {
    for (auto [outer, expected] : {std::pair{"old:81", "new:99"},
                                   {"", "new:99"},
                                   {"outside:81", "outside:81"},
                                   {"http://outside/a", "http://outside/a"}}) {
        DocumentFile<QDataQrtWebConfig> web(
            "PLX_T_ADDRESS=old:80\nPLX_T_OUT_ADDRESS=" + std::string(outer) + "\n");
        web.SetAllAddresses("new");
        web.SetAddress(web.kPlxTAddress, "99");
        web.SetAddress(web.kPlxTOutAddress, "99");
        EXPECT_EQ(web.get(web.kPlxTAddress), "new:99");
        EXPECT_EQ(web.get(web.kPlxTOutAddress), expected);
    }
}

TEST(DbScriptConfig, WritesOnlyTheScriptsThatWereSet) {
    TempFolder folder;
    QDataDBScriptConfig scripts;
    auto load = [&](const std::string& name, const std::string& text) {
        return scripts.Load(folder.write(name, text).c_str(), 0, nullptr);
    };
    EXPECT_EQ(load("updateserver_t.sql", "template"), 0);
    EXPECT_EQ(load("updateserver.sql", "old"), 0);
    EXPECT_EQ(load("sqlplus.bat", "old"), 0);
    EXPECT_EQ(load("my.ini", "[mysqld]"), 0);
    EXPECT_EQ(load("MY.INI", "x"), 0);
    EXPECT_EQ(scripts.Load(folder.path("runAX.bat").c_str(), 0, nullptr), 6);
    EXPECT_EQ(scripts.Save(), 0);
    EXPECT_EQ(folder.read("updateserver.sql"), "old");

    std::string value;
    scripts.GetValue(2, value);
    EXPECT_EQ(value, "template");
    scripts.GetValue(6, value);
    EXPECT_EQ(value, "[mysqld]");
    const std::string filled(20000, 'x');
    scripts.SetValue(2, filled);
    scripts.SetValue(7, "sql");
    scripts.SetValue(8, "never loaded");
    EXPECT_EQ(scripts.Save(), 6);
    EXPECT_EQ(folder.read("updateserver.sql"), filled);
    EXPECT_EQ(folder.read("updateserver_t.sql"), "template");
    EXPECT_EQ(folder.read("sqlplus.bat"), "sql");
    EXPECT_FALSE(std::filesystem::exists(folder.path("runAX.bat")));
    EXPECT_EQ(scripts.GetValue(7, value = "unset"), 0);
    EXPECT_EQ(value, "unset");
}

TEST(ServerConfig, SwitchesProgramsByType) {
    const std::string text = sample("Util/servers.cfg");
    DocumentFile<QDataServerConfig> servers(text);
    EXPECT_EQ(servers.IsCmsInstalled(), 0);
    EXPECT_TRUE(servers.IsModified());
    EXPECT_EQ(servers.get(10), "");
    std::string saved = servers.saved();
    EXPECT_EQ(saved, text);
    servers.SetValue(4, "del");
    servers.SetValue(2, "ADD");
    servers.SetValue(20, "add");
    EXPECT_EQ(servers.saved(),
              replaced(replaced(replaced(text, "../SS/SS ", ""), "../DMS/DMS ", ""), "../WEB",
                       "../PCS/PCS ../WEB"));

    DocumentFile<QDataServerConfig> other("../CMS/CMS ../Site/own.exe ../dms/dms ../SS/SS\r\n");
    EXPECT_EQ(other.saved(), "../CMS/cms ../Site/own.exe ../DMS/DMS ../SS/SS ");
    other.SetValue(other.kMts, "add");
    EXPECT_EQ(other.saved(), "../CMS/cms ../Site/own.exe ../DMS/DMS ../MTS/MTS ../SS/SS ");
    other.rewrite("../SS/SS ");
    EXPECT_EQ(other.saved(), "../SS/SS ");
    DocumentFile<QDataServerConfig> empty("");
    EXPECT_EQ(empty.IsCmsInstalled(), -1);
    EXPECT_EQ(empty.saved(), "");
    empty.Reset();
    EXPECT_EQ(empty.Save(), 2);
}

TEST(StayupServiceConfig, ChangesWatchFlagsOnly) {
    const std::string text = sample("zezuza/config.ini");
    DocumentFile<QDataStayupServiceConfig> watchdog(text, "config.ini");
    EXPECT_EQ(watchdog.get(32), "1");
    EXPECT_EQ(watchdog.get(1), "unset");
    EXPECT_EQ(watchdog.saved(), text);

    watchdog.SetValue(1, "0");   // entry 0
    watchdog.SetValue(16, "1");  // entry 14
    watchdog.SetValue(34, "1");  // entry 22
    watchdog.SetValue(19, "1");  // entry 29, which is never written
    watchdog.SetValue(10, "1");  // nothing
    watchdog.SetValue(33, "2");
    std::string expected = text;
    for (auto [from, to] : {std::pair{"CMS.exe:::1", "CMS.exe:::0"},
                            {"APP_Mail.exe:::0", "APP_Mail.exe:::1"},
                            {"APP_SNAP.exe:::0", "APP_SNAP.exe:::1"},
                            {"ProcessShow=0", "ProcessShow=2"}})
        expected = replaced(expected, from, to);
    EXPECT_EQ(watchdog.saved(), expected);

    std::string arguments(600, 'x');
    watchdog.rewrite("[ProcessList]\nProcess_0=a:b:" + arguments + ":1  \nProcess_1=a:b:c:\n");
    watchdog.SetValue(1, "0");
    std::string saved = watchdog.saved();
    EXPECT_TRUE(
        saved.starts_with("[ProcessList]\nProcess_0=a:b:" + arguments + ":0\nProcess_1=a:b:c:\n"))
        << saved;
    EXPECT_EQ(QDataStayupServiceConfig().Save(), -1);

    std::filesystem::remove(watchdog.path());
    watchdog.load();
    EXPECT_EQ(watchdog.Save(), 0);
    EXPECT_FALSE(std::filesystem::exists(watchdog.path()));
}

TEST(RecogConfig, HoldsOneValue) {
    const std::string text = sample("PTS/Recog0.ini");
    DocumentFile<QDataRecogConfig> recog(text, "Recog0.ini");
    EXPECT_EQ(recog.get(1), "京津冀鲁");
    EXPECT_EQ(recog.saved(), text);
    recog.SetValue(1, std::string(200, 'x'));
    EXPECT_EQ(recog.saved(), replaced(text, "京津冀鲁", std::string(200, 'x')));
    recog.Reset();
    EXPECT_EQ(recog.Save(), -1);
}

}  // namespace
