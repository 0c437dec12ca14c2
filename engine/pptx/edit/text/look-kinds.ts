// The operations on how text looks and how its paragraphs are set, as somebody asks for them.
import { record } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  must,
  numberFrom,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requirePositive,
  requireString,
} from '#core/checks/value-checks.ts';
import type { ParagraphLook, SlideTextLine, TextAlign } from '#drawing/model/text.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { cellPosition } from '#pptx/edit/checks/tables/tables.ts';
import { textBounds } from '#pptx/edit/checks/text/text-bounds.ts';
import { tr } from '#types/tr.ts';
import { changeLines, type TextPlaces } from './change-lines.ts';
import { asItem, asPlain, isItem, type ListKind, onNextLevel, usualItems } from './paragraphs/list-items.ts';
import { type FontChange, fontLook } from './runs/font-look.ts';
import { formatCharacters, type Stretch } from './runs/line-runs.ts';

/**
 * `isSafeInteger` converts nothing, so the string "1" is refused like 1.5 or -1. Whether the first
 * place comes before the last is left to `changeLines`, which knows how many paragraphs there are.
 */
const isPlace = (value: unknown) => Number.isSafeInteger(value) && Number(value) >= 0;

/** The first and last paragraph. */
export const paragraphRange = must(
  value => Array.isArray(value) && value.length === 2 && value.every(isPlace),
  'must be the first and last paragraph',
);

/**
 * Keyed by the fields of `TextPlaces`, so that a field added there doesn't compile until it has a
 * check here.
 */
const places: Readonly<Record<keyof TextPlaces, Check>> = {
  shapeId: requireString,
  cell: optional(record(cellPosition)),
  paragraphs: optional(paragraphRange),
};

/** Lengths in points. */
interface ParagraphChange {
  readonly align?: TextAlign;
  /** The distance of lines, as a number of them. */
  readonly lines?: number;
  readonly before?: number;
  readonly after?: number;
  readonly left?: number;
  /** From `left`; negative hangs. */
  readonly firstLine?: number;
}

/**
 * Holds only what was asked for, because the result is spread over each line and would otherwise
 * wipe out other settings. Zero counts as asked for, hence the comparisons with undefined. Spacing
 * can be stored as a share or in points, so setting one form sets the other to undefined: 1.5
 * lines give 150 percent and clear a distance in points.
 */
function paragraphLook({ align, lines, before, after, left, firstLine }: ParagraphChange): ParagraphLook {
  return {
    ...(align && { align }),
    ...(lines !== undefined && { lineSpacingPct: lines * 100, lineSpacingPt: undefined }),
    ...(before !== undefined && { spaceBeforePt: before, spaceBeforePct: undefined }),
    ...(after !== undefined && { spaceAfterPt: after, spaceAfterPct: undefined }),
    ...(left !== undefined && { marginLeftPt: left }),
    ...(firstLine !== undefined && { indentPt: firstLine }),
  } as ParagraphLook;
}

/** Where a piece of text stands, which has to be there once; without one, all of the text. */
function stretchOf(lines: readonly SlideTextLine[], piece: string | undefined): Stretch {
  // There is a last line: `changeLines` skips empty cells and throws for other empty texts before
  // it calls back.
  const last = lines.length - 1;
  if (piece === undefined)
    return { start: { paragraph: 0, offset: 0 }, end: { paragraph: last, offset: lines[last]!.text.length } };
  // Searches each paragraph by itself, so a piece that runs across two of them isn't found. A
  // second hit in the same paragraph is reported by listing the first one twice, which is enough
  // to make the count below exceed one. The second search starts one character on, so overlaps
  // count: “aa” is there twice in “aaa”.
  const found = lines.flatMap(({ text }, paragraph) => {
    const offset = text.indexOf(piece);
    if (offset < 0) return [];
    const at = { start: { paragraph, offset }, end: { paragraph, offset: offset + piece.length } };
    return text.includes(piece, offset + 1) ? [at, at] : [at];
  });
  // Both errors are thrown from within the callback, before the changed lines are written.
  if (found.length === 0) throw new Error(`“${piece}” isn’t there.`);
  if (found.length > 1) throw new Error(`“${piece}” is there more than once. Name more of the text.`);
  return found[0]!;
}

/**
 * The entries share one path: the fields are checked, `changeLines` finds the paragraphs and hands
 * them to a callback, and what this returns is written back. For a whole table the callback runs
 * once for each cell with text, so it may not carry anything over from one call to the next.
 */
export const lookKinds = {
  'text.format': kind<TextPlaces & FontChange & { readonly within?: string }>({
    fields: {
      ...places,
      within: optional(must(value => typeof value === 'string' && value !== '', 'must be a text')),
      family: optionalString,
      size: optional(numberFrom(1, 4000)),
      bold: optionalBoolean,
      italic: optionalBoolean,
      underline: optionalBoolean,
      strike: optionalBoolean,
      script: optional(oneOf('sub', 'super', 'none')),
      color: optionalString,
      highlight: optionalString,
    },
    step: () => tr('Font'),
    run(scope, operation) {
      // Worked out once, as each stretch gets the same look.
      const look = fontLook(operation);
      changeLines(scope, operation, lines =>
        formatCharacters(lines, stretchOf(lines, operation.within), () => look),
      );
    },
    help: 'Changes how text looks: all of a shape, a table cell ({ row, column }), the paragraphs [first, last], or a piece of text “within” them. Sizes in points, colors such as #C00000 or theme:accent1.',
  }),
  'text.setParagraphs': kind<TextPlaces & ParagraphChange>({
    fields: {
      ...places,
      align: optional(oneOf('left', 'center', 'right', 'justify')),
      lines: optional(all(requirePositive, numberFrom(0, textBounds.spacingPct[1] / 100))),
      before: optional(numberFrom(...textBounds.spacingPt)),
      after: optional(numberFrom(...textBounds.spacingPt)),
      left: optional(numberFrom(...textBounds.marginPt)),
      firstLine: optional(numberFrom(...textBounds.indentPt)),
    },
    step: () => tr('Paragraph'),
    run(scope, operation) {
      const look = paragraphLook(operation);
      // The look comes last in the spread so that it wins over the line's own values, including
      // those it sets to undefined.
      changeLines(scope, operation, lines => lines.map(line => ({ ...line, ...look })));
    },
    help: 'Changes how paragraphs are set; lengths in points, “lines” as a number of lines.',
  }),
  'text.toggleList': kind<TextPlaces & { readonly list: ListKind }>({
    fields: { ...places, list: oneOf('bullet', 'number') },
    // Names the kind of list even when the edit turns a list back into plain paragraphs, since
    // only the operation is known here.
    step: ({ list }) => (list === 'bullet' ? tr('Bullets') : tr('Numbering')),
    run(scope, operation) {
      const item = usualItems[operation.list];
      // A numbering format tells numbers from bullets. A numbered line therefore isn't “such” when
      // bullets are asked for, and a numbered list changes to bullets instead of becoming plain.
      const isSuch = (line: SlideTextLine) =>
        isItem(line) && (line.bulletNumberingFormat !== undefined) === (operation.list === 'number');
      // Plain only when all the lines are such items already. With two bullets and one plain line,
      // all three become bullets, and a second call makes them plain. Each cell of a whole table
      // decides this for itself.
      changeLines(scope, operation, lines =>
        lines.every(isSuch) ? lines.map(asPlain) : lines.map(line => asItem(line, item)),
      );
    },
    help: 'Makes paragraphs a list, or plain paragraphs again where all of them are one.',
  }),
  'text.moveLevel': kind<TextPlaces & { readonly to: 'in' | 'out' }>({
    fields: { ...places, to: oneOf('in', 'out') },
    step: ({ to }) => (to === 'in' ? tr('Increase List Level') : tr('Decrease List Level')),
    run(scope, operation) {
      const by = operation.to === 'in' ? 1 : -1;
      // The levels are drawn from all paragraphs of the shape or cell, even when only a range of
      // them moves.
      changeLines(scope, operation, (lines, levels) => lines.map(line => onNextLevel(line, by, levels)));
    },
    help: 'Moves paragraphs a level in or out, where they look as text does there.',
  }),
};
