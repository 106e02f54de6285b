#pragma once

#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

#include "cfgclient/mainwindow/form/FormBuilder.h"

// The pages that the finished window offers, SGS and the three QRT modules, with the time
// service's and the FTP server's.
struct LivePageForms {
    QWidget* NtpPage;
    QLabel* m_labelNTPIntrodu;
    QGroupBox* m_groupBoxNTP;
    QRadioButton *m_rdNTPServer, *m_rdNTPClient, *m_rdDisable;
    QLabel *m_txNTPServerAdd, *m_txNTPSyncInterval, *m_txHours;
    QLineEdit *m_edNTPServerAdd, *m_edNTPSyncInterval;

    QWidget* FtpPage;
    QLabel* m_labelFTPIntrodu;
    QGroupBox* m_groupBoxFTPConfig;
    QLabel *m_txAlarmpicPath, *m_txTagVideoPath, *m_txFinancePath;
    QLineEdit *m_edAlarmpicPath, *m_edTagVideoPath, *m_edFinancePath;

    QWidget* SgsPage;
    QGroupBox* groupBox;
    QLabel *label, *label_2, *label_6;
    QLineEdit *m_editSGSIp, *m_editSGSInnerIp, *m_editSGSLocalPath;
    QPushButton* m_btnSGSGetDir;

    QWidget* QrtDmsPage;
    QGroupBox* groupBox_2;
    QLabel *label_3, *m_editQrtDmsPort;
    QLineEdit *m_editQrtDmsDevIp, *m_editQrtDmsClientIp;

    QWidget* QrtWebPage;
    QGroupBox* groupBox_3;
    QLabel *SqlURL, *m_editQrtDmsPort_3, *m_editQrtDmsPort_5, *m_editQrtDmsPort_7,
        *m_editQrtDmsPort_9, *m_editQrtDmsPort_11, *m_editQrtDmsPort_12;
    QLineEdit *m_editQrtWebUrl, *m_editQrtWebInAddr, *m_editQrtWebOutAddr, *m_editQrtServerPath,
        *m_editQrtWebVisitPath, *m_editQrtDelPath, *m_editQrtWebMessagePath;

    QWidget* FTS;
    QGroupBox* groupBox_4;
    QLabel *label_4, *label_5;
    QLineEdit *m_editQrtFTSIp, *m_editQrtFtsLocalPath;
    QPushButton* m_btnQrtGetDir;

    void buildNtp(FormBuilder& builder);
    void buildFtp(FormBuilder& builder);
    void buildSgs(FormBuilder& builder);
    void buildQrtDms(FormBuilder& builder);
    void buildQrtWeb(FormBuilder& builder);
    void buildFts(FormBuilder& builder);
};
