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
  parted = false,
  ...others
}: Omit<InputProps, 'value' | 'onChange'> & {
  readonly value: string;
  readonly set: (value: string) => void;
  /** How the field begins with what was pointed at. */
  readonly written?: (reference: string) => string;
  /** Whether it takes cells that lie apart. */
  readonly parted?: boolean;
}) {
  const box = useRef<HTMLInputElement>(null);
  const newest = useRef({ set, written, parted });
  newest.current = { set, written, parted };
  /** Where the last range that was pointed at stands. */
  const last = useRef<{ readonly from: number; readonly to: number }>(undefined);
  const field = useRef<PointedField>({
    take(pointed, adds) {
      const input = box.current!;
      const { set, written, parted } = newest.current;
      const isNext = adds && parted && input.value.trim() !== '';
      const all = input.value.length;
      const { from, to } = isNext ? { from: all, to: all } : placeIn(input, last.current);
      const before = input.value.slice(0, from) + (isNext ? ',' : '');
      const reference = written(pointed);
      // The sign of a formula stands at its start only.
      const through = before + (before === '' ? reference : reference.replace(/^=/, ''));
      const end = through.length;
      last.current = { from: before.length, to: end };
      flushSync(() => set(through + input.value.slice(to)));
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
      onClick={() => pointedField.set(field.current)}
      onKeyDown={event => {
        others.onKeyDown?.(event);
        // In a pane, the field stays when its text is taken.
        if (event.key === 'Enter') leave(field.current);
      }}
      // A click on the sheet leaves the field without going to another one.
      onBlur={event => {
        if (!event.relatedTarget?.closest('[role=dialog], aside.pane')) return;
        leave(field.current);
        others.onBlur?.(event);
      }}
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
