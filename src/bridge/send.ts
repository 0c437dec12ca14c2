// Sends a copy of a document, one after the other for each document.
import type { SendAnswer } from '#shared/channels/sending.ts';
import { IPC } from '#shared/channels.ts';
import { Turns } from '#shared/turns.ts';
import type { SendRequest } from './kestro.ts';
import { copyOf } from './save.ts';
import type { Ask } from './send-chunks.ts';

/**
 * Shared by the whole module, so two sends with the same docId meet in one queue even if they come
 * with different `ask` functions.
 */
const turns = new Turns();

export const sendCopy = (ask: Ask, request: SendRequest): Promise<SendAnswer> =>
  turns.run(request.docId, () => sendNow(ask, request));

async function sendNow(ask: Ask, { name, via, ...work }: SendRequest): Promise<SendAnswer> {
  const { docId, bytes, file } = work;
  // `editGeneration` comes after the spread, so 0 wins over a value in `work`.
  const sent = await copyOf(ask, { ...work, editGeneration: 0 }, IPC.sendFileChunk);
  // `operations` comes before the spread, so the empty list is only a default that a list in
  // `sent` replaces.
  if (!bytes && !file) return ask(IPC.sendPresentation, { operations: [], ...sent, via });
  return ask(IPC.sendFile, { ...sent, name, via, sourceDocId: docId });
}
