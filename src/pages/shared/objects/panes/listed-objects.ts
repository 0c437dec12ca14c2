// The order in which the selection pane lists objects.
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';

export interface ListedObject<Drawn> {
  readonly object: Drawn;
  /** How many groups it lies in. */
  readonly depth: number;
}

/** Those in front first, and each group right before its members. `objects` are back to front. */
export function listedObjects<Drawn extends Pick<DrawnObject, 'id' | 'group'>>(
  objects: readonly Drawn[],
): readonly ListedObject<Drawn>[] {
  const ids = new Set(objects.map(({ id }) => id));
  const members = Map.groupBy(objects, ({ group }) =>
    group !== undefined && ids.has(group) ? group : undefined,
  );
  const within = (group: string | undefined, depth: number): readonly ListedObject<Drawn>[] =>
    (members.get(group) ?? [])
      .toReversed()
      .flatMap(object => [{ object, depth }, ...within(object.id, depth + 1)]);
  return within(undefined, 0);
}
