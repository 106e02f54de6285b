#pragma once

#include <QDialog>
#include <memory>

#include "cfgclient/shell/Common.h"

class Ui_QPicPathAddDialog;

// Asks for one folder, which can only be chosen, not typed. After exec() returned 1 the caller
// reads it from here.
class QPicPathAddDialog : public QDialog {
    Q_OBJECT

  public:
    explicit QPicPathAddDialog(QWidget* parent);
    ~QPicPathAddDialog() override;

    bool LoadStyleSheet(QString sheetName, QString& styleSheet) {
        return loadStyleSheet(sheetName, styleSheet);
    }

    QString m_strPicPath;  // with backslashes

  private slots:
    void ON_PushButton_Browse_Clicked();
    void ON_PushButton_OK_Clicked();
    void ON_PushButton_Cancel_Clicked();
    void ON_PushButton_Close_Clicked();

  private:
    const std::unique_ptr<Ui_QPicPathAddDialog> m_ui;
};
