#pragma once

#include "core/maths.h"

#include <optional>
#include <string>

class RigidBody;
struct ImpactEvent;

// The sounds of what hits what, and the single shots that other parts of the game ask for.
// data/sound/collision_sounds.ked says what sounds how. Types of things count from 1; what hits
// is a car or the track.
namespace CollisionSounds
{
// Positions in that file's CollisionSoundTypes, from 1.
enum Type
{
    CAR = 1,
    STEEL = 4,
    TIN = 5,
    BARREL = 10,
    POLE = 12, // from here to CART all are metal
    PANEL = 14,
    CART = 19,
};

enum Category
{
    WINDSCREEN = 0,
    BOTTOM_OUT = 3, // of the suspension
    CRY_MAN = 4,    // of drivers who are thrown out
    CRY_WOMAN = 5,
    EXPLOSION = 6,
    SPLASH = 7,
    HOOP_SWOOSH = 8,
    DUNK_SWOOSH,
    SLAM_DUNK_SWOOSH,
    THUNDER_DUNK_SWOOSH,
    BASEBALL,
    COOL_DOWN,
    RING_PASS,
    RAGDOLL_HIT,
    CATEGORY_COUNT,
};

// Before the cars and the bank. The stunt arena has its crowd, and other categories.
void Load(bool stuntArena);
void Free();
// For a new run: what waits is forgotten.
void Reset();
void Update(int frameMs);

bool IsStuntArena();
int FindType(const std::string& name); // 0: none, which is silent

// The physics' contactCallback. Of what happens in one picture the loudest is heard.
void OnContact(const ImpactEvent& contact);
// Heard with the next update, where the body is then. Below 0 the strength is the highest.
void Trigger(Category category, const RigidBody& body, float strength = -1.0f);
// At once; nothing for a category without samples.
void PlayCategory(int category, const Vector3& position, float gain);
// "Ugh."
void PlayDriverVoice(bool isWoman, const Vector3& position);
// A local player earns nitro: his loop is heard for so long. Players count from 1.
void Scrape(int player, int holdMs);

// A hit of a car, for the debris.
struct Hit
{
    Vector3 position, velocity;
    float strength = 0.0f; // m/s
};
// The strongest one since the last call.
std::optional<Hit> TakeLoudestContact();
} // namespace CollisionSounds
