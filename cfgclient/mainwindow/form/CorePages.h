#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>

#include "cfgclient/mainwindow/form/FormBuilder.h"

// The pages of the DMS, CMS, MTS and SS modules.
struct CorePages {
    QWidget* DMSPage;
    QLabel* m_labelDMSIntrodu;
    QGroupBox *m_groupBoxMDSID, *m_groupBoxIVS, *m_groupBoxDMZAddr;
    QLabel *m_labelDMSID, *m_labelIVSPath;
    QLineEdit *m_lineEditDMSID, *m_lineEditPath;
    QCheckBox *m_checkBoxIVSEnable, *m_checkBoxDMSStart;
    QLabel *m_labelIP1, *m_labelIP2, *m_labelIP3, *m_labelIP4;
    QLabel *m_labelDMSPort1, *m_labelDMSPort2, *m_labelDMSPort3, *m_labelDMSPort4;
    QLineEdit *m_lineEditDMSAddr1, *m_lineEditDMSAddr2, *m_lineEditDMSAddr3, *m_lineEditDMSAddr4;
    QLineEdit *m_lineEditDMSPort1, *m_lineEditDMSPort2, *m_lineEditDMSPort3, *m_lineEditDMSPort4;

    QWidget* CMSPage;
    QLabel* m_labelCMSIntrodu;
    QGroupBox *m_groupBoxRegisterMethod, *m_groupBoxIsCommon, *m_groupBoxCommonDBInfo;
    QLabel *m_labelRegisterMethod, *m_labelCommonDBType, *m_labelCommonDBName, *m_labelCommonDBUser,
        *m_labelCommonDBPwd, *m_labelCommonDBServerIP, *m_labelCommonDBServerPort;
    QComboBox *m_comboBoxRegisterMethod, *m_comboBoxCommonDBType;
    QCheckBox* m_checkBoxIsCommon;
    QLineEdit *m_lineEditCommonDBName, *m_lineEditCommonDBUser, *m_lineEditCommonDBPwd,
        *m_lineEditCommonDBServerIP, *m_lineEditCommonDBServerPort;

    QWidget* MTSPage;
    QLabel* m_labelMTSIntrodu;
    QGroupBox *m_groupBoxMTSID, *m_groupBoxMTSRTPPacketSize, *m_groupBoxMTSCapcity,
        *m_groupBoxMTSPortRange, *m_groupBoxMTSIPAddr;
    QLabel *m_labelMTSID, *m_labelMTSRTPPacketSize, *m_labelMTSProtocal, *m_labelMTSDomainProtocal,
        *m_labelMTSCapcity, *m_labelMTSHint;
    QLineEdit *m_lineEditMTSID, *m_lineEditMTSRTPPacketSize, *m_lineEditMTSCapcity,
        *m_lineEditMTSRTPPortFrom, *m_lineEditMTSRTPPortTo;
    QComboBox *m_comBoxMTSRtpProtocol, *m_comBoxMTSDomainRtpProtocol;
    QCheckBox* m_checkBoxMTSStart;
    QLabel *m_labelMTSIP1, *m_labelMTSIP2, *m_labelMTSIP3, *m_labelMTSIP4;
    QLabel *m_labelMTSPort1, *m_labelMTSPort2, *m_labelMTSPort3, *m_labelMTSPort4;
    QLineEdit *m_lineEditMTSAddr1, *m_lineEditMTSAddr2, *m_lineEditMTSAddr3, *m_lineEditMTSAddr4;
    QLineEdit *m_lineEditMTSPort1, *m_lineEditMTSPort2, *m_lineEditMTSPort3, *m_lineEditMTSPort4;

    QWidget* SSPage;
    QLabel* m_labelSSIntrodu;
    QGroupBox *m_groupBoxSSID, *m_groupBoxSSListenInfo, *m_groupBoxSSIP;
    QLabel *m_labelSSID, *m_labelSSPortRange, *m_labelSSHint, *m_labelTimeLen, *m_labelSSUnit,
        *m_labelSSProtocal, *m_labelSSDomainProtocal;
    QLineEdit *m_lineEditSSID, *m_lineEditSSPortFrom, *m_lineEditSSPortTo, *m_lineEditSSRcdTimeLen;
    QComboBox *m_comboBoxSSProtocal, *m_comboBoxSSDomainProtocal;
    QCheckBox* m_checkBoxSSStart;
    QLabel *m_labelSSIP1, *m_labelSSIP2, *m_labelSSIP3, *m_labelSSIP4;
    QLabel *m_labelSSPort1, *m_labelSSPort2, *m_labelSSPort3, *m_labelSSPort4;
    QLineEdit *m_lineEditSSAddr1, *m_lineEditSSAddr2, *m_lineEditSSAddr3, *m_lineEditSSAddr4;
    QLineEdit *m_lineEditSSPort1, *m_lineEditSSPort2, *m_lineEditSSPort3, *m_lineEditSSPort4;

    void buildDms(FormBuilder& builder);
    void buildCms(FormBuilder& builder);
    void buildMts(FormBuilder& builder);
    void buildSs(FormBuilder& builder);

    // The two protocol choices of the MTS page; their items are texts of the form.
    void translateProtocols();
};
