// What is selected on the slide in front.
import type { MathSelection } from '#math/edit/places.ts';
import type { TextRange } from '#pages/slides/typing/text-range.ts';
import type { CellPlace } from '#pages/slides/typing/text-target.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import { diagramOf, membersOf, shapeById } from './shape-tree.ts';

export interface SlideSelection {
  /** The ids of the selected shapes. */
  readonly shapes: readonly number[];
  /** A picture that was just put in: whoever did that wants to format it next. */
  readonly isNew?: boolean;
  /** While a person types: the selected text of the one shape, or of one cell of a table. */
  readonly text?: TextRange;
  /** Where the caret stands in the equation that begins at that place of the text. */
  readonly equation?: MathSelection;
  readonly cell?: CellPlace;
  /** Whole cells of the one table. */
  readonly cells?: CellArea;
}

export const nothing: SlideSelection = { shapes: [] };

/**
 * The selected shapes in the slide's order; those that are gone count no more. While a person types in a shape of a diagram,
 * that is the diagram: its shapes are no objects of their own.
 */
export function selectedShapes(slide: Slide | undefined, { shapes }: SlideSelection): readonly SlideShape[] {
  if (!slide || shapes.length === 0) return [];
  const chosen = slide.shapes.filter(shape => shapes.includes(shape.id));
  return [...new Set(chosen.map(shape => diagramOf(slide, shape) ?? shape))];
}

/** Without a text that is open, a shape of a diagram stands for the whole. */
export const settledSelection = (slide: Slide | undefined, selection: SlideSelection): SlideSelection =>
  selection.text ||
  !slide?.shapes.some(shape => selection.shapes.includes(shape.id) && diagramOf(slide, shape))
    ? selection
    : { ...selection, shapes: selectedShapes(slide, selection).map(({ id }) => id) };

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
