// Where the fields of a story show their text, one range for each field that `scanFields` lists, in the same order.
import { rememberedOnceFrozen } from '#core/lists/remembered.ts';
import { walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  isBefore,
  ordered,
  samePosition,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { buttonText, isDrawnByCode } from '#docx/read/fields/drawn-by-code.ts';
import { codeText, type FieldMark, fieldMarks, scanFields } from './scan-fields.ts';

/** A field of a paragraph, or the beginning or end of one that reaches into others. */
export type FieldEvent =
  | { readonly kind: 'field'; readonly start: number; readonly end: number; readonly count: number }
  | { readonly kind: 'open' | 'close'; readonly offset: number; readonly count: number };

export const readFieldEvents = rememberedOnceFrozen((paragraph: LosslessNode): readonly FieldEvent[] =>
  positioned(flattenInline(paragraph)).flatMap(eventsOf),
);

function eventsOf({ node, parts, start, end, atomic }: PlacedItem): FieldEvent[] {
  if (hasLocalName(node, 'fldSimple')) return [{ kind: 'field', start, end, count: 1 }];
  const marks = (parts ?? [{ node }]).flatMap(part => marksIn(part.node));
  if (marks.length === 0) {
    // Those in a text box belong to its own story.
    const inside = atomic && !hasLocalName(node, 'r') ? scanFields([node]).spans.length : 0;
    return inside > 0 ? [{ kind: 'field', start, end, count: inside }] : [];
  }
  const { fields, open, closed } = balance(marks);
  return [
    ...(closed > 0 ? [{ kind: 'close' as const, offset: start, count: closed }] : []),
    ...(fields > 0 ? [{ kind: 'field' as const, start, end, count: fields }] : []),
    ...(open > 0 ? [{ kind: 'open' as const, offset: start, count: open }] : []),
  ];
}

const marksIn = (node: LosslessNode): FieldMark[] =>
  (hasLocalName(node, 'r') ? [node] : walk(node, 'r')).flatMap(fieldMarks);

/** Fields that begin and end here, those that go on, and ends of earlier ones. */
function balance(marks: readonly FieldMark[]) {
  let [fields, open, closed] = [0, 0, 0];
  for (const mark of marks) {
    if (mark === 'begin') open++;
    else if (mark === 'end' && open === 0) closed++;
    else if (mark === 'end' && --open === 0) fields++;
  }
  return { fields, open, closed };
}

export interface FieldRange {
  readonly start: WordPosition;
  readonly end: WordPosition;
}

export function fieldRanges(paragraphs: readonly LosslessNode[]): readonly FieldRange[] {
  const ranges: FieldRange[] = [];
  const open: WordPosition[] = [];
  for (const [paragraph, node] of paragraphs.entries()) {
    for (const event of readFieldEvents(node)) {
      if (event.kind === 'field') {
        if (open.length > 0) continue;
        const range = {
          start: { paragraph, offset: event.start },
          end: { paragraph, offset: event.end },
        };
        for (let count = 0; count < event.count; count++) ranges.push(range);
        continue;
      }
      const at = { paragraph, offset: event.offset };
      for (let count = 0; count < event.count; count++) {
        if (event.kind === 'open') open.push(at);
        else {
          const start = open.pop();
          if (start && open.length === 0) ranges.push({ start, end: at });
        }
      }
    }
  }
  return ranges;
}

/** The field that reaches over a place from an earlier paragraph, or into a later one. */
export const longFieldAt = (
  { paragraphs }: WordEditingDocument,
  place: WordPosition,
): FieldRange | undefined =>
  fieldRanges(paragraphs.map(({ node }) => node)).find(
    ({ start, end }) => start.paragraph < end.paragraph && !isBefore(place, start) && !isBefore(end, place),
  );

/**
 * The field that a key is about to delete: its whole range lies between two places. One that draws characters over one
 * another is a letter to people, and goes like one.
 */
export function fieldBetween(
  document: WordEditingDocument,
  from: WordPosition,
  to: WordPosition,
): WordSelection | undefined {
  const { start, end } = ordered({ anchor: from, focus: to });
  if (from.paragraph !== to.paragraph) {
    const long = longFieldAt(document, start);
    const isIt = long && samePosition(long.start, start) && samePosition(long.end, end);
    return isIt ? { anchor: start, focus: end } : undefined;
  }
  const { node } = document.paragraphs[from.paragraph]!;
  const isMeant = (each: { readonly start: number; readonly end: number }) =>
    each.start === start.offset && each.end === end.offset;
  const isField = readFieldEvents(node).some(event => event.kind === 'field' && isMeant(event));
  const isLetter =
    isField &&
    positioned(flattenInline(node)).some(item => isMeant(item) && isDrawnByCode(codeText(item.node)));
  return isField && !isLetter ? { anchor: start, focus: end } : undefined;
}

/** The prompt of an older template at a place: it is selected whole, and what is typed takes the place of its field. */
export function fieldPromptAt(
  { paragraphs }: WordEditingDocument,
  { paragraph, offset }: WordPosition,
): WordSelection | undefined {
  const { node, text } = paragraphs[paragraph]!;
  if (!text.includes(OBJECT_CHARACTER)) return undefined;
  const found = positioned(flattenInline(node)).find(
    ({ node: field, parts, start, end }) =>
      parts && start <= offset && offset <= end && start < end && buttonText(codeText(field)),
  );
  return found && { anchor: { paragraph, offset: found.start }, focus: { paragraph, offset: found.end } };
}

/** The field that follows a selection, or comes before it; nothing at the story's end. */
export function adjacentField(
  ranges: readonly FieldRange[],
  { anchor, focus }: WordSelection,
  by: 1 | -1,
): FieldRange | undefined {
  const from = isBefore(focus, anchor) ? focus : anchor;
  const isCaret = samePosition(anchor, focus);
  if (by < 0) return ranges.findLast(({ start }) => isBefore(start, from));
  return ranges.find(({ start }) => isBefore(from, start) || (isCaret && samePosition(from, start)));
}
