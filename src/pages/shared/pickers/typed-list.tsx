// A value that is typed, or chosen from the usual ones.
import { Combobox, Option } from '@fluentui/react-components';
import { type PickerProps, useTypedChoice } from './typed-choice.ts';

export function TypedList({
  choices,
  width,
  ...picker
}: PickerProps & { readonly choices: readonly string[]; readonly width: number }) {
  // Names belong to one thing; any other value may be there already for one of several.
  const isName = choices.length === 0;
  const take = (text: string) => {
    if (text.trim() !== '' && !(isName && text === picker.value)) picker.choose(text);
  };
  const { field } = useTypedChoice(picker, { entry: take, text: take });
  return (
    <Combobox
      {...field}
      className="typed-list"
      style={{ minWidth: 0, width }}
      input={{ style: { width: '100%' } }}
    >
      {choices.map(choice => (
        <Option key={choice} value={choice}>
          {choice}
        </Option>
      ))}
    </Combobox>
  );
}
