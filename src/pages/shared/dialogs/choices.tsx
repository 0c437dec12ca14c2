// A list of names in a dialog, one of which is chosen.
import { Field, Select } from '@fluentui/react-components';

interface ChoicesProps<Value extends string> {
  readonly choices: readonly (readonly [value: Value, name: string])[];
  readonly value: Value;
  readonly choose: (value: Value) => void;
}

/** `label` is for screen readers only; `ChoiceField` shows it. */
export function Choices<Value extends string>({
  label,
  choices,
  value,
  choose,
}: ChoicesProps<Value> & { readonly label?: string }) {
  return (
    <Select aria-label={label} value={value} onChange={(_, change) => choose(change.value as Value)}>
      {choices.map(([id, name]) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
    </Select>
  );
}

export function ChoiceField<Value extends string>({
  label,
  ...choices
}: ChoicesProps<Value> & { readonly label: string }) {
  return (
    <Field label={label}>
      <Choices {...choices} />
    </Field>
  );
}
