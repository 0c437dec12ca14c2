// Selected text that the mouse takes to another place of its shape or cell: moved, or copied with Ctrl.
import { drag } from '#pages/shared/surface/drag.ts';
import { frameOf } from '#pages/slides/shapes/frames.ts';
import { distanceTo } from '#pages/slides/shapes/pointer/hit.ts';
import { cellAt, textPlaceAt } from '#pages/slides/shapes/pointer/text-under-pointer.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { levelsOf } from '#pptx/edit/text/paragraphs/other-level.ts';
import { tr } from '#types/tr.ts';
import { copyText, moveText } from './edit-lines.ts';
import type { TextPlace } from './text-range.ts';
import type { OpenText } from './text-typing.ts';

/** Pixels of the screen that a hand may tremble. */
const still = 4;

/** Begins at a press on selected text; `click` is called when the pointer is let go where it was. */
export function dragText(view: SlideRooms, start: PointerEvent, open: OpenText, click: () => void): void {
  const { surface, slide } = view;
  const { shape, cell } = open;
  let target: TextPlace | undefined;
  let hasMoved = false;
  drag(surface.canvas, start, {
    move(moved, event) {
      hasMoved ||= Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) > still;
      if (!hasMoved || !slide) return;
      const point = surface.toSlide(moved);
      const over = cell && cellAt(view, slide, shape, point);
      const isOver = cell
        ? over?.row === cell.row && over.column === cell.column
        : distanceTo(frameOf(shape), point) <= 0;
      target = isOver ? textPlaceAt(view, slide, open, point) : undefined;
      view.front.showDrop(target);
    },
    end(cancelled, event) {
      view.front.showDrop(undefined);
      if (cancelled) return;
      if (!hasMoved) click();
      else if (target) takeText(view, open, target, event?.ctrlKey === true || event?.altKey === true);
    },
  });
}

function takeText(view: SlideRooms, open: OpenText, to: TextPlace, copies: boolean): void {
  const moved = (copies ? copyText : moveText)(open.lines, open.range, to, levelsOf(open.shape, open.lines));
  if (moved)
    view.typing.writeLines(copies ? tr('Copy Text') : tr('Move Text'), open, moved.lines, moved.range);
}
