// A font by its name: typed, or chosen from a list that shows each family in its own face.
import { Combobox, Option } from '@fluentui/react-components';
import { useState } from 'react';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { fontFamilies } from './font-families.ts';
import { type PickerProps, type TakenBy, useTypedChoice } from './typed-choice.ts';

/** More of them are drawn only after a letter was typed: a machine may have thousands. */
const mostListed = 300;

/** Fonts without letters: their own name couldn't be read in them. */
const signs = /dingbats|webdings|wingdings|symbol|emoji|^D050000L/i;

interface FontPickerProps extends PickerProps {
  readonly families?: readonly Choice[];
  /** Whether a name counts that was typed before the field was left by a click, as in dialogs; else only keys take it. */
  readonly keepsTyped?: boolean;
}

export function FontPicker({ families, keepsTyped = false, ...picker }: FontPickerProps) {
  const [installed, setInstalled] = useState<readonly Choice[]>([]);
  const known = families ?? installed;
  // The font that it shows may be chosen again: where several are selected, all others take it.
  const { typed = '', field } = useTypedChoice(picker, {
    entry: picker.choose,
    text: (name, by) => {
      if (name && (by !== 'leaving' || keepsTyped)) picker.choose(familyCalled(known, name, by));
    },
  });
  const wanted = typed.toLocaleLowerCase();
  const listed = known
    .filter(family => family.label.toLocaleLowerCase().includes(wanted))
    .slice(0, mostListed);
  return (
    <Combobox
      {...field}
      className="font-picker"
      onOpenChange={(_, { open }) => {
        if (open && !families) void fontFamilies().then(setInstalled, console.error);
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

/**
 * However its letters were typed, and also when the last ones of a word are missing. Enter takes what the list frames; any
 * other way also names a font that isn't installed, though the name of one that is begins like it.
 */
function familyCalled(families: readonly Choice[], typed: string, by: TakenBy): string {
  const name = typed.trim().toLocaleLowerCase();
  const isBegun = (label: string) =>
    label.startsWith(name) && (by === 'enter' || /^\p{L}/u.test(label.slice(name.length)));
  const labels = families.map(({ label, value }) => ({ label: label.toLocaleLowerCase(), value }));
  const found = labels.find(({ label }) => label === name) ?? labels.find(({ label }) => isBegun(label));
  return found?.value ?? typed.trim();
}
