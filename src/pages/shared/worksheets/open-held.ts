// Opens a worksheet that lies in a document in a tab of its own.
import { kestro } from '#bridge/kestro.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { IPC } from '#shared/channels.ts';
import type { HeldObject } from '#shared/documents.ts';

/** What each worksheet's tab shows, as the document got it last. */
const shown = new Map<string, Uint8Array>();
const keyOf = ({ docId, object }: HeldObject) => `${docId} ${object}`;

/** The document took the worksheet over from its tab. */
export const noteTaken = (holder: HeldObject, bytes: Uint8Array): void =>
  void shown.set(keyOf(holder), bytes);

/** Its tab comes to the front where it has one, unless an undo has made that older or newer than the document. */
export async function openHeld(holder: HeldObject, name: string, bytes: Uint8Array): Promise<void> {
  const before = shown.get(keyOf(holder));
  shown.set(keyOf(holder), bytes);
  const isOther = before !== undefined && !sameBytes(before, bytes);
  await kestro().request(IPC.openHeld, { holder, name, bytes, ...(isOther && { isOther }) });
}
