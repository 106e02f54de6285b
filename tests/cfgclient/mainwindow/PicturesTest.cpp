#include "tests/support/Pictures.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/PicPathAddDialog.h"
#include "tests/cfgclient/mainwindow/MainWindowTest.h"

namespace {

class Pictures : public MainWindowTest {
  protected:
    Pictures() {
        auto* documents = zunp_client::CDataCenter::Instance();
        auto load = [](zunp_client::QDATAXmlBase* document, const char* path) {
            EXPECT_EQ(document->Load(path, 0, nullptr), 0) << path;
        };
        load(documents->GetSGSConfig(), SAMPLE_TREE "/J-SGS/properties/sgs.properties");
        load(documents->GetQrtDmsConfig(), SAMPLE_TREE "/DMS-M/conf/DMS.xml");
        load(documents->GetQrtFtsConfig(), SAMPLE_TREE "/FTS/properties/fts.properties");
        load(documents->GetQrtWebConfig(),
             SAMPLE_TREE "/tomcat/webapps/mps/WEB-INF/config/basic.properties");
    }
};

TEST_F(Pictures, LivePages) {
    inEachLanguage([&](const QString& language) {
        open();
        for (const char* page : {"SGS", "QrtDMS", "QrtWeb", "QrtFTS"}) {
            press(("m_radioButton" + std::string(page) + "Config").c_str());
            takePicture(*m_window, QString("main-%1-%2").arg(page, language));
        }
    });
}

TEST_F(Pictures, PictureFolderDialog) {
    inEachLanguage([](const QString& language) {
        QPicPathAddDialog dialog(nullptr);
        takePicture(dialog, "picture-folder-" + language);
    });
}

}  // namespace
