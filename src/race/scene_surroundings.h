#pragma once

class SceneRenderer;
class Track;

// Adds the sky, the sun's glare and the plants to what the renderer draws.
void DrawSurroundings(SceneRenderer& renderer, Track& track);
