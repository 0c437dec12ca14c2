// Places on earth as places on a flat map. Maps are measured in radians at their middle, and y grows downwards.
import type { MapProjection } from '#charts/model/map.ts';

/** In degrees. */
export interface MapView {
  readonly west: number;
  readonly east: number;
  readonly south: number;
  readonly north: number;
}

export type Project = (longitude: number, latitude: number) => readonly [x: number, y: number];

const radians = Math.PI / 180;

/** Beyond these, maps that keep angles grow without an end. */
const furthestNorth = 84;

const clamped = (latitude: number) => Math.min(Math.max(latitude, -furthestNorth), furthestNorth) * radians;

const mercatorHeight = (angle: number) => Math.log(Math.tan(Math.PI / 4 + angle / 2));

/** How long the parallels are, and how far from the equator, for every fifth degree of latitude; in ten-thousandths. */
const robinsonWidths = [
  10_000, 9986, 9954, 9900, 9822, 9730, 9600, 9427, 9216, 8962, 8679, 8350, 7986, 7597, 7186, 6732, 6213,
  5722, 5322,
];
const robinsonHeights = [
  0, 620, 1240, 1860, 2480, 3100, 3720, 4340, 4958, 5571, 6176, 6769, 7346, 7903, 8435, 8936, 9394, 9761,
  10_000,
];

const between = (row: readonly number[], latitude: number) => {
  const place = Math.min(Math.abs(latitude) / 5, 18);
  const before = Math.min(Math.floor(place), 17);
  return (row[before]! + (place - before) * (row[before + 1]! - row[before]!)) / 10_000;
};

/** Areas stay as large as they are beside each other; true along two parallels within the view. */
function albers({ west, east, south, north }: MapView): Project {
  const [first, second] = [south + (north - south) / 6, north - (north - south) / 6].map(
    each => each * radians,
  );
  const [middle, equator] = [(west + east) / 2, ((south + north) / 2) * radians];
  const cone = (Math.sin(first!) + Math.sin(second!)) / 2;
  // Around the equator the cone is a cylinder.
  if (Math.abs(cone) < 0.02) return (x, y) => [(x - middle) * radians, -Math.sin(y * radians)];
  const constant = Math.cos(first!) ** 2 + 2 * cone * Math.sin(first!);
  const radius = (angle: number) => Math.sqrt(Math.max(constant - 2 * cone * Math.sin(angle), 0)) / cone;
  const top = radius(equator);
  return (x, y) => {
    const [from, turn] = [radius(y * radians), cone * (x - middle) * radians];
    return [from * Math.sin(turn), from * Math.cos(turn) - top];
  };
}

/** A wide view shows the round earth as people know it, a narrower one keeps the sizes of its regions. */
export function projectionFor(kind: MapProjection, view: MapView): Project {
  const middle = (view.west + view.east) / 2;
  const isWide = view.east - view.west > 150;
  switch (kind === 'automatic' ? (isWide ? 'robinson' : 'albers') : kind) {
    case 'mercator':
      return (x, y) => [(x - middle) * radians, -mercatorHeight(clamped(y))];
    case 'miller':
      return (x, y) => [(x - middle) * radians, -1.25 * mercatorHeight(0.8 * clamped(y))];
    case 'robinson':
      return (x, y) => [
        0.8487 * between(robinsonWidths, y) * (x - middle) * radians,
        -1.3523 * between(robinsonHeights, y) * Math.sign(y),
      ];
    default:
      return albers(view);
  }
}
