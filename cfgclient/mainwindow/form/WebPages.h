#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>

#include "cfgclient/mainwindow/form/FormBuilder.h"

// The pages of the web service, its map and the PCPS module.
struct WebPages {
    QWidget* WebPage;
    QLabel *m_labelWebServiceIntrodu, *m_labelPlatName, *m_labelExportResultNum, *m_labelWebIp,
        *m_labelWebPort, *m_labelIsSmallRes, *m_labelIconStyle;
    QGroupBox* m_groupBoxWebInfo;
    QLineEdit *m_lineEditPlatName, *m_lineEditExportResultNum, *m_lineEditWebIp, *m_lineEditWebPort;
    QCheckBox* m_checkBoxIsSmallRes;
    QComboBox* m_comboBoxIconStyle;

    QWidget* EMapPage;
    QLabel *m_labelEMapIntrodu, *m_labelMapUrl, *m_labelScalesLevel, *m_labelPointX, *m_labelPointY,
        *m_labelFindPathUrl, *m_labelOutNetIp, *m_labelGisMode, *m_labelGisEngine,
        *m_labelShowLevel, *m_labelShowLevelDes, *m_labeMinLevel, *m_labeMaxLevel;
    QGroupBox *m_groupBoxEmap, *m_groupBoxPoint;
    QLineEdit *m_lineEditMapUrl, *m_lineEditScalesLevel, *m_lineEditPointX, *m_lineEditPointY,
        *m_lineEditFindPathUrl, *m_lineEditOutNetIp, *m_lineEditShowLevel, *m_lineEditMinLevel,
        *m_lineEditMaxLevel;
    QComboBox *m_comboBoxGisMode, *m_comboBoxGisEngine;

    QWidget* PCPS;
    QLabel *m_labelPCPSIntrodu, *m_labelPCPSID, *m_labelPCPSListenAddr, *m_labelPCPSListenPort,
        *m_labelPCPSStreamType;
    QGroupBox *m_groupBoxPCPSID, *m_groupBoxPCPSConfig;
    QLineEdit *m_lineEditPCPSID, *m_lineEditPCPSListenAddr, *m_lineEditPCPSListenPort;
    QComboBox* m_comboBoxPCPSStreamType;
    QCheckBox* m_checkBoxPCPSStart;

    void buildWebService(FormBuilder& builder);
    void buildMap(FormBuilder& builder);
    void buildPcps(FormBuilder& builder);
};
