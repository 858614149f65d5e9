#pragma once

#include "platform/Precompiled.h"

#include "platform/base/Debug.h"
#include "platform/scene/Object.h"
#include "platform/scene/Time.h"
