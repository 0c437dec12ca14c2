// What keys do in a row of a diagram's text pane, beyond typing.
import type { KnownItem } from '#smartart/model/diagram-facts.ts';
import { tr } from '#types/tr.ts';
import type { ItemMove } from './item-moves.ts';

export interface OutlineRow {
  /** Stays the same from the moment when the row is made. */
  readonly key: string;
  readonly item: KnownItem;
}

type Key = Pick<KeyboardEvent, 'key' | 'shiftKey' | 'altKey' | 'ctrlKey' | 'metaKey'>;

interface RowText {
  readonly value: string;
  readonly selectionStart: number;
  readonly selectionEnd: number;
}

export type RowAction =
  | { readonly do: 'move'; readonly how: ItemMove; readonly name: string }
  | { readonly do: 'split'; readonly before: string; readonly after: string }
  | { readonly do: 'go'; readonly to: string }
  | { readonly do: 'delete' }
  /** The keyboard stays. */
  | { readonly do: 'deleteNext'; readonly row: string }
  | { readonly do: 'leave' };

/** Nothing for keys that type, or move within the row. `row` is one of `rows`. */
export function rowKey(
  key: Key,
  text: RowText,
  row: OutlineRow,
  rows: readonly OutlineRow[],
): RowAction | undefined {
  const { value, selectionStart: start, selectionEnd: end } = text;
  if (key.ctrlKey || key.metaKey) return undefined;
  const beside = (by: 1 | -1): RowAction | undefined => {
    const next = rows[rows.indexOf(row) + by];
    return next && { do: 'go', to: next.key };
  };
  if (key.altKey) {
    if (!key.shiftKey) return undefined;
    if (key.key === 'ArrowUp') return { do: 'move', how: 'up', name: tr('Move Up') };
    return key.key === 'ArrowDown' ? { do: 'move', how: 'down', name: tr('Move Down') } : undefined;
  }
  switch (key.key) {
    case 'Escape':
      return { do: 'leave' };
    case 'Enter':
      return key.shiftKey
        ? undefined
        : { do: 'split', before: value.slice(0, start), after: value.slice(end) };
    case 'Tab':
      return key.shiftKey
        ? { do: 'move', how: 'promote', name: tr('Promote') }
        : { do: 'move', how: 'demote', name: tr('Demote') };
    case 'Backspace':
      return value === '' ? { do: 'delete' } : undefined;
    case 'Delete': {
      if (value === '') return { do: 'delete' };
      const next = start === value.length ? rows[rows.indexOf(row) + 1] : undefined;
      return next?.item.text === '' ? { do: 'deleteNext', row: next.key } : undefined;
    }
    case 'ArrowUp':
      return value.slice(0, start).includes('\n') ? undefined : beside(-1);
    case 'ArrowDown':
      return value.slice(end).includes('\n') ? undefined : beside(1);
    default:
      return undefined;
  }
}

/** The row that has the keyboard after an item was added behind it, or it was deleted. */
export function smartArtTextPaneFocusAfter(
  action: 'addAfter' | 'delete',
  focused: string,
  before: readonly Pick<KnownItem, 'id'>[],
  after: readonly Pick<KnownItem, 'id'>[],
): string | null {
  const isIn = (rows: typeof before, row: string) => rows.some(({ id }) => id === row);
  if (action === 'addAfter') return after.find(({ id }) => !isIn(before, id))?.id ?? focused;
  const above = before.slice(
    0,
    before.findIndex(({ id }) => id === focused),
  );
  return above.findLast(({ id }) => isIn(after, id))?.id ?? after[0]?.id ?? null;
}
