#include "cfgclient/mainwindow/form/WebPages.h"

void WebPages::buildWebService(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(WebPage)));
    page.banner("widget_14", NAMED(m_labelWebServiceIntrodu),
                "Introduction:\nThis page will config Web Service.");
    const Look label = fixedAtLeast(150, 12);
    const Look edit = fixedAtLeast(180, 20);
    const Look choice = fixedAtLeast(180, 18);
    page.setLooks({label, edit, choice});

    page.space(30);
    FormColumn settings = page.group(NAMED(m_groupBoxWebInfo), "Web Info");
    settings.row(10).field(NAMED(m_labelPlatName), "PlatName:", NAMED(m_lineEditPlatName)).fill();
    settings.row(10)
        .field(NAMED(m_labelExportResultNum), "ExportResultNum:", NAMED(m_lineEditExportResultNum))
        .fill();
    settings.row(10).field(NAMED(m_labelWebIp), "WebService Ip:", NAMED(m_lineEditWebIp)).fill();
    settings.row(10)
        .field(NAMED(m_labelWebPort), "WebService Port:", NAMED(m_lineEditWebPort))
        .fill();
    page.row(10)
        .add(NAMED(m_labelIsSmallRes), "Support SmallResolution:", label)
        .add(NAMED(m_checkBoxIsSmallRes), "&Support?")
        .fill();
    page.row(10).field(NAMED(m_labelIconStyle), "IconStyle:", NAMED(m_comboBoxIconStyle)).fill();
    page.fill();
}

void WebPages::buildMap(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(EMapPage)));
    page.banner("widget_30", NAMED(m_labelEMapIntrodu), "");
    const Look label = fixedAtLeast(150, 12);
    const Look edit = fixedAtLeast(130, 20);
    const Look choice = fixedAtLeast(130, 18);
    page.setLooks({label, edit, choice});

    page.space(30);
    FormColumn map = page.group(NAMED(m_groupBoxEmap), "GroupBox");
    map.row().add(NAMED(m_labelMapUrl), "TextLabel", label).add(NAMED(m_lineEditMapUrl)).fill();
    map.field(NAMED(m_labelScalesLevel), "TextLabel", NAMED(m_lineEditScalesLevel));
    map.group(NAMED(m_groupBoxPoint), "GroupBox")
        .row()
        .add(NAMED(m_labelPointX), "TextLabel", fixedAtLeast(140, 12))
        .add(NAMED(m_lineEditPointX), nullptr, edit)
        .add(NAMED(m_labelPointY), "TextLabel", fixedAtLeast(80, 12))
        .add(NAMED(m_lineEditPointY), nullptr, edit)
        .fill();
    map.row()
        .add(NAMED(m_labelFindPathUrl), "TextLabel", label)
        .add(NAMED(m_lineEditFindPathUrl))
        .fill();
    map.field(NAMED(m_labelOutNetIp), "TextLabel", NAMED(m_lineEditOutNetIp));
    map.field(NAMED(m_labelGisMode), "TextLabel", NAMED(m_comboBoxGisMode));
    map.field(NAMED(m_labelGisEngine), "TextLabel", NAMED(m_comboBoxGisEngine));
    map.row()
        .field(NAMED(m_labelShowLevel), "TextLabel", NAMED(m_lineEditShowLevel))
        .add(NAMED(m_labelShowLevelDes), "TextLabel")
        .fill();
    map.field(NAMED(m_labeMinLevel), "TextLabel", NAMED(m_lineEditMinLevel));
    map.field(NAMED(m_labeMaxLevel), "TextLabel", NAMED(m_lineEditMaxLevel));
    page.fill(243);
    for (QLineEdit* level : {m_lineEditShowLevel, m_lineEditMinLevel, m_lineEditMaxLevel})
        level->setContextMenuPolicy(Qt::NoContextMenu);
}

void WebPages::buildPcps(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(PCPS)));
    page.banner("widget_32", NAMED(m_labelPCPSIntrodu), "");
    const Look label = atLeast(90, 20).across(QSizePolicy::Fixed);
    const Look edit = fixedAtLeast(130, 20);
    const Look choice = fixedAtLeast(130, 18);
    page.setLooks({label, edit, choice});

    page.space(30);
    page.group(NAMED(m_groupBoxPCPSID), "GroupBox")
        .field(NAMED(m_labelPCPSID), "TextLabel", NAMED(m_lineEditPCPSID));
    page.space(20);
    FormColumn settings = page.group(NAMED(m_groupBoxPCPSConfig), "GroupBox");
    settings.row()
        .field(NAMED(m_labelPCPSListenAddr), "TextLabel", NAMED(m_lineEditPCPSListenAddr))
        .field(NAMED(m_labelPCPSListenPort), "TextLabel", NAMED(m_lineEditPCPSListenPort))
        .fill();
    settings.field(NAMED(m_labelPCPSStreamType), "TextLabel", NAMED(m_comboBoxPCPSStreamType));
    page.fill();
    page.startRow(NAMED(m_checkBoxPCPSStart), "CheckBox");
    page.space(20);
}
