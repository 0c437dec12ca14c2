// A font by its name: typed, or chosen from a list that shows each family in its own face.
import { Combobox, Option } from '@fluentui/react-components';
import { useState } from 'react';
import type { Choice } from '#pages/workbench/commands.ts';
import { bundledFamilies } from './font-families.ts';

export interface PickerProps {
  readonly value: string | undefined;
  readonly disabled: boolean;
  readonly label: string;
  readonly choose: (value: string) => void;
}

export function FontPicker({
  value = '',
  disabled,
  label,
  choose,
  families = bundledFamilies,
}: PickerProps & { readonly families?: readonly Choice[] }) {
  const [typed, setTyped] = useState<string>();
  const wanted = typed?.toLocaleLowerCase() ?? '';
  const listed = families.filter(family => family.label.toLocaleLowerCase().includes(wanted));
  const take = (family: string | undefined) => {
    setTyped(undefined);
    if (family && family !== value) choose(family);
  };
  return (
    <Combobox
      className="font-picker"
      size="small"
      freeform
      aria-label={label}
      title={label}
      data-key-tip=""
      disabled={disabled}
      value={typed ?? value}
      selectedOptions={[value]}
      onChange={event => setTyped(event.target.value)}
      onOptionSelect={(_, { optionValue }) => take(optionValue)}
      onKeyDown={event => event.key === 'Escape' && setTyped(undefined)}
      onBlur={() => setTyped(undefined)}
      listbox={{ className: 'font-list' }}
    >
      {listed.map(({ value: family, label: name, style }) => (
        <Option key={family} value={family} text={name}>
          <span style={{ fontFamily: `'${family}'`, fontSize: 15, ...style }}>{name}</span>
        </Option>
      ))}
    </Combobox>
  );
}
