// What a person reads of an error. Opening, editing and saving all ask here.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * The message of an error that is meant for people. What an engine met in a part is for its makers: it is logged, and
 * `meaning` tells what it comes to.
 */
export function textForPerson(error: unknown, meaning: string): string {
  if (error instanceof UserFacingError) return error.message;
  console.error(error);
  return meaning;
}

export const unsavableText = (): string =>
  tr(
    'Part of the document can’t be written. Nothing is lost: undo what you did last and save again, or copy everything into a new document.',
  );

export const failedExportText = (): string =>
  tr('The pages couldn’t be written. If it happens again, save the document, close it and open it anew.');

export const failedEditText = (): string =>
  tr('Nothing was changed. If it happens again, save the document, close it and open it anew.');
