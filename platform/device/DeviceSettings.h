#pragma once

/// Takes over what the settings say about this machine: settings.json in the folder of the settings may hold
///
///     { "network": "auto", "accountId": "noura", "accountName": "Noura" }
///
/// "network" can also be "on" or "off".
void ReadDeviceSettings();
