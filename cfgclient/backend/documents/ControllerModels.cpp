#include "cfgclient/backend/documents/ControllerModels.h"

namespace zunp_client {
namespace {

constexpr CDeviceModel kAlarmHosts[] = {
    {"0x030107", "AC_NORVALE_5120KT", "AC_NORVALE_5120KT"},
    {"0x030108,0x030103,0x03010b,0x03010a", "AC_NORVALE_SDK", "AC_NORVALE_SDK"},
    {"0x030202", "AC_HIK_DS19M00MN", "AC_HIK_DS19M00MN"},
    {"0x030203", "AC_HIK_DS19A08BN", "AC_HIK_DS19A08BN"},
    {"0x030204", "AC_MTA_Platform", "AC_MTA_Platform"},
    {"0x030402", "AC_HONEYWELL_IP2K", "AC_HONEYWELL_IP2K"},
    {"0x030401,0x030403", "AC_HONEYWELL_IPM", "AC_HONEYWELL_IPM"},
    {"0x030404", "AC_HONEYWELL_Doppio_SDK", "AC_HONEYWELL_Doppio_SDK"},
    {"0x030604", "AC_SHIKE_CK239", "AC_SHIKE_CK239"},
    {"0x030605", "AC_SHIKE_General485", "AC_SHIKE_General485"},
    {"0x030b02,0x030b05", "AC_B42xFORCMSx", "AC_B42xFORCMSx"},
    {"0x030b06", "AC_B42xFor7408", "AC_B42xFor7408"},
    {"0x030b07", "AC_BOSCH_D6100_SDK", "AC_BOSCH_D6100_SDK"},
    {"0x031503", "AC_INANTER_BM1600_8AV32", "AC_INANTER_BM1600_8AV32"},
    {"0x031504,0x031505", "AC_INANTER_BM1600_VARS_NT", "AC_INANTER_BM1600_VARS_NT"},
    {"0x031901", "AC_CKNU_SDK", "AC_CKNU_SDK"},
    {"0x031b01,0x035a01,0x030c01", "AC_ALEAN_SDK", "AC_ALEAN_SDK"},
    {"0x031d01,0x031d02", "AC_TYL3000_SDK", "AC_TYL3000_SDK"},
    {"0x034301", "AC_BLUESTAR_ALT0816NPLUS", "AC_BLUESTAR_ALT0816NPLUS"},
    {"0x034701", "AC_AnBiao_CC300", "AC_AnBiao_CC300"},
    {"0x034a01", "AC_PARADOX_IPR1000_Proxy", "AC_PARADOX_IPR1000_Proxy"},
    {"0x035701", "AC_YingMa_SDK", "AC_YingMa_SDK"},
    {"0x036101", "AC_IPMX_SDK", "AC_IPMX_SDK"},
    {"0x036201", "AC_CongWenPlatform_SDK", "AC_CongWenPlatform_SDK"},
    {"0x036202", "AC_CongWen_SDK", "AC_CongWen_SDK"},
    {"0x035F01", "AC_FireRcv_SDK", "AC_FireRcv_SDK"},
    {"0x036a01", "AC_HaiWan_Platform_SDK", "AC_HaiWan_Platform_SDK"},
    {"0x036b01", "AC_ChengAn_Platform_SDK", "AC_ChengAn_Platform_SDK"},
    {"0x036A02,0x036A03", "AC_Bay_MODBUS_SDK", "AC_Bay_MODBUS_SDK"},
};

constexpr CDeviceModel kDoorControllers[] = {
    {"0x080101,0x080102,0x080103,0x080104", "DC_NV_SDK", "DC_NV_SDK"},
    {"0x080201", "DC_HIK_ACS", "DC_HIK_ACS"},
    {"0x080801", "DC_NEWABEL_CHD428", "DC_NEWABEL_CHD428"},
    {"0x080802", "DC_NEWABEL_CHD805", "DC_NEWABEL_CHD805"},
    {"0x080803", "DC_NEWABEL_CHD806", "DC_NEWABEL_CHD806"},
    {"0x080804", "DC_NEWABEL_CHDBank", "DC_NEWABEL_CHDBank"},
    {"0x081301", "DC_DONE_PLATFORM", "DC_DONE_PLATFORM"},
    {"0x081F02", "DC_HID_Platform", "DC_HID_Platform"},
    {"0x085101", "DC_BKQ_1201A", "DC_BKQ_1201A"},
    {"0x085600", "DC_UP_Platform", "DC_UP_Platform"},
    {"0x085E01", "DC_ZHENXUN_SDK", "DC_ZHENXUN_SDK"},
    {"0x086301", "DC_HUANGZONG_SDK", "DC_HUANGZONG_SDK"},
    {"0x083605", "DC_ZK_MODBUS_SDK", "DC_ZK_MODBUS_SDK"},
    {"0x084201", "DC_XinChen_SDK", "DC_XinChen_SDK"},
    {"0x084501", "DC_ReYong_SDK", "DC_ReYong_SDK"},
    {"0x084901", "HT_DOOR", "DC_HENGTONG_SDK"},
};

}  // namespace

const std::span<const CDeviceModel> g_alarmHostModels = kAlarmHosts;
const std::span<const CDeviceModel> g_doorControllerModels = kDoorControllers;

const CDeviceModel* findModel(std::span<const CDeviceModel> table, std::string_view model) {
    for (const CDeviceModel& row : table)
        if (row.model == model) return &row;
    return nullptr;
}

}  // namespace zunp_client
