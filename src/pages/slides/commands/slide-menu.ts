// The context menu of the slide in front. On a misspelt word it begins with what was probably meant.
import { chartMenu } from '#pages/charts/chart-menu.ts';
import { spellingMenu } from '#pages/shared/spelling/spelling-menu.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { belowSelected, isByKey } from '#pages/shared/surface/menu-by-key.ts';
import { textPlaceAt } from '#pages/slides/shapes/pointer/text-under-pointer.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { correctWord } from '#pages/slides/spelling/slide-spelling.ts';
import { caretAt, isBefore, ordered } from '#pages/slides/typing/text-range.ts';
import { shapeMenu } from './all-commands.ts';

/**
 * Has three ways: a key press with no text being written, a place without a misspelt word, and a
 * misspelt word.
 */
export async function openSlideMenu(view: SlideTools, event: MouseEvent): Promise<void> {
  // Called before anything is awaited, as the browser would otherwise open its own menu.
  event.preventDefault();
  const byKey = isByKey(event);
  if (byKey && !view.typing.open) {
    const below = belowSelected(view.surface.element);
    // This event is never dispatched and only carries the place for the menu. If there is no such
    // place, the original event serves.
    const place = below && new MouseEvent('contextmenu', { clientX: below.x, clientY: below.y });
    view.openMenu(place ?? event, chartMenu(view.charts, shapeMenu(view)));
    return;
  }
  const point = view.surface.pointAt(event);
  const word = view.spelling.at(point);
  if (!word) {
    // A key press says nothing about where the pointer is, so the caret stays where it was.
    if (!byKey) followPointer(view, point);
    // Awaited first, so that `shapeMenu` looks at the view after this step.
    await view.moves.point(event);
    view.openMenu(event, chartMenu(view.charts, shapeMenu(view)));
    return;
  }
  const { shape, cell, range } = word.match;
  // Selects the word before the menu is built, so that the menu's commands apply to it. `cell` is
  // left out entirely when the word is not in a table.
  view.select({ shapes: [shape], text: range, ...(cell && { cell }) });
  const corrections = await spellingMenu(word, text => correctWord(view, word, text));
  view.openMenu(event, shapeMenu(view), corrections);
}

/** In the text that is being written, the menu is about the place of the click, unless that is selected. */
function followPointer(view: SlideTools, point: Point): void {
  const { slide, selection } = view;
  const { open } = view.typing;
  if (view.equations.isSelectedAt(view.surface.fromSlide(point))) return;
  const place = slide && open ? textPlaceAt(view, slide, open, point) : undefined;
  if (!open || !place?.isInside) return;
  const { start, end } = ordered(open.range);
  const isSelected = isBefore(start, place) && isBefore(place, end);
  const { paragraph, offset } = place;
  if (isSelected) return;
  // Keeps the rest of the selection but drops the equation, since the caret now goes elsewhere.
  const { equation: _, ...around } = selection;
  view.select({ ...around, text: caretAt({ paragraph, offset }) });
  view.equations.press(view.surface.fromSlide(point));
}
