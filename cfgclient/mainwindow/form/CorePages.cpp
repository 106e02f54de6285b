#include "cfgclient/mainwindow/form/CorePages.h"

#include <QCoreApplication>

namespace {

constexpr QSizePolicy::Policy kExpanding = QSizePolicy::Expanding;

}  // namespace

void CorePages::buildDms(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(DMSPage)));
    page.banner("widget_2", NAMED(m_labelDMSIntrodu),
                "Introduction:\nThis page will config DMS IP Address and IVS.",
                Look{.horizontal = kExpanding});
    page.space(30);
    const Look label = atLeast(100, 20);
    page.group(NAMED(m_groupBoxMDSID), "DMS ID")
        .row()
        .add(NAMED(m_labelDMSID), "DMS ID:", label)
        .add(NAMED(m_lineEditDMSID))
        .fill();
    page.space(20);
    page.group(NAMED(m_groupBoxIVS), "IVS")
        .row(8)
        .add(NAMED(m_labelIVSPath), "IVS Path:", label)
        .add(NAMED(m_lineEditPath))
        .add(NAMED(m_checkBoxIVSEnable), "IVS Enable");

    FormColumn addresses = page.group(NAMED(m_groupBoxDMZAddr), "DMS Addr", exactly(582, 125));
    addAddresses(addresses, {"first IP:", "DMS IP:", "DMS Port:"},
                 {{NAMED(m_labelIP1), NAMED(m_lineEditDMSAddr1), NAMED(m_labelDMSPort1),
                   NAMED(m_lineEditDMSPort1)},
                  {NAMED(m_labelIP2), NAMED(m_lineEditDMSAddr2), NAMED(m_labelDMSPort2),
                   NAMED(m_lineEditDMSPort2)},
                  {NAMED(m_labelIP3), NAMED(m_lineEditDMSAddr3), NAMED(m_labelDMSPort3),
                   NAMED(m_lineEditDMSPort3)},
                  {NAMED(m_labelIP4), NAMED(m_lineEditDMSAddr4), NAMED(m_labelDMSPort4),
                   NAMED(m_lineEditDMSPort4)}});
    page.fill();
    page.startRow(NAMED(m_checkBoxDMSStart), "&Start");
    page.space(20);
}

void CorePages::buildCms(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(CMSPage)));
    page.banner("widget_17", NAMED(m_labelCMSIntrodu), "Introduction:\nThis page will config CMS.",
                Look{.horizontal = kExpanding});
    page.space(15);
    page.group(NAMED(m_groupBoxRegisterMethod), "Sever Register Method")
        .row()
        .space(5)
        .add(NAMED(m_labelRegisterMethod), " Register Method:")
        .add(NAMED(m_comboBoxRegisterMethod), nullptr, atLeast(100, 18))
        .fill();
    page.fill(20);
    page.group(NAMED(m_groupBoxIsCommon), "Common plat set")
        .row()
        .space(5)
        .add(NAMED(m_checkBoxIsCommon), "whether have Common plat?")
        .fill();
    page.space(20);

    FormColumn database = page.group(NAMED(m_groupBoxCommonDBInfo), "Common DataBase Info");
    const Look label = atLeast(130, 0);
    const Look edit = atLeast(200, 20);
    database.setLooks({label, edit});
    database.row()
        .add(NAMED(m_labelCommonDBType), "DataBase Type:", label)
        .add(NAMED(m_comboBoxCommonDBType), nullptr, atLeast(210, 18))
        .fill();
    database.row()
        .add(NAMED(m_labelCommonDBName), "DataBase Name:", label)
        .add(NAMED(m_lineEditCommonDBName), nullptr, edit.across(kExpanding))
        .fill();
    database.field(NAMED(m_labelCommonDBUser), "DataBase User:", NAMED(m_lineEditCommonDBUser));
    database.field(NAMED(m_labelCommonDBPwd), "DataBase Password:", NAMED(m_lineEditCommonDBPwd));
    m_lineEditCommonDBPwd->setEchoMode(QLineEdit::Password);
    database.field(NAMED(m_labelCommonDBServerIP),
                   "DataBase Server IP:", NAMED(m_lineEditCommonDBServerIP));
    database.field(NAMED(m_labelCommonDBServerPort),
                   "DataBase Server Port:", NAMED(m_lineEditCommonDBServerPort));
    page.fill();
}

void CorePages::buildMts(FormBuilder& builder) {
    FormColumn page = scrolledColumn(builder, builder.create(nullptr, NAMED(MTSPage)));
    page.banner("widget_3", NAMED(m_labelMTSIntrodu), "Introduction:\nThis page will config MTS.");
    page.space(30);
    const Look label = atLeast(90, 20);
    const Look edit = fixedAtLeast(130, 20);
    page.setLooks({label, edit});
    page.group(NAMED(m_groupBoxMTSID), "MTS ID")
        .field(NAMED(m_labelMTSID), "MTS ID:", NAMED(m_lineEditMTSID));
    page.space(10);

    FormColumn packets = page.group(NAMED(m_groupBoxMTSRTPPacketSize), "MTS Packet Size");
    packets.field(NAMED(m_labelMTSRTPPacketSize),
                  "RTP Packet Size:", NAMED(m_lineEditMTSRTPPacketSize));
    packets.row()
        .add(NAMED(m_labelMTSProtocal), "RTP Protocal:", label)
        .add(NAMED(m_comBoxMTSRtpProtocol), nullptr, atLeast(130, 18))
        .add(NAMED(m_labelMTSDomainProtocal), "Domain RTP Protocal:", label)
        .add(NAMED(m_comBoxMTSDomainRtpProtocol), nullptr, fixedAtLeast(130, 18))
        .fill();
    page.space(10);
    page.group(NAMED(m_groupBoxMTSCapcity), "MTS Capacity")
        .field(NAMED(m_labelMTSCapcity), "Capacity:", NAMED(m_lineEditMTSCapcity));
    page.space(10);
    page.group(NAMED(m_groupBoxMTSPortRange), "MTS Port Range",
               Look{.vertical = QSizePolicy::Fixed})
        .row()
        .add(NAMED(m_lineEditMTSRTPPortFrom))
        .add(NAMED(m_labelMTSHint), "->")
        .add(NAMED(m_lineEditMTSRTPPortTo))
        .fill();

    FormColumn addresses = page.group(NAMED(m_groupBoxMTSIPAddr), "", Look{.max = {562, 120}});
    addAddresses(addresses, {"first IP:", "MTS IP:", "MTS Port:"},
                 {{NAMED(m_labelMTSIP1), NAMED(m_lineEditMTSAddr1), NAMED(m_labelMTSPort1),
                   NAMED(m_lineEditMTSPort1)},
                  {NAMED(m_labelMTSIP2), NAMED(m_lineEditMTSAddr2), NAMED(m_labelMTSPort2),
                   NAMED(m_lineEditMTSPort2)},
                  {NAMED(m_labelMTSIP3), NAMED(m_lineEditMTSAddr3), NAMED(m_labelMTSPort3),
                   NAMED(m_lineEditMTSPort3)},
                  {NAMED(m_labelMTSIP4), NAMED(m_lineEditMTSAddr4), NAMED(m_labelMTSPort4),
                   NAMED(m_lineEditMTSPort4)}});
    page.fill();
    page.startRow(NAMED(m_checkBoxMTSStart), "&Start");
    page.space(20);
}

void CorePages::buildSs(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(SSPage)));
    page.banner("widget_4", NAMED(m_labelSSIntrodu), "");
    page.space(30);
    const Look edit = atLeast(130, 20);
    const Look choice = atLeast(130, 18);
    page.group(NAMED(m_groupBoxSSID), "GroupBox")
        .row()
        .add(NAMED(m_labelSSID), "TextLabel")
        .add(NAMED(m_lineEditSSID), nullptr, edit)
        .fill();
    page.space(20);

    FormColumn listen = page.group(NAMED(m_groupBoxSSListenInfo), "GroupBox");
    listen.row()
        .add(NAMED(m_labelSSPortRange), "TextLabel")
        .add(NAMED(m_lineEditSSPortFrom), nullptr, edit)
        .add(NAMED(m_labelSSHint), "TextLabel")
        .add(NAMED(m_lineEditSSPortTo), nullptr, edit)
        .fill();
    listen.row()
        .add(NAMED(m_labelTimeLen), "TextLabel")
        .add(NAMED(m_lineEditSSRcdTimeLen), nullptr, edit)
        .add(NAMED(m_labelSSUnit), "TextLabel")
        .fill();
    listen.row()
        .add(NAMED(m_labelSSProtocal), "TextLabel")
        .add(NAMED(m_comboBoxSSProtocal), nullptr, choice)
        .add(NAMED(m_labelSSDomainProtocal), "TextLabel")
        .add(NAMED(m_comboBoxSSDomainProtocal), nullptr, choice)
        .fill();

    FormColumn addresses =
        page.group(NAMED(m_groupBoxSSIP), "", Look{.min = {0, 120}, .max = {572, 120}});
    addresses.layout()->setSpacing(3);
    addAddresses(addresses, {"TextLabel", "TextLabel", "TextLabel"},
                 {{NAMED(m_labelSSIP1), NAMED(m_lineEditSSAddr1), NAMED(m_labelSSPort1),
                   NAMED(m_lineEditSSPort1)},
                  {NAMED(m_labelSSIP2), NAMED(m_lineEditSSAddr2), NAMED(m_labelSSPort2),
                   NAMED(m_lineEditSSPort2)},
                  {NAMED(m_labelSSIP3), NAMED(m_lineEditSSAddr3), NAMED(m_labelSSPort3),
                   NAMED(m_lineEditSSPort3)},
                  {NAMED(m_labelSSIP4), NAMED(m_lineEditSSAddr4), NAMED(m_labelSSPort4),
                   NAMED(m_lineEditSSPort4)}});
    page.fill(97);
    page.startRow(NAMED(m_checkBoxSSStart), "CheckBox");
    page.space(20);
}

void CorePages::translateProtocols() {
    for (QComboBox* box : {m_comBoxMTSRtpProtocol, m_comBoxMTSDomainRtpProtocol}) {
        box->clear();
        QStringList items;
        for (const char* item : {"AUTO", "RTSP", "NVTP", "UDP"})
            items << QCoreApplication::translate("QMainDialog", item);
        box->insertItems(0, items);
    }
}
