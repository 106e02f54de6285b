#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>

#include "cfgclient/mainwindow/form/FormBuilder.h"

// The pages of the ARS, ADS, ASC and PES modules.
struct AccessPages {
    QWidget* ARSPage;
    QLabel *m_labelARSIntrodu, *m_labelARSID, *m_labelARSListenAddr, *m_labelARSListenPort,
        *m_labelARSStreamType, *m_labelARSListenAddr0, *m_labelARSListenAddr1,
        *m_labelARSListenAddr2, *m_labelARSListenAddr3;
    QGroupBox *m_groupBoxARSID, *m_groupBoxARSConfig, *m_groupBoxARSAddr;
    QLineEdit *m_lineEditARSID, *m_lineEditARSListenAddr, *m_lineEditARSListenPort,
        *m_lineEditARSListenAddr0, *m_lineEditARSListenAddr1, *m_lineEditARSListenAddr2,
        *m_lineEditARSListenAddr3;
    QComboBox* m_comboBoxStreamType;
    QCheckBox* m_checkBoxARStart;

    QWidget* ADSPage;
    QLabel *m_labelADSIntrodu, *m_labelADSID, *m_labelADSQuenSize, *m_labelADSIP1, *m_labelADSPort1,
        *m_labelADSIP2, *m_labelADSPort2, *m_labelADSIP3, *m_labelADSPort3, *m_labelADSIP4,
        *m_labelADSPort4;
    QGroupBox *m_groupBoxADSID, *m_groupBoxADSConfig, *m_groupBoxADSAddr;
    QLineEdit *m_lineEditADSID, *m_lineEditADSQuenSize, *m_lineEditADSAddr1, *m_lineEditADSPort1,
        *m_lineEditADSAddr2, *m_lineEditADSPort2, *m_lineEditADSAddr3, *m_lineEditADSPort3,
        *m_lineEditADSAddr4, *m_lineEditADSPort4;
    QCheckBox* m_checkBoxADStart;

    QWidget* ASCPage;
    QLabel *m_labelASCIntrodu, *m_labelASCID, *m_labelASCCapacity, *m_labelASCListenIP,
        *m_labelASCListenPort, *m_labelASCIP1, *m_labelASCPort1, *m_labelASCIP2, *m_labelASCPort2,
        *m_labelASCIP3, *m_labelASCPort3, *m_labelASCIP4, *m_labelASCPort4;
    QGroupBox *m_groupBoxASCID, *m_groupBoxASCConfig, *m_groupBoxASCAddr;
    QLineEdit *m_lineEditASCID, *m_lineEditASCCapacity, *m_lineEditASCListenIP,
        *m_lineEditASCListenPort, *m_lineEditASCIP1, *m_lineEditASCPort1, *m_lineEditASCIP2,
        *m_lineEditASCPort2, *m_lineEditASCIP3, *m_lineEditASCPort3, *m_lineEditASCIP4,
        *m_lineEditASCPort4;
    QCheckBox* m_checkBoxASCStart;

    QWidget* PESPage;
    QLabel *m_labelPESIntrodu, *m_labelPESID, *m_labelPESCapacity, *m_labelPESListenIP,
        *m_labelPESListenPort, *m_labelPESIP1, *m_labelPESPort1, *m_labelPESIP2, *m_labelPESPort2,
        *m_labelPESIP3, *m_labelPESPort3, *m_labelPESIP4, *m_labelPESPort4;
    QGroupBox *m_groupBoxPESID, *m_groupBoxPESConfig, *m_groupBoxPESAddr;
    QLineEdit *m_lineEditPESID, *m_lineEditPESCapacity, *m_lineEditPESListenIP,
        *m_lineEditPESListenPort, *m_lineEditPESIP1, *m_lineEditPESPort1, *m_lineEditPESIP2,
        *m_lineEditPESPort2, *m_lineEditPESIP3, *m_lineEditPESPort3, *m_lineEditPESIP4,
        *m_lineEditPESPort4;
    QCheckBox* m_checkBoxPESStart;

    void buildArs(FormBuilder& builder);
    void buildAds(FormBuilder& builder);
    void buildAsc(FormBuilder& builder);
    void buildPes(FormBuilder& builder);
};
