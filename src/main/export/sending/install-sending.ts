// Answers File ▸ Send: a copy goes out as the editor shows it, encrypted where its document has a password.
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { ApplyDeckEdits } from '#main/documents/saving/saving.ts';
import { askingWindow } from '#main/pages/messages/asking-window.ts';
import { takeSavedContent, type UploadStores } from '#main/pages/messages/upload-stores.ts';
import type { SendAnswer } from '#shared/channels/sending.ts';
import { IPC } from '#shared/channels.ts';
import { extensionOf } from '#shared/documents/file-kind.ts';
import { textForPerson } from '#shared/text-for-person.ts';
import type { Messages, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { type SendingDesktop, sendFile } from './send-file.ts';

/**
 * Extends the desktop, so the host itself can be handed on to sendFile. Without applyDeckEdits,
 * presentations go out with the bytes of their record and pending edits are refused.
 */
export interface SendingHost extends SendingDesktop {
  readonly messages: Messages;
  readonly uploads: UploadStores;
  readonly document: (docId: string) => DocumentRecord | undefined;
  readonly ownerOf: (docId: string) => WindowId | undefined;
  readonly applyDeckEdits?: ApplyDeckEdits;
}

export function installSending(host: SendingHost): void {
  const { messages, uploads } = host;
  // Gives the record only if the document is open, of one of the kinds and owned by the window
  // that asks. All three failures give undefined, so the page gets the same answer for each.
  const openHere = (docId: string, ...kinds: readonly string[]) => {
    const doc = host.document(docId);
    return doc && kinds.includes(doc.kind) && host.ownerOf(docId) === askingWindow() ? doc : undefined;
  };
  // Without a password the content passes through as it came, perhaps in pieces; encryption gets
  // it joined into one.
  const protectedBytes = async ({ openPassword }: DocumentRecord, file: FileContent) =>
    openPassword ? encryptPackageWithPassword(wholeOf(file), openPassword) : file;

  // Two ids with different work: sourceDocId says where the uploaded content belongs, docId whose
  // password protects the copy. With no docId there is no record to check and the bytes go out as
  // they are.
  messages.answer(IPC.sendFile, async ({ name, via, docId, sourceDocId = docId ?? '', ...file }) => {
    const { bytes = new Uint8Array() } = takeSavedContent(
      uploads,
      { ...file, docId: sourceDocId },
      uploads.sendFile,
    );
    // Presentations have a channel of their own below, because their edits are applied here and
    // not in the page.
    const doc = docId === undefined ? undefined : openHere(docId, 'docx', 'xlsx');
    if (docId !== undefined && !doc) return gone();
    // A PDF holds no package that a password to open could protect.
    const copy = doc && extensionOf(name) !== 'pdf' ? await protectedBytes(doc, bytes) : bytes;
    return sendFile(host, { name, via, bytes: copy });
  });

  messages.answer(IPC.sendPresentation, async ({ docId, via, operations, staged }) => {
    const doc = openHere(docId, 'pptx');
    if (!doc) return gone();
    try {
      const content = takeSavedContent(uploads, { docId, operations, staged }, uploads.sendFile);
      const edits = content.operations ?? [];
      // The record's bytes lack these edits, so sending them would hand out an outdated copy. With
      // an empty list the bytes will do.
      if (edits.length && !host.applyDeckEdits)
        return { ok: false, error: tr('Save the presentation first.') };
      const deck = host.applyDeckEdits ? await host.applyDeckEdits(doc, edits) : doc.bytes;
      return await sendFile(host, { name: doc.name, via, bytes: await protectedBytes(doc, deck) });
    } catch (error) {
      return { ok: false, error: textForPerson(error, tr('The presentation couldn’t be sent.')) };
    }
  });
}

/**
 * Stands after its uses, which works because the handlers call it only when a message arrives,
 * once the module has run.
 */
const gone = (): SendAnswer => ({ ok: false, error: tr('The document is no longer open.') });
