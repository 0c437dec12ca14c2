// Content controls that came or went while changes were tracked. Their records stand around both of their tags: each
// begins outside the control and ends inside it, or the other way round.
import { remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';

const isMark = (node: LosslessNode | undefined): node is LosslessNode =>
  node !== undefined && /^customXml(?:Ins|Del)Range(?:Start|End)$/.test(localName(node));

/** Whether an element records that a control came or went. */
export const isControlRecord = (node: LosslessNode): boolean =>
  /^customXml(?:Ins|Del)RangeStart$/.test(localName(node));

/** The record of a control among the children of `parent`. */
export function controlRecord(parent: LosslessNode, control: LosslessNode): LosslessNode | undefined {
  const siblings = elements(parent);
  const before = siblings[siblings.indexOf(control) - 1];
  return before && isControlRecord(before) ? before : undefined;
}

/**
 * Takes the record away, and the control too where it goes: its content then stands in its place. Answers whether the
 * control is still there.
 */
export function settleControl(
  parent: LosslessNode,
  control: LosslessNode,
  record: LosslessNode,
  accept: boolean,
): boolean {
  const content = first(control, 'sdtContent');
  const siblings = elements(parent);
  const at = siblings.indexOf(control);
  for (const each of [siblings[at - 1], siblings[at + 1]]) if (isMark(each)) remove(parent, each);
  const inside = content ? elements(content) : [];
  for (const each of new Set([inside[0], inside.at(-1)])) if (isMark(each)) remove(content!, each);
  const goes = hasLocalName(record, accept ? 'customXmlDelRangeStart' : 'customXmlInsRangeStart');
  if (goes) parent.children.splice(parent.children.indexOf(control), 1, ...(content?.children ?? []));
  return !goes;
}
