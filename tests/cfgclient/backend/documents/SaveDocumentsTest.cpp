#include "cfgclient/backend/documents/SaveDocuments.h"

#include "cfgclient/backend/documents/DataDBScriptConfig.h"
#include "cfgclient/backend/documents/DataMcdConfig.h"
#include "cfgclient/backend/documents/PropertiesDocuments.h"
#include "cfgclient/backend/documents/ServerDocuments.h"
#include "tests/cfgclient/backend/documents/DocumentFile.h"

using namespace zunp_client;

namespace {

TEST(SaveDocuments, ReportsAFileThatKeepsItsOldState) {
    DocumentFile<QDataQrtDmsConfig> good("<Config><DevReportIP>1</DevReportIP></Config>");
    DocumentFile<QDataSGSConfig> bad("reportIp=1\n");
    QDataCmsConfig neverLoaded;
    good.SetValue(1, "2");
    EXPECT_TRUE(saveDocuments({&neverLoaded, &bad, &good}));

    std::filesystem::remove(bad.path());
    std::filesystem::create_directory(bad.path());  // which can't be written to
    good.SetValue(1, "3");
    EXPECT_FALSE(saveDocuments({&neverLoaded, &bad, &good}));
    EXPECT_NE(good.text().find("<DevReportIP>3<"), std::string::npos);
}

TEST(SaveDocuments, ReportsOneOfSeveralFiles) {
    TempFolder folder;
    QDataDBScriptConfig scripts;
    QDataMcdConfig controllers;
    const std::string script = folder.write("runAX.bat", "old");
    const std::string controller = folder.write("MCD.xml", "<MCDConfig/>");
    scripts.Load(script.c_str(), 0, nullptr);
    controllers.LoadAt(controller.c_str(), 0, nullptr, 1);
    scripts.SetValue(8, "new");
    scripts.SetValue(7, "of a file that isn't there");
    EXPECT_TRUE(saveDocuments({&scripts, &controllers}));

    for (const std::string& path : {script, controller}) {
        std::filesystem::remove(path);
        std::filesystem::create_directory(path);  // which can't be written to
    }
    EXPECT_FALSE(saveDocuments({&scripts}));
    EXPECT_FALSE(saveDocuments({&controllers}));
}

}  // namespace
