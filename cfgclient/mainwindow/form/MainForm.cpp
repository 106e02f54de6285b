#include "cfgclient/mainwindow/form/MainForm.h"

#include <QButtonGroup>
#include <QCoreApplication>

void Ui_QMainDialog::setupUi(QMainWindow* window) {
    if (window->objectName().isEmpty()) window->setObjectName("QMainDialog");
    window->resize(800, 605);
    window->setMinimumSize(800, 0);
    window->setMaximumSize(800, 605);
    window->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    window->setStyleSheet("background-color: rgb(231, 231, 231);");

    FormBuilder builder(m_texts);
    builder.create(window, NAMED(centralWidget), nullptr,
                   Look{.min = {800, 0},
                        .max = {800, 605},
                        .horizontal = QSizePolicy::Fixed,
                        .vertical = QSizePolicy::Maximum});
    auto* rows = new QVBoxLayout(centralWidget);
    rows->setContentsMargins(11, 0, 11, 11);
    rows->setSpacing(6);
    buildTitle(builder, rows);
    buildHeader(builder, rows);

    auto* body = new QHBoxLayout;
    rows->addLayout(body);
    buildPages(builder);
    buildNavigation(builder, body);
    body->addItem(new QSpacerItem(5, 20, QSizePolicy::Fixed));
    stackPages(builder, body);
    rows->addItem(new QSpacerItem(20, 10, QSizePolicy::Minimum, QSizePolicy::Expanding));
    rows->addItem(new QSpacerItem(20, 4, QSizePolicy::Minimum, QSizePolicy::Fixed));
    buildButtons(builder, rows);

    window->setCentralWidget(centralWidget);
    retranslateUi(window);
    stackedWidget->setCurrentWidget(EMapPage);
    m_tabWidgetPTS->setCurrentIndex(0);
    QMetaObject::connectSlotsByName(window);
}

void Ui_QMainDialog::retranslateUi(QMainWindow* window) {
    window->setWindowTitle(QCoreApplication::translate("QMainDialog", "QMainDialog"));
    m_texts.translate();
    translateProtocols();
    m_tabWidgetPTS->setTabText(m_tabWidgetPTS->indexOf(BasicInfo),
                               QCoreApplication::translate("QMainDialog", "BasicInfo"));
    m_tabWidgetPTS->setTabText(m_tabWidgetPTS->indexOf(PicFileInfo),
                               QCoreApplication::translate("QMainDialog", "PicFileInfo"));
}

// The window has no frame of its own: this strip moves it and holds its buttons.
void Ui_QMainDialog::buildTitle(FormBuilder& builder, QVBoxLayout* rows) {
    rows->addWidget(builder.create(centralWidget, NAMED(m_titleGroupBox), ""));
    auto* layout = new QHBoxLayout(m_titleGroupBox);
    layout->setContentsMargins(11, 0, 0, 11);  // its buttons end where those below do
    FormRow(builder, m_titleGroupBox, layout)
        .fill()
        .add(NAMED(m_pushButtonMin), "")
        .add(NAMED(m_pushButtonClose), "");
}

void Ui_QMainDialog::buildHeader(FormBuilder& builder, QVBoxLayout* rows) {
    auto* layout = new QHBoxLayout;
    layout->setContentsMargins(0, 5, 0, 0);
    rows->addLayout(layout);
    FormRow(builder, centralWidget, layout)
        .add(NAMED(label_Pic), "",
             Look{.max = {80, 40},
                  .horizontal = QSizePolicy::Preferred,
                  .vertical = QSizePolicy::Maximum})
        .add(NAMED(pushButton_ModeChange), "To Sub Mode")
        .fill()
        .add(NAMED(m_btnVotaWizard), "Wizard", exactly(64, 23))
        .add(NAMED(pushButton_Wizard), "")
        .add(NAMED(m_pushButtonWizardDes), "WizadDes");
    layout->setStretch(2, 6);
    label_Pic->setPixmap(QPixmap(":/images/1a.png"));
    label_Pic->setScaledContents(true);
    m_btnVotaWizard->setFlat(true);
    for (QPushButton* button : {pushButton_ModeChange, pushButton_Wizard, m_pushButtonWizardDes}) {
        button->setCheckable(true);
        button->setFlat(true);
        button->setCursor(Qt::PointingHandCursor);
    }
}

void Ui_QMainDialog::buildNavigation(FormBuilder& builder, QHBoxLayout* body) {
    const struct {
        const char *name, *title;
        QWidget* page;
    } rows[] = {
        {"m_radioButtonDMSConfig", "DMS Config", DMSPage},
        {"m_radioButtonCMSConfig", "CMS Config", CMSPage},
        {"m_radioButtonMTSConfig", "MTS Config", MTSPage},
        {"m_radioButtonSSConfig", "SS Config", SSPage},
        {"m_radioButtonARSConfig", "ARS Config", ARSPage},
        {"m_radioButtonADSConfig", "ADS Config", ADSPage},
        {"m_radioButtonASCConfig", "ASC Config", ASCPage},
        {"m_radioButtonPESConfig", "PES Config", PESPage},
        {"m_radioButtonMCDConfig", "MCD Config", MCD},
        {"m_radioButtonAPPMail", "APPMail Config", APPMailPage},
        {"m_radioButtonAPPSMS", "APPSMS Config", APPSMSPage},
        {"m_radioButtonAPPSSMATRIXConfig", "APPSS/MATRIX", APPSS_APPMartrix},
        {"m_radioButtonAPPSnapConfig", "APPSnap Config", SNAPPage},
        {"m_radioButtonPTSConfig", "PTS Config", PTSPage},
        {"m_radioButtonPCPSConfig", "PCPS Config", PCPS},
        {"m_radioButtonWebServiceConfig", "Web Config", WebPage},
        {"m_radioButtonEMapConfig", "EMap Config", EMapPage},
        {"m_radioButtonIDConfig", "ID Config", IDPage},
        {"m_radioButtonDBConfig", "DB Config", DataBasePage},
        {"m_radioButtonDiskConfig", "Disk Config", DiskPage},
        {"m_radioButtonNTPConfig", "NTP Config", NtpPage},
        {"m_radioButtonFTPConfig", "FTP Config", FtpPage},
        {"m_radioButtonSGSConfig", "QSGS Config", SgsPage},
        {"m_radioButtonQrtDMSConfig", "QDMS Config", QrtDmsPage},
        {"m_radioButtonQrtWebConfig", "QWeb Config", QrtWebPage},
        {"m_radioButtonQrtFTSConfig", "QFTS Config", FTS},
    };
    auto* column = new QVBoxLayout;
    column->setContentsMargins(0, 4, 0, 0);
    column->addSpacing(70);  // level with the live pages' group boxes
    body->addLayout(column);
    // Without a group of their own, a click would also reach the radio buttons on the pages.
    auto* choices = new QButtonGroup(centralWidget);
    for (const auto& row : rows) {
        QRadioButton*& button = navigation[row.page];
        column->addWidget(builder.create(centralWidget, button, row.name, row.title));
        choices->addButton(button);
    }
    column->addStretch();  // few of them are shown
}

void Ui_QMainDialog::buildPages(FormBuilder& builder) {
    buildDms(builder);
    buildCms(builder);
    buildMts(builder);
    buildSs(builder);
    buildArs(builder);
    buildAds(builder);
    buildAsc(builder);
    buildPes(builder);
    buildMcd(builder);
    buildMail(builder);
    buildSms(builder);
    buildSsMatrix(builder);
    buildSnapshot(builder);
    buildId(builder);
    buildDisk(builder);
    buildDatabase(builder);
    buildPts(builder);
    buildWebService(builder);
    buildMap(builder);
    buildPcps(builder);
    buildNtp(builder);
    buildFtp(builder);
    buildSgs(builder);
    buildQrtDms(builder);
    buildQrtWeb(builder);
    buildFts(builder);
}

// The order of the pages is their index; the rest of the window selects them by it.
void Ui_QMainDialog::stackPages(FormBuilder& builder, QHBoxLayout* body) {
    body->addWidget(builder.create(centralWidget, NAMED(stackedWidget), nullptr,
                                   Look{.max = {985, 450},
                                        .horizontal = QSizePolicy::Preferred,
                                        .vertical = QSizePolicy::Maximum}));
    for (QWidget* page : {DMSPage,    CMSPage, MTSPage,  SSPage,       ARSPage,    ADSPage,
                          ASCPage,    PESPage, MCD,      APPMailPage,  APPSMSPage, APPSS_APPMartrix,
                          SNAPPage,   IDPage,  DiskPage, DataBasePage, PTSPage,    WebPage,
                          EMapPage,   PCPS,    NtpPage,  FtpPage,      SgsPage,    QrtDmsPage,
                          QrtWebPage, FTS})
        stackedWidget->addWidget(page);
}

void Ui_QMainDialog::buildButtons(FormBuilder& builder, QVBoxLayout* rows) {
    auto* layout = new QHBoxLayout;
    rows->addLayout(layout);
    FormRow(builder, centralWidget, layout)
        .fill()
        .add(NAMED(m_pushButtonSave), "&Save")
        .space(10)
        .add(NAMED(m_pushButtonCancel), "&Exit");
}
