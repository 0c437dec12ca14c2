// A diagram's items as an outline, which people and the agent write as a whole.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  oneOf,
  orNull,
  requireNonNegativeInteger,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { pairedItems } from './paired-items.ts';
import { type StoredItem, type StoredItems, setText, textOf, typeOf } from './stored-items.ts';
import { lookLike } from './text-beside.ts';

export interface DiagramItem {
  /** 0 for the topmost; at most one deeper than the item before it. */
  readonly level: number;
  readonly text?: string | null;
  /** An assistant stands beside its manager. */
  readonly type?: 'node' | 'asst' | null;
}

const item = record({
  level: requireNonNegativeInteger,
  text: stringOrNull,
  type: orNull(oneOf('node', 'asst')),
});

/** A list of items from outside. */
export const outlineItems: Check = (errors, value, path) => {
  listOf(item)(errors, value, path);
  if (!Array.isArray(value)) return;
  if (value.length === 0) errors.push(`${path} must hold an item`);
  else if (isRecord(value[0]) && value[0].level !== 0) errors.push(`${path}[0].level must be 0`);
};

/** Gives a diagram these items. Which of them were there before, their texts and their order tell. */
export function setOutline(items: StoredItems, outline: readonly DiagramItem[]): void {
  const old = items.all().map(each => each.item);
  const pairs = pairedItems(
    old.map(textOf),
    outline.map(({ text }) => text ?? ''),
  );
  const kept = outline.map((_, at) => old[pairs.get(at) ?? -1]);
  const next = outline.map((each, at) => kept[at] ?? items.create(each.type ?? 'node'));
  /** The last item of each level, the document above all of them. */
  const above: StoredItem[] = [items.document];
  for (const each of [items.document, ...next]) each.children = [];
  for (const [at, each] of next.entries()) {
    const { level, text, type } = outline[at]!;
    above.length = Math.min(level + 1, above.length);
    const parent = above.at(-1)!;
    each.parent = parent;
    if (!kept[at]) lookLike(each, parent.children.at(-1));
    parent.children.push(each);
    above.push(each);
    if (textOf(each) !== (text ?? '')) setText(each, text ?? '');
    if (type === 'asst') setAttribute(each.point, 'type', 'asst');
    else if (typeOf(each) === 'asst') removeAttribute(each.point, 'type');
  }
}
