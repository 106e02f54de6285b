#include <gtest/gtest.h>

#include <cstring>

#include "cfgclient/backend/documents/ApplicationDocuments.h"
#include "cfgclient/backend/documents/DataCenter.h"
#include "platform/windows/Paths.h"
#include "tests/cfgclient/backend/documents/DocumentFile.h"

namespace {

using namespace zunp_client;

TEST(MailConfig, ShowsThePasswordThatItsFileHidesFromTheEye) {
    DocumentFile<QDataAppMailConfig> mail(sample("APP_Mail/Mail.xml"));
    EXPECT_EQ(mail.get(5), "mail123");
    for (std::string password :
         {std::string("abc"), std::string("密码 ü"), std::string(31, '\xff'), std::string()}) {
        mail.SetValue(5, password);
        std::string saved = mail.saved();
        EXPECT_TRUE(password.empty() || saved.find(password) == std::string::npos);
        mail.load();
        EXPECT_EQ(mail.get(5), password);
    }
    mail.SetValue(5, std::string(32, 'x'));
    EXPECT_EQ(mail.get(5), "");
}

TEST(FtpConfig, EachPermissionKeepsItsDirectoryUntilTheFieldChanges) {
    const std::string name = "FileZilla Server/FileZilla Server.xml";
    std::string root = windows::programFolder();
    root.resize(root.rfind('/'));
    // A second permission without an alias shares field 1 with the main directory.
    std::string text = replaced(sample(name), "<Permission Dir=\"E:/finance\">",
                                "<Permission Dir=\"F:/more\" />\n"
                                "\t\t\t\t<Permission Dir=\"E:/finance\">");
    DocumentFile<QDataFTPConfig> ftp(text);
    EXPECT_EQ(ftp.get(1), "F:/more");
    EXPECT_EQ(ftp.get(2), root + "/ftp/alarm");
    EXPECT_EQ(ftp.get(4), "E:/finance");

    for (int i = 0; i < 3; ++i) text = replaced(text, "&lt;quorin&gt;", root);
    const std::string own = text;
    ftp.SetValue(2, ftp.get(2));
    EXPECT_EQ(ftp.saved(), text);
    ftp.SetValue(1, "G:/all");
    ftp.SetValue(3, std::string(300, 't'));
    text = replaced(text, root + "/ftp\"", "G:/all\"");
    EXPECT_EQ(ftp.saved(), replaced(text, "F:/more", "G:/all"));
    ftp.SetValue(1, "F:/more");
    EXPECT_EQ(ftp.saved(), own);
}

TEST(Login, MakesItsFileAndKeepsNoPassword) {
    TempFolder folder;
    QDataLogin login;
    EXPECT_FALSE(login.IsFileExist());
    EXPECT_EQ(login.Load(folder.path("logininfo.xml").c_str(), 0, nullptr), 2);
    EXPECT_FALSE(login.IsFileExist());
    EXPECT_TRUE(login.IsFirstLogin());
    login.SetValue(1, "admin");
    login.SetValue(2, "secret");
    login.SetValue(3, "10.0.0.1");
    login.SetValue(4, "9092");
    login.SetFirstLogin(false);
    EXPECT_EQ(login.Save(), 0);
    EXPECT_TRUE(login.IsFileExist());
    EXPECT_EQ(folder.read("logininfo.xml"),
              "<?xml version=\"1.0\"?>\n<LoginInfo>\n\t<UserName>admin</UserName>\n"
              "\t<ServerIP>10.0.0.1</ServerIP>\n\t<Port>9092</Port>\n"
              "\t<FirstLogin>0</FirstLogin>\n</LoginInfo>\n");
    EXPECT_EQ(login.Load(folder.path("logininfo.xml").c_str(), 0, nullptr), 0);
    EXPECT_FALSE(login.IsFirstLogin());
}

TEST(Login, ForgetsWhatANewFileLacks) {
    DocumentFile<QDataLogin> login(
        "<LoginInfo><PWD>old</PWD><ServerIP>a</ServerIP><Port>1</Port>"
        "<FirstLogin>0</FirstLogin></LoginInfo>");
    EXPECT_EQ(login.get(2), "old");
    EXPECT_EQ(login.rewrite("<Other/>"), 0);
    EXPECT_EQ(login.get(3), "");
    EXPECT_EQ(login.get(4), "0");
    EXPECT_TRUE(login.IsFirstLogin());
    login.rewrite("<LoginInfo><PWD>old</PWD><FirstLogin>00</FirstLogin></LoginInfo>");
    EXPECT_TRUE(login.IsFirstLogin());
    EXPECT_EQ(login.saved().find("old"), std::string::npos);
}

TEST(Ui, ShowsPagesThatTheProfileDoesNotKnow) {
    const std::string text =
        "<?xml version=\"1.0\"?>\n<ui>\n\t<DMS_UI>\n\t\t<NAME>" + std::string(40, 'n') +
        "</NAME>\n\t\t<SHOW>0</SHOW>\n\t\t<ENABLE>1</ENABLE>\n\t</DMS_UI>\n"
        "\t<PTS_UI>\n\t\t<NAME>pts</NAME>\n\t\t<ENABLE>0</ENABLE>\n\t\t<SHOW>1</SHOW>\n"
        "\t</PTS_UI>\n\t<NTP_UI>\n\t\t<SHOW>0</SHOW>\n\t</NTP_UI>\n</ui>\n";
    DocumentFile<QDataUi> ui(text, "ui.dll");
    struct {
        int page;
        const char* name;
        int show, enable;
    } cases[] = {{2, "", 0, 1}, {15, "pts", 1, 0}, {19, "", 1, 1}, {24, "", 1, 1}};
    UiItem item;
    for (const auto& c : cases) {
        EXPECT_EQ(ui.GetItem(c.page, item), 0);
        EXPECT_STREQ(item.NAME, c.name);
        EXPECT_EQ(item.SHOW, c.show) << c.page;
        EXPECT_EQ(item.ENABLE, c.enable) << c.page;
    }
    EXPECT_EQ(ui.saved(), text);
    strcpy(item.NAME, "DMS");
    ui.SetItem(2, item);
    EXPECT_EQ(ui.saved(), replaced(replaced(text, std::string(40, 'n'), "DMS"), ">0<", ">1<"));
    EXPECT_EQ(ui.rewrite("<other/>"), 6);
    std::string value;
    EXPECT_EQ(ui.GetValue(1, value), -1);
}

TEST(PicServerConfig, WritesTheBatchTextThatWasSet) {
    TempFolder folder;
    const std::string text = sample("PTS/PicService/HttpServerEngine.xml");
    std::string batch = folder.write("MapDisk.bat", "old\r\n");
    QDataPicServerConfig pic;
    EXPECT_EQ(pic.Load(folder.write("HttpServerEngine.xml", text).c_str(), 0, nullptr), 0);
    EXPECT_EQ(pic.Load(batch.c_str(), 0, nullptr), 0);
    std::string value;
    pic.GetValue(1, value);
    EXPECT_EQ(value, "D:\\卡口图片");
    EXPECT_EQ(pic.Save(), 0);
    EXPECT_EQ(folder.read("MapDisk.bat"), "old\r\n");
    EXPECT_EQ(folder.read("HttpServerEngine.xml"), text);

    std::string longText(3000, 'x');
    pic.SetValue(3, longText);
    pic.SetValue(1, "\xff");  // no text of the code page
    EXPECT_EQ(pic.Save(), 0);
    EXPECT_EQ(folder.read("MapDisk.bat"), longText);
    EXPECT_EQ(folder.read("HttpServerEngine.xml"), text);
    pic.GetValue(3, value = "unset");
    EXPECT_EQ(value, "unset");
}

TEST(WebServiceConfig, HoldsAServerXmlAsText) {
    DocumentFile<QDataWebServiceConfig> web("<Server>\r\n<!-- all of it --></Server>",
                                            "server.xml");
    EXPECT_EQ(web.get(7), web.text());
    web.SetValue(7, "new");
    EXPECT_EQ(web.Save(), -1);
    EXPECT_EQ(web.text(), "new");
    EXPECT_EQ(web.Load("server.xml", 0, nullptr), 2);
}

TEST(DataCenter, HandsOutOneDocumentPerFile) {
    CDataCenter* center = CDataCenter::Instance();
    EXPECT_EQ(center, CDataCenter::Instance());
    center->GetAppMailAppConfig()->SetValue(1, "host");
    std::string value;
    center->GetAppSmsAppConfig()->GetValue(1, value);
    EXPECT_EQ(value, "");
    EXPECT_EQ(center->GetAppDir().toStdString(), windows::programFolder());
}

}  // namespace
