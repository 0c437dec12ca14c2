// Links and content controls of which an edit made two, by a new line or other text in the middle of them. They are known
// again when nothing parts them any more.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { mergeRuns } from './join-runs.ts';

/** Controls whose ids differ in these bits only were one. */
const OWN_BITS = 0xffff;

/** The id of a control that is parted from the one with the given id. */
export const partedId = (id: string | undefined): string =>
  String((Number(id) & ~OWN_BITS) | Math.ceil(Math.random() * OWN_BITS));

/** Whether two links or controls were one, or might as well have been. */
export function wereOne(one: LosslessNode, other: LosslessNode): boolean {
  if (hasLocalName(one, 'hyperlink')) return one.open === other.open;
  if (!hasLocalName(one, 'sdt') || !hasLocalName(other, 'sdt')) return false;
  const [id, otherId] = [one, other].map(each => attribute(first(first(each, 'sdtPr'), 'id'), 'val'));
  const isParted = id !== undefined && (Number(id) ^ Number(otherId)) >>> 0 <= OWN_BITS;
  return isParted && settingsOf(one) === settingsOf(other);
}

const settingsOf = (control: LosslessNode) =>
  elements(first(control, 'sdtPr')!)
    .filter(each => !hasLocalName(each, 'id'))
    .map(each => serialize(each))
    .join('');

/** Makes one again of those that stand beside each other among the children of an element. */
export function mergeParted(parent: LosslessNode): void {
  for (const each of elements(parent)) {
    const siblings = elements(parent);
    const before = siblings[siblings.indexOf(each) - 1];
    if (!before || !wereOne(before, each)) continue;
    const [content, more] = [before, each].map(half => first(half, 'sdtContent') ?? half);
    opened(content!).children.push(...more!.children);
    mergeRuns(content!);
    parent.children.splice(parent.children.indexOf(each), 1);
  }
}
