// What the fields have in common in which a value is typed, or chosen from a list below.
import type { ComboboxProps } from '@fluentui/react-components';
import { useState } from 'react';
import { tr } from '#types/tr.ts';

export interface PickerProps {
  readonly value: string | undefined;
  readonly disabled: boolean;
  readonly label: string;
  readonly choose: (value: string) => void;
}

/** `typed` is there until it is taken or given up; `field` goes to the combo box. */
export function useTypedChoice({ value = '', disabled, label }: PickerProps) {
  const [typed, setTyped] = useState<string>();
  const field = {
    size: 'small',
    freeform: true,
    'aria-label': label,
    expandIcon: { 'aria-label': tr('Open {list}', { list: label }) },
    title: label,
    'data-key-tip': '',
    disabled,
    value: typed ?? value,
    selectedOptions: [value],
    onChange: event => setTyped(event.target.value),
  } satisfies Partial<ComboboxProps> & Record<`data-${string}`, string>;
  return { typed, setTyped, field };
}
