#pragma once

#include <QWizardPage>
#include <memory>
#include <string>
#include <vector>

#include "cfgclient/backend/documents/DataSsConfig.h"

class QDialog;
class QISCSIFormatDialog;
class QStandardItemModel;
class QTableView;
class QWaitDialog;
class Ui_QDiskConfigDialog;

// The storage of the SS server: iSCSI portals and virtual disks, or the login to a storage
// cluster. A page of the setup wizard and, as a second instance, of the main window.
class QDiskConfigDialog : public QWizardPage {
    Q_OBJECT

  public:
    explicit QDiskConfigDialog(QWidget* parent = nullptr);
    ~QDiskConfigDialog() override;

    void LoadDiskConfig();     // shows the documents anew
    void SaveConfig();         // into the documents
    bool CheckVirtualDisks();  // whether the files of all of them exist; else warns
    void CloseFormatDialog();

    // Format a disk of the server through the agent, or only show how far that is: 1 done,
    // -1 failed, 0 otherwise.
    int FormatDiskByWorker(const std::string& disk);
    int ShowDiskProgress(const std::string& disk);

    bool eventFilter(QObject* watched, QEvent* event) override;

  public slots:
    void InitDialog();
    void On_BtnAddISCSI_Clicked();
    void On_BtnDelISCSI_Clicked();
    void On_BtnAddTXVD_Clicked();
    void On_BtnDelTXVD_Clicked();
    void On_BtnCreateVirtualDisk_Clicked();
    void On_BtnCreateISCSIDisk_Clicked();
    void ON_ComboBox_SSStoreType_SelChanged(int index);

  private:
    void FillIscsiTable();
    // A disk that is still being made shows the size that it will have.
    void FillVirtualDiskTable(const std::string& newPath = {}, const QString& newSize = {});
    // Asks for the size of a virtual disk and starts to make it; empty when given up.
    QString CreateVirtualDiskScript(const QString& path, bool listed);
    int runInside(QDialog& dialog);                   // in the middle of this page
    static int selectedRow(const QTableView& table);  // -1, after a warning, without one

    const std::unique_ptr<Ui_QDiskConfigDialog> m_ui;
    std::vector<zunp_client::IscsiDiskPortal> m_listIscsiDisk;  // each a row of its table
    std::vector<std::string> m_listVirtualDisk;                 // likewise; paths
    std::unique_ptr<QWaitDialog> m_pWaitDialog;                 // runs the scripts
    std::unique_ptr<QISCSIFormatDialog> m_pFormatDialog;        // while it is open
    QStandardItemModel* m_modelIscsi = nullptr;
    QStandardItemModel* m_modelVirtualDisk = nullptr;
};
