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
  /** What waits already: what comes behind it waits as well. */
  readonly held: readonly ToWorker[];
}

/** The page tells the name right after opening: whoever selects cells needn't wait for that. */
const onlyNames = (message: ToWorker): boolean => 'action' in message && message.action === 'nameDocument';

export function waits(message: ToWorker, { works, reads, held }: Busy): boolean {
  if ((!works && held.length === 0) || goesOn(message)) return false;
  return !(reads && held.every(onlyNames) && selects(message));
}
