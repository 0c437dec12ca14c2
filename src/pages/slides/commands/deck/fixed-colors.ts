// Replace Theme Colors: where slides use a color of their theme, they show another one from now on.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { themeColorNames, themeSlots } from '#pages/shared/pickers/theme-palette.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { tr } from '#types/tr.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';

/** Locked shapes keep the theme's colors. */
export function openFixedColors(view: SlideRooms, lockedIn: (slide: number) => readonly string[]): void {
  const { slide, deck } = view;
  if (!slide) return;
  const { colors } = surroundingsOf(deck, slide).theme;
  // The fields start with the colors of the slide in front, also when slides with another theme
  // will be changed. A slot that the theme leaves empty starts as black.
  const fields = themeSlots.map(
    slot =>
      ({ id: slot, label: themeColorNames[slot], kind: 'color', value: colors[slot] ?? '#000000' }) as const,
  );
  const scope = {
    id: 'scope',
    label: tr('On ¦which slides'),
    kind: 'choice',
    value: 'all',
    choices: [
      { value: 'all', label: tr('All slides') },
      { value: 'slides', label: tr('Selected slides') },
    ],
  } as const;
  openForm(view, tr('Replace Theme Colors'), [{ fields }, { fields: [scope] }], changed => {
    // The scope is taken out so that only colors by slot remain: scope 'slides' with accent1
    // '#ff0000' leaves just accent1. If nothing remains, no edit is made, so changing the scope
    // alone has no effect.
    const { scope: on, ...replaced } = changed;
    if (Object.keys(replaced).length === 0) return;
    // Only 'slides' narrows the edit. Any other answer, a missing one included, means all slides.
    const slides = on === 'slides' ? view.slideSelection : deck.slides.map(({ index }) => index);
    return view.edit(
      slides.map(slideIndex => ({
        type: 'slide.fixColors',
        slideIndex,
        colors: replaced,
        lockedShapeIds: lockedIn(slideIndex),
      })),
    );
  });
}
