// Opens a file, asking for what the main process needs on the way: its password, or leave to repair it.
import { kestro } from '#bridge/kestro.ts';
import type { OpenAnswer } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import type { Questions } from './questions.ts';

/**
 * The options grow from one try to the next: each answer of the person is added to those given
 * before.
 */
export interface OpenOptions {
  readonly asText?: boolean;
  readonly original?: boolean;
  readonly repair?: boolean;
  readonly password?: string;
  /**
   * Left out, the person hasn't been asked yet; `null` means they chose to read only; a text is
   * the password they typed.
   */
  readonly modifyPassword?: string | null;
}

/** Answers an empty error when the person gave up. */
export async function askToOpen(
  path: string,
  options: OpenOptions,
  questions: Questions,
): Promise<OpenAnswer> {
  // Each question ends in another call of this function, until an answer needs nothing more or the
  // person gives up. A file with both passwords goes from no options to `password`, then to
  // `password` with `modifyPassword`.
  const answer = await kestro().request(IPC.openDocument, { path, ...options });
  if ('passwordNeeded' in answer) {
    const password = await questions.askText({
      kind: 'password',
      message: answer.passwordNeeded,
      buttons: [tr('Open'), tr('Cancel')],
    });
    // Only dismissing ends the try. An empty password is sent like any other.
    if (password === undefined) return { error: '' };
    return askToOpen(path, { ...options, password }, questions);
  }
  if ('modifyPasswordNeeded' in answer) {
    const { button, text } = await questions.askWithText({
      kind: 'password',
      message: answer.modifyPasswordNeeded,
      detail: tr('Without the password you can read the document and save a copy of it.'),
      buttons: [tr('Open'), tr('Read-Only'), tr('Cancel')],
    });
    if (button === 2) return { error: '' };
    // Place 0 sends what was typed, place 1 sends `null` whatever the field holds.
    return askToOpen(path, { ...options, modifyPassword: button === 0 ? text : null }, questions);
  }
  if ('error' in answer && answer.repairable) {
    const isWanted = await askToRepair(answer.error, questions);
    // Declining still leaves a question: if the file has versions, the error is handed on so that
    // the caller can act on it; if not, the empty error says that the person gave up.
    if (isWanted) return askToOpen(path, { ...options, repair: true }, questions);
    // An earlier version may serve instead.
    return { error: (await kestro().request(IPC.hasVersions, { path })) ? answer.error : '' };
  }
  return answer;
}

/** `problem` says that the document is damaged. */
export async function askToRepair(problem: string, questions: Questions): Promise<boolean> {
  const chosen = await questions.ask({
    message: problem,
    detail: tr('kestro can open what is readable as a new document. The file itself stays as it is.'),
    buttons: [tr('Repair'), tr('Cancel')],
  });
  return chosen === 0;
}
