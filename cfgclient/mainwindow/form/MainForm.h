#pragma once

#include <QMainWindow>
#include <QRadioButton>
#include <QStackedWidget>
#include <map>

#include "cfgclient/mainwindow/form/AccessPages.h"
#include "cfgclient/mainwindow/form/AppPages.h"
#include "cfgclient/mainwindow/form/CorePages.h"
#include "cfgclient/mainwindow/form/IdDiskDbPages.h"
#include "cfgclient/mainwindow/form/LivePageForms.h"
#include "cfgclient/mainwindow/form/McdPage.h"
#include "cfgclient/mainwindow/form/PtsPage.h"
#include "cfgclient/mainwindow/form/WebPages.h"

// Every widget of the main window, under its name: the frame here, the pages in the bases.
// The widgets belong to the window that setupUi fills.
class Ui_QMainDialog : public CorePages,
                       public AccessPages,
                       public McdPage,
                       public AppPages,
                       public IdDiskDbPages,
                       public PtsPage,
                       public WebPages,
                       public LivePageForms {
  public:
    void setupUi(QMainWindow* window);
    void retranslateUi(QMainWindow* window);

    QWidget* centralWidget;
    QGroupBox* m_titleGroupBox;
    QPushButton *m_pushButtonMin, *m_pushButtonClose;
    QLabel* label_Pic;
    QPushButton *pushButton_ModeChange, *m_btnVotaWizard, *pushButton_Wizard,
        *m_pushButtonWizardDes;
    QStackedWidget* stackedWidget;
    QPushButton *m_pushButtonSave, *m_pushButtonCancel;

    std::map<QWidget*, QRadioButton*> navigation;  // the button that leads to a page

  private:
    void buildTitle(FormBuilder& builder, QVBoxLayout* rows);
    void buildHeader(FormBuilder& builder, QVBoxLayout* rows);
    void buildNavigation(FormBuilder& builder, QHBoxLayout* body);
    void buildPages(FormBuilder& builder);
    void stackPages(FormBuilder& builder, QHBoxLayout* body);
    void buildButtons(FormBuilder& builder, QVBoxLayout* rows);

    FormTexts m_texts;
};
