// Characters in two lines in the place of one, and text within a circle or another sign. Documents keep both as the code of a
// field without a result; the text around the drawn characters in it has the look that they had before.

import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import {
  type OrderedSelection,
  ordered,
  samePosition,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { codeText } from '#docx/edit/references/fields/scan-fields.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { inPlaceOf, rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { overstruckText } from '#docx/read/fields/overstruck.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { RunChange } from './run-change.ts';
import { allOf, fontFamily, fontSize, raised } from './run-changes.ts';

export interface CombinedLook {
  /** That of the text without one. */
  readonly font?: string;
  /** In points; half the size of the text without one. */
  readonly size?: number;
}

/** The signs that can stand around text. */
export const enclosures = ['○', '□', '△', '◇'] as const;

/** Every machine with another office program has it, and all of these signs are in it. */
const signFont = 'Segoe UI Symbol';
const [fewest, most] = [1, 6];

/** A piece of a field's code; without a look of its own, it looks like the text did. */
type Piece = readonly [text: string, look?: RunChange];

const isDrawn = ({ parts, text }: InlineItem): boolean =>
  parts !== undefined && text !== '' && overstruckText(codeOf(parts)) !== undefined;
const codeOf = (parts: readonly InlineItem[]) => parts.map(({ node }) => codeText(node)).join('');

/** A caret also means what it stands beside. */
function touches({ start, end }: PlacedItem, { start: from, end: to }: OrderedSelection): boolean {
  if (samePosition(from, to)) return end >= from.offset && start <= from.offset;
  return end > from.offset && start < to.offset;
}

/** The characters drawn over one another that a selection touches first. */
export function overstruckAt(document: WordEditingDocument, selection: WordSelection): string | undefined {
  const range = ordered(selection);
  const items = positioned(flattenInline(document.paragraph(range.start.paragraph)!.node));
  const item = items.find(each => isDrawn(each) && touches(each, range));
  return item?.parts && overstruckText(codeOf(item.parts));
}

/** Two lines of the selected characters; the first half stands above. `text` takes their place. */
export const combineText = (look: CombinedLook, text?: string): WordCommand =>
  inParagraph((edit, paragraph, from, to) => {
    const { text: own } = edit.document.paragraph(paragraph)!;
    const wanted = text || shownText(edit, paragraph, from, to) || own.slice(from, to);
    return combined(edit, paragraph, from, assertCombined(wanted), look);
  });

/** The same for all places of the story where the text stands plainly. */
export const combineEverywhere =
  (text: string, look: CombinedLook): WordCommand =>
  edit => {
    assertCombined(text);
    let count = 0;
    let { start, end } = edit.range;
    /** What was several characters is one now. */
    const beside = (place: WordPosition, paragraph: number, at: number): WordPosition => {
      if (place.paragraph !== paragraph || place.offset <= at) return place;
      return { paragraph, offset: Math.max(at + 1, place.offset - text.length + 1) };
    };
    for (const [index, { text: all }] of [...edit.document.paragraphs.entries()].toReversed()) {
      const places: number[] = [];
      for (let at = all.indexOf(text); at >= 0; at = all.indexOf(text, at + text.length)) places.push(at);
      for (const at of places.toReversed()) {
        const { node } = edit.document.paragraph(index)!;
        if (!coveredBy(positioned(flattenInline(node)), at, at + text.length).every(isPlain)) continue;
        overstrike(edit, index, at, at + text.length, combined(edit, index, at, text, look));
        [start, end] = [beside(start, index, at), beside(end, index, at)];
        count++;
      }
    }
    if (count === 0) throw new UserFacingError(tr('“{text}” isn’t in the document as plain text.', { text }));
    const selected = ({ paragraph, offset }: WordPosition) => ({
      paragraph: edit.paragraph(paragraph),
      offset,
    });
    return { anchor: selected(start), focus: selected(end) };
  };

export const encloseText = (sign: string): WordCommand =>
  inParagraph((edit, paragraph, from, to) => {
    const text =
      shownText(edit, paragraph, from, to) || edit.document.paragraph(paragraph)!.text.slice(from, to);
    assertLetters(text);
    listFont(edit, signFont);
    const size = sizeAt(edit, paragraph, from);
    return [
      [String.raw`eq \o\ac(`],
      [sign, fontFamily(signFont)],
      [','],
      [text, allOf(fontSize((size * 2) / 3), raised(size / 8))],
      [')'],
    ];
  });

/** Plain text again, in the look that it had. */
export const separateText: WordCommand = edit => {
  const { range } = edit;
  const { paragraph } = range.start;
  const node = edit.paragraph(paragraph);
  const items = positioned(flattenInline(node));
  if (!items.some(each => isDrawn(each) && touches(each, range))) return undefined;
  const isMeant = (item: PlacedItem) => isDrawn(item) && touches(item, range);
  rebuildInline(
    node,
    items.map(item => (isMeant(item) ? plain(item, edit.prefix) : item)),
    edit.nextId,
  );
  return undefined;
};

function assertCombined(text: string): string {
  const { length } = Array.from(text);
  if (length < fewest || length > most) throw new UserFacingError(tr('Combine 1 to 6 characters.'));
  assertLetters(text);
  return text;
}

/** The code of the field couldn't hold them. */
function assertLetters(text: string): void {
  if (/[\n\t\uFFFC]/.test(text) || text === '') throw new UserFacingError(tr('Select the text first'));
  if (/[\\(),;]/.test(text))
    throw new UserFacingError(tr('Brackets, commas and backslashes can’t be drawn over one another.'));
}

function combined(
  edit: WordEdit,
  paragraph: number,
  from: number,
  text: string,
  { font, size }: CombinedLook,
): readonly Piece[] {
  const letters = Array.from(text);
  const half = Math.ceil(letters.length / 2);
  const around = sizeAt(edit, paragraph, from);
  if (font) listFont(edit, font);
  const look = allOf(fontSize(size ?? around / 2), ...(font ? [fontFamily(font)] : []));
  return [
    [String.raw`eq \o(\s\up ${Math.round(around * 0.45)}(`],
    [letters.slice(0, half).join(''), look],
    [String.raw`),\s\do ${Math.round(around * 0.2)}(`],
    [letters.slice(half).join(''), look],
    ['))'],
  ];
}

/** What is drawn there already, opened: a selection of it counts one character only. */
function shownText({ document }: WordEdit, paragraph: number, from: number, to: number): string {
  const items = positioned(flattenInline(document.paragraph(paragraph)!.node));
  const covered = coveredBy(items, from, to);
  if (!covered.some(isDrawn)) return '';
  return covered.map(item => (isDrawn(item) ? overstruckText(codeOf(item.parts!))! : item.text)).join('');
}

/** Of the text around, where an earlier field stood as large as its first piece. */
function sizeAt({ document }: WordEdit, paragraph: number, at: number): number {
  const runs = paragraphModel(document, paragraph)?.runs ?? [];
  return runs.find(({ source, text }) => (source.offset ?? 0) + text.length > at)?.font.size ?? 11;
}

const coveredBy = (items: readonly PlacedItem[], from: number, to: number) =>
  items.filter(item => item.text !== '' && item.end > from && item.start < to);

const isPlain = ({ node, atomic, wrappers }: InlineItem) =>
  hasLocalName(node, 'r') && !atomic && wrappers.length === 0;

const inParagraph =
  (codeOf: (edit: WordEdit, paragraph: number, from: number, to: number) => readonly Piece[]): WordCommand =>
  edit => {
    const { start, end } = edit.range;
    if (start.paragraph !== end.paragraph)
      throw new UserFacingError(tr('Select text of one paragraph first.'));
    const items = positioned(flattenInline(edit.document.paragraph(start.paragraph)!.node));
    const drawn = items.filter(item => isDrawn(item) && touches(item, edit.range));
    const from = Math.min(start.offset, ...drawn.map(item => item.start));
    const to = Math.max(end.offset, ...drawn.map(item => item.end));
    if (from === to) throw new UserFacingError(tr('Select the text first'));
    const code = codeOf(edit, start.paragraph, from, to);
    overstrike(edit, start.paragraph, from, to, code);
    return undefined;
  };

/** Writes the field in the place of text that has no objects, links or controls in it. */
function overstrike(
  edit: WordEdit,
  paragraph: number,
  from: number,
  to: number,
  code: readonly Piece[],
): void {
  const { prefix } = edit;
  const node = edit.paragraph(paragraph);
  const cut = splitItems(flattenInline(node), [from, to], prefix, edit.nextId);
  const items = positioned(cut);
  const covered = coveredBy(items, from, to);
  if (!covered.every(item => isPlain(item) || isDrawn(item)))
    throw new UserFacingError(tr('Only plain text can be drawn over one another.'));
  const model = first(plain(covered[0]!, prefix).node, 'rPr');
  const run = (content: LosslessNode, look?: RunChange): InlineItem => {
    const made = opened(create(`${prefix}:r`, {}, [...(model ? [cloneTree(model)] : []), content]));
    look?.(opened(ensure(made, `${prefix}:rPr`)), { prefix, inherits: () => false });
    return { node: made, wrappers: [], text: '' };
  };
  const mark = (type: string) => run(create(`${prefix}:fldChar`, { [`${prefix}:fldCharType`]: type }));
  const said = code.map(([text, look]) =>
    run(create(`${prefix}:instrText`, { 'xml:space': 'preserve' }, [text]), look),
  );
  rebuildInline(node, inPlaceOf(covered, items, [mark('begin'), ...said, mark('end')]), edit.nextId);
}

/** The text as it was, if the item is a field; its code begins in the look of the text. */
function plain(item: InlineItem, prefix: string): InlineItem {
  if (!item.parts) return item;
  const runs = item.parts.map(({ node }) => node).filter(each => first(each, 'instrText'));
  const model = runs[0] && first(runs[0], 'rPr');
  const text = overstruckText(codeOf(item.parts)) ?? '';
  const look = model && elements(model).length > 0 ? [cloneTree(model)] : [];
  const node = create(`${prefix}:r`, {}, [...look, ...textNodes(prefix, text)]);
  return { node, wrappers: item.wrappers, text };
}
