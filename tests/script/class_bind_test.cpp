#include "script/class_bind.h"

#include "support/fatal.h"
#include "support/scripts.h"

#include <memory>
#include <vector>

using namespace scripts;

namespace
{
class Garage : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "Garage";
    int GetNumCars() const { return cars; }
    bool SellCar(int car) { return car <= cars && cars-- > 0; }
    int cars = 2;
};

const MethodTableEntry kGarageMethods[] = {
    Method<&Garage::GetNumCars>("GetNumCars"),
    Method<&Garage::SellCar>("SellCar"),
    Method<[](Garage& garage, std::optional<float> step) { return garage.cars + step.value_or(0.5f); }>(
        "Sum"),
    Method<[](Garage&, std::u16string name) { return name + u"!"; }>("Greet"),
    Method<[](lua_State* state, Required<float> x) { return lua_pushnumber(state, -x), ScriptResults{1}; }>(
        "Negate"),
};

struct Widget : ScriptObject
{
    static constexpr const char* kScriptClass = "Widget";
    Widget* GetParent() { return parent; }
    void SetParent(Widget* newParent) { parent = newParent; }
    Widget* parent = nullptr;
};

std::vector<std::unique_ptr<Widget>> widgets;

struct Button : Widget
{
    static constexpr const char* kScriptClass = "Button";
    static Button* Create(ScriptValueRef description)
    {
        auto button = std::make_unique<Button>();
        button->width = description.GetFieldInt("Width");
        widgets.push_back(std::move(button));
        return static_cast<Button*>(widgets.back().get());
    }
    int width = 0;
};

const MethodTableEntry kWidgetMethods[] = {
    Method<&Widget::GetParent>("GetParent"),
    Method<&Widget::SetParent>("SetParent"),
    Method<[](Widget&) { return "a widget"; }>("Kind"),
};
const MethodTableEntry kButtonMethods[] = {
    Method<[](Button&) { return "a button"; }>("Kind"),
    Method<[](Button& button) { return button.width; }>("GetWidth"),
};

class BoundClasses : public testing::Test
{
protected:
    BoundClasses()
    {
        ClassBind::BindGlobal(state.Interpreter(), garage, {kGarageMethods});
        LuaClass::Register<Button>(state.Interpreter(), {kWidgetMethods, kButtonMethods},
                                   Constructor<&Button::Create>);
    }
    ~BoundClasses() override { widgets.clear(); }

    Garage garage;
    ScriptState state;
};

TEST_F(BoundClasses, MethodsTakeAndReturnTypedValues)
{
    EXPECT_EQ(Evaluate(state, "Garage:GetNumCars()"), "2");
    EXPECT_EQ(Evaluate(state, "Garage:SellCar('2')"), "true");
    EXPECT_EQ(Evaluate(state, "Garage:SellCar(2)"), "false");
    EXPECT_EQ(Evaluate(state, "Garage:Sum()"), "1.5");
    EXPECT_EQ(Evaluate(state, "Garage:Sum(2)"), "3");
    EXPECT_EQ(Evaluate(state, "Garage.Negate(3)"), "-3");
    EXPECT_EQ(Evaluate(state, "ConvertFromWString(Garage:Greet(ConvertToWString('Hi')))"), "Hi!");
}

TEST_F(BoundClasses, FieldsHideMethodsOfTheirObjectOnly)
{
    Execute(state, "a = Button({Width = 10}); b = Button({Width = 20}); a:SetParent(b)");
    EXPECT_EQ(Evaluate(state, "a:Kind() .. b:GetWidth()"), "a button20");
    EXPECT_EQ(Evaluate(state, "a:GetParent() == b and b:GetParent() == nil"), "true");
    Execute(state, "a.Kind = function(self) return 'mine' .. self:GetWidth() end");
    EXPECT_EQ(Evaluate(state, "a:Kind() .. b:Kind()"), "mine10a button");
    EXPECT_EQ(Evaluate(state, "b.onAction"), "nil");
}

TEST_F(BoundClasses, WrongAndDeadObjectsAreScriptErrors)
{
    Execute(state, "button = Button({}); method = button.GetWidth");
    const std::pair<const char*, const char*> cases[] = {
        {"Garage.GetNumCars(button)", "Garage expected, got Button"},
        {"Garage.GetNumCars(3)", "Garage expected, got number"},
        {"Garage.GetNumCars(newproxy())", "Garage expected, got userdata"},
        {"method()", "Button expected, got no value"},
        {"button:SetParent(Garage)", "Widget expected, got Garage"},
        {"Garage.Negate({})", "number expected, got table"},
        {"Garage[{}]", "string expected, got table"},
    };
    for (const auto& [script, message] : cases)
        EXPECT_THAT(ErrorOf(state, script), testing::HasSubstr(message)) << script;

    widgets.clear();
    EXPECT_THAT(ErrorOf(state, "button:GetWidth()"),
                testing::HasSubstr("Button expected, got Button that was removed"));
}

TEST_F(BoundClasses, AnObjectMayOutliveTheInterpreterAndMoveToTheNext)
{
    auto first = std::make_unique<ScriptState>();
    ClassBind::BindGlobal(first->Interpreter(), garage, {kGarageMethods});
    EXPECT_THAT(ErrorOf(state, "Garage:GetNumCars()"), testing::HasSubstr("removed"));
    first.reset();
    ClassBind::BindGlobal(state.Interpreter(), garage, {kGarageMethods});
    EXPECT_EQ(Evaluate(state, "Garage:GetNumCars()"), "2");
    LuaClass::Unregister<Garage>(state.Interpreter());
    EXPECT_EQ(Evaluate(state, "Garage"), "nil");
}
} // namespace
