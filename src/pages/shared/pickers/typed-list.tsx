// A value that is typed, or chosen from the usual ones.
import { Combobox, Option } from '@fluentui/react-components';
import { type PickerProps, useTypedChoice } from './typed-choice.ts';

export function TypedList({
  choices,
  width,
  ...picker
}: PickerProps & { readonly choices: readonly string[]; readonly width: number }) {
  const { typed, setTyped, field } = useTypedChoice(picker);
  const take = (text: string) => {
    setTyped(undefined);
    if (text.trim() !== '' && text !== picker.value) picker.choose(text);
  };
  return (
    <Combobox
      {...field}
      className="typed-list"
      style={{ minWidth: 0, width }}
      input={{ style: { width: '100%' } }}
      onOptionSelect={(_, { optionValue }) => optionValue !== undefined && take(optionValue)}
      onKeyDown={event => {
        if (event.key === 'Enter' && typed !== undefined) take(typed);
        if (event.key === 'Escape') setTyped(undefined);
      }}
      onBlur={() => typed !== undefined && take(typed)}
    >
      {choices.map(choice => (
        <Option key={choice} value={choice}>
          {choice}
        </Option>
      ))}
    </Combobox>
  );
}
