// Opens a worksheet that lies in a document in a tab of its own.
import { kestro } from '#bridge/kestro.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { remembered } from '#core/lists/remembered.ts';
import { IPC } from '#shared/channels.ts';

/** The editor of the document in which the worksheet lies. */
interface Holder {
  readonly docId: string;
}

/** What the tab of each worksheet shows, by its name, as the document got it last. */
const shownOf = remembered((_: Holder) => new Map<string, Uint8Array>());

/** The document took the worksheet over from its tab. */
export const noteTaken = (holder: Holder, object: string, bytes: Uint8Array): void =>
  void shownOf(holder).set(object, bytes);

/** Its tab comes to the front where it has one, unless an undo has made that older or newer than the document. */
export async function openHeld(
  holder: Holder,
  object: string,
  { name, bytes }: { readonly name: string; readonly bytes: Uint8Array },
): Promise<void> {
  const shown = shownOf(holder);
  const before = shown.get(object);
  shown.set(object, bytes);
  const isOther = before !== undefined && !sameBytes(before, bytes);
  const { docId } = holder;
  await kestro().request(IPC.openHeld, {
    holder: { docId, object },
    name,
    bytes,
    ...(isOther && { isOther }),
  });
}
