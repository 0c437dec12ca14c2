// The small fields of which the pages of a cell's format are made.
import { Checkbox, Field } from '@fluentui/react-components';
import { ColorField } from '#pages/shared/pickers/color-field.tsx';
import type { CellStyle, StylePatch } from '#xlsx/model/style.ts';

/**
 * Takes just the fields that change, such as { numberFormat: 'General' }.
 */
export type Change = (patch: StylePatch) => void;

export interface PartProps {
  /** Of the active cell. */
  readonly style: CellStyle;
  /**
   * Goes before `style` where it has a value, as the page of number formats reads it.
   */
  readonly patch: StylePatch;
  readonly change: Change;
}

export function Check({
  label,
  on,
  set,
}: {
  readonly label: string;
  readonly on: boolean;
  readonly set: (on: boolean) => void;
}) {
  // The checkbox can also report 'mixed', which the comparison turns into false, so `set` gets a
  // plain boolean.
  return <Checkbox label={label} checked={on} onChange={(_, { checked }) => set(checked === true)} />;
}

export function Color({
  label,
  value,
  set,
}: {
  readonly label: string;
  readonly value: string;
  readonly set: (color: string) => void;
}) {
  return (
    <Field label={label}>
      <ColorField label={label} value={value} choose={set} />
    </Field>
  );
}
