#pragma once

#include <map>
#include <memory>

#include "cfgclient/mainwindow/ServicePage.h"

// The operations of the main window's pages, each under a name of its own. Init prepares a page
// and loads it, Load fills it from its documents, Save writes it back into them. Using a page
// that the window was not given throws std::out_of_range. A new page needs no names here: use
// page(id).
class PageOperations {
  public:
    void InitSgsPage() { page(PageId::Sgs).init(); }
    void LoadSgsPage() { page(PageId::Sgs).load(); }
    void SaveSgsPage() { page(PageId::Sgs).save(); }
    void InitQrtDmsPage() { page(PageId::QrtDms).init(); }
    void LoadQrtDmsPage() { page(PageId::QrtDms).load(); }
    void SaveQrtDmsPage() { page(PageId::QrtDms).save(); }
    void LoadQrtWebPage() { page(PageId::QrtWeb).load(); }
    void SaveQrtWebPage() { page(PageId::QrtWeb).save(); }
    void InitQrtFtsPage() { page(PageId::QrtFts).init(); }
    void LoadQrtFtsPage() { page(PageId::QrtFts).load(); }
    void SaveQrtFtsPage() { page(PageId::QrtFts).save(); }
    void InitNTPPage() { page(PageId::Time).init(); }
    void LoadNTPConfig() { page(PageId::Time).load(); }
    void SaveNtpSettings() { page(PageId::Time).save(); }

    void InitCMSPage() { page(PageId::Cms).init(); }
    void LoadCMSConfig() { page(PageId::Cms).load(); }
    void SaveCMSConfig() { page(PageId::Cms).save(); }
    void InitDBPage() { page(PageId::Database).init(); }
    void LoadDBConfig() { page(PageId::Database).load(); }
    void InitDMSPage() { page(PageId::Dms).init(); }
    void LoadDMSConfig() { page(PageId::Dms).load(); }
    void SaveDMSConfig() { page(PageId::Dms).save(); }
    void InitMTSPage() { page(PageId::Mts).init(); }
    void LoadMTSConfig() { page(PageId::Mts).load(); }
    void SaveMTSConfig() { page(PageId::Mts).save(); }
    void InitSSPage() { page(PageId::Ss).init(); }
    void LoadSSConfig() { page(PageId::Ss).load(); }
    void SaveSSConfig() { page(PageId::Ss).save(); }
    void InitARSPage() { page(PageId::Ars).init(); }
    void LoadARSConfig() { page(PageId::Ars).load(); }
    void SaveARSConfig() { page(PageId::Ars).save(); }
    void InitPCPSPage() { page(PageId::Pcps).init(); }
    void LoadPCPSConfig() { page(PageId::Pcps).load(); }
    void SavePCPSConfig() { page(PageId::Pcps).save(); }
    void InitASCPage() { page(PageId::Asc).init(); }
    void LoadASCConfig() { page(PageId::Asc).load(); }
    void SaveASCConfig() { page(PageId::Asc).save(); }
    void InitPESPage() { page(PageId::Pes).init(); }
    void LoadPESConfig() { page(PageId::Pes).load(); }
    void SavePESConfig() { page(PageId::Pes).save(); }
    void InitADSPage() { page(PageId::Ads).init(); }
    void LoadADSConfig() { page(PageId::Ads).load(); }
    void SaveADSConfig() { page(PageId::Ads).save(); }
    void InitAPPSnapPage() { page(PageId::AppSnap).init(); }
    void LoadAPPSnapConfig() { page(PageId::AppSnap).load(); }
    void SaveAPPSnapConfig() { page(PageId::AppSnap).save(); }
    void InitAPPMailPage() { page(PageId::AppMail).init(); }
    void LoadAPPMailConfig() { page(PageId::AppMail).load(); }
    void SaveAPPMailConfig() { page(PageId::AppMail).save(); }
    void InitAPPSMSPage() { page(PageId::AppSms).init(); }
    void LoadAPPSMSConfig() { page(PageId::AppSms).load(); }
    void SaveAPPSMSConfig() { page(PageId::AppSms).save(); }
    void InitAPPSSMatrixPage() { page(PageId::AppSsMatrix).init(); }
    void LoadAPPSSMatrixConfig() { page(PageId::AppSsMatrix).load(); }
    void SaveAPPSSMatrixConfig() { page(PageId::AppSsMatrix).save(); }
    void InitIDPage() { page(PageId::Id).init(); }
    void LoadIDConfig() { page(PageId::Id).load(); }
    void SaveIDConfig() { page(PageId::Id).save(); }
    void InitPTSPage() { page(PageId::Pts).init(); }
    void LoadPTSConfig() { page(PageId::Pts).load(); }
    void SavePTSConfig() { page(PageId::Pts).save(); }
    void LoadPicServerConfig() { page(PageId::PicServer).load(); }
    void SavePicServerConfig() { page(PageId::PicServer).save(); }
    void LoadEASConfig() { page(PageId::Eas).load(); }
    void SaveEASConfig() { page(PageId::Eas).save(); }
    void InitWebServicePage() { page(PageId::WebService).init(); }
    void LoadWebServiceConfig() { page(PageId::WebService).load(); }
    void SaveWebServiceConfig() { page(PageId::WebService).save(); }
    void InitEMapPage() { page(PageId::EMap).init(); }
    void LoadEMapConfig() { page(PageId::EMap).load(); }
    void SaveEMapConfig() { page(PageId::EMap).save(); }
    void InitFTPPage() { page(PageId::Ftp).init(); }
    void LoadFTPConfig() { page(PageId::Ftp).load(); }
    void SaveFTPConfig() { page(PageId::Ftp).save(); }
    void InitMcdPage() { page(PageId::Mcd).init(); }
    void LoadMcdConfig() { page(PageId::Mcd).load(); }
    void SaveMcdConfig() { page(PageId::Mcd).save(); }
    void LoadMcdModelList() { page(PageId::McdModels).load(); }
    void InitDiskPage() { page(PageId::Disk).init(); }
    void LoadDiskTables() { page(PageId::Disk).load(); }

    // The documents that hold a copy of the database page's connection or of other settings.
    void SaveVMSDBConfig() { page(PageId::VmsDatabase).save(); }
    void SavePCSConfig() { page(PageId::Pcs).save(); }
    void SaveAdminDBConfig() { page(PageId::AdminDatabase).save(); }
    void SaveBindToolConfig() { page(PageId::BindTool).save(); }
    void SaveSourceDBConfig() { page(PageId::SourceDatabase).save(); }
    void SaveJDBCDBConfig() { page(PageId::JdbcDatabase).save(); }
    void SaveDBScriptConfig() { page(PageId::DbScript).save(); }
    void UpdateIEToolPackage() { page(PageId::IeToolPackage).save(); }

    // Checks of what the user typed; a failed one has shown its message.
    bool CheckInput() { return page(PageId::AllInput).check(); }
    bool CheckMailSenderAddr() { return page(PageId::AppMail).check(); }
    bool CheckID() { return page(PageId::Id).check(); }
    bool CheckDBServerPort() { return page(PageId::Database).check(); }

  protected:
    ServicePage& page(PageId id) { return *m_pages.at(id); }

    std::map<PageId, std::unique_ptr<ServicePage>> m_pages;
};
