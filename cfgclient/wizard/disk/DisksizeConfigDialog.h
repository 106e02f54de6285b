#pragma once

#include <QDialog>
#include <memory>
#include <string>

class Ui_QDisksizeConfigDialog;

// Asks for the size of a new virtual disk, which has to fit on the disk of its file.
class QDisksizeConfigDialog : public QDialog {
    Q_OBJECT

  public:
    QDisksizeConfigDialog(const std::string& diskPath, QWidget* parent);
    ~QDisksizeConfigDialog() override;

    QString m_diskSize;  // in GiB, for the caller; also after a refused OK

  public slots:
    void ON_PushButton_OK_Clicked();
    void ON_PushButton_Close_Clicked();

  private:
    const std::unique_ptr<Ui_QDisksizeConfigDialog> m_ui;
    const std::string m_diskPath;
};
