#pragma once

class SceneRenderer;
class Track;

// Lets the renderer draw what flies over the track, what marks it, its wires and the cars' lamps.
// The views have no particles yet.
void DrawEffects(SceneRenderer& renderer, Track& track, int views);
