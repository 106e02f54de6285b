#include "cfgclient/mainwindow/form/AccessPages.h"

namespace {

const Look kLabel = atLeast(90, 20).across(QSizePolicy::Fixed);
const Look kEdit = fixedAtLeast(130, 20);
const Look kChoice = fixedAtLeast(130, 18);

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
    addAddresses(addresses, {"TextLabel", "TextLabel", "TextLabel"},
                 {{NAMED(m_labelARSListenAddr0), NAMED(m_lineEditARSListenAddr0),
                   NAMED(m_labelARSListenAddr1), NAMED(m_lineEditARSListenAddr1)},
                  {NAMED(m_labelARSListenAddr2), NAMED(m_lineEditARSListenAddr2),
                   NAMED(m_labelARSListenAddr3), NAMED(m_lineEditARSListenAddr3)}});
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
    addAddresses(addresses, {"first IP:", "ADS IP:", "ADS Port:"},
                 {{NAMED(m_labelADSIP1), NAMED(m_lineEditADSAddr1), NAMED(m_labelADSPort1),
                   NAMED(m_lineEditADSPort1)},
                  {NAMED(m_labelADSIP2), NAMED(m_lineEditADSAddr2), NAMED(m_labelADSPort2),
                   NAMED(m_lineEditADSPort2)},
                  {NAMED(m_labelADSIP3), NAMED(m_lineEditADSAddr3), NAMED(m_labelADSPort3),
                   NAMED(m_lineEditADSPort3)},
                  {NAMED(m_labelADSIP4), NAMED(m_lineEditADSAddr4), NAMED(m_labelADSPort4),
                   NAMED(m_lineEditADSPort4)}});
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
    addLooseAddresses(addresses, {"ASC IP:", "ASC IP:", "ASC Port:"},
                      {{NAMED(m_labelASCIP1), NAMED(m_lineEditASCIP1), NAMED(m_labelASCPort1),
                        NAMED(m_lineEditASCPort1)},
                       {NAMED(m_labelASCIP2), NAMED(m_lineEditASCIP2), NAMED(m_labelASCPort2),
                        NAMED(m_lineEditASCPort2)},
                       {NAMED(m_labelASCIP3), NAMED(m_lineEditASCIP3), NAMED(m_labelASCPort3),
                        NAMED(m_lineEditASCPort3)},
                       {NAMED(m_labelASCIP4), NAMED(m_lineEditASCIP4), NAMED(m_labelASCPort4),
                        NAMED(m_lineEditASCPort4)}});
    page.fill(13);
    page.startRow(NAMED(m_checkBoxASCStart), "&Start");
    page.space(20);
}

void AccessPages::buildPes(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(PESPage)));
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
    addLooseAddresses(addresses, {"PES IP:", "PES IP:", "PES Port:"},
                      {{NAMED(m_labelPESIP1), NAMED(m_lineEditPESIP1), NAMED(m_labelPESPort1),
                        NAMED(m_lineEditPESPort1)},
                       {NAMED(m_labelPESIP2), NAMED(m_lineEditPESIP2), NAMED(m_labelPESPort2),
                        NAMED(m_lineEditPESPort2)},
                       {NAMED(m_labelPESIP3), NAMED(m_lineEditPESIP3), NAMED(m_labelPESPort3),
                        NAMED(m_lineEditPESPort3)},
                       {NAMED(m_labelPESIP4), NAMED(m_lineEditPESIP4), NAMED(m_labelPESPort4),
                        NAMED(m_lineEditPESPort4)}});
    page.fill(13);
    page.startRow(NAMED(m_checkBoxPESStart), "&Enable");
    page.space(20);
}
