#pragma once

#include <QDialog>
#include <memory>
#include <string>
#include <vector>

class QStandardItemModel;
class QWaitDialog;
class ToolScript;
class Ui_QISCSIFormatDialog;

// Formats disks of this computer with the virtual-disk tool, out of the tool's last listing.
class QISCSIFormatDialog : public QDialog {
    Q_OBJECT

  public:
    explicit QISCSIFormatDialog(QWidget* parent = nullptr);
    ~QISCSIFormatDialog() override;

  public slots:
    void On_BtnTo_Clicked();
    void On_BtnBack_Clicked();
    void On_Btn_Format_Clicked();
    void On_Btn_Quit_Clicked();
    void ON_Btn_Close_Clicked();

  private:
    struct Disk {
        std::string name;
        std::string target;
    };

    void LoadDisks();
    bool CollectTickedDisks();  // false, after a warning, when nothing is ticked
    void FillToFormatTable();
    static void BuildFormatScript(ToolScript& script, const Disk& disk);

    const std::unique_ptr<Ui_QISCSIFormatDialog> m_ui;
    std::unique_ptr<QWaitDialog> m_waitDialog;      // runs the script
    QStandardItemModel* m_modelUnFormat = nullptr;  // disks without the TXVD file system
    QStandardItemModel* m_modelFormat = nullptr;    // disks with it
    QStandardItemModel* m_modelToFormat = nullptr;
    std::vector<Disk> m_toFormatList;  // each a row of its table
};
