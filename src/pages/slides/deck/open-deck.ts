// Asks the main process for the deck of a presentation: its first slides at once, all others when they are read.
import { kestro } from '#bridge/kestro.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckVersion } from '#shared/channels/documents/decks.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';

export interface OpenDeck {
  readonly deck: DeckModel;
  /** Where the deck's pictures lie. */
  readonly media: string;
  /** Ends the wait for the other slides. */
  stop(): void;
}

/** In bytes; few first slides come near. */
const longDeck = 2 ** 21;

const readDeck = (json: Uint8Array): DeckModel => JSON.parse(new TextDecoder().decode(json));

const versionOf = ({ docId, revision, generation }: OpenedDocument): DeckVersion => ({
  docId,
  revision,
  ...(generation !== undefined && { generation }),
});

/** `completed` gets the whole deck, unless the first answer was all of it. */
export async function openDeck(
  document: OpenedDocument,
  completed: (deck: DeckModel) => void,
): Promise<OpenDeck> {
  const version = versionOf(document);
  const isOwn = (other: DeckVersion) =>
    other.docId === version.docId &&
    other.revision === version.revision &&
    (other.generation ?? 0) === (version.generation ?? 0);
  // The second answer may come before the first was taken apart.
  const first = Promise.withResolvers<void>();
  const stop = kestro().on(IPC.deckCompleted, ({ deck, ...other }) => {
    if (!isOwn(other)) return;
    stop();
    void first.promise.then(() => completed(readDeck(deck)));
  });
  try {
    const { deck, complete, media } = await kestro().request(IPC.openDeck, version);
    if (complete) stop();
    const read = readDeck(deck);
    // The window answers before it draws what took long to read.
    if (deck.length > longDeck) await new Promise(resolve => setTimeout(resolve));
    setTimeout(first.resolve);
    return { deck: read, media, stop };
  } catch (error) {
    stop();
    throw error;
  }
}
