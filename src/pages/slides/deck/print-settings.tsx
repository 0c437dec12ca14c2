// What a person chooses for slides on paper and in PDFs beside the pages themselves.
import { Checkbox } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { ChoiceField } from '#pages/shared/dialogs/choices.tsx';
import { tr } from '#types/tr.ts';
import type { SlideColors } from '#viewer/stage/slide-colors.ts';
import type { DeckSession } from './deck-session.ts';

export const colorChoices: readonly (readonly [SlideColors, string])[] = [
  ['color', tr('Color')],
  ['gray', tr('Grayscale')],
  ['blackWhite', tr('Black and White')],
];

interface Settings {
  readonly session: DeckSession;
  readonly changed: () => void;
}

/**
 * The question about hidden slides comes up just where at least one slide is hidden; in other
 * decks the answer would change nothing.
 */
export const PrintSettings = (settings: Settings) => (
  <>
    <ColorsField {...settings} />
    {settings.session.deck.state().slides.some(({ hidden }) => hidden) && <HiddenSlides {...settings} />}
  </>
);

/**
 * `session.printColors` is what the pages are made with; the state beside it makes the field
 * redraw. `changed` comes last, when the session already holds the new value.
 */
function ColorsField({ session, changed }: Settings) {
  const [colors, setColors] = useState(session.printColors);
  const choose = (next: SlideColors) => {
    session.printColors = next;
    setColors(next);
    changed();
  };
  return <ChoiceField label={tr('Color')} value={colors} choices={colorChoices} choose={choose} />;
}

/** Asked for anew each time, so that nobody hands them out by an earlier choice. */
function HiddenSlides({ session, changed }: Settings) {
  const [isPrinted, setPrinted] = useState(session.printsHidden);
  useEffect(
    () => () => {
      // Runs when the field goes away or gets another session, and takes the choice back on the
      // session that it was made for.
      session.printsHidden = false;
    },
    [session],
  );
  return (
    <Checkbox
      label={tr('Hidden slides')}
      checked={isPrinted}
      onChange={(_, { checked }) => {
        // Fluent's checkbox may also report 'mixed', which counts as no here.
        session.printsHidden = checked === true;
        setPrinted(session.printsHidden);
        changed();
      }}
    />
  );
}
