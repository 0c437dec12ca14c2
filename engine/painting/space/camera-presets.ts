// How the named cameras look at a shape: turns about the upright, the level and the view axis, in degrees, and the field
// of view of those that see in perspective.

export interface CameraAngles {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  /** 0 where far things are as large as near ones. */
  readonly fov: number;
}

const usualFov = 45;

const parallel: Readonly<Record<string, readonly [number, number, number]>> = {
  isometricLeftDown: [-45, 35.26, 0],
  isometricLeftUp: [-45, -35.26, 0],
  isometricRightDown: [45, -35.26, 0],
  isometricRightUp: [45, 35.26, 0],
  isometricTopUp: [45.24, -35.38, -60.24],
  isometricTopDown: [-45.24, 35.38, -60.24],
  isometricBottomUp: [-45.24, -35.38, 60.24],
  isometricBottomDown: [45.24, 35.38, 60.24],
  isometricOffAxis1Left: [-64, 18, 0],
  isometricOffAxis1Right: [26, 18, 0],
  isometricOffAxis1Top: [53.5, -58.7, -57.6],
  isometricOffAxis2Left: [-26, 18, 0],
  isometricOffAxis2Right: [64, 18, 0],
  isometricOffAxis2Top: [-53.5, -58.7, 57.6],
  isometricOffAxis3Left: [-64, -18, 0],
  isometricOffAxis3Right: [26, -18, 0],
  isometricOffAxis3Bottom: [53.5, 58.7, 57.6],
  isometricOffAxis4Left: [-26, -18, 0],
  isometricOffAxis4Right: [64, -18, 0],
  isometricOffAxis4Bottom: [-53.5, 58.7, -57.6],
};

const perspective: Readonly<Record<string, readonly [number, number, number, number?]>> = {
  perspectiveFront: [0, 0, 0],
  perspectiveLeft: [-20, 0, 0],
  perspectiveRight: [20, 0, 0],
  perspectiveAbove: [0, -20, 0],
  perspectiveBelow: [0, 20, 0],
  perspectiveAboveLeftFacing: [-18.6, -18.4, -6.2],
  perspectiveAboveRightFacing: [18.6, -18.4, 6.2],
  perspectiveContrastingLeftFacing: [-43.9, 10.4, 3.6],
  perspectiveContrastingRightFacing: [43.9, 10.4, -3.6],
  perspectiveHeroicLeftFacing: [-14.4, 2.6, 0.6],
  perspectiveHeroicRightFacing: [14.4, 2.6, -0.6],
  perspectiveHeroicExtremeLeftFacing: [-34.5, 8.1, 2.9, 80],
  perspectiveHeroicExtremeRightFacing: [34.5, 8.1, -2.9, 80],
  perspectiveRelaxed: [0, -50.4, 0],
  perspectiveRelaxedModerately: [0, -35.2, 0],
};

/** Cameras without a turn of their own look from the front. */
export function presetAngles(preset: string): CameraAngles {
  const seen = perspective[preset];
  const [x, y, z] = seen ?? parallel[preset] ?? [0, 0, 0];
  return { x, y, z, fov: preset.startsWith('perspective') ? (seen?.[3] ?? usualFov) : 0 };
}

/** How far bodies lean to the side whose name the camera has; diagonal ones of newer cameras lean no farther. */
const leans = {
  oblique: { lean: Math.SQRT1_2, isEven: true },
  legacyOblique: { lean: 0.5, isEven: false },
  legacyPerspective: { lean: 0.5, isEven: false },
} as const;

/** Where the viewer stands of a camera that shows a face as it is, and the body behind it aslant. */
export function slantedView(preset: string): readonly [number, number, number] | undefined {
  const named = /^(oblique|legacyOblique|legacyPerspective)(Top|Bottom)?(Left|Right)?$/.exec(preset);
  if (!named) return undefined;
  const [, family, upright, level] = named;
  const { lean, isEven } = leans[family as keyof typeof leans];
  const dx = level ? (level === 'Left' ? -1 : 1) : 0;
  const dy = upright ? (upright === 'Top' ? -1 : 1) : 0;
  const even = isEven ? Math.hypot(dx, dy) || 1 : 1;
  const [x, y] = [(dx / even) * lean, (dy / even) * lean];
  const length = Math.hypot(x, y, 1);
  return [x / length, y / length, 1 / length];
}
