// Answers the pages' questions about presentations: their decks, layouts and pictures.
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { DeckStore, DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import type { ApplyDeckEdits } from '#main/documents/saving/saving.ts';
import type { Senders } from '#main/windows/send.ts';
import { type DeckVersion, deckChannels } from '#shared/channels/decks.ts';
import type { Messages, SchemeAnswer, Schemes } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { DeckThread } from './deck-thread.ts';
import { lendBytes } from './lend-bytes.ts';

export const deckMediaScheme = 'kestro-media';

export interface DecksHost {
  readonly shell: { readonly schemes: Schemes };
  readonly messages: Messages;
  readonly senders: Senders;
  readonly registry: () => DocumentRegistry;
  readonly thread?: DeckThread;
}

/** A presentation as one of its versions: a reload or a save makes another. */
const versionOf = ({ docId, revision, generation = 0 }: DocumentRecord) =>
  `${docId}/${revision}.${generation}`;

export interface Decks extends DeckStore {
  /** The bytes of a presentation with unsaved edits in them; the work is done beside the main thread. */
  readonly applyEdits: ApplyDeckEdits;
}

/** To be called once, before the first window opens. The store tells it which presentations are gone. */
export function installDecks(host: DecksHost): Decks {
  const { shell, messages, senders, registry, thread = new DeckThread() } = host;
  /** The version of each document that the thread holds. */
  const held = new Map<string, string>();

  const documentOf = ({ docId, revision, generation }: DeckVersion): DocumentRecord => {
    const doc = registry().get(docId);
    if (doc?.kind !== 'pptx') throw new UserFacingError(tr('No presentation is open.'));
    if (doc.revision !== revision) throw new UserFacingError(tr('The presentation was reloaded.'));
    if (generation !== undefined && generation !== (doc.generation ?? 0))
      throw new UserFacingError(tr('The presentation was saved or reloaded.'));
    return doc;
  };

  const forget = (docId: string) => {
    const version = held.get(docId);
    if (version !== undefined) thread.forget(version);
    held.delete(docId);
  };

  messages.answer(deckChannels.openDeck, async request => {
    const doc = documentOf(request);
    const version = versionOf(doc);
    if (held.get(doc.docId) !== version) forget(doc.docId);
    held.set(doc.docId, version);
    const { docId, revision, generation = 0 } = doc;
    const bytes = await lendBytes(doc.bytes);
    if (held.get(docId) !== version) throw new UserFacingError(tr('The presentation was saved or reloaded.'));
    const { deck, complete } = await thread.ask({ ask: 'open', deck: version, bytes }, later => {
      if (held.get(docId) === version)
        senders.send(deckChannels.deckCompleted, { docId, revision, generation, deck: later.deck });
    });
    return { deck, complete, media: shell.schemes.pageAddress(`${deckMediaScheme}://${version}`) };
  });

  messages.answer(deckChannels.masterLayouts, async request => {
    const doc = documentOf(request);
    const answer = await thread.ask({ ask: 'layouts', deck: versionOf(doc), masterId: request.masterId });
    return answer.layouts;
  });

  shell.schemes.handle(deckMediaScheme, async request => {
    const { host: docId, pathname } = new URL(request.url);
    const [, version = '', path = ''] = /^\/([\d.]+)(\/.*)$/.exec(decodeURIComponent(pathname)) ?? [];
    const deck = `${docId}/${version}`;
    if (held.get(docId) !== deck) return unavailable;
    const { picture } = await thread.ask({ ask: 'picture', deck, path });
    return picture
      ? { status: 200, headers: pictureHeaders(picture.mime, request.headers.origin), body: picture.bytes }
      : unavailable;
  });

  const applyEdits: ApplyDeckEdits = async (doc, operations, { partial = false } = {}) => {
    const deck = versionOf(doc);
    const bytes = await lendBytes(doc.bytes);
    const question = { ask: 'edited', deck, bytes, operations, partial } as const;
    return (await thread.ask(question)).bytes;
  };

  return { forget, applyEdits };
}

const unavailable: SchemeAnswer = { status: 404, body: 'Picture unavailable' };

/** The address changes with the version, so pages may keep what they got. */
const pictureHeaders = (mime: string, origin = '*') => ({
  'Content-Type': mime,
  'Cache-Control': 'max-age=31536000, immutable',
  'Access-Control-Allow-Origin': origin,
  'Access-Control-Allow-Credentials': 'true',
  Vary: 'Origin',
  // A drawing from a file must not run anything, also when somebody opens it by its address.
  'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; img-src data:",
});
