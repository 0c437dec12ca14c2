// What the page asks for is done in its order. While a change takes long, most of it waits for the end.
import type { ToWorker } from '#pages/sheet/link/messages.ts';
import { actions } from '#pages/sheet/worker/actions/actions.ts';

/** What changes nothing in the workbook is done at once, whatever else is under way. */
export const goesOn = (message: ToWorker): boolean =>
  'action' in message
    ? 'duringWork' in actions[message.action]
    : ['resize', 'setDark', 'decoded', 'addFaces', 'setPictureShare'].includes(message.host);

/** Clicks and keys that select. */
const selects = (message: ToWorker): boolean =>
  'action' in message
    ? ['moveByKey', 'goTo', 'selectLines', 'selectRegion'].includes(message.action)
    : ['pointer', 'release'].includes(message.host);

export interface Busy {
  readonly works: boolean;
  /** The first rows show while the others are read: cells can be selected already. */
  readonly reads: boolean;
  /** Whether the first rows are enough for it. */
  readonly isEarly: (message: ToWorker) => boolean;
}

/** These need all rows, but nothing that comes behind them depends on them. */
const changesNothing = (message: ToWorker): boolean =>
  'action' in message
    ? message.action === 'nameDocument'
    : ['save', 'copy', 'away', 'place'].includes(message.host);

/** `held` are those that wait already: what comes behind them waits as well. */
export function waits(
  message: ToWorker,
  held: readonly ToWorker[],
  { works, reads, isEarly }: Busy,
): boolean {
  if (goesOn(message)) return false;
  if (works || !reads) return works || held.length > 0;
  return !held.every(changesNothing) || !(selects(message) || isEarly(message));
}

/** The place of the first one that needn't wait any longer; -1 when all do. */
export function nextInTurn(held: readonly ToWorker[], busy: Busy): number {
  const fixed = held.findIndex(message => !changesNothing(message));
  const open = fixed < 0 ? held : held.slice(0, fixed + 1);
  return open.findIndex((message, at) => !waits(message, open.slice(0, at), busy));
}
