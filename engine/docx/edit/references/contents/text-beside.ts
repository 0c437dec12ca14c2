// Text that shares a paragraph with the begin or the end of a generated table, and stays when that is written anew.
import { serializedState, entryOf as writtenEntry } from '#core/lossless/entry.ts';
import { walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { ContentsTable } from './find-contents.ts';

/** Whether a new version of a table takes the place of all of a paragraph's text. */
export function replaces(
  document: WordEditingDocument,
  { first: from, last, begin, end }: ContentsTable,
  paragraph: number,
): boolean {
  if (paragraph < from || paragraph > last) return false;
  const { node } = document.paragraph(paragraph)!;
  const stays =
    (paragraph === from && node.children.slice(0, placeIn(node, begin)).some(isText)) ||
    (paragraph === last && node.children.slice(placeIn(node, end)).some(isText));
  return !stays;
}

/** Whether the table's field ends in front of a paragraph's text, as older programs have it end in the first heading. */
export function endsBefore(
  document: WordEditingDocument,
  { first: from, last, end }: ContentsTable,
  paragraph: number,
): boolean {
  if (paragraph !== last || from === last) return false;
  const { node } = document.paragraph(paragraph)!;
  const at = placeIn(node, end);
  return !node.children.slice(0, at).some(isText) && node.children.slice(at).some(isText);
}

/** Also in a copy of the paragraph. */
export function placeIn({ children }: LosslessNode, mark: LosslessNode): number {
  const isMark = (each: LosslessNode | string) =>
    each === mark || (typeof each !== 'string' && serializedState(each) === writtenEntry(mark));
  return children.findIndex(each => isMark(each) || (isInsertion(each) && each.children.some(isMark)));
}

export const isInsertion = (node: LosslessNode | string): node is LosslessNode =>
  typeof node !== 'string' && hasLocalName(node, 'ins');

export const holdsText = (node: LosslessNode) =>
  !hasLocalName(node, 'pPr') && (walk(node, 't').length > 0 || walk(node, 'drawing').length > 0);

const isText = (node: LosslessNode | string): boolean => typeof node !== 'string' && holdsText(node);
