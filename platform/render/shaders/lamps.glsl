// Light from the cones of lamps. Without LAMPS there are none.

#ifdef LAMPS

vec3 LampLight(vec3 position, vec3 normal) {
    vec3 light = vec3(0.0);
    for (int i = 0; i < LAMPS; ++i) {
        vec3 way = lampPlaces[i].xyz - position;
        float square = dot(way, way);
        way *= inversesqrt(square + 0.0001);
        float cone = smoothstep(lampWays[i].w, lampColors[i].w, -dot(way, lampWays[i].xyz));
        float far = clamp(1.0 - square * lampPlaces[i].w, 0.0, 1.0);
        float facing = max(dot(normal, way) * 0.7 + 0.3, 0.0);  // flat light reaches rough ground, too
        light += lampColors[i].rgb * (cone * far * far * facing / (1.0 + square * 0.004));
    }
    return light;
}

#else

vec3 LampLight(vec3 position, vec3 normal) { return vec3(0.0); }

#endif
