// A field for cells: they are typed, or pointed at on the sheet while the dialog stays open.
import { Input, type InputProps } from '@fluentui/react-components';
import { useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { type PointedField, pointedField } from './pointed-field.ts';

/** Behind these signs another range is added; else what was there gives way. */
const goesOn = /[=(,;:+\-*/^&<>{]\s*$/;

export function RangeInput({
  value,
  set,
  written = reference => reference,
  ...others
}: Omit<InputProps, 'value' | 'onChange'> & {
  readonly value: string;
  readonly set: (value: string) => void;
  /** How the field writes what was pointed at. */
  readonly written?: (reference: string) => string;
}) {
  const box = useRef<HTMLInputElement>(null);
  const newest = useRef({ set, written });
  newest.current = { set, written };
  /** Where the last range that was pointed at stands. */
  const last = useRef<{ readonly from: number; readonly to: number }>(undefined);
  const field = useRef<PointedField>({
    take(pointed) {
      const input = box.current!;
      const reference = newest.current.written(pointed);
      const { from, to } = placeIn(input, last.current);
      const text = input.value.slice(0, from) + reference + input.value.slice(to);
      const end = from + reference.length;
      last.current = { from, to: end };
      flushSync(() => newest.current.set(text));
      input.focus();
      input.setSelectionRange(end, end);
    },
  });
  useEffect(() => () => leave(field.current), []);
  return (
    <Input
      {...others}
      ref={box}
      value={value}
      onChange={(_, change) => {
        last.current = undefined;
        set(change.value);
      }}
      onFocus={() => pointedField.set(field.current)}
      // A click on the sheet leaves the field without going to another one.
      onBlur={({ relatedTarget }) => relatedTarget?.closest('[role=dialog]') && leave(field.current)}
    />
  );
}

function leave(field: PointedField): void {
  if (pointedField.state() === field) pointedField.set(undefined);
}

function placeIn(
  { value, selectionStart, selectionEnd }: HTMLInputElement,
  last: { readonly from: number; readonly to: number } | undefined,
): { readonly from: number; readonly to: number } {
  const [from, to] = [selectionStart ?? value.length, selectionEnd ?? value.length];
  if (last && from === to && to === last.to) return last;
  return goesOn.test(value.slice(0, from)) || to > from ? { from, to } : { from: 0, to: value.length };
}
