#include "cfgclient/backend/documents/SaveDocuments.h"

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

}  // namespace
