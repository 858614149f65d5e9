/*
 * Registers the table of difficulties and names the four fields that make up a row.
 */
#include "game/core/data/Difficulties.h"

static const RegisterTable<std::vector<DifficultyData>> registerDifficulties(DifficultyData::table);

void DifficultyData::Describe(Description<DifficultyData>& difficulty) {
    using D = DifficultyData;
    difficulty.Fields<&D::name, &D::readableName, &D::icon, &D::multiplayerIcon>();
}
