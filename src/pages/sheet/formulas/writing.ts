// How numbers, dates and formulas are written, as all windows know it.
import { kestro } from '#bridge/kestro.ts';
import { Store } from '#pages/shared/store.ts';
import type { Writing } from '#shared/channels/writing.ts';
import { IPC } from '#shared/channels.ts';

/** Changes for all open workbooks at once. */
export const writing = new Store<Writing>({});
let asked: Promise<void> | undefined;

/** To be awaited before `writing` is read the first time. */
export function readyWriting(): Promise<void> {
  asked ??= kestro()
    .request(IPC.writing, undefined)
    .then(current => {
      writing.set(current ?? {});
      kestro().on(IPC.writingChanged, next => writing.set(next));
    });
  return asked;
}

export const setWriting = (next: Writing): Promise<void> => kestro().request(IPC.setWriting, next);

/** What a session of a workbook goes by. */
export function sessionWriting(): { readonly locale: string; readonly formulaLanguage?: string } {
  const { region = navigator.language, formulaLanguage } = writing.state();
  return { locale: region, ...(formulaLanguage && { formulaLanguage }) };
}
