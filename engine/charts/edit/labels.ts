// The labels of a series, and those of single points.

import { grayText } from '#charts/design/axes-for-form.ts';
import { labelPositions } from '#charts/design/change-form.ts';
import { assertPoints, ChartEditError } from '#charts/stored/refused.ts';
import { ensureChild, valueIn, writeFormatCode, writeValue } from '#charts/stored/values.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import type { LabelChange } from './element-change.ts';
import { type LookWriting, writeFont, writeLook, writePlace, writeRotation } from './looks.ts';
import { newElement, writeTextOrLink } from './titles.ts';

/**
 * Leads from the keys of a change to the names of the stored elements. writeLabel goes through it,
 * so a further switch needs just a line here.
 */
const shows = {
  showKey: 'showLegendKey',
  showValue: 'showVal',
  showCategory: 'showCatName',
  showSeries: 'showSerName',
  showPercent: 'showPercent',
} as const;

/**
 * Every switch that a new label states. The same list decides whether labels show anything at all.
 */
const flags = [...Object.values(shows), 'showBubbleSize'] as const;

/** Where none were shown, the numbers appear; shares of a round, when these are asked for. */
const newLabels = (name: string, writing: LookWriting, head = '') =>
  newElement(
    `<c:${name}>${head}<c:spPr><a:noFill/><a:ln><a:noFill/></a:ln></c:spPr>${grayText(9)}${flags.map(flag => `<c:${flag} val="${Number(flag === 'showVal')}"/>`).join('')}</c:${name}>`,
    writing,
  );

/**
 * Labels can be stored merely to say that there are none. Such an entry counts as missing,
 * although the element is there.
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
    // The labels are removed first; the mark that they are deleted is then added only if the group
    // has labels of its own.
    removeChildren(series, 'dLbls');
    // What the group says of all its labels would show them again.
    if (first(group, 'dLbls'))
      setChild(series, create(sameNamespace(series, 'dLbls'), {}, [flagOf(series, 'delete', 1)]));
    return;
  }
  assertPoints(group);
  // From here on the series has labels of its own, so the change can't reach those of other
  // series.
  const labels = ensureLabels(group, series, writing);
  writeLabel(labels, group, change, writing);
}

const flagOf = (beside: LosslessNode, name: string, val: number) =>
  create(sameNamespace(beside, name), { val });

function ensureLabels(group: LosslessNode, series: LosslessNode, writing: LookWriting): LosslessNode {
  const own = first(series, 'dLbls');
  // Own labels are used as they stand. Ones marked as deleted are replaced further down, since
  // their mark would hide whatever is written into them.
  if (own && !isGone(own)) return own;
  const shared = first(group, 'dLbls');
  // The labels of the group are a model only if they show something; a list with each switch off
  // would give labels that can't be seen.
  const isShown =
    shared && !isGone(shared) && flags.some(flag => /^(?:1|true)$/.test(valueIn(shared, flag) ?? ''));
  // The copy matters: moving the shared node itself, or writing into it, would change the labels
  // of the other series in the group.
  const made = isShown ? cloneTree(shared) : newLabels('dLbls', writing);
  setChild(series, made);
  return made;
}

export function changePointLabel(
  group: LosslessNode,
  series: LosslessNode,
  point: number,
  change: LabelChange | null,
  writing: LookWriting,
): void {
  assertPoints(group);
  const own = first(series, 'dLbls');
  // Without usable labels the series first gets a list with all switches off, so that asking for
  // one label doesn't bring up the rest.
  const labels = own && !isGone(own) ? own : ensureHidden(series, writing);
  // Undefined when the point has no entry yet; putLabel then looks for the right place instead of
  // replacing one.
  const at = elements(labels, 'dLbl').find(label => valueIn(label, 'idx') === String(point));
  const c = (local: string) => sameNamespace(labels, local);
  if (change === null) {
    // Hiding one label needs an entry as well: it holds just the number of the point and the mark
    // that it is deleted, while the other labels stay.
    const gone = create(c('dLbl'), {}, [create(c('idx'), { val: point }), create(c('delete'), { val: 1 })]);
    putLabel(labels, at, gone);
    return;
  }
  let label = at;
  // A deleted entry is made anew too, because it holds nothing that could be shown.
  if (!label || isGone(label)) {
    label = newLabels('dLbl', writing, `<c:idx val="${point}"/>`);
    // A single label says what the others say.
    for (const flag of flags) writeValue(label, flag, valueIn(labels, flag) ?? undefined);
    // After a list made by ensureHidden the copied switches are off, which would leave the new
    // label empty, so it shows the value.
    if (!flags.some(flag => valueIn(label!, flag) === '1')) writeValue(label, 'showVal', 1);
    // An entry of its own doesn't take over the format of the list, so number format, look, font,
    // position and separator are copied. They are cloned, as one node can't stand in two places.
    for (const name of ['numFmt', 'spPr', 'txPr', 'dLblPos', 'separator']) {
      const kept = first(labels, name);
      if (kept) setChild(label, cloneTree(kept));
    }
    // Put in before the change is written. The writing below then works on the node that is
    // already in the tree.
    putLabel(labels, at, label);
  }
  writeTextOrLink(label, change.text);
  writePlace(label, change.place, 'label');
  writeLabel(label, group, change, writing);
}

/** One label among none needs a list that shows no others. */
function ensureHidden(series: LosslessNode, writing: LookWriting): LosslessNode {
  // Starts as ordinary new labels, which would show the value, and then switches each flag off.
  const made = newLabels('dLbls', writing);
  for (const flag of flags) writeValue(made, flag, 0);
  setChild(series, made);
  return made;
}

/** Labels of points stand first, in the order of their points. */
function putLabel(labels: LosslessNode, old: LosslessNode | undefined, label: LosslessNode): void {
  // An entry for the same point is replaced where it stands, so a point never gets a second one
  // through this path.
  if (old) {
    labels.children.splice(labels.children.indexOf(old), 1, label);
    return;
  }
  // Goes in behind the last entry with a lower number. With entries for 0, 2 and 5 at the head, a
  // label for 3 lands at place 2, between 2 and 5. If none is lower, -1 + 1 puts it at the very
  // front, before the settings of the list.
  const index = Number(valueIn(label, 'idx'));
  const isBefore = (child: LosslessNode | string) =>
    typeof child !== 'string' && localName(child) === 'dLbl' && Number(valueIn(child, 'idx')) < index;
  labels.children.splice(labels.children.findLastIndex(isBefore) + 1, 0, label);
}

function writeLabel(
  label: LosslessNode,
  group: LosslessNode,
  change: LabelChange,
  writing: LookWriting,
): void {
  // Shared by the labels of a series and those of one point, since both hold the same elements.
  for (const [key, name] of Object.entries(shows)) writeValue(label, name, change[key as keyof typeof shows]);
  writeFormatCode(label, change.numberFormat);
  if (change.position) {
    // Which places are allowed depends on the kind of the group and, for instance with stacked
    // bars, on its grouping. Other places are refused with a message for the person.
    const allowed = labelPositions(localName(group), valueIn(group, 'grouping'));
    if (!allowed.includes(change.position))
      throw new ChartEditError(tr('Labels of this kind of chart can’t stand there.'));
  }
  writeValue(label, 'dLblPos', change.position);
  // Null removes the separator, undefined leaves it, and a text, even an empty one, is written.
  if (change.separator === null) removeChildren(label, 'separator');
  else if (change.separator !== undefined)
    setChild(label, create(sameNamespace(label, 'separator'), {}, [change.separator]));
  writeFont(label, change.font);
  writeRotation(label, change.rotation);
  writeLook(label, change, writing);
  // Undefined leaves the shape alone; false is a change too and takes the callout away.
  if (change.isCallout !== undefined) writeCallout(label, change.isCallout);
}

/** The extension that knows more of labels than their fill and line. */
const labelExtension = '{CE6537A1-D6FC-4f65-9D91-7224C49458BB}';
const youngerChart = 'http://schemas.microsoft.com/office/drawing/2012/chart';

function writeCallout(label: LosslessNode, isCallout: boolean): void {
  const list = first(label, 'extLst');
  const known = list && elements(list, 'ext').find(each => attribute(each, 'uri') === labelExtension);
  // The old form goes first, so switching on twice doesn't leave two. Just the form is removed;
  // whatever else the extension holds stays.
  if (known) removeChildren(known, 'spPr');
  if (!isCallout) return;
  const form = create('c15:spPr', { 'xmlns:c15': youngerChart }, [
    create('a:prstGeom', { prst: 'wedgeRectCallout' }, [create('a:avLst')]),
  ]);
  if (known) {
    // The form is put in front of what the extension already holds.
    opened(known).children.unshift(form);
    return;
  }
  // Without a known extension a new one is added at the end of the list, which is made if need be.
  // The prefix c15 is declared on the form itself.
  const extension = create(sameNamespace(label, 'ext'), { uri: labelExtension }, [form]);
  opened(ensureChild(label, 'extLst')).children.push(extension);
}
