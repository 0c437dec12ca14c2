// Answers pages whose documents take content from other files.
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import { LinkedFiles, type LinkedFilesHost } from './linked-files.ts';
import type { PageCopies } from './page-copies.ts';

/**
 * Answers need the window as well as the document where a file is read, chosen or shown; the
 * questions about states and addresses pass on the document alone.
 */
export function answerLinkedFiles(
  messages: Pick<Messages, 'answer' | 'listen'>,
  copies: PageCopies,
  host: LinkedFilesHost,
): void {
  // One instance serves all documents, so each question carries its `docId`.
  const files = new LinkedFiles(host);
  messages.answer(IPC.linkedFileStates, ({ docId, targets }) => files.states(docId, targets));
  messages.answer(IPC.openSources, ({ docId, targets }) => files.openSources(docId, targets));
  messages.answer(IPC.savedAddresses, ({ docId, targets }) => files.savedAddresses(docId, targets));
  messages.answer(IPC.sourceAddress, ({ docId, source }) => files.addressOf(docId, source));
  // A typed name is first turned into an address; a target without the flag is used as it stands.
  messages.answer(IPC.readLinkedFile, ({ docId, target, isTyped = false }, { window }) =>
    files.read(docId, isTyped ? files.typedAddress(docId, target) : target, window),
  );
  messages.answer(IPC.chooseLinkedFile, ({ docId }, { window }) => files.choose(docId, window));
  messages.answer(IPC.openLinkedFile, ({ docId, target }, { window }) => files.show(docId, target, window));
  // Listened to, not answered: a copy arrives as a message of its own, passed on with its sender's
  // window.
  messages.listen(IPC.copyGiven, (given, { window }) => copies.given(given, window));
}
