#include "platform/device/TiltSensor.h"

#include <fstream>

namespace {

constexpr const char* Axes[] = {"in_accel_x_raw", "in_accel_y_raw", "in_accel_z_raw"};

/// Empty when there is none.
std::filesystem::path FindDevice() {
    std::error_code none;
    for (const auto& device : std::filesystem::directory_iterator(TiltSensor::devices, none))
        if (std::filesystem::exists(device.path() / Axes[0], none)) return device.path();
    return {};
}

float ReadNumber(const std::filesystem::path& file, float otherwise) {
    std::ifstream in(file);
    float number = 0;
    return in >> number ? number : otherwise;
}

/// How the sensor is built in: "0, -1, 0; 1, 0, 0; 0, 0, 1" for one that lies on its side.
std::array<Vector3, 3> ReadMounting(const std::filesystem::path& device) {
    for (const char* const name : {"in_accel_mount_matrix", "in_mount_matrix", "mount_matrix"}) {
        std::ifstream in(device / name);
        std::array<float, 9> m{};
        std::size_t count = 0;
        while (count < m.size() && in >> m[count]) {
            ++count;
            in.ignore(1);
        }
        if (count == m.size()) return {Vector3(m[0], m[1], m[2]), {m[3], m[4], m[5]}, {m[6], m[7], m[8]}};
    }
    return {Vector3::Right, Vector3::Up, Vector3::Forward};
}

} // namespace

bool TiltSensor::Exists() { return !FindDevice().empty(); }

TiltSensor::TiltSensor()
    : watcher([this, device = FindDevice()](const std::stop_token& ends) {
          if (!device.empty()) Watch(ends, device);
      }) {}

Vector3 TiltSensor::Acceleration() const {
    const std::lock_guard hold(lock);
    return latest;
}

void TiltSensor::Watch(const std::stop_token& ends, const std::filesystem::path& device) {
    constexpr float gravity = 9.81f;
    const float scale = ReadNumber(device / "in_accel_scale", 1) / gravity;
    const std::array<Vector3, 3> mounting = ReadMounting(device);
    while (!ends.stop_requested()) {
        // It feels what holds it up, the other way round than things fall.
        const Vector3 felt(ReadNumber(device / Axes[0], 0), ReadNumber(device / Axes[1], 0),
                           ReadNumber(device / Axes[2], 0));
        const Vector3 falls = Vector3(Dot(mounting[0], felt), Dot(mounting[1], felt), Dot(mounting[2], felt)) * -scale;
        {
            const std::lock_guard hold(lock);
            latest = falls;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
    }
}
