// Puts children where the schemas of Office files want them. Readers of other programs refuse a part, or lose what stands
// in the wrong place.
import data from './child-orders.data.json' with { type: 'json' };
import { create, opened } from './edit.ts';
import { elements, first } from './find.ts';
import { type LosslessNode, localName, sameNamespace } from './node.ts';

/** Where a child stands among the others, and whether others of the same place exclude it. */
interface Place {
  readonly rank: number;
  readonly isOnlyOne: boolean;
}
type Order = ReadonlyMap<string, Place>;

/** Elements younger than the schemas, in the same form. */
const younger: Readonly<Record<string, readonly string[]>> = {
  anchor: [
    `simplePos positionH positionV extent effectExtent wrapNone|wrapSquare|wrapTight|wrapThrough|wrapTopAndBottom docPr
      cNvGraphicFramePr graphic sizeRelH sizeRelV`,
  ],
  cNvCnPr: ['cxnSpLocks stCxn endCxn extLst'],
  wsp: ['cNvPr cNvSpPr|cNvCnPr spPr style extLst txbx|linkedTxbx bodyPr'],
  sparklineGroup: [
    'colorSeries colorNegative colorAxis colorMarkers colorFirst colorLast colorHigh colorLow f sparklines',
  ],
  wgp: ['cNvPr cNvGrpSpPr grpSpPr wsp,grpSp,graphicFrame,pic,contentPart extLst'],
};

/** Where the schema allows any order, the one in which programs write. */
const usual: Readonly<Record<string, string>> = {
  font: 'b i strike condense extend outline shadow u vertAlign sz color name family charset scheme',
};

/** Of the younger kinds of charts. Where they share a name with the older ones, those come first. */
const newerCharts: Readonly<Record<string, string>> = {
  chartSpace: 'chartData chart spPr txPr clrMapOvr fmtOvrs printSettings extLst',
  chartData: 'externalData data,data extLst',
  chart: 'title plotArea legend extLst',
  title: 'tx spPr txPr offset extLst',
  legend: 'spPr txPr offset extLst',
  plotArea: 'plotAreaRegion axis,axis spPr extLst',
  plotAreaRegion: 'plotSurface series,series extLst',
  plotSurface: 'spPr extLst',
  series:
    'tx spPr valueColors valueColorPositions dataPt,dataPt dataLabels dataId layoutPr axisId,axisId extLst',
  dataPt: 'spPr extLst',
  dataLabels: 'numFmt spPr txPr visibility separator dataLabel,dataLabelHidden extLst',
  dataLabel: 'numFmt spPr txPr visibility separator extLst',
  layoutPr:
    'parentLabelLayout regionLabelLayout visibility aggregation|binning geography statistics subtotals extLst',
  binning: 'binSize|binCount',
  subtotals: 'idx,idx',
  axis: `catScaling|valScaling title units majorGridlines minorGridlines majorTickMarks minorTickMarks tickLabels numFmt
    spPr txPr extLst`,
};

const orders = new Map<string, readonly Order[]>();

/** Different elements have the same name: a run's `rPr` in a text and on a slide. */
function ordersOf(name: string): readonly Order[] {
  let known = orders.get(name);
  if (known === undefined) {
    const stored = Object.hasOwn(data, name)
      ? (data as Readonly<Record<string, readonly string[]>>)[name]!
      : [];
    const newer = Object.hasOwn(newerCharts, name) ? [newerCharts[name]!] : [];
    const settled = stored.map(order => (order.includes(' ') ? order : (usual[name] ?? order)));
    known = [...(younger[name] ?? []), ...settled, ...newer].map(ordered);
    orders.set(name, known);
  }
  return known;
}

function ordered(text: string): Order {
  const places = text.split(/\s+/);
  return new Map(
    places.flatMap((place, rank) =>
      place.split(/[|,]/).map(name => [name, { rank, isOnlyOne: !place.includes(',') }] as const),
    ),
  );
}

/** The names of an element's children in the schema's order, for other trees than the lossless one. */
export function namesInOrder(element: string): readonly string[] {
  return [...(ordersOf(element)[0]?.keys() ?? [])];
}

/** The order of the element of that name that has such a child, and the others that it holds. */
function orderFor(parent: LosslessNode, name: string): Order | undefined {
  const known = ordersOf(localName(parent)).filter(order => order.has(name));
  if (known.length < 2) return known[0];
  const names = elements(parent).map(localName);
  const fit = (order: Order) => names.filter(each => order.has(each)).length;
  return known.reduce((best, order) => (fit(order) > fit(best) ? order : best));
}

function placeOf(order: Order | undefined, child: LosslessNode | string): Place | undefined {
  if (order === undefined || typeof child === 'string') return undefined;
  if (localName(child) !== 'AlternateContent') return order.get(localName(child));
  // It stands where what it offers would stand.
  const offered = elements(child).flatMap(choice => elements(choice));
  return offered.map(each => order.get(localName(each))).find(place => place !== undefined);
}

/** How far back among the parent's children the schema puts one of that name; nothing for one that it doesn't know. */
export function rankInOrder(parent: LosslessNode, name: string): number | undefined {
  return orderFor(parent, name)?.get(name)?.rank;
}

/** The index in the parent's children at which a child of that name without prefix belongs. */
export function indexInOrder(parent: LosslessNode, name: string): number {
  const order = orderFor(parent, name);
  const rank = order?.get(name)?.rank;
  // Extensions and the record of tracked changes close an element, whatever else there is.
  const isBefore = (each: LosslessNode | string) =>
    typeof each !== 'string' &&
    (rank === undefined
      ? !/^extLst$|Change$/.test(localName(each))
      : (placeOf(order, each)?.rank ?? Number.POSITIVE_INFINITY) <= rank);
  return parent.children.findLastIndex(isBefore) + 1;
}

/** Puts a child where the schema wants it, behind others of its name. */
export function insertInOrder(parent: LosslessNode, child: LosslessNode): void {
  opened(parent).children.splice(indexInOrder(parent, localName(child)), 0, child);
}

/**
 * Has an element hold a child: in the place of the one of its name, or of one that excludes it, or else where the schema
 * wants it.
 */
export function setChild(parent: LosslessNode, child: LosslessNode): void {
  const isReplaced = isSamePlace(parent, localName(child));
  const at = parent.children.findIndex(isReplaced);
  if (at < 0) {
    insertInOrder(parent, child);
    return;
  }
  parent.children = parent.children.flatMap((each, index) =>
    index === at ? child : isReplaced(each) ? [] : each,
  );
}

/** As `setChild`; without a child it takes out the one of that name. */
export function putChild(parent: LosslessNode, name: string, child: LosslessNode | undefined | false): void {
  if (child) setChild(parent, child);
  else removeChildren(parent, name);
}

/** The child of that name without prefix, made in the parent's namespace where the schema wants it. */
export function ensureChild(parent: LosslessNode, name: string): LosslessNode {
  const found = first(parent, name);
  if (found) return found;
  const made = create(sameNamespace(parent, name));
  setChild(parent, made);
  return made;
}

/** Takes out the children of these names without prefix, and those that exclude them. */
export function removeChildren(parent: LosslessNode, ...names: readonly string[]): void {
  const tests = names.map(name => isSamePlace(parent, name));
  const isGone = (child: LosslessNode | string) => tests.some(test => test(child));
  if (parent.children.some(isGone)) parent.children = parent.children.filter(each => !isGone(each));
}

function isSamePlace(parent: LosslessNode, name: string): (child: LosslessNode | string) => boolean {
  const order = orderFor(parent, name);
  const own = order?.get(name);
  return child => {
    if (typeof child === 'string') return false;
    return localName(child) === name || (own?.isOnlyOne === true && placeOf(order, child)?.rank === own.rank);
  };
}
