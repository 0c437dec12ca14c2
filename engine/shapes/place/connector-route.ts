// The way of a connector between two places: which preset it takes, and the box that this preset lies in.
//
// Elbows and curves leave a shape in the direction of its connection site, and enter the other one against that of
// the site there. The presets run from the left: their box is turned until that is the way out of the first shape.
import { type ConnectorType, connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import { normalAngle, type PlacedBox } from './group-transform.ts';

/** Where a connector ends. */
export interface ConnectorPlace {
  readonly x: number;
  readonly y: number;
  /** The way out of the shape that it is attached to, in degrees from the right, clockwise; free ends have none. */
  readonly angle?: number;
}

export interface ConnectorRoute {
  readonly box: PlacedBox;
  readonly preset: string;
  /** The adjust values that lead it around its shapes; without them it bends where it did. */
  readonly adjustments?: Adjustments;
}

type Adjustments = Readonly<Record<string, number>>;

/** How a connector bends so far. */
export interface ConnectorForm {
  readonly preset: string;
  readonly adjustments?: Adjustments | undefined;
}

/** The preset that a connector of this type has before it is led around shapes. */
export const connectorPresets: Readonly<Record<ConnectorType, string>> = {
  straight: 'straightConnector1',
  elbow: 'bentConnector3',
  curved: 'curvedConnector3',
};

/** Leads a connector from one place to another. `point` is how long a point is in the unit of the places. */
export function routeConnector(
  form: ConnectorForm,
  from: ConnectorPlace,
  to: ConnectorPlace,
  point: number,
): ConnectorRoute {
  const type = connectorTypeOf(form.preset) ?? 'straight';
  if (type === 'straight') return { preset: form.preset, box: boxBetween(from, to, 0) };
  if (from.angle === undefined && to.angle === undefined) {
    return { preset: connectorPresets[type], box: boxBetween(from, to, 0), ...ownBend(form, type) };
  }
  const way = wayBetween(from, to, leastSize * point);
  const { corners, adjustments } = bends(way, point);
  return {
    preset: `${type === 'elbow' ? 'bent' : 'curved'}Connector${corners}`,
    // One that only runs ahead may lie flat: level ends are joined by a straight line.
    box: boxBetween(from, to, way.leaves * 90, adjustments ? leastSize * point : 0),
    ...(adjustments ? { adjustments } : ownBend(form, type)),
  };
}

/** A bend between its ends is where a person wants it; one outside led around shapes that now stand elsewhere. */
function ownBend(
  { preset, adjustments = {} }: ConnectorForm,
  type: ConnectorType,
): Pick<ConnectorRoute, 'adjustments'> {
  const isBetween = Object.values(adjustments).every(value => value >= 0 && value <= 100_000);
  return isBetween && preset === connectorPresets[type] ? {} : { adjustments: {} };
}

/** Directions in quarters of a turn: to the right, down, to the left, up. */
type Direction = 0 | 1 | 2 | 3;

/** The way as it looks when the connector leaves to the right and ends below. */
interface Way {
  readonly leaves: Direction;
  readonly across: number;
  readonly down: number;
  readonly enters: Direction;
}

const directionOf = (angle: number) => (Math.round(normalAngle(angle) / 90) % 4) as Direction;

function wayBetween(from: ConnectorPlace, to: ConnectorPlace, least: number): Way {
  const step = [to.x - from.x, to.y - from.y] as const;
  const enters = to.angle === undefined ? undefined : directionOf(to.angle + 180);
  const leaves = from.angle === undefined ? freeDirection(step, enters!) : directionOf(from.angle);
  const [across, down] = turned(step, -leaves * 90);
  const end =
    enters === undefined ? freeDirection([across, down], 0) : (((enters - leaves + 4) % 4) as Direction);
  // As the box will be.
  const isMirrored = isNegative(down, least) && end % 2 === 1;
  return { leaves, across, down: Math.abs(down), enters: isMirrored ? ((4 - end) as Direction) : end };
}

/** A free end runs on in the other end's direction where that leads there, and else across it. */
function freeDirection([x, y]: readonly [number, number], other: Direction): Direction {
  const [ahead, aside] = turned([x, y], -other * 90);
  if (ahead >= 0) return other;
  return ((other + (aside >= 0 ? 1 : 3)) % 4) as Direction;
}

/** How far a connector keeps away from the shapes that it is led around, in points. */
const gap = 18;
/** Adjust values are parts of the box, which therefore has a size in both directions. */
const leastSize = 1;

interface Bends {
  readonly corners: 2 | 3 | 4 | 5;
  readonly adjustments?: Adjustments;
}

function bends({ across, down, enters }: Way, point: number): Bends {
  const [away, least] = [gap * point, leastSize * point];
  const [width, height] = [Math.max(Math.abs(across), least), Math.max(down, least)];
  // The box of a way back is mirrored, and counts from the right.
  const sign = isNegative(across, least) ? -1 : 1;
  const atX = (x: number) => Math.round(((sign * x) / width) * 100_000);
  const atY = (y: number) => Math.round((y / height) * 100_000);
  const isAhead = across > least;
  const firstTurn = atX(isAhead ? across / 2 : away);
  switch (enters) {
    case 0:
      if (isAhead) return { corners: 3 };
      return { corners: 5, adjustments: { adj1: firstTurn, adj2: 50_000, adj3: atX(across - away) } };
    case 1:
      if (isAhead && down > least) return { corners: 2 };
      return { corners: 4, adjustments: { adj1: firstTurn, adj2: down > away ? 50_000 : atY(-away) } };
    case 2:
      return { corners: 3, adjustments: { adj1: atX(Math.max(0, across) + away) } };
    case 3:
      return { corners: 4, adjustments: { adj1: firstTurn, adj2: atY(down + away) } };
  }
}

const isNegative = (length: number, least: number) => length < -least / 2;

/** The box of a line that runs from its corner to the opposite one, turned by an angle. */
function boxBetween(from: ConnectorPlace, to: ConnectorPlace, rotation: number, least = 0): PlacedBox {
  const [across, down] = turned([to.x - from.x, to.y - from.y], -rotation);
  const [cx, cy] = [Math.max(Math.abs(across), least), Math.max(Math.abs(down), least)];
  return {
    x: (from.x + to.x - cx) / 2,
    y: (from.y + to.y - cy) / 2,
    cx,
    cy,
    rotation,
    flipH: isNegative(across, least),
    flipV: isNegative(down, least),
  };
}

/** A point after a turn around the corner, in degrees, clockwise. */
function turned([x, y]: readonly [number, number], degrees: number): readonly [number, number] {
  if (degrees === 0) return [x, y];
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [x * cos - y * sin, x * sin + y * cos];
}
