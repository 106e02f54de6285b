#include "cfgclient/wizard/WebServerFiles.h"

#include <gtest/gtest.h>

#include "tests/support/TempFolder.h"

namespace {

TEST(CatalinaPort, IsThatOfTheServicesFirstConnector) {
    TempFolder folder;
    std::string path =
        folder.write("server.xml",
                     "<?xml version='1.0' encoding='gb2312'?>\n"
                     "<Server port='8005'><Service name='Other'><A port='1'/></Service>"
                     "<Service name='Catalina'><!-- http -->"
                     "<Connector port='8080' note='\xce\xd2'/><Connector port='8009'/>"
                     "</Service></Server>");
    std::string port = "7";
    EXPECT_TRUE(ReadCatalinaPort(path, port));
    EXPECT_EQ(port, "8080");
    WriteCatalinaPort(path, "8090");
    EXPECT_EQ(
        folder.read("server.xml"),
        "<?xml version=\"1.0\" encoding=\"gb2312\"?>\n"
        "<Server port=\"8005\">\n\t<Service name=\"Other\">\n\t\t<A port=\"1\" />\n\t</Service>\n"
        "\t<Service name=\"Catalina\">\n\t\t<!-- http -->\n\t\t<Connector port=\"8090\" "
        "note=\"\xce\xd2\" />\n"
        "\t\t<Connector port=\"8009\" />\n\t</Service>\n</Server>\n");
}

TEST(CatalinaPort, FilesThatDoNotTellStayAsTheyAre) {
    TempFolder folder;
    for (std::string text : {"<Server", "<Server><Service name='Catalina'/></Server>"}) {
        std::string path = folder.write("server.xml", text);
        std::string port = "7";
        EXPECT_FALSE(ReadCatalinaPort(path, port));
        EXPECT_EQ(port, "7");
        WriteCatalinaPort(path, "8090");
        EXPECT_EQ(folder.read("server.xml"), text);
    }
    WriteCatalinaPort(folder.path("missing"), "8090");
    EXPECT_FALSE(std::filesystem::exists(folder.path("missing")));
}

TEST(PushUrl, GetsThePortOfItsAddress) {
    TempFolder folder;
    struct Case {
        const char *before, *after;
    };
    for (Case c :
         {Case{"http://10.0.0.1:8080/push", "http://10.0.0.1:9000/push"},
          Case{"http://10.0.0.1:8080", "http://10.0.0.1:9000"},
          Case{"http://host/a:b/c", "http://host:9000/a:b/c"}, Case{"host:80/x", "host:9000/x"},
          Case{"http://a:b@[::1]:80/x", "http://a:b@[::1]:9000/x"},
          Case{"http://[::1]", "http://[::1]:9000"}, Case{"host", "host"}, Case{"", ""}}) {
        std::string path = folder.write("p", std::string("pushUrl=") + c.before);
        WritePushUrl(path, "pushUrl", "9000");
        EXPECT_EQ(folder.read("p"), std::string("pushUrl=") + c.after + "\n");
    }
}

TEST(PushUrl, OtherLinesKeepTheirContent) {
    TempFolder folder;
    std::string path =
        folder.write("p",
                     "# a = b:1\r\n\n  key =  a value \r\nno equals\n=x:1\npushUrlOld=http://a:1\n"
                     " pushUrl = http://a:1 \n");
    WritePushUrl(path, "pushUrl", "2");
    EXPECT_EQ(folder.read("p"),
              "# a = b:1\r\n\nkey=a value\nno equals\n=x:1\npushUrlOld=http://a:1\n"
              "pushUrl=http://a:2\n");

    WritePushUrl(folder.path("new"), "pushUrl", "2");
    EXPECT_TRUE(std::filesystem::exists(folder.path("new")));
    std::filesystem::create_directory(folder.path("folder"));
    WritePushUrl(folder.path("folder"), "pushUrl", "2");  // cannot be read
    EXPECT_TRUE(std::filesystem::is_directory(folder.path("folder")));
}

}  // namespace
