#include "cfgclient/mainwindow/form/LivePageForms.h"

namespace {

// Labels and their line edits below one another, in a column each.
class FieldGrid {
  public:
    FieldGrid(FormBuilder& builder, QWidget* parent)
        : m_builder(builder), m_parent(parent), m_layout(new QGridLayout(parent)) {}

    void add(QLabel*& label, const char* labelName, const char* text, QLineEdit*& edit,
             const char* editName) {
        int row = m_layout->rowCount();
        m_layout->addWidget(m_builder.create(m_parent, label, labelName, text), row, 0);
        m_layout->addWidget(m_builder.create(m_parent, edit, editName), row, 1);
    }
    // Right of the last line edit.
    void addButton(QPushButton*& button, const char* name, const char* text) {
        m_layout->addWidget(m_builder.create(m_parent, button, name, text),
                            m_layout->rowCount() - 1, 2);
    }

  private:
    FormBuilder& m_builder;
    QWidget* m_parent;
    QGridLayout* m_layout;
};

// The live pages hold one group box, below an empty strip.
FieldGrid livePage(FormBuilder& builder, QWidget* page, QGroupBox*& group, const char* name,
                   const char* title, int height) {
    FormColumn column(builder, page);
    column.layout()->setContentsMargins(0, 0, 0, 0);
    column.layout()->setSpacing(0);
    column.space(80);
    column.layout()->addWidget(builder.create(page, group, name, title, atLeast(0, height)));
    column.fill();
    return {builder, group};
}

}  // namespace

void LivePageForms::buildNtp(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(NtpPage)));
    page.banner("widget_31", NAMED(m_labelNTPIntrodu), "");
    page.space(30);
    FormColumn group = page.group(NAMED(m_groupBoxNTP), "NTP");
    const Look label = fixedAtLeast(90, 20);
    const Look edit = fixedAtLeast(130, 20);
    group.setLooks({label, edit});
    group.row().add(NAMED(m_rdNTPServer), "Set As NTPServer");
    group.row().add(NAMED(m_rdNTPClient), "Set As NTPClient");
    group.row()
        .space(40)
        .field(NAMED(m_txNTPServerAdd), "Server Address:", NAMED(m_edNTPServerAdd))
        .fill();
    group.row()
        .space(40)
        .field(NAMED(m_txNTPSyncInterval), "Sync Interval:", NAMED(m_edNTPSyncInterval))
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
    FieldGrid grid(builder, group);
    grid.add(NAMED(m_txAlarmpicPath), "Alarm Pic Saving Path:", NAMED(m_edAlarmpicPath));
    grid.add(NAMED(m_txTagVideoPath), "Tag Video Saving Path:", NAMED(m_edTagVideoPath));
    grid.add(NAMED(m_txFinancePath), "Finance Path:", NAMED(m_edFinancePath));
    page.fill(393);
}

void LivePageForms::buildSgs(FormBuilder& builder) {
    FieldGrid grid = livePage(builder, builder.create(nullptr, NAMED(SgsPage)), NAMED(groupBox),
                              "SGS NetConfig", 121);
    grid.add(NAMED(label), "Report IP", NAMED(m_editSGSIp));
    grid.add(NAMED(label_2), "Inner report IP ", NAMED(m_editSGSInnerIp));
    grid.add(NAMED(label_6), "local.root.path", NAMED(m_editSGSLocalPath));
    grid.addButton(NAMED(m_btnSGSGetDir), "Browse");
}

void LivePageForms::buildQrtDms(FormBuilder& builder) {
    FieldGrid grid = livePage(builder, builder.create(nullptr, NAMED(QrtDmsPage)),
                              NAMED(groupBox_2), "QRT_DMS Config", 111);
    grid.add(NAMED(label_3), "DevReportIP", NAMED(m_editQrtDmsDevIp));
    grid.add(NAMED(m_editQrtDmsPort), "ClientReportIP", NAMED(m_editQrtDmsClientIp));
}

void LivePageForms::buildQrtWeb(FormBuilder& builder) {
    FieldGrid grid = livePage(builder, builder.create(nullptr, NAMED(QrtWebPage)),
                              NAMED(groupBox_3), "QRT_Web Config", 311);
    grid.add(NAMED(SqlURL), "JDBC_URL", NAMED(m_editQrtWebUrl));
    grid.add(NAMED(m_editQrtDmsPort_3), "PLX_T_ADDRESS", NAMED(m_editQrtWebInAddr));
    grid.add(NAMED(m_editQrtDmsPort_5), "PLX_T_OUT_ADDRESS", NAMED(m_editQrtWebOutAddr));
    grid.add(NAMED(m_editQrtDmsPort_7), "FILE_SERVER_PATH", NAMED(m_editQrtServerPath));
    grid.add(NAMED(m_editQrtDmsPort_9), "FILE_VISIT_PATH", NAMED(m_editQrtWebVisitPath));
    grid.add(NAMED(m_editQrtDmsPort_11), "FILE_DELETE_PATH", NAMED(m_editQrtDelPath));
    grid.add(NAMED(m_editQrtDmsPort_12), "MESSAGE_PATH", NAMED(m_editQrtWebMessagePath));
}

void LivePageForms::buildFts(FormBuilder& builder) {
    FieldGrid grid = livePage(builder, builder.create(nullptr, NAMED(FTS)), NAMED(groupBox_4),
                              "QRT FTS NetConfig", 111);
    grid.add(NAMED(label_4), "Report IP", NAMED(m_editQrtFTSIp));
    grid.add(NAMED(label_5), "local.root.path", NAMED(m_editQrtFtsLocalPath));
    grid.addButton(NAMED(m_btnQrtGetDir), "Browse");
}
