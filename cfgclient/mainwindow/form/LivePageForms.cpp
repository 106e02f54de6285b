#include "cfgclient/mainwindow/form/LivePageForms.h"

namespace {

// These pages have no layout: one group box stands at a fixed place below an empty strip.
FormColumn placedGroup(FormBuilder& builder, QWidget* page, QGroupBox*& member, const char* name,
                       const char* title, const QRect& place) {
    builder.create(page, member, name, title)->setGeometry(place);
    return {builder, member};
}

}  // namespace

void LivePageForms::buildNtp(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(NtpPage)));
    page.banner("widget_31", NAMED(m_labelNTPIntrodu), "");
    page.space(30);
    FormColumn group = page.group(NAMED(m_groupBoxNTP), "NTP");
    const Look label = fixedAtLeast(90, 20);
    const Look edit = fixedAtLeast(130, 20);
    group.row().add(NAMED(m_rdNTPServer), "Set As NTPServer");
    group.row().add(NAMED(m_rdNTPClient), "Set As NTPClient");
    group.row()
        .space(40)
        .add(NAMED(m_txNTPServerAdd), "Server Address:", label)
        .add(NAMED(m_edNTPServerAdd), nullptr, edit)
        .fill();
    group.row()
        .space(40)
        .add(NAMED(m_txNTPSyncInterval), "Sync Interval:", label)
        .add(NAMED(m_edNTPSyncInterval), nullptr, edit)
        .add(NAMED(m_txHours), "Hours")
        .fill();
    group.row().add(NAMED(m_rdDisable), "Disable");
    page.fill();
}

void LivePageForms::buildFtp(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(FtpPage)));
    page.banner("widget_33", NAMED(m_labelFTPIntrodu), "");
    page.space(30);
    QWidget* group = builder.create(page.parent(), NAMED(m_groupBoxFTPConfig), "FTP Path");
    page.layout()->addWidget(group);
    auto* grid = new QGridLayout(group);
    auto row = [&](QLabel*& label, const char* labelName, const char* text, QLineEdit*& edit,
                   const char* editName) {
        int line = grid->rowCount();
        grid->addWidget(builder.create(group, label, labelName, text), line, 0);
        grid->addWidget(builder.create(group, edit, editName), line, 1);
    };
    row(NAMED(m_txAlarmpicPath), "Alarm Pic Saving Path:", NAMED(m_edAlarmpicPath));
    row(NAMED(m_txTagVideoPath), "Tag Video Saving Path:", NAMED(m_edTagVideoPath));
    row(NAMED(m_txFinancePath), "Finance Path:", NAMED(m_edFinancePath));
    page.fill(393);
}

void LivePageForms::buildSgs(FormBuilder& builder) {
    FormColumn group = placedGroup(builder, builder.create(nullptr, NAMED(SgsPage)),
                                   NAMED(groupBox), "SGS NetConfig", {0, 80, 951, 121});
    const Look wide = atLeast(90, 0).across(QSizePolicy::Fixed);
    group.row().add(NAMED(label), "Report IP", wide).add(NAMED(m_editSGSIp)).fill(200);
    group.row().add(NAMED(label_2), "Inner report IP ", wide).add(NAMED(m_editSGSInnerIp)).fill();
    group.row()
        .add(NAMED(label_6), "local.root.path", atLeast(60, 0).across(QSizePolicy::Fixed))
        .add(NAMED(m_editSGSLocalPath))
        .add(NAMED(m_btnSGSGetDir), "Browse")
        .fill(333, QSizePolicy::Preferred);
}

void LivePageForms::buildQrtDms(FormBuilder& builder) {
    FormColumn group = placedGroup(builder, builder.create(nullptr, NAMED(QrtDmsPage)),
                                   NAMED(groupBox_2), "QRT_DMS Config", {0, 80, 971, 111});
    group.row()
        .add(NAMED(label_3), "DevReportIP", atLeast(84, 0))
        .add(NAMED(m_editQrtDmsDevIp))
        .fill();
    group.row()
        .add(NAMED(m_editQrtDmsPort), "ClientReportIP", atLeast(30, 0))
        .add(NAMED(m_editQrtDmsClientIp))
        .fill();
}

void LivePageForms::buildQrtWeb(FormBuilder& builder) {
    FormColumn group = placedGroup(builder, builder.create(nullptr, NAMED(QrtWebPage)),
                                   NAMED(groupBox_3), "QRT_Web Config", {0, 80, 941, 311});
    const Look label = fixedAtLeast(102, 30);
    group.row()
        .add(NAMED(SqlURL), "JDBC_URL", fixedAtLeast(102, 33).across(QSizePolicy::Preferred))
        .add(NAMED(m_editQrtWebUrl));
    SqlURL->setLayoutDirection(Qt::LeftToRight);
    group.row()
        .add(NAMED(m_editQrtDmsPort_3), "PLX_T_ADDRESS", label)
        .add(NAMED(m_editQrtWebInAddr));
    group.row()
        .add(NAMED(m_editQrtDmsPort_5), "PLX_T_OUT_ADDRESS", fixedAtLeast(60, 30))
        .add(NAMED(m_editQrtWebOutAddr));
    group.row()
        .add(NAMED(m_editQrtDmsPort_7), "FILE_SERVER_PATH", label)
        .add(NAMED(m_editQrtServerPath));
    group.row()
        .add(NAMED(m_editQrtDmsPort_9), "FILE_VISIT_PATH", label)
        .add(NAMED(m_editQrtWebVisitPath));
    group.row()
        .add(NAMED(m_editQrtDmsPort_11), "FILE_DELETE_PATH", label)
        .add(NAMED(m_editQrtDelPath));
    group.row()
        .add(NAMED(m_editQrtDmsPort_12), "MESSAGE_PATH", label)
        .add(NAMED(m_editQrtWebMessagePath));
}

void LivePageForms::buildFts(FormBuilder& builder) {
    FormColumn group = placedGroup(builder, builder.create(nullptr, NAMED(FTS)), NAMED(groupBox_4),
                                   "QRT FTS NetConfig", {0, 80, 971, 111});
    group.row()
        .add(NAMED(label_4), "Report IP", atLeast(90, 0).across(QSizePolicy::Fixed))
        .add(NAMED(m_editQrtFTSIp))
        .fill();
    group.row()
        .add(NAMED(label_5), "local.root.path", atLeast(60, 0).across(QSizePolicy::Fixed))
        .add(NAMED(m_editQrtFtsLocalPath))
        .add(NAMED(m_btnQrtGetDir), "Browse")
        .fill(347, QSizePolicy::Preferred);
}
