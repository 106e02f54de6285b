#include "cfgclient/mainwindow/form/WebPages.h"

void WebPages::buildWebService(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(WebPage)));
    page.banner("widget_14", NAMED(m_labelWebServiceIntrodu),
                "Introduction:\nThis page will config Web Service.");
    const Look label = fixedAtLeast(150, 12);
    const Look edit = fixedAtLeast(180, 20);
    const Look choice = fixedAtLeast(180, 18);

    page.space(30);
    FormColumn settings = page.group(NAMED(m_groupBoxWebInfo), "Web Info");
    settings.row(10)
        .add(NAMED(m_labelPlatName), "PlatName:", label)
        .add(NAMED(m_lineEditPlatName), nullptr, edit)
        .fill();
    settings.row(10)
        .add(NAMED(m_labelExportResultNum), "ExportResultNum:", label)
        .add(NAMED(m_lineEditExportResultNum), nullptr, edit)
        .fill();
    settings.row(10)
        .add(NAMED(m_labelWebIp), "WebService Ip:", label)
        .add(NAMED(m_lineEditWebIp), nullptr, edit)
        .fill();
    settings.row(10)
        .add(NAMED(m_labelWebPort), "WebService Port:", label)
        .add(NAMED(m_lineEditWebPort), nullptr, edit)
        .fill();
    page.row(10)
        .add(NAMED(m_labelIsSmallRes), "Support SmallResolution:", label)
        .add(NAMED(m_checkBoxIsSmallRes), "&Support?")
        .fill();
    page.row(10)
        .add(NAMED(m_labelIconStyle), "IconStyle:", label)
        .add(NAMED(m_comboBoxIconStyle), nullptr, choice)
        .fill();
    page.fill();
}

void WebPages::buildMap(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(EMapPage)));
    page.banner("widget_30", NAMED(m_labelEMapIntrodu), "");
    const Look label = fixedAtLeast(150, 12);
    const Look edit = fixedAtLeast(130, 20);
    const Look choice = fixedAtLeast(130, 18);

    page.space(30);
    FormColumn map = page.group(NAMED(m_groupBoxEmap), "GroupBox");
    map.row().add(NAMED(m_labelMapUrl), "TextLabel", label).add(NAMED(m_lineEditMapUrl)).fill();
    map.row()
        .add(NAMED(m_labelScalesLevel), "TextLabel", label)
        .add(NAMED(m_lineEditScalesLevel), nullptr, edit)
        .fill();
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
    map.row()
        .add(NAMED(m_labelOutNetIp), "TextLabel", label)
        .add(NAMED(m_lineEditOutNetIp), nullptr, edit)
        .fill();
    map.row()
        .add(NAMED(m_labelGisMode), "TextLabel", label)
        .add(NAMED(m_comboBoxGisMode), nullptr, choice)
        .fill();
    map.row()
        .add(NAMED(m_labelGisEngine), "TextLabel", label)
        .add(NAMED(m_comboBoxGisEngine), nullptr, choice)
        .fill();
    map.row()
        .add(NAMED(m_labelShowLevel), "TextLabel", label)
        .add(NAMED(m_lineEditShowLevel), nullptr, edit)
        .add(NAMED(m_labelShowLevelDes), "TextLabel")
        .fill();
    map.row()
        .add(NAMED(m_labeMinLevel), "TextLabel", label)
        .add(NAMED(m_lineEditMinLevel), nullptr, edit)
        .fill();
    map.row()
        .add(NAMED(m_labeMaxLevel), "TextLabel", label)
        .add(NAMED(m_lineEditMaxLevel), nullptr, edit)
        .fill();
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

    page.space(30);
    page.group(NAMED(m_groupBoxPCPSID), "GroupBox")
        .row()
        .add(NAMED(m_labelPCPSID), "TextLabel", label)
        .add(NAMED(m_lineEditPCPSID), nullptr, edit)
        .fill();
    page.space(20);
    FormColumn settings = page.group(NAMED(m_groupBoxPCPSConfig), "GroupBox");
    settings.row()
        .add(NAMED(m_labelPCPSListenAddr), "TextLabel", label)
        .add(NAMED(m_lineEditPCPSListenAddr), nullptr, edit)
        .add(NAMED(m_labelPCPSListenPort), "TextLabel", label)
        .add(NAMED(m_lineEditPCPSListenPort), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelPCPSStreamType), "TextLabel", label)
        .add(NAMED(m_comboBoxPCPSStreamType), nullptr, choice)
        .fill();
    page.fill();
    page.startRow(NAMED(m_checkBoxPCPSStart), "CheckBox");
    page.space(20);
}
