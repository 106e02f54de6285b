#pragma once

#include "cfgclient/mainwindow/ServicePage.h"

// The service pages that no button of the main window leads to. Each is a class in a file of
// its own, which defines the function that creates it.
PageTable legacyPages();

CreatePage createAdminDatabase;
CreatePage createAdsPage;
CreatePage createAppMailPage;
CreatePage createAppSmsPage;
CreatePage createAppSnapPage;
CreatePage createAppSsMatrixPage;
CreatePage createArsPage;
CreatePage createAscPage;
CreatePage createBindTool;
CreatePage createCmsPage;
CreatePage createControllerModelList;
CreatePage createControllerPage;
CreatePage createDatabasePage;
CreatePage createDatabaseScripts;
CreatePage createDiskPage;
CreatePage createDmsPage;
CreatePage createEasSettings;
CreatePage createFtpPage;
CreatePage createIdPage;
CreatePage createInputCheck;
CreatePage createJdbcDatabase;
CreatePage createMapPage;
CreatePage createMtsPage;
CreatePage createPcpsPage;
CreatePage createPcs;
CreatePage createPesPage;
CreatePage createPictureService;
CreatePage createPtsPage;
CreatePage createSourceDatabase;
CreatePage createSsPage;
CreatePage createVmsDatabase;
CreatePage createWebServicePage;
CreatePage createWebToolPackage;
