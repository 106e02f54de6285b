#include "cfgclient/legacy/Pages.h"

PageTable legacyPages() {
    static constexpr PageEntry kPages[] = {
        {PageId::AdminDatabase, createAdminDatabase},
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
        {PageId::Pcs, createPcs},
        {PageId::PicServer, createPictureService},
        {PageId::Pts, createPtsPage},
        {PageId::SourceDatabase, createSourceDatabase},
        {PageId::Ss, createSsPage},
        {PageId::VmsDatabase, createVmsDatabase},
        {PageId::WebService, createWebServicePage},
    };
    return kPages;
}
