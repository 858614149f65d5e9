/*
 * Gives a car a plate from a randomly chosen set, with a random letter and number; without any
 * sets the car is left as it is.
 */
#include "game/garage/looks/AttachPlate.h"

#include "game/garage/looks/NumberPlates.h"
#include "platform/base/Random.h"

static const Register<AttachPlate> registerAttachPlate;

std::string AttachPlate::RandomCode() { return {char('A' + Random::Below(26))}; }

std::string AttachPlate::RandomNumber() {
    std::string number;
    // The limit is drawn anew after each digit: a second follows in three of four cases, a third
    // in half, a fourth in a quarter.
    do number += char('0' + Random::Below(9));
    while (int(number.size()) < 1 + Random::Below(4));
    return number;
}

void AttachPlate::SetRandomPlate() {
    NumbersPlatesPrefabs* const plates = NumbersPlatesPrefabs::instance.Get();
    if (!plates || plates->NumbersPlates.empty()) return;
    const NPPrefab& set = plates->NumbersPlates[std::size_t(Random::Below(int(plates->NumbersPlates.size())))];
    plates->LinkToCar(object, set, RandomCode(), RandomNumber());
}
