#pragma once

#include "hud/results_screens.h"
#include "race/stunt_results.h"

// The rounds of a stunt and their sum, between the throws and at the end.
class StuntResultsScreen : public InGameScreen
{
public:
    StuntResultsScreen(const MenuRace& race, const StandingsScreen::Layout& titles,
                       const PointsLayout& layout)
        : race_(race), titles_(titles), layout_(layout)
    {
    }

private:
    void DrawContents(MenuCanvas& canvas, int elapsedMs) override;
    void DrawTitle(MenuCanvas& canvas, const StuntResults& results) const;
    void DrawLabels(PointsTable& table, const StuntResults& results) const;
    void DrawRounds(PointsTable& table, const StuntResults& results, int row) const;
    void DrawHand(PointsTable& table, const StuntResults::Row& row, int number) const;
    void DrawFrames(PointsTable& table, const StuntResults& results, int row) const;
    float RoundX(const StuntResults& results, int round) const;

    const MenuRace& race_;
    const StandingsScreen::Layout& titles_;
    const PointsLayout& layout_;
};
