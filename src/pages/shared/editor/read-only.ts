// What a person hears of documents that can't be changed, or shouldn't be.
import type { ViewHost } from '#pages/shared/document-view.ts';
import { tr } from '#types/tr.ts';

/** Answers whether an edit is to be left out, and says why. */
export function refusesEdits(readOnly: boolean | undefined, host: ViewHost): boolean {
  if (readOnly) host.notify(tr('This file can’t be changed. Save a copy to edit it.'));
  return readOnly === true;
}

/** For a document that asks to be opened for looking at it only: the person decides. */
export async function opensReadOnly(name: string, host: ViewHost): Promise<boolean> {
  const chosen = await host.ask({
    message: tr('Do you want to open “{name}” as read-only?', { name }),
    detail: tr('Its author recommends that, unless you need to make changes.'),
    buttons: [tr('Read-Only'), tr('Edit')],
    isExpected: true,
    atEscape: 0,
  });
  return chosen === 0;
}
