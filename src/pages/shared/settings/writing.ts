// How numbers, dates, formulas and lengths are written, as all windows know it.
import { kestro } from '#bridge/kestro.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { decimalSign, lengthUnit, regionalUnit } from '#pages/shared/lengths.ts';
import { Store } from '#pages/shared/store.ts';
import type { Writing } from '#shared/channels/writing.ts';
import { IPC } from '#shared/channels.ts';

/** Changes for all open documents at once. */
export const writing = new Store<Writing>({});
let asked: Promise<void> | undefined;

/** The region, as a BCP 47 tag, by which numbers and dates are written. */
export const region = (): string => writing.state().region ?? navigator.language;

/** To be awaited before `writing` or a length is read the first time. */
export function readyWriting(): Promise<void> {
  asked ??= kestro()
    .request(IPC.writing, undefined)
    .then(current => {
      take(current ?? {});
      kestro().on(IPC.writingChanged, take);
    });
  return asked;
}

export const setWriting = (next: Writing): Promise<void> => kestro().request(IPC.setWriting, next);

function take(next: Writing): void {
  writing.set(next);
  lengthUnit.set(next.lengthUnit ?? regionalUnit(region()));
  decimalSign.set(punctuationOf(region()).decimal === ',' ? ',' : '.');
}
