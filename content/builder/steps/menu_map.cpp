// The career's map: the country, its pins, and a script with their positions.
#include "art/country.h"
#include "art/poster.h"
#include "art/style.h"
#include "builder/data_set.h"

namespace
{
constexpr float kScale = 2; // pixels per unit, since these textures have no mipmaps

// Its tip is at the middle of the bottom edge.
Canvas Pin(const Colour& colour, bool isEvent, bool isOpen)
{
    Canvas canvas(32 * 3, 44 * 3, 3);
    const Vector2 head{16, 16};
    canvas.Fill(Ellipse({16, 41}, 9, 2.6f), style::kInk, 0.45f);
    Path pin = Circle(head, 12.5f);
    pin.Add(Polygon({{5.6f, 22.5f}, {26.4f, 22.5f}, {16, 41}}));
    canvas.Stroke(pin, 4.5f, style::kInk);
    canvas.Fill(pin, colour);
    canvas.Fill(Crescent(head, 10.5f, 3), Mix(colour, style::kPaper, 0.45f));
    if (!isOpen)
    {
        canvas.Stroke(Path(RingSector({16, 13.4f}, 4.6f, 3, 3.1f, 6.3f)), 0.6f, style::kInk);
        canvas.Fill(RoundedRectangle(10.6f, 13.4f, 10.8f, 8.6f, 1.5f), style::kInk);
    }
    else if (isEvent)
        canvas.Fill(Star(head, 5, 8, 3.4f), style::kPaper);
    else
        canvas.Fill(Circle(head, 5.2f), style::kPaper);
    return canvas;
}

// Marks a cup that has been won.
Canvas Flag()
{
    Canvas canvas(44 * 3, 44 * 3, 3);
    canvas.Fill(Ellipse({10, 41}, 7, 2.4f), style::kInk, 0.45f);
    Path cloth;
    cloth.MoveTo({11, 4}).CurveTo({20, 0}, {28, 9}, {40, 4}).LineTo({39, 22});
    cloth.CurveTo({28, 27}, {20, 18}, {11, 23});
    canvas.Stroke(cloth, 4, style::kInk);
    Canvas squares(44 * 3, 44 * 3, 3);
    poster::Checkers(squares, 8, 0, 35, 7, 6, style::kInk, style::kPaper);
    squares.Cut(cloth);
    canvas.Draw(squares);
    canvas.Fill(RoundedRectangle(8, 1.5f, 4.5f, 40, 2), style::kInk);
    canvas.Fill(Rectangle(9.4f, 3, 1.6f, 37), style::kSun);
    return canvas;
}

// Pulses around the selected pin.
Canvas PinGlow()
{
    Canvas canvas(120, 120, kScale);
    canvas.Fill(Circle({30, 30}, 29),
                RadialGradient({30, 30}, 29, style::kPaper.WithAlpha(0.85f), style::kSun.WithAlpha(0)));
    return canvas;
}

// In the same order as the cups and events of each class in Classes.ked.
std::string PlacesScript()
{
    std::string script = "# The pins on the career's map: positions along its road, in units.\n"
                         "Country = { Width = " +
                         std::to_string(static_cast<int>(kCountrySize.x)) +
                         ", Height = " + std::to_string(static_cast<int>(kCountrySize.y)) + " }\n";
    for (const char* careerClass : {"ClassC", "ClassB", "ClassA", "Finals"})
    {
        std::string lists[2];
        for (const CountryPlace& stop : CountryPlaces())
            if (std::string_view(stop.careerClass) == careerClass)
                lists[stop.isEvent] += "{ " + std::to_string(static_cast<int>(stop.place.x)) + ", " +
                                       std::to_string(static_cast<int>(stop.place.y)) + " }, ";
        script += std::string("Country.") + careerClass + " = { Cups = { " + lists[0] + "}, Events = { " +
                  lists[1] + "} }\n";
    }
    return script;
}
} // namespace

void MakeFiles(DataSet& files)
{
    Canvas country(static_cast<int>(kCountrySize.x * kScale), static_cast<int>(kCountrySize.y * kScale),
                   kScale);
    DrawCountry(country);
    poster::Print(country);
    const std::string folder = "data/menu/map/";
    files.Add(folder + "country.tga", ToTga(country));
    for (const bool isEvent : {false, true})
    {
        const std::string kind = isEvent ? "event" : "cup";
        files.Add(folder + "pin_" + kind + ".tga", ToTga(Pin(style::kSignal, isEvent, true)));
        files.Add(folder + "pin_" + kind + "_won.tga", ToTga(Pin(style::kSun, isEvent, true)));
    }
    files.Add(folder + "pin_locked.tga", ToTga(Pin(style::kSteel, false, false)));
    files.Add(folder + "flag.tga", ToTga(Flag()));
    files.Add(folder + "pin_glow.tga", ToTga(PinGlow()));
    files.Add("data/scripts/menus/country.ked", ToBytes(PlacesScript()));
}
