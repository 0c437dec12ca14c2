// Keys while objects are selected: they move, delete and leave them.
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import { directions } from '#pages/sheet/selection/moves.ts';

/** Nothing for a key that means the same as ever. */
export function keyOnObjects(
  client: SessionClient,
  { key, shiftKey }: KeyboardEvent,
): Promise<unknown> | undefined {
  const direction = directions[key as keyof typeof directions];
  if (direction) return client.run('nudgeObjects', direction.columns, direction.rows);
  switch (key) {
    case 'Delete':
    case 'Backspace':
      return client.run('removeObjects');
    case 'Escape':
      return client.run('leaveObjects');
    case 'Tab':
      return client.run('selectObjectBeside', shiftKey ? -1 : 1);
    default:
      return undefined;
  }
}
