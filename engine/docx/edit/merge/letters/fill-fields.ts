// Writes what the fields of a merge say for one record in their place, as plain text.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, parentOf, textContent, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { codePieces, plainCodeRuns } from '#docx/edit/references/fields/code-pieces.ts';
import { resultStart } from '#docx/edit/references/fields/write-result.ts';
import { hasSetting } from '#docx/edit/review/track-setting.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import type { FieldCodePiece } from '#docx/model/run.ts';
import { chosenText } from './chosen-text.ts';
import { joinLongFields, partLongFields } from './long-fields.ts';
import {
  inOwnLanguage,
  inParagraph,
  isOfRecord,
  type MergedRecord,
  mergedCode,
  mergedText,
} from './merged-text.ts';
import { sumsOfRecord } from './table-sums.ts';

/** Below a node that may be changed. Answers whether the record wants a copy at all. */
export function fillFields(copy: LosslessNode, record: MergedRecord, edit: WordEdit): boolean {
  const joined = joinLongFields(copy);
  const addUp = sumsOfRecord(copy, edit);
  const emptied: LosslessNode[] = [];
  const labels = new Map(nextLabels(copy).map(cell => [first(cell, 'p'), cell]));
  for (const paragraph of paragraphsBelow(copy)) {
    if (walk(paragraph, 'fldChar').length === 0 && walk(paragraph, 'fldSimple').length === 0) continue;
    const asked = flattenInline(paragraph);
    const own = inParagraph(record, paragraph, edit.document.model);
    const filled = asked.map(item => filledItem(item, own, edit.prefix));
    if (filled.some(each => each === 'skips')) return false;
    if (filled.every(each => each === undefined)) continue;
    const items = asked.flatMap((item, at) => (filled[at] as Filled | undefined) ?? item);
    rebuildInline(paragraph, items, edit.nextId);
    const label = record.cursor.isExhausted ? labels.get(paragraph) : undefined;
    if (label) clearLabel(label);
    else if (items.every(isBlank)) emptied.push(paragraph);
  }
  if (!hasSetting(edit.document.model, 'doNotSuppressBlankLines'))
    for (const paragraph of emptied) dropLine(copy, paragraph);
  partLongFields(copy, joined, edit.newParaId);
  addUp(record);
  return true;
}

/** The labels of a sheet that go on to the next record. */
const nextLabels = (copy: LosslessNode): readonly LosslessNode[] =>
  walk(copy, 'tc').filter(cell =>
    walk(first(cell, 'p'), 'instrText').some(code => /^\s*NEXT\b/i.test(textContent(code))),
  );

/** Behind the last record, a label is for nobody: its other words would look like one. */
function clearLabel(cell: LosslessNode): void {
  const [line, ...others] = elements(cell).filter(each => !hasLocalName(each, 'tcPr'));
  for (const each of others) remove(cell, each);
  opened(line!).children = elements(line!, 'pPr');
}

/** Those of a text box come before the one that holds it, which is written anew with the box in it. */
const paragraphsBelow = (node: LosslessNode): readonly LosslessNode[] =>
  elements(node).flatMap(each => {
    const inside = paragraphsBelow(each);
    return hasLocalName(each, 'p') ? [...inside, each] : inside;
  });

/** An object beside the text has no character there, and still isn't nothing; nor is one that is yet to be fetched. */
const isBlank = ({ text, node }: InlineItem): boolean =>
  text.trim() === '' &&
  ['drawing', 'pict', 'object'].every(name => walk(node, name).length === 0) &&
  attribute(first(node, 'fldChar'), 'dirty') === undefined;

type Filled = readonly InlineItem[];

/** What stands in the place of a field; nothing for what stays, and a word where the record wants no copy. */
function filledItem(item: InlineItem, record: MergedRecord, prefix: string): Filled | 'skips' | undefined {
  const pieces = codePieces(item);
  if (!pieces) return undefined;
  const own = inOwnLanguage(record, item);
  // The fields in a chosen text are read once more, for the record at which they stood.
  const before = isChoice(pieces) ? { ...own, cursor: own.cursor.copy() } : own;
  const found = mergedText(pieces, own);
  if (!found) return keptField(item, pieces, own, prefix);
  if (found.skips) return 'skips';
  const chosen = found.chosen === undefined ? undefined : chosenText(item, found.chosen, prefix);
  if (chosen)
    return chosen.flatMap(each => {
      const inner = filledItem(each, before, prefix);
      return inner === 'skips' ? [] : (inner ?? each);
    });
  return [{ node: plainRun(item, found.text, prefix), wrappers: item.wrappers, text: found.text }];
}

/**
 * A field that stays in the letter, such as a link: what the list says stands in its code from now on, and in what it
 * shows. Nothing for one that has nothing to do with the list.
 */
function keptField(
  item: InlineItem,
  pieces: readonly FieldCodePiece[],
  record: MergedRecord,
  prefix: string,
): Filled | undefined {
  const { parts = [], wrappers } = item;
  const from = resultStart(parts);
  const shown =
    from === undefined
      ? []
      : flattenInline(
          create(
            'result',
            {},
            parts.slice(from, -1).map(({ node }) => node),
          ),
        );
  const filled = shown.map(each => filledItem(each, record, prefix));
  const isAsked = isOfRecord(pieces, record);
  if (!isAsked && filled.every(each => each === undefined)) return undefined;
  const [begin, end] = [parts[0]!, parts.at(-1)!];
  const code = plainCodeRuns(mergedCode(pieces, record), first(parts[1]?.node, 'rPr'), prefix);
  const head = isAsked ? [begin, ...code.map(node => ({ ...begin, node }))] : parts.slice(0, from! - 1);
  const result = shown.flatMap((each, at) => {
    const now = filled[at];
    return now === 'skips' ? [] : (now ?? [each]);
  });
  // A picture or text from elsewhere was fetched for somebody else: whoever opens the letter gets their own.
  const isStale = isAsked && !/^\s*HYPERLINK\b/i.test(String(pieces[0]));
  if (isStale) setAttribute(first(begin.node, 'fldChar')!, `${prefix}:dirty`, 'true');
  const separator = from === undefined ? [] : [parts[from - 1]!];
  const inside = (isStale ? [] : result).map(each => ({
    ...each,
    wrappers: [...wrappers, ...each.wrappers],
  }));
  return [...head, ...separator, ...inside, end];
}

const isChoice = ([code]: readonly FieldCodePiece[]): boolean =>
  typeof code === 'string' && /^\s*IF\b/i.test(code);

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
  const parent = parentOf(copy, paragraph);
  // It may have stood in a text that wasn't chosen.
  if (!parent) return;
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
