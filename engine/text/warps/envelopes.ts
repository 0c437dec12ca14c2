// The warps that bend text between two lines, by the names and adjustments that files keep.
import { arc, type Curve, cubic, joined, polyline, type WarpPoint } from './curves.ts';

/** Text fills the room from the upper line to the lower one. */
export interface WarpEnvelope {
  readonly top: Curve;
  readonly bottom: Curve;
}

type Adjustments = Readonly<Record<string, number>>;

interface Room {
  readonly w: number;
  readonly h: number;
  /** An adjustment as a fraction; its usual value and limits are given in percent. */
  readonly a: (usual: number, least: number, most: number, name?: string) => number;
}

const flat = ({ w }: Room, y: number, from = 0, to = w): Curve => polyline([from, y], [to, y]);

/** From edge to edge at `y`, reaching `peak` in the middle. */
function bulge({ w }: Room, y: number, peak: number): Curve {
  const control = y + ((peak - y) * 4) / 3;
  return cubic([0, y], [w / 3, control], [(2 * w) / 3, control], [w, y]);
}

/** The upper or lower half of an ellipse from edge to edge. */
const dome = ({ w }: Room, y: number, ry: number, side: 'up' | 'down'): Curve =>
  arc({ x: w / 2, y, rx: w / 2, ry: Math.max(0.01, ry) }, 180, side === 'up' ? 180 : -180);

/** Waves above and below a line; the first one goes up where `rise` is 1. */
function wave(room: Room, periods: 1 | 2, rise: 1 | -1, usual: number, most: number): WarpEnvelope {
  const { w, h } = room;
  const y = h * room.a(usual, 0, most, 'adj1');
  const shift = w * 2 * room.a(0, -10, 10, 'adj2');
  const swing = (rise * y * 10) / 3;
  const line = (from: number, to: number, at: number): Curve => {
    const step = (to - from) / (3 * periods);
    const parts = Array.from({ length: periods }, (_, index) => {
      const x = from + 3 * step * index;
      const point = (steps: number, dy: number): WarpPoint => [x + steps * step, at + dy];
      return cubic(point(0, 0), point(1, -swing), point(2, swing), point(3, 0));
    });
    return joined(...parts);
  };
  return {
    top: line(Math.max(0, -shift), Math.min(w, w - shift), y),
    bottom: line(Math.max(0, shift), Math.min(w, w + shift), h - y),
  };
}

/** Between an arc of the box's ellipse and the same arc of a smaller one. */
function pour({ w, h, a }: Room, start: number, sweep: number): readonly [outer: Curve, inner: Curve] {
  const share = a(50, 0, 99, 'adj2');
  const ring = (by: number) =>
    arc({ x: w / 2, y: h / 2, rx: Math.max(1, (w / 2) * by), ry: Math.max(1, (h / 2) * by) }, start, sweep);
  return [ring(1), ring(share)];
}

const envelope = (top: Curve, bottom: Curve): WarpEnvelope => ({ top, bottom });

const envelopes: Readonly<Record<string, (room: Room) => WarpEnvelope>> = {
  textPlain: room => envelope(flat(room, 0), flat(room, room.h)),
  // The lines between rows of these bend; their outer ones are straight.
  textDeflateInflate: room => envelope(flat(room, 0), flat(room, room.h)),
  textDeflateInflateDeflate: room => envelope(flat(room, 0), flat(room, room.h)),
  textStop: room => {
    const { w, h } = room;
    const y = h * room.a(25, 14.286, 50);
    const side = (edge: number, inner: number) =>
      polyline([0, edge], [w / 3, inner], [(2 * w) / 3, inner], [w, edge]);
    return envelope(side(y, 0), side(h - y, h));
  },
  textTriangle: room => {
    const { w, h } = room;
    const y = h * room.a(50, 0, 100);
    return envelope(polyline([0, y], [w / 2, 0], [w, y]), flat(room, h));
  },
  textTriangleInverted: room => {
    const { w, h } = room;
    const y = h * room.a(50, 0, 100);
    return envelope(flat(room, 0), polyline([0, y], [w / 2, h], [w, y]));
  },
  textChevron: room => {
    const { w, h } = room;
    const y = h * room.a(25, 0, 50);
    return envelope(polyline([0, y], [w / 2, 0], [w, y]), polyline([0, h], [w / 2, h - y], [w, h]));
  },
  textChevronInverted: room => {
    const { w, h } = room;
    const y = h * room.a(75, 50, 100);
    return envelope(polyline([0, 0], [w / 2, h - y], [w, 0]), polyline([0, y], [w / 2, h], [w, y]));
  },
  textRingInside: room => ring(room, 1),
  textRingOutside: room => ring(room, -1),
  textArchUpPour: room => {
    const start = archStart(room, 180);
    return envelope(...pour(room, start, 2 * (270 - start)));
  },
  textArchDownPour: room => {
    const [outer, inner] = pour(room, 180 - archStart(room, 0), -180 + 2 * archStart(room, 0));
    return envelope(inner, outer);
  },
  textCirclePour: room => envelope(...pour(room, archStart(room, 180), 360)),
  textButtonPour: room => envelope(...pour(room, 180, 180)),
  textCurveUp: room => {
    const { w, h } = room;
    const y = h * room.a(45.977, 0, 56.338);
    return envelope(
      cubic([0, y], [w / 3, y], [(2 * w) / 3, y * 0.6], [w, 0]),
      cubic([0, h], [w / 3, h], [(2 * w) / 3, h - y * 0.4], [w, h - y]),
    );
  },
  textCurveDown: room => {
    const { w, h } = room;
    const y = h * room.a(45.977, 0, 56.338);
    return envelope(
      cubic([0, 0], [w / 3, y * 0.6], [(2 * w) / 3, y], [w, y]),
      cubic([0, h - y], [w / 3, h - y * 0.4], [(2 * w) / 3, h], [w, h]),
    );
  },
  textCanUp: room => {
    const dy = room.h * (1 - room.a(85.714, 66.667, 100));
    return envelope(dome(room, dy, dy, 'up'), dome(room, room.h, dy, 'up'));
  },
  textCanDown: room => {
    const dy = room.h * room.a(14.286, 0, 33.333);
    return envelope(dome(room, 0, dy, 'down'), dome(room, room.h - dy, dy, 'down'));
  },
  textWave1: room => wave(room, 1, 1, 12.5, 20),
  textWave2: room => wave(room, 1, -1, 12.5, 20),
  textDoubleWave1: room => wave(room, 2, 1, 6.25, 12.5),
  textWave4: room => wave(room, 2, -1, 6.25, 12.5),
  textInflate: room => {
    const y = room.h * room.a(18.75, 0, 20);
    return envelope(bulge(room, y, 0), bulge(room, room.h - y, room.h));
  },
  textDeflate: room => {
    const y = room.h * room.a(18.75, 0, 37.5);
    return envelope(bulge(room, 0, y), bulge(room, room.h, room.h - y));
  },
  textInflateBottom: room => {
    const y = room.h * room.a(60, 60, 100);
    return envelope(flat(room, 0), bulge(room, y, room.h));
  },
  textDeflateBottom: room => {
    const y = room.h * room.a(50, 6.25, 100);
    return envelope(flat(room, 0), bulge(room, room.h, y));
  },
  textInflateTop: room => {
    const y = room.h * room.a(40, 0, 50);
    return envelope(bulge(room, y, 0), flat(room, room.h));
  },
  textDeflateTop: room => {
    const y = room.h * room.a(50, 0, 93.75);
    return envelope(bulge(room, 0, y), flat(room, room.h));
  },
  textFadeRight: room => {
    const { w, h } = room;
    const y = h * room.a(33.333, 0, 49.999);
    return envelope(polyline([0, 0], [w, y]), polyline([0, h], [w, h - y]));
  },
  textFadeLeft: room => {
    const { w, h } = room;
    const y = h * room.a(33.333, 0, 49.999);
    return envelope(polyline([0, y], [w, 0]), polyline([0, h - y], [w, h]));
  },
  textFadeUp: room => {
    const x = room.w * room.a(33.333, 0, 49.999);
    return envelope(flat(room, 0, x, room.w - x), flat(room, room.h));
  },
  textFadeDown: room => {
    const x = room.w * room.a(33.333, 0, 49.999);
    return envelope(flat(room, 0), flat(room, room.h, x, room.w - x));
  },
  textSlantUp: room => {
    const { w, h } = room;
    const y = h * room.a(55.556, 0, 100);
    return envelope(polyline([0, y], [w, 0]), polyline([0, h], [w, h - y]));
  },
  textSlantDown: room => {
    const { w, h } = room;
    const y = h * room.a(44.444, 0, 100);
    return envelope(polyline([0, 0], [w, h - y]), polyline([0, y], [w, h]));
  },
  textCascadeUp: room => {
    const { w, h } = room;
    const y = h * room.a(44.444, 28.57, 100);
    return envelope(polyline([0, h - y / 4 - (h - y) / 4], [w, 0]), polyline([0, h], [w, y]));
  },
  textCascadeDown: room => {
    const { w, h } = room;
    const y = h * room.a(44.444, 28.57, 100);
    return envelope(polyline([0, 0], [w, h - y / 4 - (h - y) / 4]), polyline([0, y], [w, h]));
  },
};

/** The arc on which poured text begins, in degrees. */
const archStart = ({ a }: Room, usual: number): number =>
  (a(usual * 60, 0, 21_599.999, 'adj1') * 100_000) / 60_000;

/** Text around a drum, seen from a little above. */
function ring(room: Room, turn: 1 | -1): WarpEnvelope {
  const { w, h } = room;
  const ry = (h * room.a(50, 50, 99)) / 2;
  const around = (y: number) => arc({ x: w / 2, y, rx: w / 2, ry }, 180, turn * 360);
  return envelope(around(ry), around(h - ry));
}

/** Nothing for a preset that isn't known, whose text then stays as it is. */
export function textWarpEnvelope(
  preset: string,
  adjustments: Adjustments,
  width: number,
  height: number,
): WarpEnvelope | undefined {
  const a: Room['a'] = (usual, least, most, name = 'adj') => {
    const stated = adjustments[name] ?? (name === 'adj1' ? adjustments.adj : undefined);
    return Math.min(most, Math.max(least, stated === undefined ? usual : stated / 1000)) / 100;
  };
  return envelopes[preset]?.({ w: width, h: height, a });
}
