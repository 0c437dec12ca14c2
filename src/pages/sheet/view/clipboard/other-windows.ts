// Cells that were copied in another window of the application: that window still holds them with all that belongs to
// them, and gives them when they are asked for.
import type { NewHome } from '#pages/sheet/worker/actions/clipboard/cut-between-books.ts';
import type { CarriedCells } from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';

/** What a window says of the cells that were copied in it last. */
export interface CellOffer {
  /** As it stands on the clipboard, by which a paste knows the cells. */
  readonly text: string;
  readonly cut: boolean;
}

interface OwnCells {
  carry(): Promise<CarriedCells | undefined>;
  /** What was cut is in another window now. */
  leave(home: NewHome): void;
}

type Message =
  | { readonly kind: 'offer'; readonly offer: CellOffer }
  | { readonly kind: 'ask' }
  | { readonly kind: 'taken'; readonly home: NewHome }
  | { readonly kind: 'cells'; readonly cells: CarriedCells | undefined };

/** A window that was closed doesn't answer. */
const patienceMs = 3000;
const channel = new BroadcastChannel('copied cells');
let own: OwnCells | undefined;
let other: CellOffer | undefined;

const post = (message: Message) => channel.postMessage(message);

channel.addEventListener('message', ({ data }: MessageEvent<Message>) => {
  if (data.kind === 'offer') {
    other = data.offer;
    own = undefined;
  } else if (data.kind === 'ask' && own) {
    void own.carry().then(
      cells => post({ kind: 'cells', cells }),
      () => post({ kind: 'cells', cells: undefined }),
    );
  } else if (data.kind === 'taken') own?.leave(data.home);
});

/** Tells all other windows that these cells were copied. */
export function offerCells(offer: CellOffer, cells: OwnCells): void {
  own = cells;
  other = undefined;
  post({ kind: 'offer', offer });
}

/** The copied cells are gone: other windows have only their text. */
export function withdrawCells(): void {
  if (!own) return;
  own = undefined;
  post({ kind: 'offer', offer: { text: '', cut: false } });
}

/** What another window copied last. */
export const otherOffer = (): CellOffer | undefined => other;

/** Nothing when the cells are no longer there. */
export function askForCells(): Promise<CarriedCells | undefined> {
  return new Promise(answer => {
    const events = new AbortController();
    const end = (cells: CarriedCells | undefined) => {
      events.abort();
      clearTimeout(late);
      answer(cells);
    };
    const late = setTimeout(() => end(undefined), patienceMs);
    const hear = ({ data }: MessageEvent<Message>) => data.kind === 'cells' && end(data.cells);
    channel.addEventListener('message', hear, { signal: events.signal });
    post({ kind: 'ask' });
  });
}

/** The cells that were cut there are here now. */
export function takeCells(home: NewHome): void {
  other = undefined;
  post({ kind: 'taken', home });
}
