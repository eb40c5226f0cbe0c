#include "vehicle/car_damage.h"

// Nothing breaks yet.

CarDamage::CarDamage(Car& car) : car_(car) {}
void CarDamage::ProcessRagdollContacts() {}
void CarDamage::CollectFrameContacts() {}
void CarDamage::ApplyCollisionDamage() {}
