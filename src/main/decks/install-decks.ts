// Answers the pages' questions about presentations: their decks, layouts and pictures.

import { join } from 'node:path';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { type FileContent, fileContent } from '#core/zip/pieced-file.ts';
import { mendThemes } from '#drawing/theme/mend-themes.ts';
import { parserYoungGenerationMb } from '#main/device/deck-budgets.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import type { ApplyDeckEdits } from '#main/documents/saving/saving.ts';
import { shouldReleaseSaveMemory } from '#main/threads/save-memory.ts';
import type { Happened } from '#main/windows/happened.ts';
import type { Senders } from '#main/windows/send.ts';
import { saveFacts } from '#pptx/properties/deck-properties.ts';
import { leftInSource } from '#pptx/stored/package/write-package.ts';
import { type DeckVersion, deckChannels } from '#shared/channels/documents/decks.ts';
import type { DeviceBudgets } from '#shared/device-budgets.ts';
import type { Dialogs, Messages, SchemeAnswer, SchemeRequest, Schemes } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { answerClips } from './clips/answer-clips.ts';
import { KeptClips } from './clips/kept-clips.ts';
import { partAnswer, partOfFile } from './clips/part-answer.ts';
import { DeckThreads } from './deck-threads.ts';
import { lendBytes } from './lend-bytes.ts';

const deckMediaScheme = 'kestro-media';

export interface DecksHost {
  readonly shell: { readonly schemes: Schemes; readonly dialogs: Pick<Dialogs, 'open'> };
  readonly messages: Messages;
  readonly senders: Senders;
  readonly happened: Pick<Happened, 'cameToRest'>;
  readonly registry: DocumentRegistry;
  /** Where the application keeps its own files. */
  readonly dataFolder: string;
  /** Who saves, as files tell it. */
  readonly userName: () => string;
  readonly budgets: () => DeviceBudgets;
  /** Has the pages give back what they keep decoded. */
  readonly releaseMemory: () => Promise<void>;
}

/** A presentation as one of its versions: a reload or a save makes another. */
const versionOf = ({ docId, revision, generation = 0 }: DocumentRecord) =>
  `${docId}/${revision}.${generation}`;

/** A presentation as its editor opened it. */
interface OpenedDeck {
  readonly version: string;
  readonly revision: number;
  readonly bytes: FileContent;
}

export interface Decks {
  /** The bytes of a presentation with unsaved edits in them; the work is done beside the main thread. */
  readonly applyEdits: ApplyDeckEdits;
  /** A presentation of nothing but these slides of another one. */
  slidesOf(bytes: Uint8Array, slides: readonly number[]): Promise<Uint8Array>;
  /** Has a thread load what the first presentation needs, by reading this one; nothing of it stays. */
  warm(blank: Uint8Array): Promise<void>;
}

/** To be called once, before the first window opens. */
export function installDecks(host: DecksHost): Decks {
  const { shell, messages, senders, happened, registry, dataFolder, userName } = host;
  const clipsFolder = join(dataFolder, 'kept-clips');
  const clips = new KeptClips(clipsFolder);
  const keptAddress = `${deckMediaScheme}://${keptHost}/`;
  answerClips({
    messages,
    dialogs: shell.dialogs,
    clips,
    addressOf: name => shell.schemes.pageAddress(`${keptAddress}${name}`),
  });
  const threads = new DeckThreads({ imagesFolder: join(dataFolder, 'converted-images'), clipsFolder }, () =>
    parserYoungGenerationMb(host.budgets()),
  );
  /** What the editor of each document opened: its edits count from there, also after it saved. */
  const opened = new Map<string, OpenedDeck>();
  const isOpen = (docId: string, version: string) => opened.get(docId)?.version === version;

  const documentOf = ({ docId, revision, generation }: DeckVersion): DocumentRecord => {
    const doc = registry.get(docId);
    if (doc?.kind !== 'pptx') throw new UserFacingError(tr('No presentation is open.'));
    if (doc.revision !== revision) throw new UserFacingError(tr('The presentation was reloaded.'));
    if (generation !== undefined && generation !== (doc.generation ?? 0))
      throw new UserFacingError(tr('The presentation was saved or reloaded.'));
    return doc;
  };

  /** What the editor shows, without its edits: saves go on from there, and leave it as it is. */
  const openedDeck = (doc: DocumentRecord): OpenedDeck => {
    const deck = opened.get(doc.docId);
    const { revision, bytes } = doc;
    return deck?.revision === revision ? deck : { version: versionOf(doc), revision, bytes };
  };

  const lent = async ({ version, bytes }: OpenedDeck) => ({ deck: version, bytes: await lendBytes(bytes) });
  const deckOf = (doc: DocumentRecord) => lent(openedDeck(doc));

  /** While new content is on its way to a window, that still shows the deck before. */
  const shownDeck = (request: DeckVersion): OpenedDeck => {
    const deck = opened.get(request.docId);
    return deck?.revision === request.revision ? deck : openedDeck(documentOf(request));
  };

  const forget = (docId: string) => {
    const deck = opened.get(docId);
    if (deck !== undefined) threads.forget(deck.version);
    threads.close(docId);
    opened.delete(docId);
  };

  registry.added.subscribe(({ docId, kind }) => kind === 'pptx' && threads.expect(docId));
  registry.bytesLeft.subscribe(forget);
  happened.cameToRest.subscribe(() => threads.rest());

  messages.answer(deckChannels.openDeck, async request => {
    const doc = documentOf(request);
    const version = versionOf(doc);
    const { docId, revision, generation = 0 } = doc;
    const before = opened.get(docId)?.version;
    opened.set(docId, { version, revision, bytes: doc.bytes });
    const bytes = await lendBytes(doc.bytes);
    const isCurrent = isOpen(docId, version);
    // What the bytes were copied from isn't held as well once a save has made others.
    if (isCurrent) opened.set(docId, { version, revision, bytes });
    const opening =
      isCurrent &&
      threads.ask({ ask: 'open', deck: version, bytes, before }, later => {
        if (isOpen(docId, version))
          senders.send(deckChannels.deckCompleted, { docId, revision, generation, deck: later.deck });
      });
    // The thread takes over what it needs before it hears this.
    if (before !== undefined && before !== version) threads.forget(before);
    if (!opening) throw new UserFacingError(tr('The presentation was saved or reloaded.'));
    const { deck, complete } = await opening;
    return { deck, complete, media: shell.schemes.pageAddress(`${deckMediaScheme}://${version}`) };
  });

  messages.answer(deckChannels.editDeck, async ({ kept, steps, ...request }) => {
    const answer = await threads.ask({ ask: 'step', ...(await deckOf(documentOf(request))), kept, steps });
    return answer.change;
  });

  messages.answer(deckChannels.copySlides, async ({ kept, slides, ...request }) => {
    const answer = await threads.ask({ ask: 'slides', ...(await lent(shownDeck(request))), kept, slides });
    return answer.change;
  });

  messages.answer(deckChannels.countDeck, async ({ kept, ...request }) => {
    const answer = await threads.ask({ ask: 'counts', ...(await deckOf(documentOf(request))), kept });
    return answer.change;
  });

  messages.answer(deckChannels.lastSave, request => {
    const { modified, ...facts } = saveFacts(documentOf(request).bytes);
    return { ...facts, ...(modified && { modified: modified.getTime() }) };
  });

  messages.answer(deckChannels.masterLayouts, async request => {
    const question = { ask: 'layouts', masterId: request.masterId } as const;
    return (await threads.ask({ ...question, ...(await deckOf(documentOf(request))) })).layouts;
  });

  shell.schemes.handle(deckMediaScheme, async request => {
    const { host: docId, pathname, searchParams } = new URL(request.url);
    if (docId === keptHost) {
      const file = clips.pathOf(pathname.slice(1));
      const isSound = /\.wav$/i.test(file);
      const answer = isSound
        ? partAnswer(file, partOfFile(file), request)
        : shell.schemes.file(file, request);
      return played(await answer, request);
    }
    const points = Number(searchParams.get('points')) || 0;
    const [, version = '', path = ''] = /^\/([\d.]+)(\/.*)$/.exec(decodeURIComponent(pathname)) ?? [];
    const deck = `${docId}/${version}`;
    const file = opened.get(docId);
    const bytes = file && (await lendBytes(file.bytes));
    if (!bytes || !isOpen(docId, deck)) return unavailable;
    const secret = registry.get(docId)?.openPassword !== undefined;
    if (searchParams.has('part')) {
      const read = async (start: number, end: number) =>
        (await threads.ask({ ask: 'part', deck, bytes, path, start, end })).part;
      return played(await partAnswer(path, read, request), request);
    }
    const { picture } = await threads.ask({ ask: 'picture', deck, bytes, path, secret, points });
    return picture
      ? {
          status: 200,
          headers: pictureHeaders(picture.mime, secret, request.headers.origin),
          body: picture.bytes,
        }
      : unavailable;
  });

  const applyEdits: ApplyDeckEdits = async (doc, operations, { partial = false } = {}) => {
    // Where nothing was edited, the file stays as it is, unless other programs refuse it.
    if (operations.length === 0 && (partial || !hasBrokenTheme(doc.bytes))) return openedDeck(doc).bytes;
    if (shouldReleaseSaveMemory(doc.bytes.length, operations)) await host.releaseMemory();
    const facts = { by: userName(), previousRevision: saveFacts(doc.bytes).revision };
    const question = { ask: 'edited', ...(await deckOf(doc)), operations, partial, ...facts } as const;
    const { file, repairs } = await threads.ask(question);
    if (!partial) doc.repairs = repairs;
    return fileContent(file, gap => leftInSource(question.bytes, gap));
  };

  const warm = async (blank: Uint8Array) => {
    const deck = 'warm/0.0';
    await threads.ask({ ask: 'open', deck, bytes: blank });
    threads.forget(deck);
    threads.close('warm');
  };

  let others = 0;
  const slidesOf = async (file: Uint8Array, slides: readonly number[]) => {
    const document = `other-${++others}`;
    const deck = `${document}/0.0`;
    const question = { ask: 'slides', deck, bytes: await lendBytes(file), kept: 0, slides } as const;
    try {
      return (await threads.ask(question)).change!;
    } finally {
      threads.forget(deck);
      threads.close(document);
    }
  };

  return { applyEdits, slidesOf, warm };
}

const hasBrokenTheme = (file: FileContent): boolean =>
  mendThemes(new StagedParts(new OfficePackage(file, undefined, { keepBytes: true })));

/** Stands where addresses name a document, for clips that are kept until they are saved. */
const keptHost = 'kept';

/** Pages may take pictures of what they play. */
const played = (answer: SchemeAnswer, { headers: { origin = '*' } }: SchemeRequest): SchemeAnswer => ({
  ...answer,
  headers: {
    ...answer.headers,
    'Cache-Control': 'no-store',
    'Access-Control-Allow-Origin': origin,
    'Access-Control-Allow-Credentials': 'true',
  },
});

const unavailable: SchemeAnswer = { status: 404, body: 'Picture unavailable' };

/** The address changes with the version, so pages may keep what they got; the browser keeps it readable on disk. */
const pictureHeaders = (mime: string, secret: boolean, origin = '*') => ({
  'Content-Type': mime,
  'Cache-Control': secret ? 'no-store' : 'max-age=31536000, immutable',
  'Access-Control-Allow-Origin': origin,
  'Access-Control-Allow-Credentials': 'true',
  Vary: 'Origin',
  // A drawing from a file must not run anything, also when somebody opens it by its address.
  'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; img-src data:",
});
