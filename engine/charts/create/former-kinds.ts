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
import { ensureChild } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';

const extension = '{7B1F0D52-93A6-4C8E-8E21-D45A90C3F6B8}';
const namespace = 'urn:kestro:charts:former-kinds';

/** The older kinds have one form of part, in which they become each other. */
const older = 'older';
const partKindOf = (root: LosslessNode) => (isNewerRoot(root) ? newerFormOf(root) : older);

export interface FormerChart {
  readonly root: LosslessNode;
  /** Since then the chart only tried other kinds: there is nothing to take over from these. */
  readonly isUpToDate: boolean;
}

/**
 * The chart as it was when a person last worked on it as a kind of that form, with the data that `root` has now. Older kinds
 * become each other with all that was done to them, so there it is given only while nothing was.
 */
export function formerChart(
  root: LosslessNode,
  form: ChartFormName,
  cells: ReadCells,
): FormerChart | undefined {
  const kind = isNewerForm(form) ? form : older;
  const former = formersIn(root).get(kind);
  const isUpToDate = former?.isUpToDate === true && isUntouched(root);
  if (!former || (kind === partKindOf(root) && !isUpToDate)) return undefined;
  const chart = parseElement(former.text);
  writeSources(chart, knownSeries(readSources(root), readSources(chart)));
  refreshCaches(chart, cells);
  return { root: chart, isUpToDate };
}

/** Has `root`, which was made of `before`, remember what that looked like, and what it remembered. */
export function rememberFormer(root: LosslessNode, before: LosslessNode): void {
  const [kind, next] = [partKindOf(before), partKindOf(root)];
  const wasTried = isUntouched(before);
  const formers = wasTried ? formersIn(before) : past(formersIn(before));
  const own = formers.get(next);
  if (!wasTried || next !== older) formers.delete(next);
  if (!wasTried || !formers.has(kind)) formers.set(kind, { text: textOf(before), isUpToDate: true });
  // Whoever is back needs nothing of what was only tried.
  const isBack = own?.isUpToDate && own.text === textOf(root);
  writeFormers(root, new Map(Array.from(formers).filter(([, { isUpToDate }]) => !isBack || !isUpToDate)));
}

/** Somebody works on the chart as the kind that it is now. */
export function forgetFormer(root: LosslessNode): void {
  const formers = formersIn(root);
  if (formers.delete(partKindOf(root))) writeFormers(root, past(formers));
}

interface KeptText {
  readonly text: string;
  readonly isUpToDate: boolean;
}

const past = (formers: ReadonlyMap<string | undefined, KeptText>) =>
  new Map(Array.from(formers, ([kind, { text }]) => [kind, { text, isUpToDate: false }]));

function writeFormers(root: LosslessNode, formers: ReadonlyMap<string | undefined, KeptText>): void {
  const list = opened(ensureChild(root, 'extLst'));
  const known = elements(list).find(isOurs);
  if (known) remove(list, known);
  if (formers.size === 0) {
    if (elements(list).length === 0) remove(root, list);
    return;
  }
  const charts = Array.from(formers, ([kind, { text, isUpToDate }]) =>
    create('kefk:chart', { kind, ...(!isUpToDate && { isPast: 1 }) }, [escapeText(text)]),
  );
  const all = create('kefk:charts', { 'xmlns:kefk': namespace, since: stampOf(root) }, charts);
  list.children.push(create(sameNamespace(root, 'ext'), { uri: extension }, [all]));
}

const textOf = (root: LosslessNode) => serialize(withoutData(root));

const stampOf = (root: LosslessNode) => crc32(new TextEncoder().encode(textOf(root)));

/** Whether the chart is as it was when it became its kind. */
const isUntouched = (root: LosslessNode) => attribute(listIn(root), 'since') === String(stampOf(root));

const isOurs = (node: LosslessNode) => attribute(node, 'uri') === extension;

const listIn = (root: LosslessNode) => first(elements(first(root, 'extLst')).find(isOurs));

const formersIn = (root: LosslessNode) =>
  new Map(
    elements(listIn(root)).map((each): [string | undefined, KeptText] => [
      attribute(each, 'kind'),
      { text: textContent(each), isUpToDate: attribute(each, 'isPast') === undefined },
    ]),
  );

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
  /^(?:(?:num|str|multiLvlStr|dlblRange)Cache|lvl|externalData|userShapes|blipFill)$/.test(localName(node)) ||
  isOurs(node);

function withoutData(node: LosslessNode): LosslessNode {
  const { name, open, close } = node;
  const children = node.children.flatMap(child =>
    typeof child === 'string' ? child : isLeftOut(child) ? [] : withoutData(child),
  );
  return { name, open, close, children };
}
