#include "cfgclient/mainwindow/form/AppPages.h"

void AppPages::buildMail(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(APPMailPage)));
    page.banner("widget_8", NAMED(m_labelAPPMailIntrodu),
                "Introduction:\nThis page will config Mail.");
    const Look label = atLeast(150, 20).across(QSizePolicy::Fixed);
    const Look edit = fixedAtLeast(180, 20);
    page.setLooks({label, edit});

    page.fill(30);
    page.group(NAMED(m_groupBoxAPPMailID), "&APP ID")
        .field(NAMED(m_labelAPPMailID), "ID:", NAMED(m_lineEditAPPMailID));
    page.fill(20);
    FormColumn settings = page.group(NAMED(m_groupBoxAPPMailConfig), "&APP Config");
    settings.field(NAMED(m_labelAppMailSenderAddr),
                   "Sender Addr   :", NAMED(m_lineEditAPPMailSenderAddr));
    settings.field(NAMED(m_labelAPPMailSMTP), "SMTP          :", NAMED(m_lineEditMailSMTP));
    settings.field(NAMED(m_labelAPPMailPort), "Port          :", NAMED(m_lineEditAPPMailPort));
    settings.field(NAMED(m_labelAPPMailUserName),
                   "User Name     :", NAMED(m_lineEditAPPMailUserName));
    settings.field(NAMED(m_labelAPPMailPWD), "Password      :", NAMED(m_lineEditAPPMailPWD));
    settings.field(NAMED(m_labelAPPMailSameInter),
                   "Same Interval :", NAMED(m_lineEditAPPMailSameInter));
    page.fill(18);
    page.startRow(NAMED(m_checkBoxAPPMailStart), "&Start");
    page.fill(20);
    m_lineEditAPPMailPWD->setEchoMode(QLineEdit::Password);
}

void AppPages::buildSms(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(APPSMSPage)));
    page.banner("widget_9", NAMED(m_labelAPPSMSIntrodu), "");
    const Look label = atLeast(150, 20).across(QSizePolicy::Fixed);
    const Look edit = fixedAtLeast(180, 20);
    page.setLooks({label, edit});

    page.space(30);
    page.group(NAMED(m_groupBoxAPPSMSID), "GroupBox")
        .field(NAMED(m_labelAPPSMSID), "TextLabel", NAMED(m_lineEditAPPSMSID));
    page.space(20);
    FormColumn settings = page.group(NAMED(m_groupBoxAPPSMSConfig), "GroupBox");
    settings.field(NAMED(m_labelAppSMSSN), "TextLabel", NAMED(m_lineEditAPPSMSSN));
    settings.field(NAMED(m_labelAPPSMSCom), "TextLabel", NAMED(m_lineEditAPPSMSCom));
    settings.field(NAMED(m_labelAPPSMSCOMProtocal), "TextLabel",
                   NAMED(m_lineEditAPPSMSCOMProtocal));
    settings.field(NAMED(m_labelAPPSMSLimitHour), "TextLabel", NAMED(m_lineEditAPPSMSLimitHour));
    settings.field(NAMED(m_labelAPPSMSLimitDay), "TextLabel", NAMED(m_lineEditAPPSMSLimitDay));
    settings.field(NAMED(m_labelAPPSMSSameInter), "TextLabel", NAMED(m_lineEditAPPSMSSameInter));
    page.fill(18);
    page.startRow(NAMED(m_checkBoxAPPSMSStart), "CheckBox");
    page.space(20);
}

void AppPages::buildSsMatrix(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(APPSS_APPMartrix)));
    page.banner("widget_10", NAMED(m_labelAPPSSMatrixIntrodu), "");
    const Look label = atLeast(100, 20).across(QSizePolicy::Fixed);
    const Look edit = fixedAtLeast(130, 20);
    page.setLooks({label, edit});

    page.fill(30);
    page.group(NAMED(m_groupBoxAPPSSID), "GroupBox")
        .row()
        .field(NAMED(m_labelAPPSSID), "TextLabel", NAMED(m_lineEditAPPSSID))
        .add(NAMED(m_checkBoxAPPSSStart), "CheckBox")
        .fill();
    page.space(20);
    page.group(NAMED(m_groupBoxAPPMatrixID), "GroupBox")
        .row()
        .field(NAMED(m_labelAPPMatrixID), "TextLabel", NAMED(m_lineEditAPPMatrixID))
        .add(NAMED(m_checkBoxAPPMatrixStart), "CheckBox")
        .fill();
    page.fill(17, 2);
}

void AppPages::buildSnapshot(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(SNAPPage)));
    page.banner("widget_16", NAMED(m_labelSnapIntrodu), "");
    const Look label = atLeast(90, 20).across(QSizePolicy::Fixed);
    const Look edit = fixedAtLeast(130, 20);
    page.setLooks({label, edit});

    page.space(30);
    page.group(NAMED(m_groupBoxSnapID), "GroupBox")
        .field(NAMED(m_labelSnapID), "TextLabel", NAMED(m_lineEditSnapID));
    page.space(20);
    page.group(NAMED(m_groupBoxSnapInfo), "GroupBox")
        .row()
        .field(NAMED(m_labelSnapUserName), "TextLabel", NAMED(m_lineEditSnapUserName))
        .field(NAMED(m_labelSnapPwd), "TextLabel", NAMED(m_lineEditSnapPwd))
        .fill();
    page.fill(97);
    page.startRow(NAMED(m_checkBoxSnapStart), "CheckBox");
    page.space(20);
    m_lineEditSnapPwd->setEchoMode(QLineEdit::Password);
}
