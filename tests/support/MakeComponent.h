#pragma once

#include "platform/component/ComponentHelper.h"

using Norvale::Component::makeComponent;
