/** The most contour lines that the program below takes. */
export const MOST_LEVELS = 8

/** Places a corner of the relief; its height is stretched here, so the mesh never changes with it. */
export const VERTEX_SHADER = `
attribute vec3 aPos;
attribute vec3 aNrm;
attribute vec2 aGrad;
uniform mat4 uMVP;
uniform float uYS;
uniform vec2 uGridInv;
varying vec3 vN;
varying vec2 vGrad;
varying vec2 vUv;
varying float vH;

void main() {
  vN = aNrm;
  vGrad = aGrad;
  vH = aPos.y;
  vUv = clamp(aPos.xz * uGridInv, 0.0, 1.0);
  gl_Position = uMVP * vec4(aPos.x, aPos.y * uYS, aPos.z, 1.0);
}`

/**
 * Colours a point of the ground by its height or by the satellite picture, shades it, and draws the
 * contour lines: a point belongs to a line by its distance on screen, so all lines are equally wide
 * on every slope, at every zoom and exaggeration.
 */
export const FRAGMENT_SHADER = `
precision highp float;
uniform float uYS;
uniform vec3 uLight;
uniform sampler2D uPal;
uniform sampler2D uSat;
uniform float uSatOn;
uniform sampler2D uSea;
uniform vec2 uSeaEnds;
uniform vec2 uLandEnds;
uniform vec4 uWall;
uniform float uBase;
uniform int uLevN;
uniform float uLev[${MOST_LEVELS}];
uniform vec3 uLevC[${MOST_LEVELS}];
uniform float uLineW;
uniform float uSoft;
uniform vec3 uRight;
uniform vec3 uUp;
varying vec3 vN;
varying vec2 vGrad;
varying vec2 vUv;
varying float vH;

// Metres that the ground rises with a pixel of the screen, in the direction where it rises most; and
// how much of the lines shows: ground seen almost from the side would scatter them along its crest.
vec2 riseAPixel() {
  vec2 across = uRight.xz;
  vec2 upward = uUp.xz + uUp.y * uYS * vGrad;
  float area = abs(across.x * upward.y - across.y * upward.x);
  float least = 0.12 * length(across) * length(uUp);
  vec2 rise = vec2(
    vGrad.x * upward.y - vGrad.y * upward.x,
    across.x * vGrad.y - across.y * vGrad.x
  );
  return vec2(length(rise) / max(area, least), min(area / least, 1.0));
}

void main() {
  vec3 n = normalize(vec3(vN.x * uYS, vN.y, vN.z * uYS));
  // Also slopes that turn away from the light keep their form.
  float lit = 0.5 + 0.5 * dot(n, uLight);
  if (uWall.a > 0.5) {
    // Below the lowest ground the walls fade into the background.
    float depth = clamp((vH - uBase) / uWall.a, 0.0, 1.0);
    gl_FragColor = vec4(uWall.rgb * (0.55 + 0.75 * lit), 1.0) * depth;
    return;
  }
  float shade = 0.42 + 0.66 * pow(lit, 1.5);
  vec3 color;
  if (uSatOn > 0.5) {
    color = texture2D(uSat, vUv).rgb * (0.45 + 0.6 * shade);
  } else {
    bool isSea = texture2D(uSea, vUv).r > 0.5;
    vec2 ends = isSea ? uSeaEnds : uLandEnds;
    float t = clamp((vH - ends.x) / max(1e-3, ends.y - ends.x), 0.0, 1.0);
    color = texture2D(uPal, vec2(t * 0.996 + 0.002, isSea ? 0.25 : 0.75)).rgb * shade;
  }
  vec2 rise = riseAPixel();
  for (int i = 0; i < ${MOST_LEVELS}; i++) {
    if (i >= uLevN) break;
    float away = abs(vH - uLev[i]) / max(rise.x, 1e-6);
    float line = 1.0 - smoothstep(uLineW - uSoft, uLineW + uSoft, away);
    color = mix(color, uLevC[i] * min(shade, 1.0), 0.95 * line * rise.y);
  }
  gl_FragColor = vec4(color, 1.0);
}`
