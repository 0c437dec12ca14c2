// Answers pages that insert files: the dialog opens here, and only what the person chose is read.
import { basename } from 'node:path';
import { pickedFileChannels } from '#shared/channels/media/picked-files.ts';
import type { FileFilter } from '#shared/dialogs.ts';
import { endingsOf } from '#shared/documents/file-types.ts';
import type { Clipboard, Dialogs, Messages, WindowId } from '#shell/shell.ts';
import type { Signal } from '#shell/signal.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { FileConsent } from './file-consent.ts';
import { lowerExtension, pictureTypes, recipientTypes, sizeLimits } from './file-types.ts';
import { mailMergeSourcePath, readMailMergeSource } from './mail-merge-source.ts';
import {
  clipboardPictureFile,
  pictureExtensions,
  pictureExtensionsFor,
  readInsertFile,
} from './picked-files.ts';
import { createPickedPictureTickets } from './picture-tickets.ts';
import { chooseSourceText, readSourceText } from './source-text.ts';

export interface PickedFilesHost {
  readonly messages: Pick<Messages, 'answer'>;
  readonly dialogs: Dialogs;
  readonly clipboard: Pick<Clipboard, 'readFileAddress' | 'holdsManyFiles'>;
  readonly consent: FileConsent;
  /** The file without its protection and in today's format; null when the password doesn't come. */
  readonly unlock: (
    bytes: Uint8Array,
    name: string,
    window: WindowId,
    held?: { password?: string },
  ) => Promise<Uint8Array | null>;
  /** What somebody works on in an open document and hasn't saved yet; nothing where the file holds it all. */
  readonly unsavedAt: (path: string) => Promise<Uint8Array | undefined>;
  readonly documentClosed: Pick<Signal<string>, 'subscribe'>;
  /** From this file's folder, relative addresses in an open document count. */
  readonly addressedFrom: (docId: string) => string | null;
}

const filter = (name: string, extensions: Iterable<string>): readonly FileFilter[] => [
  { name, extensions: [...extensions].map(extension => extension.slice(1)) },
];

export function answerPickedFiles(host: PickedFilesHost): void {
  const { messages, dialogs, clipboard, consent, unlock, unsavedAt, addressedFrom, documentClosed } = host;
  const tickets = createPickedPictureTickets();
  /** Those of lists of recipients, which previews and letters read again while the letter is open. */
  const passwords = new Map<string, { password?: string }>();
  documentClosed.subscribe(docId => passwords.delete(docId));
  const heldFor = (docId: string) => {
    const held = passwords.get(docId) ?? {};
    passwords.set(docId, held);
    return held;
  };
  const readUnlocked = async (
    path: string,
    window: WindowId,
    limit?: number,
    held?: { password?: string },
  ) => {
    const file = await readInsertFile(path, limit);
    if ('error' in file) return file;
    try {
      const bytes = await unlock(file.bytes, file.name, window, held);
      return bytes && { name: file.name, bytes };
    } catch (error) {
      if (error instanceof UserFacingError) return { error: error.message };
      throw error;
    }
  };
  messages.answer(pickedFileChannels.choosePictures, async ({ accept, several = false }, { window }) => {
    const extensions = pictureExtensionsFor(accept);
    const paths = await dialogs.open(window, { filters: filter(tr('Pictures'), extensions), several });
    return tickets
      .issue(paths, extensions)
      .map((ticket, index) => ({ ticket, name: basename(paths[index]!) }));
  });
  messages.answer(pickedFileChannels.namedPictures, async ({ docId, targets }, { window }) => {
    const from = addressedFrom(docId);
    const paths = targets.map(target => mailMergeSourcePath(target, from));
    const pictures = paths.filter(
      (path): path is string => path !== null && pictureTypes.has(lowerExtension(path)),
    );
    const allowed = await consent.askAll([...new Set(pictures)], window);
    const issued = tickets.issue(allowed, pictureExtensions);
    return paths.map(path => {
      const at = path === null ? -1 : allowed.indexOf(path);
      return at < 0 ? null : { ticket: issued[at]!, name: basename(allowed[at]!) };
    });
  });
  messages.answer(pickedFileChannels.readPickedPicture, ({ ticket }) => tickets.read(ticket));
  messages.answer(pickedFileChannels.pastedPictureFile, async () =>
    clipboardPictureFile(await clipboard.readFileAddress()),
  );
  messages.answer(pickedFileChannels.manyFilesCopied, () => clipboard.holdsManyFiles());
  messages.answer(pickedFileChannels.chooseInsertFile, async (_, { window }) => {
    const filters = [{ name: tr('Word Documents'), extensions: endingsOf(({ kind }) => kind === 'docx') }];
    const [path] = await dialogs.open(window, { filters });
    return path === undefined ? null : readUnlocked(path, window);
  });
  messages.answer(pickedFileChannels.chooseFileToEmbed, async (_, { window }) => {
    const [path] = await dialogs.open(window, {});
    return path === undefined ? null : readInsertFile(path);
  });
  messages.answer(pickedFileChannels.chooseRecipients, async ({ docId }, { window }) => {
    const filters = filter(tr('Lists of Recipients'), recipientTypes);
    const [path] = await dialogs.open(window, { filters });
    if (path === undefined) return null;
    // Previews and letters read it again.
    await consent.given([path]);
    const unsaved = await unsavedAt(path);
    if (unsaved) return { name: basename(path), path, bytes: unsaved };
    const file = await readUnlocked(path, window, sizeLimits.mailMerge, heldFor(docId));
    return !file || 'error' in file ? file : { ...file, path };
  });
  messages.answer(pickedFileChannels.readMailMergeSource, async ({ docId, target }, { window }) => {
    const source = await readMailMergeSource(target, addressedFrom(docId), path =>
      consent.ask(path, window, true),
    );
    if (!source) return null;
    const { name, path } = source;
    const bytes = (await unsavedAt(path)) ?? (await unlock(source.bytes, name, window, heldFor(docId)));
    return bytes && { name, bytes };
  });
  messages.answer(pickedFileChannels.chooseSourceText, ({ docId }, { window }) =>
    chooseSourceText({ dialogs, consent, window }, addressedFrom(docId)),
  );
  messages.answer(pickedFileChannels.readSourceText, ({ docId, target }, { window }) =>
    readSourceText(target, addressedFrom(docId), path => consent.ask(path, window, true)),
  );
}
