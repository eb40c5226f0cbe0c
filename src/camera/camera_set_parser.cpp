#include "camera/camera_set_parser.h"

#include "core/fatal_error.h"
#include "core/file.h"
#include "script/script_state.h"

namespace
{
// Reads one entry of a file. Errors name the place: "camera.ini: camera 2 has no ZoomFrames".
class CameraReader
{
public:
    CameraReader(const ScriptValueRef& entry, std::string name) : entry_(entry), name_(std::move(name))
    {
        if (!entry.IsTable())
            FatalError("%s: expected a table", name_.c_str());
    }

    CameraDefinition Read()
    {
        camera_.animation = Kind("AnimationType", StaticAnimation, TimeAnimation);
        camera_.position = Kind("PositionType", KeyedPosition, FixedHeadPosition);
        camera_.zoom = Kind("ZoomType", FovZoom, VirtualDistanceZoom);
        camera_.tracker = Kind("TrackerType", TrackerKind::Plain, TrackerKind::Car, 1);
        if (Int("TargetType", 0) != NoTarget)
            camera_.target = Kind("TargetType", KeyedTarget, BodyOffsetTarget);
        else if (!camera_.HasOwnOrientation() || camera_.tracker == TrackerKind::Car)
            FatalError("%s looks at something, so its TargetType must be 1 or 2", name_.c_str());
        // Any other number draws the car normally.
        const int usual = camera_.position == FixedOffsetPosition ? CAR_AROUND_CAMERA : CAR_SHOWN;
        camera_.ownCar = Int("LodLevel", usual) == CAR_AROUND_CAMERA ? CAR_AROUND_CAMERA : CAR_SHOWN;
        camera_.nearClipping = Float("NearClipping", camera_.nearClipping);
        camera_.farClipping = Float("FarClipping", camera_.farClipping);
        camera_.minDisplayTime = Float("MinDisplayTime", camera_.minDisplayTime);
        camera_.maxDisplayTime = Float("MaxDisplayTime", camera_.maxDisplayTime);
        ReadAllFrames();
        if (camera_.tracker == TrackerKind::Car)
            ReadTrackerData();
        ReadArea();
        camera_.Finish();
        return std::move(camera_);
    }

private:
    int Int(const char* key, int fallback) const
    {
        const ScriptStackGuard guard(entry_.Interpreter());
        const ScriptValueRef value = entry_.GetField(key);
        return value.IsNil() ? fallback : value.ToInt();
    }

    float Float(const char* key, float fallback) const { return Float(entry_, key, fallback); }
    static float Float(const ScriptValueRef& table, const char* key, float fallback)
    {
        const ScriptStackGuard guard(table.Interpreter());
        const ScriptValueRef value = table.GetField(key);
        return value.IsNil() ? fallback : value.ToFloat();
    }

    template <typename Kinds> Kinds Kind(const char* key, Kinds first, Kinds last, int fallback = 0) const
    {
        const int kind = Int(key, fallback);
        if (kind < static_cast<int>(first) || kind > static_cast<int>(last))
            FatalError("%s has the %s %d, expected %d to %d", name_.c_str(), key, kind,
                       static_cast<int>(first), static_cast<int>(last));
        return static_cast<Kinds>(kind);
    }

    ScriptValueRef Table(const ScriptValueRef& parent, const char* key) const
    {
        const ScriptValueRef table = parent.GetField(key);
        if (!table.IsTable())
            FatalError("%s has no %s", name_.c_str(), key);
        return table;
    }

    Vector3 Triple(const ScriptValueRef& parent, const char* key) const
    {
        return Table(parent, key).ToVector3();
    }

    // There must be as many elements as positions.
    template <typename ReadFrame> void ReadFrames(const char* list, ReadFrame read)
    {
        const ScriptStackGuard guard(entry_.Interpreter());
        const ScriptValueRef frames = Table(entry_, list);
        for (int i = 0; i < camera_.Size(); ++i)
        {
            const ScriptStackGuard frameGuard(entry_.Interpreter());
            const ScriptValueRef frame = ScriptValueRef::FromIndex(frames, i + 1);
            if (!frame.IsTable())
                FatalError("%s has %d of %d %s", name_.c_str(), i, camera_.Size(), list);
            read(camera_.frames[i], frame);
        }
    }

    void ReadAllFrames()
    {
        {
            const ScriptStackGuard guard(entry_.Interpreter());
            camera_.frames.resize(Table(entry_, "PositionFrames").Length());
        }
        if (camera_.frames.empty())
            FatalError("%s has no PositionFrames", name_.c_str());
        const char* position = camera_.position == KeyedPosition ? "Position" : "Offset";
        const char* target = camera_.target == KeyedTarget ? "Position" : "Offset";
        ReadFrames("PositionFrames", [&](CameraKeyFrame& frame, const ScriptValueRef& value)
                   { frame.position = Triple(value, position); });
        if (camera_.animation == CarPositionAnimation)
            ReadFrames("AnimationFrames", [&](CameraKeyFrame& frame, const ScriptValueRef& value)
                       { frame.carPosition = Triple(value, "CarPosition"); });
        if (camera_.animation == TimeAnimation)
            ReadFrames("AnimationFrames", [](CameraKeyFrame& frame, const ScriptValueRef& value)
                       { frame.time = value.GetFieldFloat("Time"); });
        if (camera_.target != NoTarget)
            ReadFrames("TargetFrames", [&](CameraKeyFrame& frame, const ScriptValueRef& value)
                       { frame.target = Triple(value, target); });
        ReadFrames("ZoomFrames",
                   [](CameraKeyFrame& frame, const ScriptValueRef& value)
                   {
                       frame.fov = value.GetFieldFloat("FOV");
                       frame.virtualDistance = value.GetFieldFloat("VirtualDistance");
                   });
    }

    void ReadTrackerData()
    {
        const ScriptStackGuard guard(entry_.Interpreter());
        const ScriptValueRef data = Table(entry_, "TrackerData");
        camera_.stiffness = Triple(data, "Stiffness");
        camera_.minGround = Float(data, "MinGround", camera_.minGround);
        camera_.clampGround = Float(data, "ClampGround", camera_.clampGround);
    }

    void ReadArea()
    {
        const ScriptStackGuard guard(entry_.Interpreter());
        const ScriptValueRef area = entry_.GetField("Area");
        if (!area.IsTable())
            return;
        std::vector<Vector2> corners;
        for (int i = 1; i <= area.Length(); ++i)
        {
            const ScriptStackGuard cornerGuard(entry_.Interpreter());
            corners.push_back(ScriptValueRef::FromIndex(area, i).ToVector2());
        }
        camera_.area = CameraArea(std::move(corners));
    }

    const ScriptValueRef& entry_;
    const std::string name_;
    CameraDefinition camera_;
};
} // namespace

CameraSet ReadCameraSet(const std::string& path)
{
    CameraSet cameras;
    if (!KCORE::File::Exists(path))
        return cameras;
    ScriptState script("cameras");
    script.RunFile(path);
    const ScriptValueRef list = script.GetGlobal("Cameras");
    const int count = list.IsTable() ? list.Length() : 0;
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard guard(script);
        const ScriptValueRef entry = ScriptValueRef::FromIndex(list, i);
        CameraReader reader(entry, path + ": camera " + std::to_string(i));
        cameras.emplace_back(std::make_shared<const CameraDefinition>(reader.Read()));
    }
    return cameras;
}

CameraSet ReadNeededCameraSet(const std::string& path)
{
    CameraSet cameras = ReadCameraSet(path);
    if (cameras.empty())
        FatalError("%s: expected at least one camera", path.c_str());
    return cameras;
}

CameraTemplates::CameraTemplates()
{
    const std::string path = "data/scripts/cameratemplates.ked";
    ScriptState script("camera templates");
    script.RunFile(path);
    const ScriptValueRef list = script.GetGlobal("Templates");
    const int count = list.IsTable() ? list.Length() : 0;
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard guard(script);
        const ScriptValueRef entry = ScriptValueRef::FromIndex(list, i);
        const std::string place = path + ": template " + std::to_string(i);
        if (!entry.IsTable())
            FatalError("%s: expected a table", place.c_str());
        const ScriptValueRef camera = entry.GetField("Camera");
        Template& added = templates_.emplace_back();
        added.name = entry.GetFieldString("Name");
        added.camera = CameraReader(camera, place).Read();
        if (const ScriptValueRef convertTo = entry.GetField("ConvertTo"); convertTo.IsTable())
        {
            added.positionKind = convertTo.GetFieldInt("PositionType");
            added.targetKind = convertTo.GetFieldInt("TargetType");
        }
    }
}

CameraDefinition CameraTemplates::Create(int index, const Matrix4& followed, const Matrix4& target) const
{
    const Template& from = templates_[index];
    CameraDefinition camera = from.camera;
    // Target first: without one, it is taken to be in front of the camera, whose position must not have
    // changed yet.
    if (from.targetKind)
        ConvertTarget(camera, static_cast<TargetKind>(from.targetKind), followed, target);
    if (from.positionKind)
        ConvertPosition(camera, static_cast<PositionKind>(from.positionKind), followed);
    return camera;
}
