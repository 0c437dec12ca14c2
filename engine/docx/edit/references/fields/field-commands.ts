// What can be done with a field that is there: its code typed anew, locked, or replaced by its text.
import { attributeName, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import {
  isCaret,
  ordered,
  samePosition,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { bracedCode, codePieces, codeRuns, isBalanced, lookOf } from './code-pieces.ts';
import { type FieldRange, fieldRanges } from './field-ranges.ts';
import { type FieldScan, type FieldScanSpan, fieldMarks, scanFields } from './scan-fields.ts';
import { resultStart } from './write-result.ts';

const isAfter = (a: WordPosition, b: WordPosition) =>
  a.paragraph > b.paragraph || (a.paragraph === b.paragraph && a.offset > b.offset);

/** Of a caret also the fields that it touches at their edges. */
export function touches({ start, end }: FieldRange, selection: WordSelection): boolean {
  const { start: from, end: to } = ordered(selection);
  if (isCaret(selection)) return !isAfter(start, from) && !isAfter(from, end);
  return isAfter(to, start) && isAfter(end, from);
}

interface OwnFields {
  readonly scan: FieldScan;
  readonly spans: readonly FieldScanSpan[];
}

/** The selected fields, or those that `isMeant` names, in paragraphs that may be written. */
function ownFields(
  edit: WordEdit,
  isMeant = (range: FieldRange) => touches(range, edit.selection),
): OwnFields | undefined {
  const { paragraphs } = edit.document;
  const ranges = fieldRanges(paragraphs.map(({ node }) => node));
  const chosen = ranges.filter(isMeant);
  if (chosen.length === 0) return undefined;
  const from = Math.min(...chosen.map(({ start }) => start.paragraph));
  const to = Math.max(...chosen.map(({ end }) => end.paragraph));
  const nodes = paragraphs.slice(from, to + 1).map((_, at) => edit.paragraph(from + at));
  const inside = ranges.filter(({ start, end }) => start.paragraph >= from && end.paragraph <= to);
  const scan = scanFields(nodes);
  return { scan, spans: scan.spans.filter((_, at) => chosen.includes(inside[at]!)) };
}

/** Fields become the text that they show. Those without any stay: marks for an index, check boxes, lists of a form. */
export const unlinkFields: WordCommand = edit => {
  const found = ownFields(edit);
  const spans = found?.spans.filter(span => showsText(found.scan, span)) ?? [];
  if (!found || spans.length === 0) throw new UserFacingError(tr('There is no field to unlink'));
  unlink({ ...found, spans });
  return undefined;
};

function showsText({ hits }: FieldScan, { begin, separate, simple }: FieldScanSpan): boolean {
  if (simple) return true;
  const choices = ['checkBox', 'ddList'].flatMap(name => walk(hits[begin]!.node, name));
  return separate !== undefined && choices.length === 0;
}

/** As `unlinkFields`, for the fields that begin and end at these places. */
export function unlinkFieldsAt(edit: WordEdit, ranges: readonly FieldRange[]): void {
  const found = ownFields(edit, ({ start, end }) =>
    ranges.some(range => samePosition(range.start, start) && samePosition(range.end, end)),
  );
  if (found) unlink(found);
}

function unlink({ scan, spans }: OwnFields): void {
  for (const { begin, end, simple } of spans) {
    const hits = scan.hits.slice(begin, end + 1);
    if (simple) {
      const { container, node } = hits[0]!;
      const runs = elements(node).filter(each => localName(each) !== 'fldData');
      container.children.splice(container.children.indexOf(node), 1, ...runs);
      continue;
    }
    /** For each open field whether its code goes on. */
    const inCode: boolean[] = [];
    for (const { container, node } of hits) {
      const kept = hasLocalName(node, 'r') ? resultParts(node, inCode) : inCode.includes(true) ? [] : [node];
      if (hasLocalName(node, 'r') && kept.some(each => !hasLocalName(each, 'rPr')))
        opened(node).children = kept;
      else if (!hasLocalName(node, 'r') && kept.length > 0) continue;
      else container.children.splice(container.children.indexOf(node), 1);
    }
  }
}

/** What is left of a run when marks and codes go; `inCode` goes on from run to run. */
function resultParts(run: LosslessNode, inCode: boolean[]): LosslessNode[] {
  return elements(run).filter(part => {
    if (localName(part) === 'rPr') return true;
    if (localName(part) !== 'fldChar') return !inCode.includes(true);
    const [mark] = fieldMarks({ ...run, children: [part] });
    if (mark === 'begin') inCode.push(true);
    else if (mark === 'separate') inCode[inCode.length - 1] = false;
    else inCode.pop();
    return false;
  });
}

/** A locked field keeps its result when fields are updated. */
export const lockFields =
  (locked: boolean): WordCommand =>
  edit => {
    const found = ownFields(edit);
    if (!found) throw new UserFacingError(tr('There is no field to lock'));
    for (const { begin, end } of found.spans) {
      for (const { node } of found.scan.hits.slice(begin, end + 1)) {
        const owners = hasLocalName(node, 'fldSimple') ? [node] : [];
        const marks = walk(node, 'fldChar').filter(mark => /"begin"|'begin'/.test(mark.open));
        for (const owner of [...owners, ...marks]) setLock(owner, locked, edit.prefix);
      }
    }
    return undefined;
  };

function setLock(owner: LosslessNode, locked: boolean, prefix: string): void {
  const name = attributeName(owner, 'fldLock');
  if (locked) setAttribute(owner, name ?? `${prefix}:fldLock`, '1');
  else if (name) removeAttribute(owner, name);
}

export interface FieldCode {
  readonly paragraph: number;
  /** Its number among the paragraph's inline items. */
  readonly item: number;
  readonly start: number;
  readonly end: number;
  /** With the fields in it in braces. */
  readonly code: string;
}

/** The field that a selection begins in or touches, with its code as a person types it. */
export function fieldCodeAt(
  { document: { paragraphs } }: Pick<WordEdit, 'document'>,
  selection: WordSelection,
): FieldCode | undefined {
  const { start, end } = ordered(selection);
  const items = positioned(flattenInline(paragraphs[start.paragraph]!.node));
  const isTouched = (item: (typeof items)[number]) =>
    item.start <= start.offset && (start.paragraph !== end.paragraph || end.offset <= item.end);
  const found = items.flatMap((item, at): FieldCode[] => {
    const pieces = isTouched(item) && item.end >= start.offset ? codePieces(item) : undefined;
    if (!pieces) return [];
    const { start: from, end: to } = item;
    return [{ paragraph: start.paragraph, item: at, start: from, end: to, code: bracedCode(pieces).trim() }];
  });
  // At the very beginning of a field that goes on in other paragraphs, it is meant, not the first one in it.
  const long = found.find(({ item, start: from }) => from === start.offset && goesOn(items[item]!));
  return (isCaret(selection) && long) || found.at(-1);
}

const goesOn = ({ parts }: InlineItem): boolean =>
  parts !== undefined && !fieldMarks(parts.at(-1)!.node).includes('end');

/** Writes another code into the field at the selection; its result stays until it is updated. */
export const setFieldCode =
  (code: string): WordCommand =>
  edit => {
    const found = fieldCodeAt(edit, edit.selection);
    if (!found) throw new UserFacingError(tr('There is no field to edit'));
    if (code.trim() === '') throw new UserFacingError(tr('Type a field code'));
    if (!isBalanced(code)) throw new UserFacingError(tr('Each brace needs its other one.'));
    writeFieldCode(edit, found, code);
    return undefined;
  };

/** Writes the code of a field by its place among the paragraph's items. */
export function writeFieldCode(
  edit: WordEdit,
  { paragraph, item }: Pick<FieldCode, 'paragraph' | 'item'>,
  code: string,
): void {
  const node = edit.paragraph(paragraph);
  const items = flattenInline(node);
  items[item] = withCode(items[item]!, ` ${code.trim()} `, edit.prefix);
  rebuildInline(node, items, edit.nextId);
}

/** The field with another code; its result stays. */
export function withCode(item: InlineItem, code: string, prefix: string): InlineItem {
  const { node, parts } = item;
  if (!parts) {
    // Its code is an attribute, which can't hold other fields.
    if (code.includes('{'))
      throw new UserFacingError(tr('This field can’t hold other fields. Insert a new one.'));
    setAttribute(node, attributeName(node, 'instr') ?? `${prefix}:instr`, code);
    return item;
  }
  const from = resultStart(parts);
  const rest = parts.slice(from === undefined ? -1 : from - 1);
  const { wrappers } = parts[0]!;
  const marks = parts.slice(1, -rest.length).filter(each => /(?:Start|End)$/.test(localName(each.node)));
  const instruction = parts.slice(1).find(each => first(each.node, 'instrText'));
  const runs = codeRuns(code, lookOf(instruction?.node), prefix);
  const written = runs.map(run => ({ node: run, wrappers, text: '' }));
  return { ...item, parts: [parts[0]!, ...marks, ...written, ...rest] };
}
