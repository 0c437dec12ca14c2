// What a person chooses for paper beside the pages themselves.
import { Checkbox, Field } from '@fluentui/react-components';
import { useState } from 'react';
import { tr } from '#types/tr.ts';

export interface WordPrintSettings {
  readonly hiddenText: boolean;
  /** Two pages on each side, for sheets that are folded in the middle. */
  readonly booklet: boolean;
}

/**
 * Keeps its own copy of the settings, so the boxes respond at once even if the parent does not
 * render again. `settings` only gives the starting values; a later change of that prop is not
 * taken over.
 */
export function PrintSettingsFields({
  settings,
  change,
}: {
  readonly settings: WordPrintSettings;
  readonly change: (settings: WordPrintSettings) => void;
}) {
  const [chosen, setChosen] = useState(settings);
  const choose = (choice: Partial<WordPrintSettings>) => {
    // The merged settings are computed once and used for both the state and the parent, because
    // `chosen` keeps its old value until the next render. `change` thus receives both fields, not
    // just the altered one.
    const next = { ...chosen, ...choice };
    setChosen(next);
    change(next);
  };
  const hint = tr('Print it on both sides, turned on the short edge.');
  return (
    <>
      <Checkbox
        label={tr('Print hidden text')}
        checked={chosen.hiddenText}
        onChange={(_, { checked }) => choose({ hiddenText: checked === true })}
      />
      <Field hint={chosen.booklet ? hint : undefined}>
        <Checkbox
          label={tr('Booklet, folded in the middle')}
          checked={chosen.booklet}
          onChange={(_, { checked }) => choose({ booklet: checked === true })}
        />
      </Field>
    </>
  );
}
