#include "cfgclient/mainwindow/form/McdPage.h"

void McdPage::buildMcd(FormBuilder& builder) {
    FormColumn page = scrolledColumn(builder, builder.create(nullptr, NAMED(MCD)));
    page.banner("widget_61", NAMED(m_labelMCDIntrodu), "Introduction:\nThis page will config MCD.");
    page.space(30);
    const Look label = atLeast(90, 20).across(QSizePolicy::Fixed);
    const Look edit = fixedAtLeast(130, 20);

    FormColumn alarm = page.group(NAMED(m_groupBoxMCD_ALARM), "&MCD ALARM SDK", atLeast(569, 0));
    alarm.row()
        .add(NAMED(m_labelMCDID_ALARM), "MCD_ALARM ID:", label, 1)
        .add(NAMED(m_lineEditMCDID_ALARM), nullptr, edit, 2)
        .fill()
        .add(NAMED(m_cb_alarm), "&Enable");
    addAlarmModels(alarm);

    FormColumn door = page.group(NAMED(m_groupBoxMCD_DOOR), "&MCD DOOR SDK");
    door.row()
        .add(NAMED(m_labelMCDID_DOOR), "MCD_DOOR ID:", label, 1)
        .add(NAMED(m_lineEditMCDID_DOOR), nullptr, edit, 2)
        .fill()
        .add(NAMED(m_cb_door), "&Enable");
    addDoorModels(door);

    FormColumn power = page.group(NAMED(m_groupBoxMCD_POWER), "&MCD_POWER ID");
    power.row()
        .add(NAMED(m_labelMCDID_POWER), "MCD_POWER ID:", label, 1)
        .add(NAMED(m_lineEditMCDID_POWER), nullptr, edit, 2)
        .fill()
        .add(NAMED(m_cb_power), "&Enable");
    page.space(20);
    page.row()
        .fill()
        .add(NAMED(checkBox_AllSel), "AllSelect",
             Look{.horizontal = QSizePolicy::Fixed, .vertical = QSizePolicy::Fixed})
        .space(15);
    checkBox_AllSel->setLayoutDirection(Qt::LeftToRight);
    page.space(20);
    page.fill(13);
    page.startRow(NAMED(m_checkBoxMCDStart), "CheckBox");
    page.space(20);
}

void McdPage::addAlarmModels(FormColumn& group) {
    group.row()
        .add(NAMED(m_checkBoxNORVALE_5120KT), "Norvale_5120KT")
        .add(NAMED(m_checkBoxNORVALE_SDK), "Norvale报警主机")
        .add(NAMED(m_checkBoxHIK_DS19M00MN), "海康_DS19M00MN")
        .add(NAMED(m_checkBoxHIK_DS19A08BN), "海康_DS19A08BN")
        .add(NAMED(m_checkBoxMTA_Platform), "海康_MTA平台")
        .fill();
    group.row()
        .add(NAMED(m_checkBoxHONEYWELL_IP2K), "霍尼_IP2K")
        .add(NAMED(m_checkBoxHONEYWELL_IPM), "霍尼_IPM")
        .add(NAMED(m_checkBoxHONEYWELL_Doppio), "霍尼_Doppio")
        .add(NAMED(m_checkBoxSHIKE_CK239), "时刻_CK239")
        .add(NAMED(m_checkBoxSHIKE_General485), "时刻_General485")
        .fill();
    group.row()
        .add(NAMED(m_checkBoxB42xFORCMSx), "博世_CMSx")
        .add(NAMED(m_checkBoxB42xFor7408), "博世_7408")
        .add(NAMED(m_checkBoxBOSCH_D6100), "博世_D6100")
        .add(NAMED(m_checkINANTER_BM1600_8AV32), "英安特_BM1600_8AV32")
        .add(NAMED(m_checkBoxINANTER_BM1600_VARS_NT), "英安特_BM1600_VARS_NT")
        .fill();
    group.row()
        .add(NAMED(m_checkBoxCKNU), "恒通")
        .add(NAMED(m_checkBoxALEAN), "艾礼安")
        .add(NAMED(m_checkBoxTYL3000), "天盈隆3000")
        .add(NAMED(m_checkBLUESTAR_ALT0816NPLUS), "蓝星_ALT0816NPLUS")
        .add(NAMED(m_checkBoxAnBiao_CC300), "安标_CC300")
        .fill();
    group.row()
        .add(NAMED(m_checkBoxPARADOX_IPR1000_Proxy), "枫叶_IPR1000_Proxy")
        .add(NAMED(m_checkBoxYingMa), "盈码")
        .add(NAMED(m_checkBoxIPMX), "能道")
        .add(NAMED(m_checkCongWenPlatform), "丛文平台")
        .add(NAMED(m_checkBoxCongWen), "丛文设备")
        .fill();
    group.row()
        .add(NAMED(m_checkBoxFireRcv), "火警接收机")
        .add(NAMED(m_checkBoxHaiwan_Platform), "海湾平台")
        .add(NAMED(m_checkBoxChengAn_Platform), "城安平台")
        .add(NAMED(m_checkBoxBayModbus), "海湾GST200、GST5000")
        .fill();
}

void McdPage::addDoorModels(FormColumn& group) {
    group.row()
        .add(NAMED(m_checkBoxNV), "Norvale门禁")
        .add(NAMED(m_checkBoxHIK_ACS), "海康_ACS")
        .add(NAMED(m_checkBoxNEWABEL_CHD428), "纽贝尔_CHD428")
        .add(NAMED(m_checkBoxNEWABEL_CHD805), "纽贝尔__CHD805")
        .add(NAMED(m_checkBoxNEWABEL_CHD806), "纽贝尔__CHD806")
        .fill();
    group.row()
        .add(NAMED(m_checkBoxNEWABEL_CHDBank), "纽贝尔__CHDBank")
        .add(NAMED(m_checkBoxDONE_PLATFORM), "丽泽平台")
        .add(NAMED(m_checkBoxHID_Platform), "HID平台")
        .add(NAMED(m_checkBoxBKQ_1201A), "博克_1201A")
        .add(NAMED(m_checkBoxUP_Platform), "UP平台")
        .fill();
    group.row()
        .add(NAMED(m_checkBoxZHENXUN), "振讯")
        .add(NAMED(m_checkBoxHUANGZONG), "皇宗")
        .add(NAMED(m_checkBoxZK_MODBUS), "中控_MODBUS")
        .add(NAMED(m_checkBoxXinChen_SDK), "新辰")
        .add(NAMED(m_checkBoxReYong), "仁用")
        .fill();
    group.row().add(NAMED(m_checkBoxHENGTONG), "恒通").fill();
}
