// Changes the look of text: of what is selected, of the word at the caret, or of all text in the selected shapes.

import type { CharacterLook, SlideTextLine } from '#drawing/model/text.ts';
import type { SlideEquations } from '#pages/slides/equations/slide-equations.ts';
import { innerShapes, type SlideSelection, selectedShapes } from '#pages/slides/shapes/selection.ts';
import { membersOf } from '#pages/slides/shapes/shape-tree.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import { holdsCell } from '#pptx/edit/tables/cell-area.ts';
import { formatCharacters } from '#pptx/edit/text/runs/line-runs.ts';
import { storedFit } from '#text/body/autofit.ts';
import { lookAt, type ParagraphChange } from './edit-lines.ts';
import { wordAt } from './moves.ts';
import { isBefore, isCaret, type OrderedRange, ordered, wholeText } from './text-range.ts';
import { holdsText, linesOf, type TextTarget, type WrittenText, writtenText } from './text-target.ts';
import type { OpenText } from './text-typing.ts';

type Lines = readonly SlideTextLine[];
export type CharacterChange = (look: CharacterLook, line: SlideTextLine) => Partial<CharacterLook>;

/** How the selected text looks: the values of its first character. */
export interface TextLook {
  readonly characters: CharacterLook;
  readonly paragraph: SlideTextLine;
  /** What text that shrinks to fit its shape is multiplied by. */
  readonly fontScale: number;
}

const fontScaleOf = ({ shape, cell }: TextTarget): number => (cell ? 1 : storedFit(shape).fontScale);

/**
 * A diagram's texts take a look together, unless one of its shapes has a frame of its own. All else that is done with texts
 * knows the diagram as one.
 */
const withLooks = ['GROUP', 'DIAGRAM'];

/** Everything that holds text in what is selected on the slide in front; nothing while the text of one shape is open. */
export const selectedTargets = ({ slide, selection }: SlideRooms): readonly TextTarget[] =>
  slide ? targetsIn(slide, selection) : [];

/** What is inside of shapes of these kinds counts, too. */
function targetsIn(slide: Slide, selection: SlideSelection, open = ['GROUP']): readonly TextTarget[] {
  const inner = open.includes('DIAGRAM') ? innerShapes(slide, selection) : [];
  const chosen = inner.length > 0 ? inner : selectedShapes(slide, selection);
  const inside = chosen.flatMap(shape =>
    open.includes(shape.shapeType) ? membersOf(slide, shape) : [shape],
  );
  return inside.flatMap((shape): TextTarget[] => {
    if (!shape.tableData) return holdsText({ shape }) ? [{ shape }] : [];
    const { cells: area } = selection;
    return shape.tableData.rowData.flatMap(({ cells }, row) =>
      cells.flatMap((cell, column) => {
        const place = { row, column };
        return !cell.isMerged && (!area || holdsCell(area, place)) ? [{ shape, cell: place }] : [];
      }),
    );
  });
}

/** Whether some of the open text is selected, and some isn't. */
export function isPartSelected({ typing: { open } }: SlideRooms): boolean {
  if (!open) return false;
  const [{ start, end }, all] = [ordered(open.range), ordered(wholeText(open.lines))];
  return isBefore(all.start, start) || isBefore(end, all.end);
}

/** The letters of an open equation are formatted within it. */
export interface FormattedText extends SlideRooms {
  readonly equations: SlideEquations;
}

export function textLookOf(view: SlideRooms): TextLook | undefined {
  const open = view.typing.open;
  if (!open) {
    const { slide, selection } = view;
    const [target] = slide ? targetsIn(slide, selection, withLooks) : [];
    const [line] = target ? linesOf(target) : [];
    return line && { characters: lookAt(line, 0), paragraph: line, fontScale: fontScaleOf(target!) };
  }
  const { start } = ordered(open.range);
  const line = open.lines[start.paragraph]!;
  const offset = isCaret(open.range) ? start.offset : start.offset + 1;
  return {
    characters: { ...lookAt(line, offset), ...view.typing.chosenLook },
    paragraph: line,
    fontScale: fontScaleOf(open),
  };
}

/** `whole` is what changes of the selected shapes in the same step, unless somebody types in one. */
export function changeCharacters(
  view: FormattedText,
  name: string,
  change: CharacterChange,
  whole?: ShapeUpdate,
): void {
  view.repeatBy(name, () => changeCharacters(view, name, change, whole));
  const look = textLookOf(view);
  if (look && view.equations.format(name, letters => change(letters, look.paragraph))) return;
  const open = view.typing.open;
  if (!open) {
    const { current: slideIndex } = view;
    const more = view.selected.map(({ id }): DeckOperation => {
      return { type: 'shape.update', slideIndex, shapeId: String(id), updates: whole ?? {} };
    });
    const format = (lines: Lines) => formatCharacters(lines, ordered(wholeText(lines)), change);
    changeAll(view, name, format, view.slide, view.selection, whole ? more : []);
    return;
  }
  const range = view.showsMasters && open.shape.isPlaceholder ? promptRange(open) : formattedRange(open);
  if (range) {
    view.typing.writeLines(name, open, formatCharacters(open.lines, range, change), open.range);
    return;
  }
  if (look) view.typing.choose(change(look.characters, look.paragraph));
}

/** In a prompt the caret stands for its whole paragraph, and with it for that level on all slides. */
function promptRange({ lines, range }: OpenText): OrderedRange {
  const { start, end } = ordered(range);
  if (!isCaret(range)) return { start, end };
  const { paragraph } = start;
  return { start: { paragraph, offset: 0 }, end: { paragraph, offset: lines[paragraph]!.text.length } };
}

/** Between words the caret changes nothing but what is typed next. */
export function formattedRange({ lines, range }: OpenText): OrderedRange | undefined {
  if (!isCaret(range)) return ordered(range);
  const { paragraph, offset } = range.focus;
  if (lines[paragraph]!.text === '') return ordered(range);
  const word = ordered(wordAt(lines, range.focus));
  const text = lines[paragraph]!.text.slice(word.start.offset, word.end.offset);
  const end = word.start.offset + text.trimEnd().length;
  const isInside = offset > word.start.offset && offset < end && /[\p{L}\p{N}]/u.test(text);
  return isInside ? { start: word.start, end: { paragraph, offset: end } } : undefined;
}

export function changeParagraphs(view: SlideRooms, name: string, change: ParagraphChange): void {
  changeLines(view, name, line => ({ ...line, ...change(line) }));
}

/** Changes the selected paragraphs with all that is in them. */
export function changeLines(
  view: SlideRooms,
  name: string,
  change: (line: SlideTextLine, target: TextTarget) => SlideTextLine,
): void {
  view.repeatBy(name, () => changeLines(view, name, change));
  const open = view.typing.open;
  if (!open) {
    changeAll(view, name, (lines, target) => lines.map(line => change(line, target)));
    return;
  }
  const { start, end } = ordered(open.range);
  const lines = open.lines.map((line, index) =>
    index < start.paragraph || index > end.paragraph ? line : change(line, open),
  );
  view.typing.writeLines(name, open, lines, open.range);
}

type TextChange = (lines: Lines, target: TextTarget) => Lines;

/** What a change of all selected texts comes to, shape by shape. */
export function textEdits(
  view: SlideRooms,
  change: TextChange,
  slide = view.slide,
  selection = view.selection,
): readonly WrittenText[] {
  if (!slide) return [];
  const edits = new Map<number, WrittenText>();
  for (const { shape, cell } of targetsIn(slide, selection, withLooks)) {
    const before = edits.get(shape.id);
    const target = { shape: before?.shape ?? shape, cell };
    const written = writtenText(view, slide, target, change(linesOf(target), target));
    edits.set(shape.id, {
      shape: written.shape,
      operations: [...(before?.operations ?? []), ...written.operations],
    });
  }
  return [...edits.values()];
}

/** Edits the text of everything that is selected, or was on that slide, as one step. */
export function changeAll(
  view: SlideRooms,
  name: string,
  change: TextChange,
  slide = view.slide,
  selection = view.selection,
  more: readonly DeckOperation[] = [],
): void {
  if (!slide) return;
  const edits = textEdits(view, change, slide, selection);
  const shapes = new Map(edits.map(({ shape }) => [shape.id, shape]));
  const foreseen = { ...slide, shapes: slide.shapes.map(shape => shapes.get(shape.id) ?? shape) };
  const operations = [...edits.flatMap(each => each.operations), ...more];
  void view.edit(operations, { name, foreseen: view.withSlide(foreseen) });
}
