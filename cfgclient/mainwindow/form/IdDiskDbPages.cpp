#include "cfgclient/mainwindow/form/IdDiskDbPages.h"

void IdDiskDbPages::buildId(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(IDPage)));
    page.banner("widget_11", NAMED(m_labelIDIntrodu), "");
    const Look label = atLeast(100, 20).across(QSizePolicy::Fixed);
    const Look narrowLabel{.min = {100, 20}, .max = {80, 0}, .horizontal = QSizePolicy::Fixed};
    const Look edit = fixedAtLeast(130, 20);
    page.setLooks({label, edit});

    page.space(30);
    page.group(NAMED(m_groupBoxIDCMS), "GroupBox")
        .row()
        .add(NAMED(m_LableCMSIP), "TextLabel", narrowLabel)
        .add(NAMED(m_lineEditCMS_IP), nullptr, edit)
        .add(NAMED(m_LableCMSPort), "TextLabel", narrowLabel)
        .add(NAMED(m_lineEditCMS_Port), nullptr, edit)
        .fill();
    FormColumn modules = page.group(NAMED(m_groupBoxID), "GroupBox");
    modules.row()
        .field(NAMED(m_LableMTSID), "Lable", NAMED(m_lineEditMTS_ID))
        .field(NAMED(m_LableSSID), "Lable", NAMED(m_lineEditSS_ID))
        .fill();
    modules.row()
        .field(NAMED(m_LableDMSID), "Lable", NAMED(m_lineEditDMS_ID))
        .field(NAMED(m_LableARSID), "Lable", NAMED(m_lineEditARS_ID))
        .fill();
    modules.row()
        .field(NAMED(m_LablePCPSID), "Lable", NAMED(m_lineEditPCPS_ID))
        .field(NAMED(m_LablePESID), "Lable", NAMED(m_lineEditPES_ID))
        .fill();
    modules.row()
        .field(NAMED(m_LableSNAPID), "Lable", NAMED(m_lineEditSNAP_ID))
        .field(NAMED(m_LableMCDID_ALARM), "Lable", NAMED(m_lineEditMCD_ID_ALARM))
        .fill();
    modules.row()
        .field(NAMED(m_LableMCDID_DOOR), "Lable", NAMED(m_lineEditMCD_ID_DOOR))
        .field(NAMED(m_LableMCDID_POWER), "Lable", NAMED(m_lineEditMCD_ID_POWER))
        .fill();
    modules.row()
        .field(NAMED(m_LableVMSID), "Lable", NAMED(m_lineEditVMS_ID))
        .field(NAMED(m_LableADSID), "Lable", NAMED(m_lineEditADS_ID))
        .fill();
    modules.row()
        .field(NAMED(m_LableASCID), "Lable", NAMED(m_lineEditASC_ID))
        .field(NAMED(m_LableAPPMATRIXID), "Lable", NAMED(m_lineEditAPPMATRIX_ID))
        .fill();
    modules.row()
        .field(NAMED(m_LableAPPSSID), "Lable", NAMED(m_lineEditAPPSS_ID))
        .field(NAMED(m_LableAPPSMSID), "Lable", NAMED(m_lineEditAPPSMS_ID))
        .fill();
    modules.row()
        .field(NAMED(m_LableAPPMAILID), "Lable", NAMED(m_lineEditAPPMAIL_ID))
        .field(NAMED(m_LablePTSID), "Lable", NAMED(m_lineEditPTS_ID))
        .fill();
    modules.row()
        .field(NAMED(m_LableEASID), "Lable", NAMED(m_lineEditEAS_ID))
        .field(NAMED(m_LableADPID), "Label", NAMED(m_lineEditADP_ID))
        .fill();
    page.fill();
    m_lineEditCMS_IP->setMaximumWidth(100);
    for (QLabel* narrow : {m_LableSSID, m_LableDMSID, m_LableARSID, m_LableAPPMAILID})
        narrow->setMaximumWidth(80);
}

void IdDiskDbPages::buildDisk(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(DiskPage)));
    page.banner("widget_12", NAMED(m_labelDiskIntrodu),
                "Introduction:\nThis page will config Disk.");
    page.fill(120, 2);
    auto* chooser = page.row().space(40).layout();
    auto table = [&](QLabel*& label, const char* labelName, const char* text, QTableView*& view,
                     const char* viewName) {
        auto* column = new QVBoxLayout;
        column->addWidget(builder.create(DiskPage, label, labelName, text));
        column->addWidget(builder.create(DiskPage, view, viewName));
        chooser->addLayout(column);
    };
    table(NAMED(labelUnUsed), "Available Disk", NAMED(m_tableView));
    auto* buttons = new QVBoxLayout;
    buttons->addStretch();
    buttons->addWidget(builder.create(
        DiskPage, NAMED(m_pushButtonTo), ">",
        Look{
            .max = {30, 0}, .horizontal = QSizePolicy::Fixed, .vertical = QSizePolicy::Preferred}));
    buttons->addWidget(builder.create(
        DiskPage, NAMED(m_pushButtonBack), "<",
        Look{.max = {30, 0}, .horizontal = QSizePolicy::Fixed, .vertical = QSizePolicy::Fixed}));
    buttons->addStretch();
    chooser->addLayout(buttons);
    table(NAMED(labelSQF), "TXVD Disk", NAMED(m_tableViewTo));
    chooser->addItem(new QSpacerItem(40, 20, QSizePolicy::Fixed));
    page.space(240);
}

void IdDiskDbPages::buildDatabase(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(DataBasePage)));
    page.banner("widget_15", NAMED(m_labelDataBaseIntrodu), "");
    const Look label = fixedAtLeast(100, 12);
    const Look edit = fixedAtLeast(200, 20);
    const Look choice = fixedAtLeast(200, 18);
    page.setLooks({label, edit, choice});

    page.space(30);
    FormColumn settings = page.group(NAMED(m_groupBoxDBInfo), "GroupBox");
    settings.field(NAMED(m_labelDBType), "TextLabel", NAMED(m_comboBoxDBType));
    settings.field(NAMED(m_labelDBName), "TextLabel", NAMED(m_lineEditDBName));
    settings.field(NAMED(m_labelDBUser), "TextLabel", NAMED(m_lineEditDBUser));
    settings.field(NAMED(m_labelDBPwd), "TextLabel", NAMED(m_lineEditDBPwd));
    settings.field(NAMED(m_labelDBServerIP), "TextLabel", NAMED(m_lineEditDBServerIP));
    settings.field(NAMED(m_labelDBServerPort), "TextLabel", NAMED(m_lineEditDBServerPort));
    page.fill();
    m_lineEditDBPwd->setEchoMode(QLineEdit::Password);
}
