// What the fields have in common in which a value is typed, or chosen from a list below.
import type { ComboboxProps } from '@fluentui/react-components';
import { useRef, useState } from 'react';
import { editFromPane, editOnLeaving } from '#pages/shared/editor/pane-keyboard.ts';
import { tr } from '#types/tr.ts';

export interface PickerProps {
  readonly value: string | undefined;
  readonly disabled: boolean;
  readonly label: string;
  readonly choose: (value: string) => void;
}

export type TakenBy = 'enter' | 'tab' | 'leaving';

interface Takers {
  /** Gets an entry of the list. */
  readonly entry: (value: string) => void;
  /** Gets what was typed, with Enter, Tab or on leaving the field. */
  readonly text: (typed: string, by: TakenBy) => void;
}

/** Keys that go through an open list. */
const listKeys: ReadonlySet<string> = new Set(['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp', 'Home', 'End']);

/**
 * What is typed counts, once. The list marks an entry as soon as it opens, which counts only when a person clicked it or
 * went to it by keys. `typed` is there until it is taken or given up; `field` goes to the combo box.
 */
export function useTypedChoice({ value = '', disabled, label }: PickerProps, take: Takers) {
  const [typed, setTyped] = useState<string>();
  const now = useRef<{ text?: string | undefined; isPointed?: boolean; isLeftByKey?: boolean }>({});
  const type = (text: string | undefined) => {
    now.current = { text };
    setTyped(text);
  };
  const takeTyped = (by: TakenBy) => {
    const { text } = now.current;
    type(undefined);
    if (text !== undefined) take.text(text, by);
  };
  const field = {
    size: 'small',
    freeform: true,
    // Tab goes on to the next field; the arrow keys open the list.
    expandIcon: { 'aria-label': tr('Open {list}', { list: label }), tabIndex: -1 },
    title: label,
    'data-key-tip': '',
    disabled,
    // At the window's edge the list begins further left, and doesn't cover the fields beside it.
    positioning: { fallbackPositions: ['below-end', 'above-start', 'above-end'] },
    value: typed ?? value,
    selectedOptions: [value],
    // Whoever comes to the field mostly writes another value.
    onFocus: event => event.currentTarget.select(),
    // Unlike a change, it also comes where somebody types what is there.
    onInput: event => type(event.currentTarget.value),
    onOptionSelect: (event, { optionValue }) => {
      // Letters that fit no entry end the earlier choice, which names none.
      if (optionValue === undefined || (event.type === 'keydown' && !now.current.isPointed)) return;
      type(undefined);
      take.entry(optionValue);
    },
    // The list has dealt with the key by now.
    onKeyDown: event => {
      const isOpen = event.currentTarget.getAttribute('aria-expanded') === 'true';
      if (listKeys.has(event.key)) now.current.isPointed ||= isOpen;
      else if (event.key === 'Escape') type(undefined);
      else if (event.key === 'Enter') takeTyped('enter');
      // Taken on the way to the next field, which gets the keyboard rather than the document.
      else if (event.key === 'Tab') now.current.isLeftByKey = true;
    },
    onBlur: ({ relatedTarget }) =>
      now.current.isLeftByKey
        ? editFromPane(() => takeTyped('tab'))
        : editOnLeaving(relatedTarget, () => takeTyped('leaving')),
  } satisfies Partial<ComboboxProps> & Record<`data-${string}`, string>;
  return { typed, field };
}
