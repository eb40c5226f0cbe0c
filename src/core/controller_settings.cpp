/*
 * Holds the one settings record, built with its defaults at the first call.
 */
#include "core/controller_settings.h"

ControllerSettings& GetControllerSettings()
{
    static ControllerSettings settings;
    return settings;
}
