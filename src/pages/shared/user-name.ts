// The name that documents keep beside the person's changes, as all windows know it.
import { kestro } from '#bridge/kestro.ts';
import { IPC } from '#shared/channels.ts';
import { Store } from './store.ts';

const name = new Store('');
let asked: Promise<void> | undefined;

/** To be awaited before the first `userName`. */
export function readyUserName(): Promise<void> {
  asked ??= kestro()
    .request(IPC.userName, undefined)
    .then(current => {
      name.set(current);
      kestro().on(IPC.userNameChanged, next => name.set(next));
    });
  return asked;
}

export const userName = (): string => name.state();

/** An empty name gives back the system's. */
export const setUserName = (next: string): Promise<void> => kestro().request(IPC.setUserName, { name: next });
