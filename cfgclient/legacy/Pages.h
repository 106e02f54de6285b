#pragma once

#include "cfgclient/mainwindow/ServicePage.h"

// The service pages that no button of the main window leads to. Each is a class in a file of
// its own, which defines the function that creates it.
PageTable legacyPages();

CreatePage createDatabasePage;
CreatePage createDmsPage;
CreatePage createIdPage;
CreatePage createMtsPage;
CreatePage createSsPage;
