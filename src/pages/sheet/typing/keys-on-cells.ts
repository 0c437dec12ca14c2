// What keys do on cells while nothing is typed.
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import { movingKeys } from '#pages/sheet/worker/actions/navigation/keys.ts';

export interface KeysOnCells {
  readonly client: SessionClient;
  /** The person goes on meanwhile, and is told what fails. */
  do(done: Promise<unknown>): void;
  /** Alt and the arrow down ask for the entries to choose from. */
  choose(): void;
  /** Opens the cell with what stands in it. */
  edit(): void;
  /** Opens it for something else. */
  empty(): void;
}

/** `false` for a key that types, or that is for others. */
export function pressOnCells(event: KeyboardEvent, on: KeysOnCells): boolean {
  const { key, shiftKey: shift, altKey: alt } = event;
  const control = event.ctrlKey || event.metaKey;
  const { client } = on;
  const run = (done: Promise<unknown>) => {
    on.do(done);
    return true;
  };
  if (key === ' ' && !control && !shift && client.state.state()?.style.checkbox) {
    return run(client.run('turnCheckboxes'));
  }
  if (key === ' ' && (control || shift)) {
    return run(
      control && shift ? client.run('selectAll') : client.run('selectLines', control ? 'column' : 'row'),
    );
  }
  if (alt && key === 'ArrowDown') {
    on.choose();
    return true;
  }
  if (control && (key === 'PageUp' || key === 'PageDown')) {
    const by = key === 'PageUp' ? -1 : 1;
    return run(shift ? client.run('reachSheetBeside', by, false) : client.run('showSheetBeside', by));
  }
  if (movingKeys.has(key) && !(alt && !key.startsWith('Page')) && !(control && /Page|Tab|Enter/.test(key))) {
    return run(client.run('moveByKey', { key, shift, control, alt }));
  }
  switch (key) {
    case 'F2':
      if (control || shift || alt) return false;
      on.edit();
      return true;
    case 'Delete':
      return run(client.run('clearHere'));
    case 'Backspace':
      if (control || shift || alt) return false;
      on.empty();
      return true;
    case 'Escape':
      return run(client.run(client.state.state()?.work ? 'stopWork' : 'dismiss'));
    default:
      return false;
  }
}
