// What is selected on the slide in front.
import type { MathSelection } from '#math/edit/places.ts';
import { caretAt, type TextRange } from '#pages/slides/typing/text-range.ts';
import type { CellPlace } from '#pages/slides/typing/text-target.ts';
import { frameOfMember } from '#pptx/deck-model/diagram-members.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import { diagramOf, membersOf, shapeById } from './shape-tree.ts';

export interface SlideSelection {
  /** The ids of the selected shapes. */
  readonly shapes: readonly number[];
  /** They were just put in: whoever did that wants to format them next. */
  readonly isNew?: boolean;
  /** While a person types: the selected text of the one shape, or of one cell of a table. */
  readonly text?: TextRange;
  /** Where the caret stands in the equation that begins at that place of the text. */
  readonly equation?: MathSelection;
  readonly cell?: CellPlace;
  /** The shapes are parts of one diagram and have frames of their own, also without their text. */
  readonly isInner?: boolean;
  /** Whole cells of the one table. */
  readonly cells?: CellArea;
}

export const nothing: SlideSelection = { shapes: [] };

/**
 * The selected shapes in the slide's order; those that are gone count no more. A shape of a diagram stands for the diagram,
 * also when another layout draws others: its shapes are no objects of their own.
 */
export function selectedShapes(slide: Slide | undefined, { shapes }: SlideSelection): readonly SlideShape[] {
  if (!slide || shapes.length === 0) return [];
  const known = new Set(shapes.map(id => (shapeById(slide, id) ? id : frameOfMember(id))));
  const chosen = slide.shapes.filter(shape => known.has(shape.id));
  return [...new Set(chosen.map(shape => diagramOf(slide, shape) ?? shape))];
}

/** The shapes of a diagram that have frames of their own, as while the text of one is open: so they have looks and places. */
export function innerShapes(
  slide: Slide | undefined,
  { shapes, text, isInner }: SlideSelection,
): readonly SlideShape[] {
  if (!slide || !(text || isInner)) return [];
  const found = shapes.flatMap(id => shapeById(slide, id) ?? []);
  const diagrams = new Set(found.map(shape => diagramOf(slide, shape)));
  return found.length === shapes.length && diagrams.size === 1 && !diagrams.has(undefined) ? found : [];
}

/** The only one of them. */
export function innerShape(slide: Slide | undefined, selection: SlideSelection): SlideShape | undefined {
  const [shape, ...others] = innerShapes(slide, selection);
  return others.length === 0 ? shape : undefined;
}

/**
 * The same with the diagram in the place of its shapes, unless those have frames of their own, and in a table with cells
 * that it still has.
 */
export function settledSelection(slide: Slide | undefined, selection: SlideSelection): SlideSelection {
  if (!slide || innerShapes(slide, selection).length > 0) return selection;
  const isOwn = (id: number) => {
    const shape = shapeById(slide, id);
    return shape ? !diagramOf(slide, shape) : frameOfMember(id) === undefined;
  };
  if (selection.shapes.every(isOwn)) return withinTable(slide, selection);
  return { shapes: selectedShapes(slide, selection).map(({ id }) => id) };
}

/** Where rows or columns are gone, the nearest cell is open. */
function withinTable(slide: Slide, selection: SlideSelection): SlideSelection {
  const { cell, cells, shapes } = selection;
  const table = shapeById(slide, shapes[0] ?? -1)?.tableData;
  const chosen = cell ?? (cells && lastOf(cells));
  if (!table || !chosen || table.rowData[chosen.row]?.cells[chosen.column]) return selection;
  const row = Math.min(chosen.row, table.rowData.length - 1);
  const nearest = { row, column: Math.min(chosen.column, table.rowData[row]!.cells.length - 1) };
  const origin = table.rowData[row]!.cells[nearest.column]?.isMerged ? undefined : nearest;
  return { shapes, ...(origin && { cell: origin, text: caretAt({ paragraph: 0, offset: 0 }) }) };
}

const lastOf = ({ row, column, rows, columns }: CellArea): CellPlace => ({
  row: row + rows - 1,
  column: column + columns - 1,
});

/** The selection with a shape added, or taken out when it was in it. */
export function toggled({ shapes }: SlideSelection, id: number): SlideSelection {
  return { shapes: shapes.includes(id) ? shapes.filter(each => each !== id) : [...shapes, id] };
}

/** The shapes and everything in them: what a change of the selection repaints. */
export function withMembers(slide: Slide, ids: readonly number[]): ReadonlySet<number> {
  const members = ids.flatMap(id => {
    const shape = shapeById(slide, id);
    return shape ? membersOf(slide, shape).map(member => member.id) : [];
  });
  return new Set([...ids, ...members]);
}

/** Shapes that a person can reach one after the other with Tab. */
export const topLevelShapes = ({ shapes }: Slide): readonly SlideShape[] =>
  shapes.filter(shape => shape.parentGroupId === undefined && !shape.hidden);
