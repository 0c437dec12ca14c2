// What other programs show of piles: sums as the labels of unseen bars on axes of their own, and shares as typed texts of
// labels. Both are written anew with the chart's data, and reading and editing the chart passes over them.
import { axisIdsOf, groupsOf, isHelper, plotOf, seriesOf } from '#charts/data/series-sources.ts';
import { writeText } from '#charts/edit/titles.ts';
import { totalsExtension } from '#charts/read/stack-totals.ts';
import { chartNumbers } from '#charts/scales/number-text.ts';
import { writeValue } from '#charts/stored/values.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, textContent, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { tr } from '#types/tr.ts';
import { labelLike } from './labels.ts';

/** More labels than that nobody reads. */
const mostPoints = 1000;

const { uri, namespace } = totalsExtension;

const isOn = (node: LosslessNode | undefined, name: string) => /^(?:1|true)$/.test(valueIn(node, name) ?? '');

/**
 * Answers undefined for a node without an `extLst`, because the search then runs over an empty
 * element made on the spot.
 */
const markOf = (node: LosslessNode) =>
  elements(first(node, 'extLst') ?? create('none'), 'ext').find(each => attribute(each, 'uri') === uri);

/**
 * Appends an `ext` with the shared uri to the node's own `extLst`, making the list first where
 * there is none. The name tells what was written and the attributes say how to undo it;
 * `dropPiledTexts` finds the entry again through `markOf`.
 */
function mark(node: LosslessNode, name: string, attributes: Record<string, number> = {}): void {
  const list = first(node, 'extLst') ?? create(sameNamespace(node, 'extLst'));
  if (!first(node, 'extLst')) insertInOrder(node, list);
  const told = create(`kesx:${name}`, { 'xmlns:kesx': namespace, ...attributes });
  opened(list).children.push(create(sameNamespace(node, 'ext'), { uri }, [told]));
}

/** To be called before a chart is edited. */
export function dropPiledTexts(root: LosslessNode): void {
  const plot = plotOf(root);
  if (!plot) return;
  const helpers = elements(plot).filter(isHelper);
  for (const group of helpers) {
    // The ids are read from the helper group, since its two unseen axes are found by nothing else.
    // The axes of the real bars have other ids and stay.
    const ids = axisIdsOf(group);
    remove(plot, group);
    for (const axis of elements(plot).filter(each => ids.includes(valueIn(each, 'axId') ?? '')))
      if (/Ax$/.test(localName(axis))) remove(plot, axis);
    const legend = first(first(root, 'chart'), 'legend');
    // Counted after the helper is gone. With three real series, `writeSums` added legend entries 3
    // and 4; both are at or above 3 and go, while entries 0 to 2, which hide real series, stay.
    const known = seriesOf(root).length;
    for (const entry of legend ? elements(legend, 'legendEntry') : [])
      if (Number(valueIn(entry, 'idx')) >= known) remove(legend!, entry);
  }
  for (const { series } of seriesOf(root)) {
    const labels = first(series, 'dLbls');
    for (const label of labels ? elements(labels, 'dLbl') : []) {
      // A label without the mark has a text that was typed by hand or none at all, so it is left
      // as it is.
      const known = markOf(label);
      if (!known) continue;
      // `writeShares` made this label only to hold the text, so nothing of it has to remain.
      if (attribute(first(known), 'isWhole') === '1') {
        remove(labels!, label);
        continue;
      }
      // This label was there before its text was written. It loses the mark, then the list if no
      // other extension is in it, and last the text, so that its own settings survive.
      const list = first(label, 'extLst')!;
      remove(list, known);
      if (elements(list).length === 0) remove(label, list);
      writeText(label, null);
    }
  }
}

/** To be called once all of its data are told. */
export function writePiledTexts(root: LosslessNode): void {
  // The sums depend on a mark at the root of the chart, the shares on the groups themselves. The
  // pattern takes in `percentStacked` as well as `stacked`, while `writeSums` accepts only the
  // latter.
  if (first(root, 'extLst') && markOf(root)) writeSums(root);
  for (const group of groupsOf(root))
    if (/stacked/i.test(valueIn(group, 'grouping') ?? '')) writeShares(group);
}

/** Whether that changed anything. */
export function renewPiledTexts(root: LosslessNode): boolean {
  const plot = plotOf(root);
  if (!plot) return false;
  // Old texts are dropped and written anew even if they were right, so only a comparison of the
  // whole plot before and after tells whether the data led to other texts.
  const before = serialize(plot);
  dropPiledTexts(root);
  writePiledTexts(root);
  return serialize(plot) !== before;
}

/**
 * A value stands at the index of its point; undefined is a point without a number.
 */
interface Numbers {
  readonly values: readonly (number | undefined)[];
  readonly format: string;
}

/** As the part keeps them. */
function numbersOf(series: LosslessNode): Numbers {
  const source = first(first(series, 'val'));
  // A reference keeps its points in `numCache`, a literal holds them directly.
  const cache = source && (first(source, 'numCache') ?? source);
  const values: (number | undefined)[] = [];
  for (const point of cache ? elements(cache, 'pt') : []) {
    // An `idx` that is missing becomes NaN and fails the first comparison, so such a point is
    // passed over, as are those from index 1000 on and values that are no finite numbers.
    const [at, value] = [Number(attribute(point, 'idx')), Number(textContent(first(point, 'v') ?? ''))];
    if (at < mostPoints && Number.isFinite(value)) values[at] = value;
  }
  // Gaps become real undefined entries here. Points 0 and 3 alone give four entries, the middle
  // two undefined.
  return { values: Array.from(values), format: textContent(first(cache, 'formatCode') ?? '') || 'General' };
}

/** The bars are as long as their piles, on a scale like theirs, so that labels beyond their ends stand above these. */
function writeSums(root: LosslessNode): void {
  const plot = plotOf(root)!;
  const [group, ...others] = groupsOf(root);
  const isPiled = localName(group ?? root) === 'barChart' && valueIn(group, 'grouping') === 'stacked';
  const all = group ? elements(group, 'ser') : [];
  const axes = elements(plot).filter(each => /Ax$/.test(localName(each)));
  // Sums need one group of upright or lying bars, piled by value, with exactly two axes. A plot
  // that still has the helper's axes counts four and is left alone, so `dropPiledTexts` has to run
  // first.
  if (!group || !isPiled || others.length > 0 || all.length === 0 || axes.length !== 2) return;
  const numbers = all.map(numbersOf);
  const count = Math.max(...numbers.map(({ values }) => values.length));
  const sums = Array.from({ length: count }, (_, at) => {
    const own = numbers.flatMap(({ values }) => values[at] ?? []);
    const sum = (isOf: (value: number) => boolean) =>
      own.filter(isOf).reduce((total, value) => total + value, 0);
    // Positive and negative values pile up on different sides of the axis and get a sum each.
    // Values 3, 5 and -2 give 8 and -2; -2 alone gives no upper sum; zeros alone give an upper 0;
    // a category without numbers gives neither.
    const [high, low] = [sum(value => value > 0), sum(value => value < 0)];
    return [high !== 0 || (own.length > 0 && low === 0) ? high : undefined, low === 0 ? undefined : low];
  });
  // One more than the highest number in use, or 0 for an empty list. Series 0, 1 and 2 leave 3 and
  // 4 to the sums; axes 10 and 20 leave 21 and 22 to the copies.
  const free = (values: readonly (string | undefined)[]) => Math.max(-1, ...values.map(Number)) + 1;
  const number = free(all.map(series => valueIn(series, 'idx')));
  const ids = axes.map((_, at) => free(axes.map(axis => valueIn(axis, 'axId'))) + at);
  const labels = first(all[0]!, 'dLbls');
  const told = first(markOf(root), 'stackTotals');
  const own = first(told, 'txPr');
  // Sign 0 takes the upper sums and 1 the lower ones. Letters come from the totals' own settings,
  // else from the labels of the first series, else from the first axis; the number format falls
  // back to that of the first series.
  const series = [0, 1].map(sign =>
    sumSeries({
      number: number + sign,
      names: first(all[0]!, 'cat'),
      letters:
        (own && create('c:txPr', {}, cloneTree(own).children)) ??
        first(labels, 'txPr') ??
        first(axes[0]!, 'txPr'),
      format: attribute(first(told, 'numFmt'), 'formatCode') ?? numbers[0]!.format,
      values: sums.map(each => each[sign]),
    }),
  );
  // Clustered bars with an overlap of 100 lie on each other, so both sums stand in the middle of
  // their category. Direction and gap are those of the real group, which makes the bars equally
  // wide.
  const helper = parseElement(
    `<c:barChart><c:barDir val="${valueIn(group, 'barDir') ?? 'col'}"/><c:grouping val="clustered"/><c:varyColors val="0"/><c:gapWidth val="${valueIn(group, 'gapWidth') ?? 150}"/><c:overlap val="100"/>${ids.map(id => `<c:axId val="${id}"/>`).join('')}</c:barChart>`,
  );
  for (const each of series) insertInOrder(helper, each);
  mark(helper, 'sums');
  // Directly behind the real group, because in a plot area the groups come before the axes.
  plot.children.splice(plot.children.indexOf(group) + 1, 0, helper);
  // The copies cross each other and not the real axes: 21 names 22 and 22 names 21.
  for (const [at, axis] of axes.entries()) insertInOrder(plot, unseenAxis(axis, ids[at]!, ids[1 - at]!));
  // Legend entries are counted on from the real series, so that neither sum is named in the
  // legend. `dropPiledTexts` relies on these numbers.
  const legend = first(first(root, 'chart'), 'legend');
  for (const sign of legend ? [0, 1] : [])
    insertInOrder(
      legend!,
      parseElement(`<c:legendEntry><c:idx val="${all.length + sign}"/><c:delete val="1"/></c:legendEntry>`),
    );
}

interface SumSeries {
  readonly number: number;
  readonly names: LosslessNode | undefined;
  readonly letters: LosslessNode | undefined;
  readonly format: string;
  readonly values: readonly (number | undefined)[];
}

function sumSeries({ number, names, letters, format, values }: SumSeries): LosslessNode {
  const nothing = '<c:spPr><a:noFill/><a:ln><a:noFill/></a:ln></c:spPr>';
  const shown = ['LegendKey', 'Val', 'CatName', 'SerName', 'Percent', 'BubbleSize']
    .map(name => `<c:show${name} val="${Number(name === 'Val')}"/>`)
    .join('');
  // Missing sums are left out, but `ptCount` still counts them: 8, nothing and 3 become points 0
  // and 2 of three.
  const points = values
    .map((value, at) => (value === undefined ? '' : `<c:pt idx="${at}"><c:v>${value}</c:v></c:pt>`))
    .join('');
  const made = parseElement(
    `<c:ser><c:idx val="${number}"/><c:order val="${number}"/><c:tx><c:v/></c:tx>${nothing}<c:invertIfNegative val="0"/><c:dLbls><c:numFmt formatCode="" sourceLinked="0"/>${nothing}<c:dLblPos val="outEnd"/>${shown}</c:dLbls><c:val><c:numLit><c:formatCode>General</c:formatCode><c:ptCount val="${values.length}"/>${points}</c:numLit></c:val></c:ser>`,
  );
  const labels = first(made, 'dLbls')!;
  // Set on the parsed tree and not in the template above, where a quote in a format code would end
  // the attribute.
  setChild(labels, create('c:numFmt', { formatCode: format, sourceLinked: 0 }));
  setChild(made, create('c:tx', {}, [create('c:v', {}, [tr('Total')])]));
  // Copies, since the originals still belong to the visible series or axis and both sum series
  // need them.
  if (letters) setChild(labels, cloneTree(letters));
  if (names) setChild(made, cloneTree(names));
  return made;
}

function unseenAxis(axis: LosslessNode, id: number, crossed: number): LosslessNode {
  const copy = cloneTree(axis);
  // What is not changed here, such as the scaling, is the same as on the visible axis. The sums
  // reach as high as the piles only because of that.
  removeChildren(copy, 'title', 'majorGridlines', 'minorGridlines');
  writeValue(copy, 'axId', id);
  writeValue(copy, 'crossAx', crossed);
  writeValue(copy, 'delete', true);
  return copy;
}

/** Only pies tell shares by themselves. */
function writeShares(group: LosslessNode): void {
  const all = elements(group, 'ser');
  const asked = all.filter(series => {
    const labels = first(series, 'dLbls');
    return labels && [labels, ...elements(labels, 'dLbl')].some(label => isOn(label, 'showPercent'));
  });
  if (asked.length === 0) return;
  // Every series of the group is read, not only those that show shares, because each one counts
  // towards the total of a point.
  const numbers = new Map(all.map(series => [series, numbersOf(series)]));
  for (const series of asked) {
    const labels = first(series, 'dLbls')!;
    const own = new Map(elements(labels, 'dLbl').map(label => [Number(valueIn(label, 'idx')), label]));
    for (const [at, value] of numbers.get(series)!.values.entries()) {
      const known = own.get(at);
      // A point's own label decides for itself; only points without one follow the list. Points
      // with no value, a deleted label or a typed text are passed over.
      const told = known ?? labels;
      if (value === undefined || isOn(told, 'delete') || first(told, 'tx') || !isOn(told, 'showPercent'))
        continue;
      // The total is of absolute values: 3, 5 and -2 make 10, so -2 has a share of -0.2. Where the
      // total is 0 there is no share and the text goes without it.
      const total = all.reduce((sum, each) => sum + Math.abs(numbers.get(each)!.values[at] ?? 0), 0);
      const text = textOf(series, told, { at, value, share: total > 0 ? value / total : undefined });
      const label = known ?? labelLike(labels, at, {});
      writeText(label, text);
      // `isWhole` tells `dropPiledTexts` to remove the label altogether; without it, only the text
      // goes.
      mark(label, 'share', known ? {} : { isWhole: 1 });
      if (!known) insertLabel(labels, label, at);
    }
  }
}

/** Labels of points stand first, in the order of their points. */
function insertLabel(labels: LosslessNode, label: LosslessNode, at: number): void {
  const isBefore = (child: LosslessNode | string) =>
    typeof child !== 'string' && localName(child) === 'dLbl' && Number(valueIn(child, 'idx')) < at;
  // Without an earlier label the search gives -1, so the new one becomes the very first child.
  // With labels 0, 2 and 5, one for point 3 goes behind 2.
  labels.children.splice(labels.children.findLastIndex(isBefore) + 1, 0, label);
}

interface Told {
  readonly at: number;
  readonly value: number;
  readonly share: number | undefined;
}

/** What the label is asked to tell, in its usual order. */
function textOf(series: LosslessNode, label: LosslessNode, { at, value, share }: Told): string {
  const format = chartNumbers({});
  const numFmt = first(label, 'numFmt');
  const code = attribute(numFmt, 'sourceLinked') === '0' ? attribute(numFmt, 'formatCode') : undefined;
  // The label has one format code for two numbers. With `0.0%` a share of 0.3 reads 30.0% and the
  // value keeps the format of its series; with `#,##0` the code is the value's and the share gets
  // `0%`.
  const isOfShare = code?.includes('%');
  const plain = isOfShare ? undefined : code;
  const parts = [
    isOn(label, 'showSerName') && pointText(first(series, 'tx'), 0),
    isOn(label, 'showCatName') && pointText(first(series, 'cat'), at),
    isOn(label, 'showVal') && format(value, plain ?? numbersOf(series).format),
    share !== undefined && format(share, isOfShare ? code : '0%'),
  ];
  // Parts that are switched off or empty leave no separator behind. A missing or empty separator
  // becomes a comma and a space.
  return parts.filter(Boolean).join(textContent(first(label, 'separator') ?? '') || ', ');
}

/** The first level of names is the innermost. */
function pointText(source: LosslessNode | undefined, at: number): string {
  const held = source && first(source);
  if (!held) return '';
  if (localName(held) === 'v') return textContent(held);
  // A name is text in `v`, a reference with a cache, or a literal that holds its points itself. A
  // point that isn't there gives an empty text.
  const cache = elements(held).find(each => localName(each).endsWith('Cache')) ?? held;
  const points = elements(first(cache, 'lvl') ?? cache, 'pt');
  return textContent(
    first(
      points.find(point => attribute(point, 'idx') === String(at)),
      'v',
    ) ?? '',
  );
}
