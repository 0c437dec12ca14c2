// What a chart looked like as another kind, where its present one can't hold that: a histogram has no labels of single
// columns, and slices no color that all share. It waits in an extension, so that whoever tries kinds out and goes back finds
// the chart as it was.
import { refreshCaches } from '#charts/data/caches.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { readSources, writeSources } from '#charts/data/series-sources.ts';
import { type ChartFormName, isNewerForm, newerFormOf } from '#charts/design/forms.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { crc32 } from '#core/bytes/crc32.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { withPictures } from './chart-pictures.ts';

const extension = '{7B1F0D52-93A6-4C8E-8E21-D45A90C3F6B8}';
const namespace = 'urn:kestro:charts:former-kinds';

/** The older kinds have one form of part, in which they become each other. */
const older = 'older';
const partKindOf = (root: LosslessNode) => (isNewerRoot(root) ? newerFormOf(root) : older);

/** Charts by the kind of their part, as texts without what their cells held. */
type Formers = ReadonlyMap<string | undefined, string>;

export interface ChartMemory {
  /** The chart as a person last worked on it, with the data of now: what was only tried since isn't looked at. */
  readonly source: LosslessNode;
  /** What it looked like as other kinds before that. */
  readonly formers: Formers;
}

export function chartMemory(root: LosslessNode, cells: ReadCells): ChartMemory {
  const list = listIn(root);
  const formers = formersIn(root);
  const wasTried = attribute(list, 'since') === String(stampOf(root));
  const source = wasTried ? attribute(list, 'source') : partKindOf(root);
  const text = wasTried ? formers.get(source) : undefined;
  formers.delete(source);
  return { source: text === undefined ? root : chartOf(text, root, cells), formers };
}

/** What `source` looked like as a kind of that form, with the data that it has now. */
export function formerChart(
  { source, formers }: ChartMemory,
  form: ChartFormName,
  cells: ReadCells,
): LosslessNode | undefined {
  const text = formers.get(isNewerForm(form) ? form : older);
  return text === undefined ? undefined : chartOf(text, source, cells);
}

/** Has a chart that was made of `source` remember that, and what that remembered. */
export function remember(made: LosslessNode, { source, formers }: ChartMemory): void {
  const [kind, text] = [partKindOf(source), textOf(source)];
  if (textOf(made) === text) write(made, formers);
  else write(made, new Map([...formers, [kind, text]]), { source: kind, since: stampOf(made) });
}

/** Somebody works on the chart as what it is now: what it was as a kind of the same form is of no use any more. */
export function forgetTried(root: LosslessNode): void {
  const formers = formersIn(root);
  if (formers.delete(partKindOf(root))) write(root, formers);
}

/** For a chart that goes where its pictures don't: what showed some as another kind couldn't be shown there. */
export function forgetPictured(root: LosslessNode): void {
  const formers = formersIn(root);
  const kept = new Map([...formers].filter(([, text]) => withPictures(text, () => '') === text));
  if (kept.size < formers.size) write(root, kept);
}

function write(
  root: LosslessNode,
  formers: Formers,
  tried: Readonly<Record<string, string | number | undefined>> = {},
): void {
  const known = listOf(root);
  const all = first(root, 'extLst');
  if (known && all) remove(all, known);
  if (formers.size === 0) {
    if (known && elements(all).length === 0) removeChildren(root, 'extLst');
    return;
  }
  const charts = Array.from(formers, ([kind, text]) => create('kefk:chart', { kind }, [escapeText(text)]));
  const list = create('kefk:charts', { 'xmlns:kefk': namespace, ...tried }, charts);
  opened(ensureChild(root, 'extLst')).children.push(
    create(sameNamespace(root, 'ext'), { uri: extension }, [list]),
  );
}

function chartOf(text: string, root: LosslessNode, cells: ReadCells): LosslessNode {
  const chart = parseElement(text);
  writeSources(chart, knownSeries(readSources(root), readSources(chart)));
  refreshCaches(chart, cells);
  return chart;
}

const textOf = (root: LosslessNode) => serialize(withoutData(root));

/** Another part knows the same pictures by other names. */
const stampOf = (root: LosslessNode) => crc32(new TextEncoder().encode(withPictures(textOf(root), () => '')));

const isOurs = (node: LosslessNode) => attribute(node, 'uri') === extension;

const listOf = (root: LosslessNode) => elements(first(root, 'extLst')).find(isOurs);
const listIn = (root: LosslessNode) => first(listOf(root));

const formersIn = (root: LosslessNode) =>
  new Map(elements(listIn(root)).map(each => [attribute(each, 'kind'), textContent(each)]));

/** Series of the same cells are the same ones. Where cells have moved since, their order tells. */
function knownSeries(
  sources: readonly SeriesSource[],
  known: readonly SeriesSource[],
): readonly SeriesSource[] {
  const places = sources.map(({ values }) => known.findIndex(each => each.values === values));
  const areTold = !places.includes(-1) && new Set(places).size === places.length;
  return sources.map(({ from: _, ...source }, at) => {
    const from = areTold ? places[at]! : at;
    // The younger kinds have no bubbles.
    const { sizes } = known[from] ?? {};
    return { ...(sizes !== undefined && { sizes }), ...source, ...(from < known.length && { from }) };
  });
}

/** Neither what cells held, nor what the part names in other parts. */
const isLeftOut = (node: LosslessNode) =>
  /^(?:(?:num|str|multiLvlStr|dlblRange)Cache|lvl|externalData|userShapes)$/.test(localName(node)) ||
  isOurs(node) ||
  (localName(node) === 'extLst' && elements(node).every(isOurs));

function withoutData(node: LosslessNode): LosslessNode {
  const { name, open, close } = node;
  const children = node.children.flatMap(child =>
    typeof child === 'string' ? child : isLeftOut(child) ? [] : withoutData(child),
  );
  return { name, open, close, children };
}
