// Deletes what is selected on a slide.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { DiagramDesk } from '#pages/shared/diagrams/diagram-desk.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { replaceText } from '#pages/slides/typing/edit-lines.ts';
import { changeAll } from '#pages/slides/typing/text-format.ts';
import { wholeText } from '#pages/slides/typing/text-range.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { selectedShapes } from './selection.ts';
import { diagramOf } from './shape-tree.ts';

interface DiagramRooms extends SlideRooms {
  readonly diagrams: DiagramDesk;
}

/** Deletes these shapes of a diagram, in one step; `false` where that would leave nothing of it. */
export function deleteInner(view: DiagramRooms, inner: readonly SlideShape[], name = tr('Delete')): boolean {
  const { diagrams, slide } = view;
  const [one, ...others] = inner;
  if (!slide || !one) return false;
  // A lone item goes through the desk, whose answer is passed on to the caller.
  if (others.length === 0) return diagrams.removeItem(one.smartArtPointId ?? '', name);
  const chosen = new Set(inner.map(shape => shape.smartArtPointId));
  const items = diagrams.facts()?.items ?? [];
  const gone = items.filter(({ id }) => chosen.has(id));
  // Checked before anything is edited: with three items and all three chosen, 3 equals 3 and
  // nothing is deleted. Without facts both lists are empty, which also ends here.
  if (gone.length === items.length) return false;
  // The first shape stands for all: every operation goes to its diagram, so the shapes must come
  // from the same one.
  const shapeId = String(diagramOf(slide, one)!.id);
  void view.edit(
    gone.map(({ id: item }) => ({
      type: 'smartart.edit',
      slideIndex: slide.index,
      shapeId,
      edit: { do: 'delete', item },
    })),
    { name },
  );
  return true;
}

/** Deletes what is selected; of whole cells that is their text. */
export function deleteSelected(
  view: SlideRooms,
  slideIndex = view.current,
  selection = view.selection,
  name = tr('Delete'),
): void {
  const slide = view.deck.slides[slideIndex];
  const selected = selectedShapes(slide, selection);
  if (!slide || selected.length === 0) return;
  // Returns before any shape is deleted, so the table itself and its cells stay.
  if (selection.cells) {
    const emptied = (lines: readonly SlideTextLine[]) => replaceText(lines, wholeText(lines), '').lines;
    changeAll(view, name, emptied, slide, selection);
    return;
  }
  const operations = selected.map(
    ({ id }): DeckOperation => ({
      type: 'shape.delete',
      slideIndex: slide.index,
      shapeId: String(id),
      keepsPlaceholder: true,
    }),
  );
  const gone = new Set(selected.map(({ id }) => id));
  // Climbs from a shape through its groups, so that whatever is nested in a deleted group goes
  // too. If group 3 is deleted, a shape in group 5 inside group 3 is gone after two steps up; a
  // shape without a parent ends the climb with false.
  const isGone = (id: number | undefined): boolean =>
    id !== undefined && (gone.has(id) || isGone(slide.shapes.find(shape => shape.id === id)?.parentGroupId));
  // Nobody here knows how the empty placeholder behind a chart or picture looks.
  const isForeseen = selected.every(({ isPlaceholder, textEditable }) => !isPlaceholder || textEditable);
  const foreseen = view.withSlide({ ...slide, shapes: slide.shapes.filter(shape => !isGone(shape.id)) });
  // The selection is emptied in the same edit, since its ids name shapes that are being deleted.
  // Without `foreseen` the edit goes out with no picture of its result.
  void view.edit(operations, { name, ...(isForeseen && { foreseen }), select: { shapes: [] } });
}
