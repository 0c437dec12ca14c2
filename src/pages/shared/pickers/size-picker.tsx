// A font size in points: typed, or chosen from the usual ones.
import { Combobox, Option } from '@fluentui/react-components';
import { useState } from 'react';
import type { PickerProps } from './font-picker.tsx';
import { readFontSize } from './read-font-size.ts';

const sizes = [
  '8',
  '9',
  '10',
  '10.5',
  '11',
  '12',
  '14',
  '16',
  '18',
  '20',
  '24',
  '28',
  '32',
  '36',
  '48',
  '72',
];

export function SizePicker({ value = '', disabled, label, choose }: PickerProps) {
  const [typed, setTyped] = useState<string>();
  const take = (text: string | undefined) => {
    const size = readFontSize(text ?? '');
    setTyped(undefined);
    if (size && size !== value) choose(size);
  };
  return (
    <Combobox
      className="size-picker"
      size="small"
      freeform
      aria-label={label}
      title={label}
      data-key-tip=""
      disabled={disabled}
      value={typed ?? value}
      selectedOptions={[value]}
      onChange={event => setTyped(event.target.value)}
      onOptionSelect={(_, { optionValue, optionText }) => take(optionValue ?? optionText)}
      onKeyDown={event => {
        if (event.key === 'Enter' && typed !== undefined) take(typed);
        if (event.key === 'Escape') setTyped(undefined);
      }}
      onBlur={() => typed !== undefined && take(typed)}
      listbox={{ className: 'size-list' }}
    >
      {sizes.map(size => (
        <Option key={size} value={size}>
          {size}
        </Option>
      ))}
    </Combobox>
  );
}
