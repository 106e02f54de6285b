#include "cfgclient/mainwindow/form/AccessPages.h"

namespace {

const Look kLabel = atLeast(90, 20).across(QSizePolicy::Fixed);
const Look kEdit = fixedAtLeast(130, 20);
const Look kChoice = fixedAtLeast(130, 18);

// An address and its port that share the width of the page.
void looseAddressRow(FormColumn& group, QLabel*& ipLabel, const char* ipLabelName,
                     const char* ipText, QLineEdit*& ip, const char* ipName, QLabel*& portLabel,
                     const char* portLabelName, const char* portText, QLineEdit*& port,
                     const char* portName) {
    group.row()
        .add(ipLabel, ipLabelName, ipText, {}, 1)
        .add(ip, ipName, nullptr, {}, 2)
        .fill()
        .add(portLabel, portLabelName, portText, {}, 1)
        .add(port, portName, nullptr, {}, 1);
}

}  // namespace

void AccessPages::buildArs(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(ARSPage)));
    page.setLooks({kLabel, kEdit, kChoice});
    page.banner("widget_5", NAMED(m_labelARSIntrodu), "");
    page.space(30);
    page.group(NAMED(m_groupBoxARSID), "GroupBox")
        .field(NAMED(m_labelARSID), "TextLabel", NAMED(m_lineEditARSID));
    page.space(20);
    FormColumn settings = page.group(NAMED(m_groupBoxARSConfig), "GroupBox");
    settings.row()
        .field(NAMED(m_labelARSListenAddr), "TextLabel", NAMED(m_lineEditARSListenAddr))
        .field(NAMED(m_labelARSListenPort), "TextLabel", NAMED(m_lineEditARSListenPort))
        .fill();
    settings.field(NAMED(m_labelARSStreamType), "TextLabel", NAMED(m_comboBoxStreamType));
    FormColumn addresses =
        page.group(NAMED(m_groupBoxARSAddr), "",
                   Look{.horizontal = QSizePolicy::Fixed, .vertical = QSizePolicy::Fixed});
    addresses.layout()->setSpacing(3);
    addressRow(addresses, NAMED(m_labelARSListenAddr0), "TextLabel",
               NAMED(m_lineEditARSListenAddr0), NAMED(m_labelARSListenAddr1), "TextLabel",
               NAMED(m_lineEditARSListenAddr1));
    addressRow(addresses, NAMED(m_labelARSListenAddr2), "TextLabel",
               NAMED(m_lineEditARSListenAddr2), NAMED(m_labelARSListenAddr3), "TextLabel",
               NAMED(m_lineEditARSListenAddr3));
    page.fill(40, 2);
    page.startRow(NAMED(m_checkBoxARStart), "CheckBox");
    page.space(20);
}

void AccessPages::buildAds(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(ADSPage)));
    page.setLooks({kLabel, kEdit, kChoice});
    page.banner("widget_6", NAMED(m_labelADSIntrodu), "Introduction:\nThis page will config ADS.");
    page.space(30);
    page.group(NAMED(m_groupBoxADSID), "ADS &ID")
        .field(NAMED(m_labelADSID), "ADS ID     :", NAMED(m_lineEditADSID));
    page.space(20);
    page.group(NAMED(m_groupBoxADSConfig), "ADS Config")
        .field(NAMED(m_labelADSQuenSize), "Queue Size :", NAMED(m_lineEditADSQuenSize));
    FormColumn addresses = page.group(NAMED(m_groupBoxADSAddr), "ADS Addr", exactly(582, 125));
    addresses.layout()->setSpacing(3);
    addressRow(addresses, NAMED(m_labelADSIP1), "first IP:", NAMED(m_lineEditADSAddr1),
               NAMED(m_labelADSPort1), "ADS Port:", NAMED(m_lineEditADSPort1));
    addressRow(addresses, NAMED(m_labelADSIP2), "ADS IP:", NAMED(m_lineEditADSAddr2),
               NAMED(m_labelADSPort2), "ADS Port:", NAMED(m_lineEditADSPort2));
    addressRow(addresses, NAMED(m_labelADSIP3), "ADS IP:", NAMED(m_lineEditADSAddr3),
               NAMED(m_labelADSPort3), "ADS Port:", NAMED(m_lineEditADSPort3));
    addressRow(addresses, NAMED(m_labelADSIP4), "ADS IP:", NAMED(m_lineEditADSAddr4),
               NAMED(m_labelADSPort4), "ADS Port:", NAMED(m_lineEditADSPort4));
    page.fill();
    page.startRow(NAMED(m_checkBoxADStart), "&Start");
    page.space(20);
}

void AccessPages::buildAsc(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(ASCPage)));
    page.setLooks({kLabel, kEdit, kChoice});
    page.banner("widget_7", NAMED(m_labelASCIntrodu), "Introduction:\nThis page will config ASC.");
    page.space(5);
    page.group(NAMED(m_groupBoxASCID), "&ASC ID")
        .field(NAMED(m_labelASCID), "ASC ID:", NAMED(m_lineEditASCID));
    page.space(15);
    FormColumn settings = page.group(NAMED(m_groupBoxASCConfig), "&ASC Config");
    settings.field(NAMED(m_labelASCCapacity), "ASC Capactiy:", NAMED(m_lineEditASCCapacity));
    settings.row()
        .field(NAMED(m_labelASCListenIP), "Listen IP   :", NAMED(m_lineEditASCListenIP))
        .field(NAMED(m_labelASCListenPort), "Listen Port:", NAMED(m_lineEditASCListenPort))
        .fill();
    page.fill(13);
    FormColumn addresses = page.group(NAMED(m_groupBoxASCAddr), "&ASC Addr");
    looseAddressRow(addresses, NAMED(m_labelASCIP1), "ASC IP:", NAMED(m_lineEditASCIP1),
                    NAMED(m_labelASCPort1), "ASC Port:", NAMED(m_lineEditASCPort1));
    looseAddressRow(addresses, NAMED(m_labelASCIP2), "ASC IP:", NAMED(m_lineEditASCIP2),
                    NAMED(m_labelASCPort2), "ASC Port:", NAMED(m_lineEditASCPort2));
    looseAddressRow(addresses, NAMED(m_labelASCIP3), "ASC IP:", NAMED(m_lineEditASCIP3),
                    NAMED(m_labelASCPort3), "ASC Port:", NAMED(m_lineEditASCPort3));
    looseAddressRow(addresses, NAMED(m_labelASCIP4), "ASC IP:", NAMED(m_lineEditASCIP4),
                    NAMED(m_labelASCPort4), "ASC Port:", NAMED(m_lineEditASCPort4));
    page.fill(13);
    page.startRow(NAMED(m_checkBoxASCStart), "&Start");
    page.space(20);
}

void AccessPages::buildPes(FormBuilder& builder) {
    FormColumn page = placedColumn(builder, builder.create(nullptr, NAMED(PESPage)),
                                   "layoutWidget_2", {10, 10, 561, 551});
    page.setLooks({kLabel, kEdit, kChoice});
    page.banner("widget_18", NAMED(m_labelPESIntrodu), "Introduction:\nThis page will config PES.");
    page.space(30);
    page.group(NAMED(m_groupBoxPESID), "PES ID")
        .field(NAMED(m_labelPESID), "PES ID:", NAMED(m_lineEditPESID));
    page.space(20);
    FormColumn settings = page.group(NAMED(m_groupBoxPESConfig), "&PES Config");
    settings.field(NAMED(m_labelPESCapacity), "PES Capactiy:", NAMED(m_lineEditPESCapacity));
    settings.row()
        .field(NAMED(m_labelPESListenIP), "Listen IP   :", NAMED(m_lineEditPESListenIP))
        .field(NAMED(m_labelPESListenPort), "Listen Port:", NAMED(m_lineEditPESListenPort))
        .fill();
    page.fill(13);
    FormColumn addresses = page.group(NAMED(m_groupBoxPESAddr), "PES Addr");
    looseAddressRow(addresses, NAMED(m_labelPESIP1), "PES IP:", NAMED(m_lineEditPESIP1),
                    NAMED(m_labelPESPort1), "PES Port:", NAMED(m_lineEditPESPort1));
    looseAddressRow(addresses, NAMED(m_labelPESIP2), "PES IP:", NAMED(m_lineEditPESIP2),
                    NAMED(m_labelPESPort2), "PES Port:", NAMED(m_lineEditPESPort2));
    looseAddressRow(addresses, NAMED(m_labelPESIP3), "PES IP:", NAMED(m_lineEditPESIP3),
                    NAMED(m_labelPESPort3), "PES Port:", NAMED(m_lineEditPESPort3));
    looseAddressRow(addresses, NAMED(m_labelPESIP4), "PES IP:", NAMED(m_lineEditPESIP4),
                    NAMED(m_labelPESPort4), "PES Port:", NAMED(m_lineEditPESPort4));
    page.fill(13);
    page.startRow(NAMED(m_checkBoxPESStart), "&Enable");
    page.space(20);
}
