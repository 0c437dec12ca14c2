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

interface FontPickerProps extends PickerProps {
  readonly families?: readonly Choice[];
  /** Whether a name counts that was typed before the field was left, as in dialogs; else only Enter takes it. */
  readonly keepsTyped?: boolean;
}

export function FontPicker({ families, keepsTyped = false, ...picker }: FontPickerProps) {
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
      onBlur={() => {
        if (keepsTyped && typed) take(familyCalled(listed, typed));
        else setTyped(undefined);
      }}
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

/** However its letters were typed; documents may name fonts that aren't installed. */
const familyCalled = (families: readonly Choice[], typed: string): string =>
  families.find(({ label }) => label.toLocaleLowerCase() === typed.toLocaleLowerCase())?.value ?? typed;
