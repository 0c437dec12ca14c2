// Begins a slide show from the editor, which has the slide shown last in front afterwards.
import { openAddress } from '#pages/shared/links/open-address.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import type { DrawnInk } from './ink/show-ink.ts';
import { chosenSlides } from './show-order.ts';
import { type ShowOptions, SlideShow } from './slide-show.ts';

/** What was drawn becomes part of the slides where the person wants that. */
async function keepInk(view: SlideEditor, ink: DrawnInk): Promise<void> {
  if (ink.size === 0 || view.readOnly) return;
  const message = tr('Keep what was drawn on the slides?');
  const answer = await view.host.ask({
    message,
    buttons: [tr('Keep'), tr('Discard')],
    isExpected: true,
    // The key that ended the show may have been pressed twice.
    atEscape: 0,
  });
  if (answer !== 0) return;
  const operations = view.deck.slides.flatMap(({ partPath, index: slideIndex }) =>
    (ink.get(partPath) ?? []).map(({ points, pen }): DeckOperation => {
      const stroke = points.map(({ x, y }) => ({ x: x * emuPerPoint, y: y * emuPerPoint }));
      return { type: 'ink.insert', slideIndex, strokes: [stroke], pen };
    }),
  );
  await view.edit(operations, { name: tr('Ink') });
}

/** Shows the slides on the whole screen, from this one on where it is among them. */
export function startShow(view: SlideEditor, from: number, options: ShowOptions = {}): void {
  if (view.count === 0) return;
  view.input.finish();
  const handlers = {
    ended: (slide: number, ink: DrawnInk) => {
      view.showSlide(slide);
      view.focus();
      keepInk(view, ink).catch(error => view.host.showError(error));
    },
    opens: (address: string) => openAddress(address, view.host),
    failed: (error: unknown) => void view.host.showError(error),
  };
  const { order = chosenSlides(view.deck) } = options;
  const first = order && !order.includes(from) ? order[0]! : from;
  new SlideShow(view.session, first, handlers, { ...options, order });
}
