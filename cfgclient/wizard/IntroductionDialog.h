#pragma once

#include <QWizardPage>
#include <memory>

class Ui_QIntroductionDialog;

// First page of the setup wizard: tells what it is for.
class QIntroductionDialog : public QWizardPage {
    Q_OBJECT

  public:
    explicit QIntroductionDialog(QWidget* parent = nullptr);
    ~QIntroductionDialog() override;

    void SaveConfig();  // the login history

    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    const std::unique_ptr<Ui_QIntroductionDialog> m_ui;
};
