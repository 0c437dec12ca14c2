// Which element of a chart a click means, and where the chosen one lies.
import { type ChartFacts, legendEntry } from '#charts/edit/facts/chart-facts.ts';
import type { ElementFacts } from '#charts/edit/facts/element-facts.ts';
import { pointLabel } from '#charts/edit/facts/series-facts.ts';
import { type ElementName, placeOf } from '#charts/model/places.ts';
import type { ShownPlaces } from '#pages/charts/chart-host.ts';
import type { Box } from '#types/scene.ts';

/** A point that looks like its series; nothing for one whose cell is gone. */
function pointOf(facts: ChartFacts, name: ElementName | undefined): ElementFacts | undefined {
  const [, series, index] = /^(series:\d+)\/point:(\d+)$/.exec(name ?? '') ?? [];
  if (!series) return undefined;
  const known = facts.series.find(each => each.name === series);
  if (!known || Number(index) >= known.count) return undefined;
  const own = facts.elements.find(each => each.name === series);
  const { invertsNegative, explosion, marker, markerSize } = own?.now ?? {};
  const now = {
    ...(facts.totals && { isTotal: facts.totals.includes(Number(index)) }),
    ...(invertsNegative !== undefined && { invertsNegative }),
    ...(explosion !== undefined && { explosion }),
    ...(marker !== undefined && { marker }),
    ...(markerSize !== undefined && { markerSize }),
  };
  return own && { ...own, name: name!, kind: 'point', label: pointLabel(own.label, Number(index)), now };
}

/** A label that says and looks as those of its series do. */
function labelOf(facts: ChartFacts, name: ElementName | undefined): ElementFacts | undefined {
  const [, series, index] = /^(series:\d+)\/point:(\d+)\/label$/.exec(name ?? '') ?? [];
  const all = facts.elements.find(each => each.name === `${series}/labels`);
  if (!all) return undefined;
  // Where the texts come from is said of all labels together.
  const { cellTexts: _, leaderLines: __, ...shared } = all.now;
  const now = facts.isNewer ? shared : { ...shared, text: null };
  return { ...all, name: name!, label: pointLabel(all.label, Number(index)), now };
}

/** A name in the legend that looks like the others. */
function entryOf(facts: ChartFacts, name: ElementName | undefined): ElementFacts | undefined {
  const [, index] = /^legend\/entry:(\d+)$/.exec(name ?? '') ?? [];
  const legend = facts.elements.find(each => each.name === 'legend');
  return index && legend?.now.font ? legendEntry(Number(index), legend.now.font) : undefined;
}

/** Nothing for what the chart doesn't have, or what can't be changed by itself. */
export const elementNamed = (facts: ChartFacts, name: ElementName | undefined): ElementFacts | undefined =>
  [...facts.elements, ...facts.points].find(each => each.name === name) ??
  pointOf(facts, name) ??
  labelOf(facts, name) ??
  entryOf(facts, name);

/** The element that a click there means: what has no look of its own counts to that around it. */
export function meantElement(
  facts: ChartFacts,
  name: ElementName,
  chosen: ElementFacts | undefined,
): ElementName {
  let found = meant(name, chosen);
  // A series may have a single label.
  if (found.endsWith('/labels') && !elementNamed(facts, found) && elementNamed(facts, name)) return name;
  while (!elementNamed(facts, found) && found.includes('/')) found = found.slice(0, found.lastIndexOf('/'));
  return found;
}

/** A click on a bar means its series, another one the bar; labels are chosen likewise. */
function meant(name: ElementName, chosen: ElementFacts | undefined): ElementName {
  const [series, part, label] = name.split('/') as [string, string?, string?];
  // A second click on the legend means one of its names.
  if (part?.startsWith('entry:')) return chosen?.name.startsWith(series) ? name : series;
  if (!part?.startsWith('point:')) return name;
  // A second click on labels means one of them.
  if (label) return chosen?.name.startsWith(series) && chosen.kind === 'labels' ? name : `${series}/labels`;
  return chosen?.name.startsWith(series) ? name : series;
}

const isWithin = (place: ElementName, element: ElementName) =>
  place === element ||
  (/^series:\d+$/.test(element) && place.startsWith(`${element}/point:`) && !place.endsWith('/label')) ||
  (element.endsWith('/labels') &&
    place.startsWith(element.replace('labels', 'point:')) &&
    place.endsWith('/label'));

function around(boxes: readonly Box[]): Box {
  const x = Math.min(...boxes.map(box => box.x));
  const y = Math.min(...boxes.map(box => box.y));
  const right = Math.max(...boxes.map(box => box.x + box.width));
  const bottom = Math.max(...boxes.map(box => box.y + box.height));
  return { x, y, width: right - x, height: bottom - y };
}

const fractions = (box: Box, { width, height }: ShownPlaces): Box => ({
  x: box.x / width,
  y: box.y / height,
  width: box.width / width,
  height: box.height / height,
});

/** Around all that the element shows, in fractions of the chart. */
export function boxOf(shown: ShownPlaces, element: ElementName): Box | undefined {
  const boxes = shown.places.filter(place => isWithin(place.element, element)).map(({ box }) => box);
  return boxes.length > 0 ? fractions(around(boxes), shown) : undefined;
}

/** Around what the element itself shows, where that is less than its place. */
export function outlineOf(shown: ShownPlaces, element: ElementName): Box | undefined {
  const points = placeOf(shown.places, element)?.outline?.points;
  const pointBoxes = points?.map(point => ({ ...point, width: 0, height: 0 }));
  return pointBoxes && fractions(around(pointBoxes), shown);
}
