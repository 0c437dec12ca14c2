// Sends a copy of a document, one after the other for each document.
import type { SendAnswer } from '#shared/channels/sending.ts';
import { IPC } from '#shared/channels.ts';
import { Turns } from '#shared/turns.ts';
import type { SendRequest } from './kestro.ts';
import { sendable } from './save.ts';
import type { Ask } from './send-chunks.ts';

const turns = new Turns();

export const sendCopy = (ask: Ask, request: SendRequest): Promise<SendAnswer> =>
  turns.run(request.docId, () => sendNow(ask, request));

async function sendNow(ask: Ask, { docId, name, via, bytes, operations }: SendRequest): Promise<SendAnswer> {
  const edits = { docId, editGeneration: 0, ...(bytes ? { bytes } : { operations: operations ?? [] }) };
  const { editGeneration: _, ...sent } = await sendable(ask, edits, IPC.sendFileChunk);
  if (!bytes) return ask(IPC.sendPresentation, { operations: [], ...sent, via });
  return ask(IPC.sendFile, { ...sent, name, via, sourceDocId: docId });
}
