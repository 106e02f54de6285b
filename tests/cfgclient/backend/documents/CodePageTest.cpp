#include "cfgclient/backend/documents/ApplicationDocuments.h"
#include "cfgclient/backend/documents/DataDBScriptConfig.h"
#include "cfgclient/backend/documents/DataPtsConfig.h"
#include "cfgclient/backend/documents/IniDocuments.h"
#include "cfgclient/backend/documents/PropertiesDocuments.h"
#include "cfgclient/backend/documents/WebDocuments.h"
#include "tests/cfgclient/backend/documents/DocumentFile.h"

namespace {

using namespace zunp_client;

// As Chinese Windows writes them.
const std::string kAlarm = "\xb1\xa8\xbe\xaf";   // 报警
const std::string kUnited = "\xcd\xb3\xd2\xbb";  // 统一, which is valid UTF-8, too

std::string xml(const std::string& declared, const std::string& host, const std::string& other) {
    return "<?xml version=\"1.0\"" + declared + "?>\n<APPConfig>\n\t<APP />\n\t<CMS>" + host +
           "</CMS>\n\t<Other note=\"" + other + "\">" + other + "</Other>\n</APPConfig>\n";
}

TEST(CodePage, AnXmlFileKeepsItsOwn) {
    const std::string declared = " encoding=\"gb2312\"", latin = " encoding=\"ISO-8859-1\"";
    const struct {
        std::string declared, host, other, shown, typed;  // typed: 报警·€😀 in the file
    } cases[] = {
        {"", "a", kAlarm, "a", kAlarm + "\xa1\xa4\x80&#x1F600;"},
        {"", kAlarm, "\x80", "报警", kAlarm + "\xa1\xa4\x80&#x1F600;"},
        {declared, "a", "b", "a", kAlarm + "\xa1\xa4\x80&#x1F600;"},
        {declared, kUnited, "b", "统一", kAlarm + "\xa1\xa4\x80&#x1F600;"},
        {latin, kAlarm, "b", "报警", kAlarm + "\xa1\xa4\x80&#x1F600;"},
        {latin, "报警", "b", "报警", "报警·€😀"},
        {"", "a", "b", "a", "报警·€😀"},
        {"", "报警", "b", "报警", "报警·€😀"},
        {declared, "报警", "b", "报警", "报警·€😀"},
        {"", "é", "b", "é", "报警·€😀"},
        {"", kAlarm, "报", kAlarm, "报警·€😀"},  // neither: as it is
    };
    for (const auto& c : cases) {
        const std::string text = xml(c.declared, c.host, c.other);
        DocumentFile<QDataSnapAppConfig> app(text);
        EXPECT_EQ(app.get(1), c.shown);
        EXPECT_EQ(app.saved(), text);
        app.SetValue(1, "报警·€😀");
        EXPECT_EQ(app.saved(), xml(c.declared, c.typed, c.other));
        app.load();
        app.SetValue(1, "b");
        EXPECT_EQ(app.saved(), xml(c.declared, "b", c.other));
    }
}

// All of these are valid UTF-8 and valid GBK.
TEST(CodePage, ShortTextsAreReadAsTheWordsTheyMake) {
    const std::string utf8 = " encoding=\"UTF-8\"";
    const struct {
        std::string declared, bytes, shown;
    } cases[] = {
        {"", "\xc4\xbf\xc2\xbc", "目录"},
        {"", "D:\\\xcd\xbc\xc6\xac\\1", "D:\\图片\\1"},
        {"", "\xc6\xbd\xcc\xa8", "平台"},
        {"", "\xcf\xb5\xcd\xb3", "系统"},
        {utf8, "\xcf\xb5\xcd\xb3", "\xcf\xb5\xcd\xb3"},
        {"", "Zürich", "Zürich"},
        {"", "Größe", "Größe"},
        {"", "Łódź", "Łódź"},
        {"", "объект", "объект"},
        {"", "Αθήνα", "Αθήνα"},
    };
    for (const auto& c : cases) {
        DocumentFile<QDataSnapAppConfig> app(xml(c.declared, c.bytes, "b"));
        EXPECT_EQ(app.get(1), c.shown);
        app.SetValue(1, "a");
        EXPECT_EQ(app.saved(), xml(c.declared, "a", "b"));
    }
}

TEST(CodePage, IsForgottenWithTheFile) {
    DocumentFile<QDataSnapAppConfig> app(xml("", kAlarm, "b"));
    app.rewrite(xml(" encoding=\"iso-8859-1\"", "\xe9", "b"));
    EXPECT_EQ(app.get(1), "é");
    app.SetValue(1, "è");
    EXPECT_EQ(app.saved(), xml("", "è", "b"));
}

TEST(CodePage, PropertiesEscapeWhatItLacks) {
    const std::string text = "# " + kAlarm + "\nreportIp=" + kAlarm + "\nreportInnerIp=a\n";
    DocumentFile<QDataSGSConfig> sgs(text);
    EXPECT_EQ(sgs.get(sgs.kReportIp), "报警");
    EXPECT_EQ(sgs.saved(), text);
    sgs.SetValue(sgs.kReportInnerIp, "统一ü한😀");
    EXPECT_EQ(sgs.saved(), replaced(text, "=a", "=" + kUnited + "\xa8\xb9\\uD55C\\uD83D\\uDE00"));
}

TEST(CodePage, OtherTextsRefuseWhatItLacks) {
    TempFolder folder;
    QDataDBScriptConfig scripts;
    for (const char* name : {"updateserver_t.sql", "updateserver.sql"})
        scripts.Load(folder.write(name, name[12] == '_' ? kAlarm : "old").c_str(), 0, nullptr);
    scripts.SetValue(scripts.kUpdateServerSql, "报警统一");
    EXPECT_EQ(scripts.Save(), 0);
    EXPECT_EQ(folder.read("updateserver.sql"), kAlarm + kUnited);
    scripts.SetValue(scripts.kUpdateServerSql, "한");
    EXPECT_NE(scripts.Save(), 0);
    EXPECT_TRUE(scripts.IsWriteFailed());
    EXPECT_EQ(folder.read("updateserver.sql"), kAlarm + kUnited);

    const std::string text = "; " + kAlarm + "\r\n[Neib_Char]\r\nNeib=" + kAlarm + "\r\n";
    DocumentFile<QDataRecogConfig> recog(text, "Recog0.ini");
    EXPECT_EQ(recog.get(1), "报警");
    recog.SetValue(1, "统一");
    EXPECT_EQ(recog.saved(), replaced(text, "=" + kAlarm, "=" + kUnited));
    recog.SetValue(1, "한");
    EXPECT_EQ(recog.Save(), -1);

    QDataPicServerConfig pictures;
    pictures.Load(folder.write("MapDisk.bat", "rem " + kAlarm).c_str(), 0, nullptr);
    pictures.SetValue(pictures.kBatchText, "报警");
    pictures.Save();
    EXPECT_EQ(folder.read("MapDisk.bat"), kAlarm);
}

// The picture folders are UTF-8 beside texts of any code page.
TEST(CodePage, FilesWithUtf8TextsStayAsTheyAre) {
    const std::string text = replaced(sample("PTS/PTS.xml"), "?>", " encoding=\"gb2312\"?>");
    DocumentFile<QDataPtsConfig> pts(text);
    pts.SetStoragePaths(pts.kStoragePaths, {"D:\\报警"});
    EXPECT_NE(pts.saved().find("TruePath=\"D:\\报警\""), text.npos);
}

}  // namespace
