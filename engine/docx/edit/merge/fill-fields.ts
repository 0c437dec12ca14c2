// Writes what the fields of a merge say for one record in their place, as plain text.
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, parentOf, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { hasSetting } from '#docx/edit/review/track-setting.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { inOwnLanguage, type MergedRecord, mergedText } from './merged-text.ts';

/** Below a node that may be changed. Answers whether the record wants a copy at all. */
export function fillFields(copy: LosslessNode, record: MergedRecord, edit: WordEdit): boolean {
  const emptied: LosslessNode[] = [];
  for (const paragraph of walk(copy, 'p')) {
    if (walk(paragraph, 'fldChar').length === 0 && walk(paragraph, 'fldSimple').length === 0) continue;
    let [isMerged, skips] = [false, false];
    const items = flattenInline(paragraph).map((item): InlineItem => {
      const pieces = codePieces(item);
      const found = pieces && mergedText(pieces, inOwnLanguage(record, item));
      if (!found) return item;
      isMerged = true;
      skips ||= found.skips === true;
      return { node: plainRun(item, found.text, edit.prefix), wrappers: item.wrappers, text: found.text };
    });
    if (skips) return false;
    if (!isMerged) continue;
    rebuildInline(paragraph, items, edit.nextId);
    if (items.every(({ text }) => text.trim() === '')) emptied.push(paragraph);
  }
  if (!hasSetting(edit.document.model, 'doNotSuppressBlankLines'))
    for (const paragraph of emptied) dropLine(copy, paragraph);
  return true;
}

function plainRun({ node, parts }: InlineItem, text: string, prefix: string): LosslessNode {
  const runs = parts ? parts.map(part => part.node) : elements(node, 'r');
  const shown = runs.find(run => first(run, 't')) ?? runs[0];
  const look = first(shown, 'rPr');
  const run = create(`${prefix}:r`, {}, [...(look ? [cloneTree(look)] : []), ...textNodes(prefix, text)]);
  return unproofed(run, prefix);
}

/** Names and streets aren't looked up in dictionaries. */
export function unproofed(run: LosslessNode, prefix: string): LosslessNode {
  let look = first(run, 'rPr');
  if (!look) opened(run).children.unshift((look = create(`${prefix}:rPr`)));
  setProperty(look, `${prefix}:noProof`, {});
  return run;
}

/** A line for which the list has nothing goes, unless its cell or the whole letter would be left without any. */
function dropLine(copy: LosslessNode, paragraph: LosslessNode): void {
  const parent = parentOf(copy, paragraph)!;
  const lines = elements(parent, 'p');
  if (lines.length < 2 || first(first(paragraph, 'pPr'), 'sectPr') !== undefined) return;
  const at = lines.indexOf(paragraph);
  const marks = elements(paragraph).filter(each => /(?:Start|End)$/.test(localName(each)));
  const next = lines[at + 1];
  if (marks.length > 0) takeMarks(next ?? lines[at - 1]!, marks, next !== undefined);
  remove(parent, paragraph);
}

/** The ends of a bookmark stay, at the line beside the one that went. */
function takeMarks(paragraph: LosslessNode, marks: readonly LosslessNode[], isNext: boolean): void {
  const { children } = opened(paragraph);
  const behindLook = children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'pPr')) + 1;
  children.splice(isNext ? behindLook : children.length, 0, ...marks);
}
