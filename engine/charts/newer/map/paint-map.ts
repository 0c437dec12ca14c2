// Maps: regions in the colors of their numbers or texts, on a pale ground of those around them.
import { labelOf, paintDataLabel } from '#charts/marks/data-labels.ts';
import { type PaintTools, pointName } from '#charts/marks/group-painter.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import { groupsOf } from '#charts/model/map.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { lineStep, type Point, wrapped } from '#charts/paint/brush.ts';
import type { Box, PathCommand } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { type KnownRegion, knownRegions, ringsOf } from './known-regions.ts';
import { type MapView, type Project, projectionFor } from './projection.ts';
import { colorAt, colorStops } from './region-colors.ts';
import { countriesWithStates, regionsNamed } from './region-names.ts';
import { storedRegions } from './stored-outlines.ts';
import { besideView, isInView, type Rings, viewOfRegions } from './view.ts';

/**
 * For regions around the data, and for those of the data that have no color.
 */
const ground: MarkLook = {
  fill: { type: 'solid', color: '#E7E6E6' },
  line: { color: '#FFFFFF', widthPt: 0.5 },
};

/**
 * A point whose outline was found. `index` is its place in the series, not in the list of shown
 * regions, which leaves out unknown names; `known` is absent where just the file has an outline.
 */
interface Shown {
  readonly index: number;
  readonly rings: Rings;
  readonly known?: KnownRegion | undefined;
}

/**
 * Draws the first series alone. The view comes from the outlines found, the projection from the
 * view, and the place of each point from both, so these steps can't change their order.
 */
export function paintMap(group: ChartGroup, box: Box, tools: PaintTools): void {
  const [series] = group.series;
  if (!series || !group.map) return;
  const shown = regionsOf(group, series);
  const view = viewOfRegions(
    shown.map(({ rings }) => rings),
    group.map.area,
  );
  // Without a view nothing can be placed, so a message takes the place of the map.
  if (!view) {
    tellNothingKnown(box, tools);
    return;
  }
  const place = placesIn(box, view, projectionFor(group.map.projection, view));
  // Regions may reach beyond the view, and their outlines would run over the rest of the chart
  // without the clip.
  tools.brush.clipped(box, () => {
    // The ground comes first, so that regions with data lie over the borders of their neighbors.
    if (group.map!.area !== 'dataOnly')
      for (const rings of around(shown, view)) tools.brush.path(outlineOf(rings, view, place).flat(), ground);
    const look = looksOf(group, series, tools);
    for (const region of shown)
      paintRegion(region, look(region.index), { group, series, view, place }, tools);
  });
}

function tellNothingKnown({ x, y, width, height }: Box, { brush, chart }: PaintTools): void {
  const text = tr(
    'None of the names in the chart’s data is known. The map shows countries, and the states of {countries}.',
    { countries: countriesWithStates() },
  );
  const font = { ...chart.font, size: Math.min(chart.font.size, 10), color: '#595959' };
  // Lines break at 80 percent of the box's width, which leaves a margin on both sides.
  const shown = wrapped(text, width * 0.8, each => brush.widthOf(each, font));
  brush.text(shown, font, { x: x + width / 2, y: y + height / 2 });
}

/** Of each point whose region is known; outlines in the file are finer than our own. */
function regionsOf({ map }: ChartGroup, series: ChartSeries): readonly Shown[] {
  const { categories, outerCategories: [outer = []] = [] } = series;
  // A row without a name of its own, such as a country without a state, goes by its outer name.
  const texts = categories.map((text, index) => text || outer[index] || '');
  const stored = storedRegions(map?.outlines);
  const known = regionsNamed(texts, outer, map?.language);
  return texts.flatMap((text, index): Shown[] => {
    const region = known[index];
    // The id is tried before the name, and names are looked up in lower case.
    const own = stored.get(map?.ids?.[index] ?? '') ?? stored.get(text.toLowerCase());
    // An outline without rings doesn't count, and the known region steps in. Points with neither
    // are dropped.
    if (own?.rings.length) return [{ index, rings: own.rings, known: region }];
    return region ? [{ index, rings: ringsOf(region), known: region }] : [];
  });
}

/** States stand among those of their country, countries among others. */
function around(shown: readonly Shown[], view: MapView): readonly Rings[] {
  // Countries have no `country`, so `undefined` in this set lets in the other countries, while
  // `US` lets in the states of the USA. Data with both kinds gets both as its ground.
  const countries = new Set(shown.map(({ known }) => known?.country));
  // Compared by identity, which keeps a region with data from being drawn as ground as well.
  const taken = new Set(shown.map(({ known }) => known));
  return knownRegions
    .filter(region => countries.has(region.country) && !taken.has(region))
    .map(ringsOf)
    .filter(rings => isInView(rings, view));
}

type Place = (longitude: number, latitude: number) => Point;

/** The view as large as it can be in the middle of the box. */
function placesIn(box: Box, view: MapView, project: Project): Place {
  // The corners aren't enough: a projection may bend the edges, so that their outermost point lies
  // somewhere between. 25 points along each edge find it closely.
  const steps = Array.from({ length: 25 }, (_, at) => at / 24);
  const edge = steps.flatMap(way => {
    const x = view.west + way * (view.east - view.west);
    const y = view.south + way * (view.north - view.south);
    return [project(x, view.south), project(x, view.north), project(view.west, y), project(view.east, y)];
  });
  const [across, down] = [0, 1].map(at => edge.map(point => point[at]!));
  const [left, top] = [Math.min(...across!), Math.min(...down!)];
  const [width, height] = [Math.max(...across!) - left, Math.max(...down!) - top];
  // One scale for both directions keeps the shapes true: a view of 2 by 1 in a box of 400 by 300
  // is scaled by 200 and leaves 50 free above and below. The 1 stands in for an extent of zero.
  const scale = Math.min(box.width / (width || 1), box.height / (height || 1));
  const start = { x: box.x + (box.width - width * scale) / 2, y: box.y + (box.height - height * scale) / 2 };
  return (longitude, latitude) => {
    const [x, y] = project(longitude, latitude);
    // `y` isn't turned around here, so the projection has to give smaller numbers towards the
    // north.
    return { x: start.x + (x - left) * scale, y: start.y + (y - top) * scale };
  };
}

/** One list of commands for each ring. */
function outlineOf(rings: Rings, view: MapView, place: Place): PathCommand[][] {
  return rings.map(ring => {
    // The whole ring moves by one shift, so its points stay together when it is brought to the
    // side where the view lies.
    const shift = besideView(ring, view);
    const commands: PathCommand[] = [];
    // Numbers come in pairs; a last one without a partner is left out.
    for (let at = 0; at + 1 < ring.length; at += 2) {
      const { x, y } = place(ring[at]! + shift, ring[at + 1]!);
      commands.push([at === 0 ? 'M' : 'L', x, y]);
    }
    return [...commands, ['Z']];
  });
}

/**
 * The stops and groups are worked out once, and the function that comes back is then asked for
 * each region.
 */
function looksOf(group: ChartGroup, series: ChartSeries, { looks, brush }: PaintTools) {
  const stops = colorStops(group, series, looks, brush.context.colors);
  const groups = groupsOf(group.map!);
  const colorOf = (index: number) => {
    const [value, text] = [series.values[index], group.map!.groups?.[index]];
    // With stops, a region without a number gets no color and falls back to the ground's fill.
    if (stops) return value === undefined ? undefined : colorAt(stops, value);
    // Without stops the text decides: `B` in the groups `A`, `B` takes color 1 of 2. A region
    // without a text takes the color of its series.
    return looks.colorAt(text ? groups.indexOf(text) : series.position, Math.max(groups.length, 1));
  };
  return (index: number): MarkLook => {
    const color = colorOf(index);
    const line = series.look.line ?? ground.line!;
    // Later parts win: the point's own look over the line of the series, and that over the
    // ground's line.
    return { ...(color ? { fill: { type: 'solid', color } } : ground), line, ...series.points[index]?.look };
  };
}

/**
 * What stays the same for the regions of one map while they are painted in turn.
 */
interface Frame {
  readonly group: ChartGroup;
  readonly series: ChartSeries;
  readonly view: MapView;
  readonly place: Place;
}

function paintRegion(
  { index, rings }: Shown,
  look: MarkLook,
  { group, series, view, place }: Frame,
  tools: PaintTools,
): void {
  const outlines = outlineOf(rings, view, place);
  // The first ring alone places the label and the name, so that a far island doesn't pull them out
  // to sea. There has to be at least one ring.
  const largest = pointsOf(outlines[0]!);
  // The rings make up one path with one look, but just the first is handed on as the shape of the
  // point.
  tools.brush.within(pointName(series, index), () => tools.brush.path(outlines.flat(), look), {
    points: largest,
    isLine: false,
  });
  const middle = middleOf(largest);
  const value = series.values[index];
  const label = value === undefined ? undefined : labelOf(group, series, { index, value }, tools);
  // A label takes the place of the plain name. Both wait for `later`, so that regions painted
  // afterwards don't cover them.
  if (label) tools.later(() => paintDataLabel(tools, label, { ...middle, anchor: middle }));
  else tools.later(() => paintName(series.categories[index] ?? '', largest, middle, group, tools));
}

/**
 * The closing command has no coordinates and is left out.
 */
const pointsOf = (outline: readonly PathCommand[]): Point[] =>
  outline.flatMap(command =>
    command[0] === 'Z' ? [] : [{ x: command[1] as number, y: command[2] as number }],
  );

/** The middle of an area. */
function middleOf(points: readonly Point[]): Point {
  // Sums over the edges, where `area` becomes twice the real one. For a square from 0 to 2 it is 8
  // and the sum for `x` is 24, so the middle is 24 / (3 * 8) = 1.
  let [area, x, y] = [0, 0, 0];
  for (const [at, one] of points.entries()) {
    // The last point is joined to the first, as the outline is closed.
    const other = points[(at + 1) % points.length]!;
    const piece = one.x * other.y - other.x * one.y;
    area += piece;
    x += (one.x + other.x) * piece;
    y += (one.y + other.y) * piece;
  }
  // Points on one line enclose nothing; the first of them then serves, instead of a division by
  // zero. The sign of the area cancels out, so the direction of the ring doesn't matter.
  return area ? { x: x / (3 * area), y: y / (3 * area) } : points[0]!;
}

/** Where all names are shown, or this one fits into its region. */
function paintName(
  text: string,
  outline: readonly Point[],
  middle: Point,
  { map }: ChartGroup,
  { brush, chart }: PaintTools,
): void {
  if (!map || map.names === 'none' || !text) return;
  // Names are never larger than 9, even where the chart's font is.
  const font = { ...chart.font, size: Math.min(chart.font.size, 9) };
  const [width, height] = [brush.widthOf(text, font), font.size * lineStep];
  const across = outline.map(({ x }) => x);
  const down = outline.map(({ y }) => y);
  // Measured against the extent of the outline, not its real shape: in a region 50 wide, a name
  // has to be narrower than 45.
  const fits =
    width < (Math.max(...across) - Math.min(...across)) * 0.9 &&
    height < (Math.max(...down) - Math.min(...down)) * 0.9;
  if (fits || map.names === 'showAll') brush.text(text, font, middle);
}
