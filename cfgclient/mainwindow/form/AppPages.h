#pragma once

#include <QCheckBox>
#include <QLineEdit>

#include "cfgclient/mainwindow/form/FormBuilder.h"

// The pages of the application modules: mail, SMS, SS and matrix, snapshots.
struct AppPages {
    QWidget* APPMailPage;
    QLabel *m_labelAPPMailIntrodu, *m_labelAPPMailID, *m_labelAppMailSenderAddr,
        *m_labelAPPMailSMTP, *m_labelAPPMailPort, *m_labelAPPMailUserName, *m_labelAPPMailPWD,
        *m_labelAPPMailSameInter;
    QGroupBox *m_groupBoxAPPMailID, *m_groupBoxAPPMailConfig;
    QLineEdit *m_lineEditAPPMailID, *m_lineEditAPPMailSenderAddr, *m_lineEditMailSMTP,
        *m_lineEditAPPMailPort, *m_lineEditAPPMailUserName, *m_lineEditAPPMailPWD,
        *m_lineEditAPPMailSameInter;
    QCheckBox* m_checkBoxAPPMailStart;

    QWidget* APPSMSPage;
    QLabel *m_labelAPPSMSIntrodu, *m_labelAPPSMSID, *m_labelAppSMSSN, *m_labelAPPSMSCom,
        *m_labelAPPSMSCOMProtocal, *m_labelAPPSMSLimitHour, *m_labelAPPSMSLimitDay,
        *m_labelAPPSMSSameInter;
    QGroupBox *m_groupBoxAPPSMSID, *m_groupBoxAPPSMSConfig;
    QLineEdit *m_lineEditAPPSMSID, *m_lineEditAPPSMSSN, *m_lineEditAPPSMSCom,
        *m_lineEditAPPSMSCOMProtocal, *m_lineEditAPPSMSLimitHour, *m_lineEditAPPSMSLimitDay,
        *m_lineEditAPPSMSSameInter;
    QCheckBox* m_checkBoxAPPSMSStart;

    QWidget* APPSS_APPMartrix;
    QLabel *m_labelAPPSSMatrixIntrodu, *m_labelAPPSSID, *m_labelAPPMatrixID;
    QGroupBox *m_groupBoxAPPSSID, *m_groupBoxAPPMatrixID;
    QLineEdit *m_lineEditAPPSSID, *m_lineEditAPPMatrixID;
    QCheckBox *m_checkBoxAPPSSStart, *m_checkBoxAPPMatrixStart;

    QWidget* SNAPPage;
    QLabel *m_labelSnapIntrodu, *m_labelSnapID, *m_labelSnapUserName, *m_labelSnapPwd;
    QGroupBox *m_groupBoxSnapID, *m_groupBoxSnapInfo;
    QLineEdit *m_lineEditSnapID, *m_lineEditSnapUserName, *m_lineEditSnapPwd;
    QCheckBox* m_checkBoxSnapStart;

    void buildMail(FormBuilder& builder);
    void buildSms(FormBuilder& builder);
    void buildSsMatrix(FormBuilder& builder);
    void buildSnapshot(FormBuilder& builder);
};
