// What of the earth a map shows: the regions with data, and others around them.
import type { MapArea } from '#charts/model/map.ts';
import type { MapView } from './projection.ts';

export type Rings = readonly (readonly number[])[];

/** Without the ice at both ends. */
const world: MapView = { west: -180, east: 180, south: -57, north: 84 };

const viewOf = (ring: readonly number[]): MapView => {
  let [west, east, south, north] = [Infinity, -Infinity, Infinity, -Infinity];
  for (let at = 0; at + 1 < ring.length; at += 2) {
    west = Math.min(west, ring[at]!);
    east = Math.max(east, ring[at]!);
    south = Math.min(south, ring[at + 1]!);
    north = Math.max(north, ring[at + 1]!);
  }
  return { west, east, south, north };
};

const joined = (views: readonly MapView[]): MapView => ({
  west: Math.min(...views.map(({ west }) => west)),
  east: Math.max(...views.map(({ east }) => east)),
  south: Math.min(...views.map(({ south }) => south)),
  north: Math.max(...views.map(({ north }) => north)),
});

const sizeOf = ({ west, east, south, north }: MapView) => (east - west) * (north - south);

/** Small islands of a country don't make the map larger, nor do lands far away from it. */
const smallestShare = 0.05;
const furthest = 20;

function mainView(rings: Rings): MapView | undefined {
  const views = rings.map(viewOf).toSorted((one, other) => sizeOf(other) - sizeOf(one));
  const [main] = views;
  if (!main) return undefined;
  const isNear = ({ west, east, south, north }: MapView) =>
    west - main.east < furthest &&
    main.west - east < furthest &&
    south - main.north < furthest &&
    main.south - north < furthest;
  return joined(views.filter(view => isNear(view) && sizeOf(view) >= sizeOf(main) * smallestShare));
}

/** Nothing where no region is known. */
export function viewOfRegions(regions: readonly Rings[], area: MapArea): MapView | undefined {
  const views = regions.flatMap(rings => mainView(rings) ?? []);
  if (views.length === 0) return undefined;
  const view = joined(views);
  // A map of countries on several continents is one of the world.
  if (area === 'world' || view.east - view.west > 170) return world;
  const [aside, above] = [(view.east - view.west) * 0.04, (view.north - view.south) * 0.04];
  return {
    west: view.west - aside,
    east: view.east + aside,
    south: Math.max(view.south - above, -89),
    north: Math.min(view.north + above, 89),
  };
}

/** A piece beyond the edge of the world's map lies beside the view on its other side. */
export function besideView(ring: readonly number[], view: MapView): number {
  const { west, east } = viewOf(ring);
  const away = (west + east) / 2 - (view.west + view.east) / 2;
  return away > 180 ? -360 : away < -180 ? 360 : 0;
}

export function isInView(rings: Rings, view: MapView): boolean {
  return rings.some(ring => {
    const { west, east, south, north } = viewOf(ring);
    const shift = besideView(ring, view);
    return west + shift < view.east && east + shift > view.west && south < view.north && north > view.south;
  });
}
