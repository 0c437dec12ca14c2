// Which window's request is being handled, so that answers that go out as events reach the one that asked.
import { AsyncLocalStorage } from 'node:async_hooks';
import type { WindowId } from '#shell/shell.ts';

const scope = new AsyncLocalStorage<WindowId>();

/** Holds across waits within the request's handler; nothing where no page asked. */
export const askingWindow = (): WindowId | undefined => scope.getStore();

export const inScopeOf = <Result>(window: WindowId, work: () => Result): Result => scope.run(window, work);
