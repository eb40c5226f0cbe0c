#pragma once

#include "camera/camera_rig.h"

#include <string>
#include <vector>

// Reads the cameras that a data script lists as `Cameras`. A file that does not exist has none.
CameraSet ReadCameraSet(const std::string& path);
// For those who cannot do without: ends the program when there is none.
CameraSet ReadNeededCameraSet(const std::string& path);

// Cameras that tools offer to begin with, from data/scripts/cameratemplates.ked.
class CameraTemplates
{
public:
    CameraTemplates();

    int GetCount() const { return static_cast<int>(templates_.size()); }
    const std::string& GetName(int index) const { return templates_[index].name; }
    // As it is for something that stands there: some templates change their kind then.
    CameraDefinition Create(int index, const Matrix4& followed, const Matrix4& target) const;

private:
    struct Template
    {
        std::string name;
        CameraDefinition camera;
        int positionKind = 0, targetKind = 0; // to change to, or 0
    };

    std::vector<Template> templates_;
};
