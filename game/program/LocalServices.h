#pragma once

/// Starts the game's own services beside it when the table "servers" names no others. They end with the game; without
/// them it goes on as without a network.
void StartLocalServices();
