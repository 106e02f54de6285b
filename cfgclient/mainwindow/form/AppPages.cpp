#include "cfgclient/mainwindow/form/AppPages.h"

void AppPages::buildMail(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(APPMailPage)));
    page.banner("widget_8", NAMED(m_labelAPPMailIntrodu),
                "Introduction:\nThis page will config Mail.");
    const Look label = atLeast(150, 20).across(QSizePolicy::Fixed);
    const Look edit = fixedAtLeast(180, 20);

    page.fill(30);
    page.group(NAMED(m_groupBoxAPPMailID), "&APP ID")
        .row()
        .add(NAMED(m_labelAPPMailID), "ID:", label)
        .add(NAMED(m_lineEditAPPMailID), nullptr, edit)
        .fill();
    page.fill(20);
    FormColumn settings = page.group(NAMED(m_groupBoxAPPMailConfig), "&APP Config");
    settings.row()
        .add(NAMED(m_labelAppMailSenderAddr), "Sender Addr   :", label)
        .add(NAMED(m_lineEditAPPMailSenderAddr), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPMailSMTP), "SMTP          :", label)
        .add(NAMED(m_lineEditMailSMTP), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPMailPort), "Port          :", label)
        .add(NAMED(m_lineEditAPPMailPort), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPMailUserName), "User Name     :", label)
        .add(NAMED(m_lineEditAPPMailUserName), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPMailPWD), "Password      :", label)
        .add(NAMED(m_lineEditAPPMailPWD), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPMailSameInter), "Same Interval :", label)
        .add(NAMED(m_lineEditAPPMailSameInter), nullptr, edit)
        .fill();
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

    page.space(30);
    page.group(NAMED(m_groupBoxAPPSMSID), "GroupBox")
        .row()
        .add(NAMED(m_labelAPPSMSID), "TextLabel", label)
        .add(NAMED(m_lineEditAPPSMSID), nullptr, edit)
        .fill();
    page.space(20);
    FormColumn settings = page.group(NAMED(m_groupBoxAPPSMSConfig), "GroupBox");
    settings.row()
        .add(NAMED(m_labelAppSMSSN), "TextLabel", label)
        .add(NAMED(m_lineEditAPPSMSSN), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPSMSCom), "TextLabel", label)
        .add(NAMED(m_lineEditAPPSMSCom), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPSMSCOMProtocal), "TextLabel", label)
        .add(NAMED(m_lineEditAPPSMSCOMProtocal), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPSMSLimitHour), "TextLabel", label)
        .add(NAMED(m_lineEditAPPSMSLimitHour), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPSMSLimitDay), "TextLabel", label)
        .add(NAMED(m_lineEditAPPSMSLimitDay), nullptr, edit)
        .fill();
    settings.row()
        .add(NAMED(m_labelAPPSMSSameInter), "TextLabel", label)
        .add(NAMED(m_lineEditAPPSMSSameInter), nullptr, edit)
        .fill();
    page.fill(18);
    page.startRow(NAMED(m_checkBoxAPPSMSStart), "CheckBox");
    page.space(20);
}

void AppPages::buildSsMatrix(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(APPSS_APPMartrix)));
    page.banner("widget_10", NAMED(m_labelAPPSSMatrixIntrodu), "");
    const Look label = atLeast(100, 20).across(QSizePolicy::Fixed);
    const Look edit = fixedAtLeast(130, 20);

    page.fill(30);
    page.group(NAMED(m_groupBoxAPPSSID), "GroupBox")
        .row()
        .add(NAMED(m_labelAPPSSID), "TextLabel", label)
        .add(NAMED(m_lineEditAPPSSID), nullptr, edit)
        .add(NAMED(m_checkBoxAPPSSStart), "CheckBox")
        .fill();
    page.space(20);
    page.group(NAMED(m_groupBoxAPPMatrixID), "GroupBox")
        .row()
        .add(NAMED(m_labelAPPMatrixID), "TextLabel", label)
        .add(NAMED(m_lineEditAPPMatrixID), nullptr, edit)
        .add(NAMED(m_checkBoxAPPMatrixStart), "CheckBox")
        .fill();
    page.fill(17, 2);
}

void AppPages::buildSnapshot(FormBuilder& builder) {
    FormColumn page(builder, builder.create(nullptr, NAMED(SNAPPage)));
    page.banner("widget_16", NAMED(m_labelSnapIntrodu), "");
    const Look label = atLeast(90, 20).across(QSizePolicy::Fixed);
    const Look edit = fixedAtLeast(130, 20);

    page.space(30);
    page.group(NAMED(m_groupBoxSnapID), "GroupBox")
        .row()
        .add(NAMED(m_labelSnapID), "TextLabel", label)
        .add(NAMED(m_lineEditSnapID), nullptr, edit)
        .fill();
    page.space(20);
    page.group(NAMED(m_groupBoxSnapInfo), "GroupBox")
        .row()
        .add(NAMED(m_labelSnapUserName), "TextLabel", label)
        .add(NAMED(m_lineEditSnapUserName), nullptr, edit)
        .add(NAMED(m_labelSnapPwd), "TextLabel", label)
        .add(NAMED(m_lineEditSnapPwd), nullptr, edit)
        .fill();
    page.fill(97);
    page.startRow(NAMED(m_checkBoxSnapStart), "CheckBox");
    page.space(20);
    m_lineEditSnapPwd->setEchoMode(QLineEdit::Password);
}
