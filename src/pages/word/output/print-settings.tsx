// What a person chooses for paper beside the pages themselves.
import { Checkbox } from '@fluentui/react-components';
import { useState } from 'react';
import { tr } from '#types/tr.ts';

export interface WordPrintSettings {
  hiddenText: boolean;
}

export function PrintSettingsFields({
  settings,
  changed,
}: {
  readonly settings: WordPrintSettings;
  readonly changed: () => void;
}) {
  const [hiddenText, setHiddenText] = useState(settings.hiddenText);
  return (
    <Checkbox
      label={tr('Print hidden text')}
      checked={hiddenText}
      onChange={(_, { checked }) => {
        settings.hiddenText = checked === true;
        setHiddenText(settings.hiddenText);
        changed();
      }}
    />
  );
}
