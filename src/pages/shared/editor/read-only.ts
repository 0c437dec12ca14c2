// What a person hears who tries to change a document that can't be changed.
import type { ViewHost } from '#pages/shared/document-view.ts';
import { tr } from '#types/tr.ts';

/** Answers whether an edit is to be left out, and says why. */
export function refusesEdits(readOnly: boolean | undefined, host: ViewHost): boolean {
  if (readOnly) host.notify(tr('This file can’t be changed. Save a copy to edit it.'));
  return readOnly === true;
}
