#pragma once

#include <QMainWindow>
#include <string>
#include <vector>

#include "cfgclient/mainwindow/PageOperations.h"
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
// and hidden.
class QMainDialog : public Draggable<QMainWindow>, public PageOperations {
    Q_OBJECT

  public:
    explicit QMainDialog(QWidget* parent = nullptr, Qt::WindowFlags flags = {});
    ~QMainDialog() override;

  public slots:
    void OnNotifyErr();
    void OnNotifyHeartErr() { OnNotifyErr(); }
    void OnUpdateMainWindow();  // shows the documents anew
    void AddOrUpdate(QTableView* tableView, QStandardItemModel* mode, QString strDiskPath);
    void UpdatePicPathTable(QTableView* tableView, QStandardItemModel* mode,
                            std::vector<std::string> vecStoragePath);

  private slots:
    void ON_PushButton_ModeChange_Clicked();
    void ON_PushButton_StartStop_Clicked() {}
    void ON_PushButton_Canel_Clicked();
    void ON_PushButton_Wizard_Clicked();
    void On_BtnTo_Clicked();
    void On_BtnBack_Clicked();
    void ON_PushButtonSave_Clicked();
    void ON_PushButton_PTS_StoragePath_Add_Clicked();
    void ON_PushButton_PTS_StoragePath_Del_Clicked();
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
    void AddPages(PageTable pages);  // a page replaces the former one of its id
    void showPage(QWidget* page);
    void InitConnect();
    void InitButtonStyle();
    void HideServiceNavigation(bool hide);         // with the buttons of wizard and server mode
    int FormatDiskWithProgress(std::string disk);  // 1 done, -1 failed, 0 otherwise
    bool CheckVirtualDisks();                      // of the disk page; see QDiskConfigDialog

    // Server mode: 0 main server, 1 sub server.
    int CheckServerMode();
    void ShowServerMode(int mode);    // as the installed programs are
    void SwitchServerMode(int mode);  // as the user wishes
    void UpdateCmsAddress();

    // Runs one command line as the batch file tmp.bat of a folder, in that folder, and waits for
    // its end. False when it did not start.
    static bool RunBatchCommand(QString folder, QString program, QString parameters, bool pause);

    // Saving.
    void BuildStartupScript();

    // The time service of this computer.
    static int GetOSVersion();
    static uint32_t RegReadDword(windows::RegistryRoot root, std::string key, std::string name,
                                 bool view64);
    static bool RegReadString(windows::RegistryRoot root, std::string key, std::string name,
                              std::string& text, bool view64);

    // Tables of disks and of picture folders.
    void InitDiskTable(QTableView* view, QStandardItemModel** model);
    void InitPicPathTable(QTableView* view, QStandardItemModel** model);
    void MoveSelectedDisk(QTableView* from, QTableView* to, QStandardItemModel* toModel);

    // As the database page shows it.
    void GetDBInfo(std::string& type, std::string& name, std::string& user, std::string& password,
                   std::string& host, std::string& port);
    void ShowIDRows(bool show);  // of the modules that not every server has
    void ApplyPageMode();        // to the lists of installed and watched programs
    void TogglePageMode();
    void UpdateTransferButtons();

    // Between widgets and the documents' texts.
    static bool IsEnableText(std::string text);
    static std::string EnableText(bool enable);
    static std::string JoinAddress(QString ip, QString port);
    // The text before the last colon and behind it; empty without one.
    static std::string GetIpFromAddress(std::string address);
    static std::string GetPortFromAddress(std::string address);
    static void ArrangeAddressList(std::string current, std::string* list, int count);
    static int RtpProtocolIndex(std::string protocol);
    // The place of a plate's first character in the list of provinces; -1 for any other text.
    static int GetLocalFirstWordIndex(std::string word);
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

    void enableTimeFields(bool enable);
    void savePages();  // into their documents

    // The setup wizard's dialogs, as far as this window uses them.
    void createWizardDialogs();
    void connectVotaDialog();
    void ShowConfigWizard();
    void closeFormatDialogs();

    Ui_QMainDialog ui;
    PageState m_state;
    QConfigWizardDialog* m_pWizardDialog = nullptr;
    QWaitDialog* m_pWaitDialog = nullptr;  // of the last disk that was formatted
    QPicPathAddDialog* m_pPicPathAddDialog = nullptr;
    QDiskConfigDialog* m_pDiskConfigDialog = nullptr;
    QConfigWizardVotaDlg* m_pVotaWizardDlg = nullptr;
    int m_nLastPageIndex = -1;  // to return to after the wizard
};
