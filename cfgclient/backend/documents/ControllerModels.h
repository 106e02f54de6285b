#pragma once

#include <span>
#include <string_view>

namespace zunp_client {

// A model of field controller and the SDK that serves it.
struct CDeviceModel {
    const char* typeCodes;  // device types, separated by commas
    const char* model;      // what lists and pages call it
    const char* sdkName;
};

extern const std::span<const CDeviceModel> g_alarmHostModels;
extern const std::span<const CDeviceModel> g_doorControllerModels;

// The row of exactly this model, or null.
const CDeviceModel* findModel(std::span<const CDeviceModel> table, std::string_view model);

}  // namespace zunp_client
