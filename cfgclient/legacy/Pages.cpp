#include "cfgclient/legacy/Pages.h"

PageTable legacyPages() {
    static constexpr PageEntry kPages[] = {
        {PageId::AdminDatabase, createAdminDatabase},
        {PageId::Ads, createAdsPage},
        {PageId::AppMail, createAppMailPage},
        {PageId::AppSms, createAppSmsPage},
        {PageId::AppSnap, createAppSnapPage},
        {PageId::AppSsMatrix, createAppSsMatrixPage},
        {PageId::Ars, createArsPage},
        {PageId::Asc, createAscPage},
        {PageId::BindTool, createBindTool},
        {PageId::Cms, createCmsPage},
        {PageId::Database, createDatabasePage},
        {PageId::DbScript, createDatabaseScripts},
        {PageId::Dms, createDmsPage},
        {PageId::EMap, createMapPage},
        {PageId::Eas, createEasSettings},
        {PageId::Ftp, createFtpPage},
        {PageId::Id, createIdPage},
        {PageId::IeToolPackage, createWebToolPackage},
        {PageId::JdbcDatabase, createJdbcDatabase},
        {PageId::Mts, createMtsPage},
        {PageId::Pcps, createPcpsPage},
        {PageId::Pcs, createPcs},
        {PageId::Pes, createPesPage},
        {PageId::PicServer, createPictureService},
        {PageId::Pts, createPtsPage},
        {PageId::SourceDatabase, createSourceDatabase},
        {PageId::Ss, createSsPage},
        {PageId::VmsDatabase, createVmsDatabase},
        {PageId::WebService, createWebServicePage},
    };
    return kPages;
}
