// A font size in points: typed, or chosen from the usual ones.
import { Combobox, Option } from '@fluentui/react-components';
import { decimalSign } from '#pages/shared/settings/lengths.ts';
import { readFontSize } from './read-font-size.ts';
import { type PickerProps, useTypedChoice } from './typed-choice.ts';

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

const shown = (size: string) => size.replace('.', decimalSign.state());

/** The size that it shows may be chosen again: where several are selected, all others take it. */
export function SizePicker(picker: PickerProps) {
  const take = (text: string) => {
    const size = readFontSize(text);
    if (size) picker.choose(size);
  };
  const { field } = useTypedChoice(
    { ...picker, value: shown(picker.value ?? '') },
    { entry: take, text: take },
  );
  return (
    <Combobox {...field} className="size-picker" listbox={{ className: 'size-list' }}>
      {sizes.map(size => (
        <Option key={size} value={shown(size)}>
          {shown(size)}
        </Option>
      ))}
    </Combobox>
  );
}
