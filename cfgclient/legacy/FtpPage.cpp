#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"

using namespace zunp_client;

namespace {

// The folders that the platform's FTP server offers.
class FtpPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override {
        styleIntroduction(*ui.m_labelFTPIntrodu);
        setTexts({{ui.navigation.at(ui.FtpPage), "  &FTP Config"},
                  {ui.m_labelFTPIntrodu, "Introduction:\nThis page will config FTP."},
                  {ui.m_groupBoxFTPConfig, "FTP Path"},
                  {ui.m_txAlarmpicPath, "Alarm Pic Saving Path:"},
                  {ui.m_txTagVideoPath, "Tag Video Saving Path:"},
                  {ui.m_txFinancePath, "Finance Path:"}});
        hide({ui.m_txTagVideoPath, ui.m_txFinancePath, ui.m_edTagVideoPath, ui.m_edFinancePath});
    }
    void load() override { loadEdits(m_ftp, m_folders); }
    void save() override { saveEdits(m_ftp, m_folders); }

  private:
    QDataFTPConfig& m_ftp = *CDataCenter::Instance()->GetFTPConfig();
    const FieldEdits m_folders = {{m_ftp.kAlarmPictures, ui.m_edAlarmpicPath},
                                  {m_ftp.kTaggedVideo, ui.m_edTagVideoPath},
                                  {m_ftp.kFinance, ui.m_edFinancePath}};
};

}  // namespace

std::unique_ptr<ServicePage> createFtpPage(const PageContext& context) {
    return std::make_unique<FtpPage>(context);
}
