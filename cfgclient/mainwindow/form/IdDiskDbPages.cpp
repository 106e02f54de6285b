#include "cfgclient/mainwindow/form/IdDiskDbPages.h"

void IdDiskDbPages::buildId(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(IDPage)));
    page.banner("widget_11", NAMED(m_labelIDIntrodu), "");
    const Look label = atLeast(100, 20).across(QSizePolicy::Fixed);
    const Look narrowLabel{.min = {100, 20}, .max = {80, 0}, .horizontal = QSizePolicy::Fixed};
    const Look edit = fixedAtLeast(130, 20);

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
        .add(NAMED(m_LableMTSID), "Lable", label)
        .add(NAMED(m_lineEditMTS_ID), nullptr, edit)
        .add(NAMED(m_LableSSID), "Lable", label)
        .add(NAMED(m_lineEditSS_ID), nullptr, edit)
        .fill();
    modules.row()
        .add(NAMED(m_LableDMSID), "Lable", label)
        .add(NAMED(m_lineEditDMS_ID), nullptr, edit)
        .add(NAMED(m_LableARSID), "Lable", label)
        .add(NAMED(m_lineEditARS_ID), nullptr, edit)
        .fill();
    modules.row()
        .add(NAMED(m_LablePCPSID), "Lable", label)
        .add(NAMED(m_lineEditPCPS_ID), nullptr, edit)
        .add(NAMED(m_LablePESID), "Lable", label)
        .add(NAMED(m_lineEditPES_ID), nullptr, edit)
        .fill();
    modules.row()
        .add(NAMED(m_LableSNAPID), "Lable", label)
        .add(NAMED(m_lineEditSNAP_ID), nullptr, edit)
        .add(NAMED(m_LableMCDID_ALARM), "Lable", label)
        .add(NAMED(m_lineEditMCD_ID_ALARM), nullptr, edit)
        .fill();
    modules.row()
        .add(NAMED(m_LableMCDID_DOOR), "Lable", label)
        .add(NAMED(m_lineEditMCD_ID_DOOR), nullptr, edit)
        .add(NAMED(m_LableMCDID_POWER), "Lable", label)
        .add(NAMED(m_lineEditMCD_ID_POWER), nullptr, edit)
        .fill();
    modules.row()
        .add(NAMED(m_LableVMSID), "Lable", label)
        .add(NAMED(m_lineEditVMS_ID), nullptr, edit)
        .add(NAMED(m_LableADSID), "Lable", label)
        .add(NAMED(m_lineEditADS_ID), nullptr, edit)
        .fill();
    modules.row()
        .add(NAMED(m_LableASCID), "Lable", label)
        .add(NAMED(m_lineEditASC_ID), nullptr, edit)
        .add(NAMED(m_LableAPPMATRIXID), "Lable", label)
        .add(NAMED(m_lineEditAPPMATRIX_ID), nullptr, edit)
        .fill();
    modules.row()
        .add(NAMED(m_LableAPPSSID), "Lable", label)
        .add(NAMED(m_lineEditAPPSS_ID), nullptr, edit)
        .add(NAMED(m_LableAPPSMSID), "Lable", label)
        .add(NAMED(m_lineEditAPPSMS_ID), nullptr, edit)
        .fill();
    modules.row()
        .add(NAMED(m_LableAPPMAILID), "Lable", label)
        .add(NAMED(m_lineEditAPPMAIL_ID), nullptr, edit)
        .add(NAMED(m_LablePTSID), "Lable", label)
        .add(NAMED(m_lineEditPTS_ID), nullptr, edit)
        .fill();
    modules.row()
        .add(NAMED(m_LableEASID), "Lable", label)
        .add(NAMED(m_lineEditEAS_ID), nullptr, edit)
        .add(NAMED(m_LableADPID), "Label", label)
        .add(NAMED(m_lineEditADP_ID), nullptr, edit)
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
    table(NAMED(labelUsed), "TXVD Disk", NAMED(m_tableViewTo));
    chooser->addItem(new QSpacerItem(40, 20, QSizePolicy::Fixed));
    page.space(240);
}

void IdDiskDbPages::buildDatabase(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(DataBasePage)));
    page.banner("widget_15", NAMED(m_labelDataBaseIntrodu), "");
    const Look label = fixedAtLeast(100, 12);
    const Look edit = fixedAtLeast(200, 20);
    const Look choice = fixedAtLeast(200, 18);

    page.space(30);
    FormColumn settings = page.group(NAMED(m_groupBoxDBInfo), "GroupBox");
    settings.row()
        .add(NAMED(m_labelDBType), "TextLabel", label)
        .add(NAMED(m_comboBoxDBType), nullptr, choice)
        .fill();
    settings.row()
        .add(NAMED(m_labelDBName), "TextLabel", label)
        .add(NAMED(m_lineEditDBName), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelDBUser), "TextLabel", label)
        .add(NAMED(m_lineEditDBUser), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelDBPwd), "TextLabel", label)
        .add(NAMED(m_lineEditDBPwd), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelDBServerIP), "TextLabel", label)
        .add(NAMED(m_lineEditDBServerIP), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelDBServerPort), "TextLabel", label)
        .add(NAMED(m_lineEditDBServerPort), nullptr, edit)
        .fill();
    page.fill();
    m_lineEditDBPwd->setEchoMode(QLineEdit::Password);
}
