// Uploads: contents too large for one message go ahead of the request that names them.
import type { RequestChannel } from '#shared/channels/channel.ts';
import { IPC } from '#shared/channels.ts';
import {
  type CarriedQuestion,
  carriedMark,
  MAX_IPC_PAYLOAD_BYTES,
  payloadBytes,
  SAVE_CHUNK_BYTES,
  type UploadChunk,
} from '#shared/payload.ts';
import { stageOperations } from './stage-values.ts';

/** Well below what a message may hold. */
const largestQuestion = MAX_IPC_PAYLOAD_BYTES / 2;

export type Ask = <Question, Answer>(
  channel: RequestChannel<Question, Answer>,
  question: Question,
) => Promise<Answer>;

/** Names uploads; each kind of upload has a counter of its own. */
function uploadIds(now: () => number = Date.now): () => string {
  let count = 0;
  return () => `${now()}-${++count}`;
}

const nextUpload = uploadIds();

/** Asks a question of any size: where one message can't hold it, its large values go ahead. */
export const askWhole =
  (ask: Ask): Ask =>
  async (channel, question) => {
    if (payloadBytes(question) <= largestQuestion) return ask(channel, question);
    const staged = stageOperations([question]);
    if (!staged) return ask(channel, question);
    const { shell, values, bytes } = staged;
    const upload = await sendChunks(ask, IPC.questionChunk, '', bytes);
    const carried: CarriedQuestion = { isCarried: carriedMark, shell, values, upload };
    return ask(channel, carried as typeof question);
  };

/** Sends the bytes with at most two chunks on their way, and answers the upload's id. A refused chunk ends it. */
export async function sendChunks(
  ask: Ask,
  channel: RequestChannel<UploadChunk, void>,
  docId: string,
  bytes: Uint8Array,
): Promise<string> {
  const upload = nextUpload();
  let previous: Promise<void> = Promise.resolve();
  for (let offset = 0; offset < bytes.length; offset += SAVE_CHUNK_BYTES) {
    const chunk = bytes.subarray(offset, offset + SAVE_CHUNK_BYTES);
    const sent = ask(channel, { docId, upload, offset, total: bytes.length, chunk });
    // A refusal is reported where it is awaited; until then it must not count as unhandled.
    sent.catch(() => {});
    await previous;
    previous = sent;
  }
  await previous;
  return upload;
}
