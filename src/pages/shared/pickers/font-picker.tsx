// A font by its name: typed, or chosen from a list that shows each family in its own face.
import { Combobox, Option } from '@fluentui/react-components';
import { useState } from 'react';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { fontFamilies } from './font-families.ts';
import { type PickerProps, useTypedChoice } from './typed-choice.ts';

/** More of them are drawn only after a letter was typed: a machine may have thousands. */
const mostListed = 300;

/** Fonts without letters: their own name couldn't be read in them. */
const signs = /dingbats|webdings|wingdings|symbol|emoji|^D050000L/i;

export function FontPicker({ families, ...picker }: PickerProps & { readonly families?: readonly Choice[] }) {
  const { typed, setTyped, field } = useTypedChoice(picker);
  const [installed, setInstalled] = useState<readonly Choice[]>([]);
  const wanted = typed?.toLocaleLowerCase() ?? '';
  const listed = (families ?? installed)
    .filter(family => family.label.toLocaleLowerCase().includes(wanted))
    .slice(0, mostListed);
  const take = (family: string) => {
    setTyped(undefined);
    if (family !== picker.value) picker.choose(family);
  };
  return (
    <Combobox
      {...field}
      className="font-picker"
      onFocus={event => event.currentTarget.select()}
      onOpenChange={(_, { open }) => {
        if (open && !families) void fontFamilies().then(setInstalled, console.error);
      }}
      // Letters that fit no family end the earlier choice, which names no option.
      onOptionSelect={(_, { optionValue }) => optionValue !== undefined && take(optionValue)}
      onKeyDown={event => {
        if (event.key === 'Enter' && typed && listed.length === 0) take(typed);
        if (event.key === 'Escape') setTyped(undefined);
      }}
      onBlur={() => setTyped(undefined)}
      listbox={{ className: 'font-list' }}
    >
      {listed.map(({ value: family, label: name, style }) => (
        <Option key={family} value={family} text={name}>
          <span style={{ ...(!signs.test(family) && { fontFamily: `'${family}'` }), fontSize: 15, ...style }}>
            {name}
          </span>
        </Option>
      ))}
    </Combobox>
  );
}
