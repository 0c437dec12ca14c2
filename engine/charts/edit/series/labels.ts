// The labels of a series, and those of single points.
import { grayText } from '#charts/design/axes-for-form.ts';
import { labelPositions } from '#charts/design/change-form.ts';
import type { LabelChange } from '#charts/edit/element-change.ts';
import { type LookWriting, writeFont, writeLook, writePlace, writeRotation } from '#charts/edit/looks.ts';
import { newElement, writeTextOrLink } from '#charts/edit/titles.ts';
import { assertPoints, ChartEditError } from '#charts/stored/refused.ts';
import { writeFormatCode, writeValue } from '#charts/stored/values.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { tr } from '#types/tr.ts';

/**
 * Writes the labels of a whole series or of a single point, including what only the extensions of
 * newer programs can hold. A change first finds or makes the element to write into: the series'
 * own labels, a copy of the group's, or new ones. `writeLabel` then puts the change on it, for a
 * list and a single label alike. Labels taken away leave a `delete` mark behind where something
 * shared would otherwise show them again. The table turns the keys of a change into the names of
 * the flags.
 */
const shows = {
  showKey: 'showLegendKey',
  showValue: 'showVal',
  showCategory: 'showCatName',
  showSeries: 'showSerName',
  showPercent: 'showPercent',
  showSize: 'showBubbleSize',
} as const;

const flags = Object.values(shows);

/** Many lie on the colors of their marks. */
const labelText = grayText(9, 75);

/** Where none were shown, the numbers appear unless others were asked for. */
const newLabels = (name: string, writing: LookWriting, head = '') =>
  newElement(
    `<c:${name}>${head}<c:spPr><a:noFill/><a:ln><a:noFill/></a:ln></c:spPr>${labelText}${flags.map(flag => `<c:${flag} val="${Number(flag === 'showVal')}"/>`).join('')}</c:${name}>`,
    writing,
  );

/**
 * Labels that are missing altogether are not gone in this sense, so callers test for them
 * separately.
 */
const isGone = (labels: LosslessNode | undefined) => /^(?:1|true)$/.test(valueIn(labels, 'delete') ?? '');

/** `null` takes the labels of the whole series away. */
export function changeLabels(
  group: LosslessNode,
  series: LosslessNode,
  change: LabelChange | null,
  writing: LookWriting,
): void {
  if (change === null) {
    removeChildren(series, 'dLbls');
    // What the group says of all its labels would show them again.
    if (first(group, 'dLbls'))
      setChild(series, create(sameNamespace(series, 'dLbls'), {}, [flagOf(series, 'delete', 1)]));
    return;
  }
  assertPoints(group);
  const labels = ensureLabels(group, series, writing, asksForOthers(change));
  if (change.cellTexts !== undefined) writeCellTexts(series, labels, change.cellTexts);
  writeLabel(labels, group, change, writing);
}

const flagOf = (beside: LosslessNode, name: string, val: number) =>
  create(sameNamespace(beside, name), { val });

/** Whether it names what labels are to tell, and no numbers. */
const asksForOthers = (change: LabelChange): boolean =>
  change.showValue === undefined && Object.keys(shows).some(key => change[key as keyof typeof shows]);

/**
 * Takes the series' own labels if they aren't marked as deleted, else a copy of the group's if
 * these show anything, else new ones. New ones show values, unless the change names only other
 * contents: with just `showPercent: true`, `showVal` is set to 0 here and `writeLabel` then turns
 * the percentage on.
 */
function ensureLabels(
  group: LosslessNode,
  series: LosslessNode,
  writing: LookWriting,
  withoutNumbers: boolean,
): LosslessNode {
  const own = first(series, 'dLbls');
  if (own && !isGone(own)) return own;
  const shared = first(group, 'dLbls');
  const isShown =
    shared && !isGone(shared) && flags.some(flag => /^(?:1|true)$/.test(valueIn(shared, flag) ?? ''));
  // Copied, since writing into the group's labels would change every series that relies on them.
  const made = isShown ? cloneTree(shared) : newLabels('dLbls', writing);
  if (!isShown && withoutNumbers) writeValue(made, 'showVal', 0);
  setChild(series, made);
  return made;
}

/**
 * Null doesn't remove the label of the point but stores one marked as deleted; without that mark
 * the point would show what the labels of the series say. Where the series has no labels in use, a
 * list that shows nothing is made first, so that the other points stay without any.
 */
export function changePointLabel(
  group: LosslessNode,
  series: LosslessNode,
  point: number,
  change: LabelChange | null,
  writing: LookWriting,
): void {
  assertPoints(group);
  const own = first(series, 'dLbls');
  const labels = own && !isGone(own) ? own : ensureHidden(series, writing);
  const at = elements(labels, 'dLbl').find(label => valueIn(label, 'idx') === String(point));
  const c = (local: string) => sameNamespace(labels, local);
  if (change === null) {
    const gone = create(c('dLbl'), {}, [create(c('idx'), { val: point }), create(c('delete'), { val: 1 })]);
    putLabel(labels, at, gone);
    return;
  }
  let label = at;
  // A deleted label has nothing worth keeping but its number, so a full one modelled on the rest
  // of the list takes its place.
  if (!label || isGone(label)) {
    label = labelLike(labels, point, writing);
    putLabel(labels, at, label);
  }
  writeTextOrLink(label, change.text);
  writePlace(label, change.place, 'label');
  writeLabel(label, group, change, writing);
}

/** A single label that says what the others say. */
export function labelLike(labels: LosslessNode, point: number, writing: LookWriting): LosslessNode {
  const label = newLabels('dLbl', writing, `<c:idx val="${point}"/>`);
  for (const flag of flags) writeValue(label, flag, valueIn(labels, flag) ?? undefined);
  // In a list made by `ensureHidden` all flags are 0, and a copy of them would leave the new label
  // empty.
  if (!flags.some(flag => valueIn(label, flag) === '1')) writeValue(label, 'showVal', 1);
  for (const name of ['numFmt', 'spPr', 'txPr', 'dLblPos', 'separator']) {
    const kept = first(labels, name);
    if (kept) setChild(label, cloneTree(kept));
  }
  return label;
}

/** One label among none needs a list that shows no others. */
function ensureHidden(series: LosslessNode, writing: LookWriting): LosslessNode {
  const made = newLabels('dLbls', writing);
  for (const flag of flags) writeValue(made, flag, 0);
  setChild(series, made);
  return made;
}

/** Labels of points stand first, in the order of their points. */
function putLabel(labels: LosslessNode, old: LosslessNode | undefined, label: LosslessNode): void {
  // A point has one label in the list, so the new one takes the place of the old.
  if (old) {
    labels.children.splice(labels.children.indexOf(old), 1, label);
    return;
  }
  const index = Number(valueIn(label, 'idx'));
  const isBefore = (child: LosslessNode | string) =>
    typeof child !== 'string' && localName(child) === 'dLbl' && Number(valueIn(child, 'idx')) < index;
  // With labels for points 1 and 4, one for point 3 goes right behind that of point 1. If no
  // smaller number is there, `findLastIndex` gives -1 and the label goes to the very front, before
  // the settings for all labels.
  labels.children.splice(labels.children.findLastIndex(isBefore) + 1, 0, label);
}

function writeLabel(
  label: LosslessNode,
  group: LosslessNode,
  change: LabelChange,
  writing: LookWriting,
): void {
  for (const [key, name] of Object.entries(shows)) writeValue(label, name, change[key as keyof typeof shows]);
  writeFormatCode(label, change.numberFormat);
  // Which positions are allowed depends on the kind of chart and its grouping, so both are read
  // from the group.
  if (change.position) {
    const allowed = labelPositions(localName(group), valueIn(group, 'grouping'));
    if (!allowed.includes(change.position))
      throw new ChartEditError(tr('Labels of this kind of chart can’t stand there.'));
  }
  writeValue(label, 'dLblPos', change.position);
  // Null removes the separator, undefined leaves it alone, and any string, even an empty one, is
  // stored.
  if (change.separator === null) removeChildren(label, 'separator');
  else if (change.separator !== undefined)
    setChild(label, create(sameNamespace(label, 'separator'), {}, [escapeText(change.separator)]));
  writeFont(label, change.font);
  writeRotation(label, change.rotation);
  writeLook(label, change, writing);
  if (change.leaderLines !== undefined) writeLeaderLines(label, group, change.leaderLines);
  const { shape } = change;
  // A rectangle is stored by having no entry: undefined makes `tellMore` drop the one that was
  // there.
  if (shape)
    tellMore(
      label,
      'spPr',
      shape === 'rect' ? undefined : [create('a:prstGeom', { prst: shape }, [create('a:avLst')])],
    );
}

/** What newer programs know of labels beside the rest stands in an extension, in this order. */
const labelExtension = '{CE6537A1-D6FC-4f65-9D91-7224C49458BB}';
/**
 * Stands below the series and holds the range of cells, whereas `labelExtension` stands below the
 * labels.
 */
const rangeExtension = '{02D57815-91ED-43cb-92C2-25804820EDAC}';
const youngerChart = 'http://schemas.microsoft.com/office/drawing/2012/chart';
const told = ['spPr', 'layout', 'dlblFieldTable', 'showDataLabelsRange', 'showLeaderLines', 'leaderLines'];

/**
 * Makes the list and the entry if they are missing, so a caller that ends up putting nothing in
 * has to remove them again.
 */
function extensionOf(owner: LosslessNode, uri: string): LosslessNode {
  const list = opened(ensureChild(owner, 'extLst'));
  const known = elements(list, 'ext').find(each => attribute(each, 'uri') === uri);
  if (known) return opened(known);
  const made = create(sameNamespace(owner, 'ext'), { uri });
  list.children.push(made);
  return opened(made);
}

/** Says a value, or holds children; nothing takes it away. */
function tellMore(
  label: LosslessNode,
  name: string,
  content: readonly LosslessNode[] | boolean | undefined,
): void {
  const extension = extensionOf(label, labelExtension);
  const others = extension.children.filter(child => typeof child === 'string' || localName(child) !== name);
  const rank = (child: LosslessNode | string) =>
    typeof child === 'string' ? -1 : told.indexOf(localName(child));
  const made =
    typeof content === 'boolean'
      ? create(`c15:${name}`, { 'xmlns:c15': youngerChart, val: Number(content) })
      : content && create(`c15:${name}`, { 'xmlns:c15': youngerChart }, [...content]);
  // The new element goes behind the last one of lower rank in `told`: between `spPr` (0) and
  // `leaderLines` (5), `showLeaderLines` (4) lands at index 1.
  const at = others.findLastIndex(child => rank(child) < told.indexOf(name)) + 1;
  extension.children = made ? others.toSpliced(at, 0, made) : others;
  // Reached with nothing inside only when content was undefined, as false still writes an element
  // with `val` 0. An empty entry goes, and its list too if no other entry is left.
  if (elements(extension).length > 0) return;
  const list = first(label, 'extLst')!;
  remove(list, extension);
  if (elements(list).length === 0) remove(label, list);
}

/** Pies have them in the format itself, everything else in its extension. */
function writeLeaderLines(label: LosslessNode, group: LosslessNode, shows: boolean): void {
  // The same writer serves `dLbl`, the label of one point, which is refused here.
  if (localName(label) !== 'dLbls')
    throw new ChartEditError(tr('Leader lines belong to all labels of a series.'));
  if (/pie|doughnut/i.test(localName(group))) writeValue(label, 'showLeaderLines', shows);
  else tellMore(label, 'showLeaderLines', shows);
}

/** The caches are to be written next. */
function writeCellTexts(series: LosslessNode, labels: LosslessNode, cells: string | null): void {
  // Texts from cells need two parts that have to agree: a flag at the labels and the range at the
  // series. Both are written or removed together.
  tellMore(labels, 'showDataLabelsRange', cells === null ? undefined : true);
  const extension = extensionOf(series, rangeExtension);
  const list = first(series, 'extLst')!;
  if (cells === null) {
    remove(list, extension);
    if (elements(list).length === 0) remove(series, list);
    return;
  }
  // A formula such as `=Sheet1!A1:A3` is stored without its leading equals sign.
  const reference = create('c15:f', {}, [escapeText(cells.replace(/^=/, ''))]);
  // Replaces all that the entry held, so texts cached for an earlier range don't outlive it.
  extension.children = [create('c15:datalabelsRange', { 'xmlns:c15': youngerChart }, [reference])];
}
