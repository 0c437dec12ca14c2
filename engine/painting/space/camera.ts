// The camera of a shape that is turned in space. The shape's own frame has its origin at the top left corner of the face,
// x to the right, y down and z towards the viewer; lengths are points.
import type { ThreeD } from '#drawing/model/effects.ts';
import { presetAngles, slantedView } from './camera-presets.ts';

export type Vector = readonly [number, number, number];

export interface Camera {
  /** Three rows, which turn the shape about the middle of its face. */
  readonly turn: readonly [Vector, Vector, Vector];
  /** How far the eye is from that; 0 where far things are as large as near ones. */
  readonly eye: number;
  /** The face is seen as it lies; only what is behind it looks otherwise. */
  readonly isFaceOn: boolean;
  readonly width: number;
  readonly height: number;
  /** From a shape that isn't turned to a viewer who stands aside. */
  readonly view?: Vector;
}

/** From how far away turned shapes are seen, whatever their size, with a field of view of a right angle. */
const eyeDistance = 270;

/** Nothing for a shape that is seen as it lies, with nothing behind it. */
export function cameraOf(width: number, height: number, threeD: ThreeD): Camera | undefined {
  const { cameraPreset: preset = 'orthographicFront', cameraRotation: own, cameraFovDeg } = threeD;
  if (!(width > 0 || height > 0)) return undefined;
  const named = presetAngles(preset);
  const angles = own ? { x: -own.lonDeg, y: own.latDeg, z: -own.revDeg } : named;
  const turn = turnOf(angles.x, angles.y, angles.z);
  const isFaceOn = Math.abs(turn[0][0] - 1) < 1e-9 && Math.abs(turn[1][1] - 1) < 1e-9;
  const fov = named.fov && Math.min(179, cameraFovDeg || named.fov);
  const reach = isFaceOn ? Math.hypot(width, height) / 2 : eyeDistance;
  const eye = fov ? reach / Math.tan((fov * Math.PI) / 360) : 0;
  const view = eye ? undefined : slantedView(preset);
  const hasBody = Boolean(threeD.extrusionHeightEmu || threeD.bevelTop?.heightPt);
  if (isFaceOn && !(hasBody && (eye || view))) return undefined;
  return { turn, eye, isFaceOn, width, height, ...(view && { view }) };
}

/** About the upright axis first, then about the level one, then in the plane of the picture. */
function turnOf(x: number, y: number, z: number): Camera['turn'] {
  const [sinX, cosX] = sinCos(x);
  const [sinY, cosY] = sinCos(-y);
  const [sinZ, cosZ] = sinCos(z);
  return [
    [cosZ * cosX - sinZ * sinY * sinX, -sinZ * cosY, cosZ * sinX + sinZ * sinY * cosX],
    [sinZ * cosX + cosZ * sinY * sinX, cosZ * cosY, sinZ * sinX - cosZ * sinY * cosX],
    [-cosY * sinX, sinY, cosY * cosX],
  ];
}

function sinCos(degrees: number): readonly [number, number] {
  const angle = (degrees * Math.PI) / 180;
  return [Math.sin(angle), Math.cos(angle)];
}

const dot = ([a, b, c]: Vector, [x, y, z]: Vector) => a * x + b * y + c * z;

function turned({ turn, width, height }: Camera, [x, y, z]: Vector): Vector {
  const from: Vector = [x - width / 2, y - height / 2, z];
  return [dot(turn[0], from), dot(turn[1], from), dot(turn[2], from)];
}

/** Where a point of the shape's frame is seen, in the plane of that frame. */
export function seenAt(camera: Camera, x: number, y: number, z = 0): [number, number] {
  const [across, down, near] = turned(camera, [x, y, z]);
  const { eye, width, height, view } = camera;
  const scale = eye ? eye / Math.max(1e-6, eye - near) : 1;
  // What lies behind a face that is seen aslant moves away from the viewer's side.
  const [leanX, leanY] = view ? [-(view[0] / view[2]) * near, -(view[1] / view[2]) * near] : [0, 0];
  return [width / 2 + across * scale + leanX, height / 2 + down * scale + leanY];
}

/** How near a point is to the viewer. */
export const nearness = (camera: Camera, x: number, y: number, z: number): number =>
  turned(camera, [x, y, z])[2];

/** The direction from a point to the viewer, in the shape's frame; 1 long. */
export function towardsViewer(camera: Camera, x: number, y: number, z: number): Vector {
  const { turn, eye, view = [0, 0, 1] } = camera;
  const [across, down, near] = turned(camera, [x, y, z]);
  const seen: Vector = eye ? [-across, -down, eye - near] : view;
  const back = [0, 1, 2].map(at => turn[0][at]! * seen[0] + turn[1][at]! * seen[1] + turn[2][at]! * seen[2]);
  const length = Math.hypot(...back) || 1;
  return [back[0]! / length, back[1]! / length, back[2]! / length];
}
