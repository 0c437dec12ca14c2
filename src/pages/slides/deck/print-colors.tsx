// Whether slides are printed in color, in gray, or in black and white.
import { useState } from 'react';
import { ChoiceField } from '#pages/shared/dialogs/choices.tsx';
import { tr } from '#types/tr.ts';
import type { SlideColors } from '#viewer/stage/slide-colors.ts';
import type { DeckSession } from './deck-session.ts';

export const colorChoices: readonly (readonly [SlideColors, string])[] = [
  ['color', tr('Color')],
  ['gray', tr('Grayscale')],
  ['blackWhite', tr('Black and White')],
];

/**
 * The choice lives in local state, which redraws the field, and on the session, where
 * `printedSlides` reads it. The session is written before `changed` runs, so a caller that builds
 * its pages in there gets them in the new colors.
 */
export function PrintColors({
  session,
  changed,
}: {
  readonly session: DeckSession;
  readonly changed: () => void;
}) {
  const [colors, setColors] = useState(session.printColors);
  const choose = (next: SlideColors) => {
    session.printColors = next;
    setColors(next);
    changed();
  };
  return <ChoiceField label={tr('Color')} value={colors} choices={colorChoices} choose={choose} />;
}
