#pragma once

#include <QMainWindow>
#include <string>
#include <vector>

#include "cfgclient/mainwindow/form/MainForm.h"
#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/widgets/Draggable.h"
#include "platform/windows/RegistryStore.h"

class QConfigWizardDialog;
class QConfigWizardVotaDlg;
class QDiskConfigDialog;
class QPicPathAddDialog;
class QStandardItemModel;
class QTableView;
class QWaitDialog;

// The client's workspace after a login: a page for every server module, and the save that
// sends the configuration back. Each group of operations stands in a source file named after
// it. The finished window offers the SGS and QRT pages ("live pages"); the others are built
// and hidden, and most of their operations are only declared yet.
class QMainDialog : public Draggable<QMainWindow> {
    Q_OBJECT

  public:
    explicit QMainDialog(QWidget* parent = nullptr, Qt::WindowFlags flags = {});
    ~QMainDialog() override;

  public slots:
    void OnNotifyErr();
    void OnNotifyHeartErr() { OnNotifyErr(); }
    void OnUpdateMainWindow();  // shows the documents anew

  private slots:
    void ON_PushButton_ModeChange_Clicked();
    void ON_PushButton_StartStop_Clicked() {}
    void ON_ClickRadio_CMSConfig_Clicked() { showPage(ui.CMSPage); }
    void ON_ClickRadio_DMSConfig_Clicked() { showPage(ui.DMSPage); }
    void ON_ClickRadio_MTSConfig_Clicked() { showPage(ui.MTSPage); }
    void ON_ClickRadio_SSConfig_Clicked() { showPage(ui.SSPage); }
    void ON_ClickRadio_ARSConfig_Clicked() { showPage(ui.ARSPage); }
    void ON_ClickRadio_ADSConfig_Clicked() { showPage(ui.ADSPage); }
    void ON_ClickRadio_ASCConfig_Clicked() { showPage(ui.ASCPage); }
    void ON_ClickRadio_APPMailConfig_Clicked() { showPage(ui.APPMailPage); }
    void ON_ClickRadio_APPSMSConfig_Clicked() { showPage(ui.APPSMSPage); }
    void ON_ClickRadio_APPSSMATRIXConfig_Clicked() { showPage(ui.APPSS_APPMartrix); }
    void ON_ClickRadio_APPSnapConfig_Clicked() { showPage(ui.SNAPPage); }
    void ON_ClickRadio_IDConfig_Clicked() { showPage(ui.IDPage); }
    void ON_ClickRadio_DiskConfig_Clicked() { showPage(ui.DiskPage); }
    void ON_ClickRadio_PCPSConfig_Clicked() { showPage(ui.PCPS); }
    void ON_ClickRadio_PESConfig_Clicked() { showPage(ui.PESPage); }
    void ON_ClickRadio_MCDConfig_Clicked() { showPage(ui.MCD); }
    void ON_PushButton_Canel_Clicked();
    void ON_PushButton_Wizard_Clicked();
    void On_BtnTo_Clicked();
    void On_BtnBack_Clicked();
    void ON_PushButtonSave_Clicked();
    void AddOrUpdate(QTableView* tableView, QStandardItemModel* mode, QString strDiskPath);
    void ON_ClickRadio_DataBaseConfig_Clicked() { showPage(ui.DataBasePage); }
    void ON_ClickRadio_PTSConfig_Clicked() { showPage(ui.PTSPage); }
    void ON_ClickRadio_WebServiceConfig_Clicked() { showPage(ui.WebPage); }
    void ON_ClickRadio_EMapConfig_Clicked() { showPage(ui.EMapPage); }
    void ON_ClickRadio_NTPConfig_Clicked() { showPage(ui.NtpPage); }
    void ON_ClickRadio_FTPConfig_Clicked() { showPage(ui.FtpPage); }
    void ON_ClickRadio_SGSConfig_Clicked() { showPage(ui.SgsPage); }
    void ON_ClickRadio_QrtDMSConfig_Clicked() { showPage(ui.QrtDmsPage); }
    void ON_ClickRadio_QrtFTSConfig_Clicked() { showPage(ui.FTS); }
    void ON_ClickRadio_QrtWebConfig_Clicked() { showPage(ui.QrtWebPage); }
    void ON_PushButton_PTS_StoragePath_Add_Clicked();
    void ON_PushButton_PTS_StoragePath_Del_Clicked();
    void UpdatePicPathTable(QTableView* tableView, QStandardItemModel* mode,
                            std::vector<std::string> vecStoragePath);
    void ON_RadioButtonDisable_Clicked() { enableTimeFields(false); }
    void ON_RadioButtonNTPServer_Clicked() { enableTimeFields(false); }
    void ON_RadioButtonNTPClient_Clicked() { enableTimeFields(true); }
    void ON_PushButtonMin_Clicked() { showMinimized(); }
    void ON_PushButtonClose_Clicked() { close(); }
    void ON_ComboBox_EmapEngine_SelChanged(int index);
    void ON_ComboBox_EmapMode_SelChanged(int index);
    bool loadStyleSheet(QString sheetName, QString& styleSheet) {
        return ::loadStyleSheet(sheetName, styleSheet);
    }
    bool eventFilter(QObject* obj, QEvent* ev) override;
    void ON_Checkbox_AllSel_Clicked();
    void ON_PushButton_FTS_GetDir();
    void ON_PushButton_VOTA_Wizard();
    void OnsgnUpdateInfo();

  public:
    void InitConnect();
    void InitButtonStyle();
    void HideServiceNavigation(bool hide);         // with the buttons of wizard and server mode
    int FormatDiskWithProgress(std::string disk);  // 1 done, -1 failed, 0 otherwise
    // The text before the last colon; empty without one.
    static std::string GetIpFromAddress(std::string address);

    // Server mode: 0 main server, 1 sub server.
    int CheckServerMode();
    void ShowServerMode(int mode);    // as the installed programs are
    void SwitchServerMode(int mode);  // as the user wishes
    void UpdateCmsAddress();

    // The live pages.
    void InitSgsPage();
    void InitQrtDmsPage();
    void InitQrtFtsPage();
    void LoadSgsPage();
    void LoadQrtDmsPage();
    void LoadQrtWebPage();
    void LoadQrtFtsPage();
    void SaveSgsPage();
    void SaveQrtDmsPage();
    void SaveQrtWebPage();
    void SaveQrtFtsPage();

    // Saving.
    void BuildStartupScript();
    bool SaveAllDocuments();  // into the mirrored files; false when one could not be written

    // The time service of this computer.
    void InitNTPPage();
    void LoadNTPConfig();
    void SaveNtpSettings();  // nothing while the page shows what was loaded
    static int GetOSVersion();
    static uint32_t RegReadDword(windows::RegistryRoot root, std::string key, std::string name,
                                 bool view64);
    static bool RegReadString(windows::RegistryRoot root, std::string key, std::string name,
                              std::string& text, bool view64);

    // Tables of disks and of picture folders.
    void InitDiskTable(QTableView* view, QStandardItemModel** model);
    void InitPicPathTable(QTableView* view, QStandardItemModel** model);
    void MoveSelectedDisk(QTableView* from, QTableView* to, QStandardItemModel* toModel);

    // From here on, operations of the hidden pages that are declared for a later stage. Nobody
    // calls them. Init prepares a page and loads it, Load fills it from its documents, Save
    // writes it back into them.
    void InitCMSPage();
    void LoadCMSConfig();
    void SaveCMSConfig();
    void InitDBPage();
    void LoadDBConfig();
    void InitDMSPage();
    void LoadDMSConfig();
    void SaveDMSConfig();
    void InitMTSPage();
    void LoadMTSConfig();
    void SaveMTSConfig();
    void InitSSPage();
    void LoadSSConfig();
    void SaveSSConfig();
    void InitARSPage();
    void LoadARSConfig();
    void SaveARSConfig();
    void InitPCPSPage();
    void LoadPCPSConfig();
    void SavePCPSConfig();
    void InitASCPage();
    void LoadASCConfig();
    void SaveASCConfig();
    void InitPESPage();
    void LoadPESConfig();
    void SavePESConfig();
    void InitADSPage();
    void LoadADSConfig();
    void SaveADSConfig();
    void InitAPPSnapPage();
    void LoadAPPSnapConfig();
    void SaveAPPSnapConfig();
    void InitAPPMailPage();
    void LoadAPPMailConfig();
    void SaveAPPMailConfig();
    void InitAPPSMSPage();
    void LoadAPPSMSConfig();
    void SaveAPPSMSConfig();
    void InitAPPSSMatrixPage();
    void LoadAPPSSMatrixConfig();
    void SaveAPPSSMatrixConfig();
    void InitIDPage();
    void LoadIDConfig();
    void SaveIDConfig();
    void InitPTSPage();
    void LoadPTSConfig();
    void SavePTSConfig();
    void InitWebServicePage();
    void LoadWebServiceConfig();
    void SaveWebServiceConfig();
    void InitEMapPage();
    void LoadEMapConfig();
    void SaveEMapConfig();
    void InitFTPPage();
    void LoadFTPConfig();
    void SaveFTPConfig();
    void InitMcdPage();
    void LoadMcdConfig();
    void LoadMcdModelList();
    void SaveMcdConfig();
    void InitDiskPage();
    void LoadDiskTables();
    void LoadEASConfig();
    void SaveEASConfig();
    void LoadPicServerConfig();
    void SavePicServerConfig();
    void ShowIDRows(bool show);
    int GetLocalFirstWordIndex(std::string word);

    // The database page's connection, and the documents that hold a copy of it.
    void GetDBInfo(std::string& type, std::string& name, std::string& user, std::string& password,
                   std::string& host, std::string& port);
    void SaveVMSDBConfig();
    void SavePCSConfig();
    void SaveAdminDBConfig();
    void SaveBindToolConfig();
    void SaveSourceDBConfig();
    void SaveJDBCDBConfig();
    void SaveDBScriptConfig();
    void UpdateIEToolPackage();
    bool RunBatchCommand(QString folder, QString program, QString parameters, bool pause);

    // Checks of what the user typed; a failed one has shown its message.
    bool CheckInput();
    bool CheckMailSenderAddr();
    bool CheckID();
    bool CheckDBServerPort();

    void ApplyPageMode();  // to the lists of installed and watched programs
    void TogglePageMode();
    void UpdateTransferButtons();

    // Between widgets and the documents' texts.
    static bool IsEnableText(std::string text);
    static std::string EnableText(bool enable);
    static std::string JoinAddress(QString ip, QString port);
    static std::string GetPortFromAddress(std::string address);
    static void ArrangeAddressList(std::string current, std::string* list, int count);
    static int RtpProtocolIndex(std::string protocol);
    static int StreamTypeIndex(std::string code);
    static std::string StreamTypeCode(std::string text);
    static std::string QStringToStdString(const QString& text) {
        return QCommon::QStringToStdString(text);
    }
    static QString StdStringToQString(const std::string& text) {
        return QCommon::StdStringToQString(text);
    }
    static void TrimSpaces(std::string& text) { QCommon::TrimSpaces(text); }

  private:
    friend class MainWindowTest;

    void showPage(QWidget* page);
    void enableTimeFields(bool enable);

    // The setup wizard's dialogs, as far as this window uses them.
    void createWizardDialogs();
    void connectVotaDialog();
    void ShowConfigWizard();
    void closeFormatDialogs();

    // What the time page shows.
    struct TimeSettings {
        QString server;
        QString hours;
        QAbstractButton* role = nullptr;
        bool operator==(const TimeSettings&) const = default;
    };
    TimeSettings shownTimeSettings() const;

    Ui_QMainDialog ui;
    QConfigWizardDialog* m_pWizardDialog = nullptr;
    QWaitDialog* m_pWaitDialog = nullptr;  // of the last disk that was formatted
    QStandardItemModel* m_pTableViewModel = nullptr;
    QStandardItemModel* m_pTableViewToModel = nullptr;
    int m_nStartPageMode = 0;  // server mode at the last update
    int m_nPageMode = 0;       // server mode that is shown
    std::string m_strCmsIp;
    QStandardItemModel* m_pPicPathModel = nullptr;
    std::vector<std::string> m_vecPicPath;
    QPicPathAddDialog* m_pPicPathAddDialog = nullptr;
    QString m_strPicSaveRootPath;
    QDiskConfigDialog* m_pDiskConfigDialog = nullptr;
    QConfigWizardVotaDlg* m_pVotaWizardDlg = nullptr;
    int m_nLastPageIndex = -1;  // to return to after the wizard
    bool m_bMainMode = true;    // the client's own setting
    TimeSettings m_loadedTimeSettings;
};
