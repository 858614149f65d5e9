#pragma once

/// How much of its way something has covered after some seconds, if it goes `rate` times what is left in each second.
/// The same movement at all frame rates.
float ShareOfWay(float rate, float seconds);

/// Moves a value as a spring would that never swings past its goal, arriving in about `smoothTime` seconds. `speed` is
/// kept between the calls; it is never more than `fastest`, per second.
float Spring(float from, float to, float& speed, float smoothTime, float fastest, float seconds);

/// How far a camera turns in a frame that would like to turn so far: it begins softly and never whirls round. `speed`
/// is kept between the calls, degrees per second.
float CalmTurn(float wanted, float& speed, float seconds);
