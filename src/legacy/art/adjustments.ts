// Yellow handles: where people dragged those of a standard shape, in the numbers that today's preset has for them.
import { signedValue } from './properties.ts';
import type { ArtProperties } from './shape.ts';

const units = 21600;

/** The width and height of a shape, in any unit. */
export interface ShapeSize {
  readonly width: number;
  readonly height: number;
}

type Adjustments = Readonly<Record<string, number>>;
type Convert = (values: readonly (number | undefined)[], size: ShapeSize) => Adjustments;

const share = (value: number | undefined): number | undefined =>
  value === undefined ? undefined : (value / units) * 100_000;
const stated = (values: Readonly<Record<string, number | undefined>>): Adjustments =>
  Object.fromEntries(
    Object.entries(values).flatMap(([name, value]) =>
      value === undefined ? [] : [[name, Math.round(value)]],
    ),
  );

const sameShare: Convert = ([first]) => stated({ adj: share(first) });
/** Of the shorter side, where the old number is one of the width. */
const ofShorter: Convert = ([first], { width, height }) => {
  const part = share(first);
  return stated({ adj: part === undefined ? undefined : (part * width) / (Math.min(width, height) || 1) });
};
/** The tip of a balloon, counted from its middle. */
const tip: Convert = ([x, y]) => {
  const fromMiddle = (value: number | undefined) =>
    value === undefined ? undefined : share(value)! - 50_000;
  return stated({ adj1: fromMiddle(x), adj2: fromMiddle(y) });
};
/** How thick an arrow is, and how long its head. */
const arrow =
  (isUpright: boolean, isBackward: boolean): Convert =>
  ([head, edge], { width, height }) => {
    const [length, shorter] = [isUpright ? height : width, Math.min(width, height) || 1];
    const fromTip = head === undefined ? undefined : isBackward ? head : units - head;
    return stated({
      adj1: edge === undefined ? undefined : 100_000 - 2 * share(edge)!,
      adj2: fromTip === undefined ? undefined : (share(fromTip)! * length) / shorter,
    });
  };

/** The point of a pentagon or chevron begins at a share of the width, today so far before the tip. */
const point: Convert = ([from], size) => ofShorter([from === undefined ? undefined : units - from], size);
/** The round top of a can. */
const top: Convert = ([first], { width, height }) => ofShorter([first], { width: height, height: width });

/** How long the curves of a brace are, and where its point is. */
const brace: Convert = ([curve, middle], { height, ...size }) => {
  const part = share(curve);
  return stated({
    adj1: part === undefined ? undefined : (part * height) / (Math.min(size.width, height) || 1),
    adj2: share(middle),
  });
};
/** The bends of a connector. */
const bends: Convert = values =>
  stated(Object.fromEntries(values.map((value, at) => [`adj${at + 1}`, share(value)])));
/** The line of a callout, from its far end to the box: today's begins at the box, each place with its height first. */
const leader =
  (places: number): Convert =>
  (values, size) =>
    bends(values.slice(0, places).toReversed(), size);
/** How far the tips of a star stand out. */
const rays: Convert = ([first]) => stated({ adj: first === undefined ? undefined : 50_000 - share(first)! });
const wave: Convert = ([depth, shift]) =>
  stated({ adj1: share(depth), adj2: shift === undefined ? undefined : share(shift)! - 50_000 });
/** How far the mouth goes up at its ends; down for a sad face. */
const smile: Convert = ([mouth]) => stated({ adj: mouth === undefined ? undefined : share(mouth - 16_515) });
/** A corner that is folded over. */
const fold: Convert = ([edge]) => stated({ adj: edge === undefined ? undefined : share(units - edge) });

const leaders = [
  [-8280, 24300, -1800, 4050],
  [-10080, 24300, -3600, 4050, -1800, 4050],
  [23400, 24400, 25200, 21600, 25200, 4050, 23400, 4050],
] as const;

/** How deep a ribbon's folds are, and how wide its middle. */
const ribbon =
  (isUp: boolean): Convert =>
  ([side, fold]) =>
    stated({
      adj1: share(fold === undefined || !isUp ? fold : units - fold),
      adj2: side === undefined ? undefined : 100_000 - 2 * share(side)!,
    });

/**
 * By the numbers of the standard types, with the places of handles that nobody moved where those of today stand elsewhere.
 * The handles of all others stay where the preset has them.
 */
const converts: ReadonlyMap<number, readonly [Convert, ...usual: readonly number[]]> = new Map<
  number,
  readonly [Convert, ...usual: readonly number[]]
>([
  [2, [sameShare]],
  [5, [sameShare]],
  [7, [ofShorter, 5400]],
  [8, [ofShorter, 5400]],
  [9, [ofShorter, 5400]],
  [10, [sameShare]],
  [11, [sameShare]],
  [13, [arrow(false, false), 16200, 5400]],
  [15, [point, 16200]],
  [16, [sameShare]],
  [21, [sameShare]],
  [22, [top, 5400]],
  [23, [sameShare]],
  ...[34, 35, 36, 38, 39, 40].map(type => [type, [bends]] as const),
  ...[41, 44, 47, 50].flatMap(type =>
    leaders.map((usual, at) => [type + at, [leader(usual.length), ...usual]] as const),
  ),
  [53, [ribbon(false), 5400, 2700]],
  [54, [ribbon(true), 5400, 18900]],
  [55, [point, 16200]],
  [57, [sameShare, 2700]],
  [58, [rays]],
  [59, [rays]],
  [60, [rays]],
  [61, [tip, 1350, 25920]],
  [62, [tip, 1350, 25920]],
  [63, [tip, 1350, 25920]],
  [64, [wave]],
  [65, [fold, 18900]],
  [66, [arrow(false, true), 5400, 5400]],
  [67, [arrow(true, false), 16200, 5400]],
  [68, [arrow(true, true), 5400, 5400]],
  [69, [arrow(false, true), 4320, 5400]],
  [70, [([edge, head], size) => arrow(true, true)([head, edge], size), 5400, 4320]],
  [84, [sameShare]],
  [85, [top, 1800]],
  [86, [top, 1800]],
  [87, [brace, 1800, 10800]],
  [88, [brace, 1800, 10800]],
  [92, [rays]],
  [93, [arrow(false, false), 16200, 5400]],
  [94, [arrow(false, false), 16200, 5400]],
  [96, [smile]],
  [106, [tip, 1350, 25920]],
  [185, [sameShare]],
  [186, [sameShare]],
  [187, [rays]],
  [188, [wave]],
]);

const handles = Array.from({ length: 8 }, (_, at) => 0x147 + at);

/** Nothing where the handles stand as those of today, or when nobody knows what their numbers come to. */
export function adjustmentsOf(
  type: number,
  properties: ArtProperties,
  size: ShapeSize,
): Adjustments | undefined {
  const [convert, ...usual] = converts.get(type) ?? [];
  const values = handles.map((number, at) => signedValue(properties, number) ?? usual[at]);
  const found = convert?.(values, size);
  return found && Object.keys(found).length > 0 ? found : undefined;
}
