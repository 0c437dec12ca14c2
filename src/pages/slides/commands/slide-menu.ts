// The context menu of the slide in front. On a misspelt word it begins with what was probably meant.
import { spellingMenu } from '#pages/shared/spelling/spelling-menu.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { correctWord } from '#pages/slides/spelling/slide-spelling.ts';
import { shapeMenu } from './all-commands.ts';

export async function openSlideMenu(view: SlidesView, event: MouseEvent): Promise<void> {
  event.preventDefault();
  const word = view.spelling.at(view.surface.pointAt(event));
  if (!word) {
    view.openMenu(event, shapeMenu(view));
    return;
  }
  const { shape, cell, range } = word.match;
  view.select({ shapes: [shape], text: range, ...(cell && { cell }) });
  const corrections = await spellingMenu(word, text => correctWord(view, word, text));
  view.openMenu(event, shapeMenu(view), corrections);
}
