#pragma once

class SceneRenderer;
class Track;

// Adds the sky, the sun's glare and the plants to what the renderer draws.
void AddSurroundings(SceneRenderer& renderer, Track& track);
