// The thread that reads presentations. A deck's first slides are answered at once; the others are read between
// questions, so that nobody waits for a long deck that somebody else opened.
import { dirname } from 'node:path';
import { setImmediate as turn } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import { registerNativeCodecs as installNativeCodecs } from '#main/device/native-codecs.ts';
import { collectAllGarbage } from '#main/threads/collect-garbage.ts';
import { createIdleGc } from '#main/threads/idle-collection.ts';
import { exitWhenRetired, isRetireRequest } from '#main/threads/retire.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { type ProgressiveDeck, parsePptxProgressive } from '#pptx/reading/parse-pptx.ts';
import { repairSlideParts } from '#pptx/saving/repair-slides.ts';
import { setKeptClips } from '#pptx/stored/media/clip-bytes.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { UserFacingError } from '#types/errors.ts';
import { readKeptClip } from './clips/kept-clips.ts';
import { ConvertedImageStore } from './converted-image-store.ts';
import type { DeckEdits } from './deck-edits.ts';
import type { DeckPicture, DeckQuestion, DeckReply, DeckRequest, DeckThreadData } from './deck-messages.ts';

/** As many as a window shows at first: the slide itself and the thumbnails beside it. */
const firstSlides = 3;

const port = parentPort!;
const decks = new Map<string, ProgressiveDeck>();

const { imagesFolder, clipsFolder } = workerData as DeckThreadData;
if (clipsFolder) setKeptClips(readKeptClip(clipsFolder));
/** Only built code can tell whether it is what made the stored pictures. */
const isBuilt = import.meta.filename.endsWith('.js');
const images =
  imagesFolder && isBuilt ? new ConvertedImageStore(imagesFolder, dirname(import.meta.filename)) : undefined;

installNativeCodecs();
exitWhenRetired(port);

/** Reading takes a multiple of the file, and this thread serves no input that a collection could hold up. */
const idle = createIdleGc({ collect: collectAllGarbage });

function reply(message: DeckReply, ...moved: Uint8Array[]): void {
  port.postMessage(
    message,
    moved.map(bytes => bytes.buffer as ArrayBuffer),
  );
}

const signAfterMs = 1000;
let lastSign = 0;

/** A long deck takes its time, which nobody should take for a thread that hangs. */
function tellAtWork(): void {
  const now = performance.now();
  if (now - lastSign < signAfterMs) return;
  lastSign = now;
  reply({ atWork: true });
}

const json = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));

/** None where the package holds no presentation: reading it tells why. */
function slidePaths(parts: PartMap): readonly string[] {
  try {
    return new PptxBuilder(parts).getSlidePartPaths();
  } catch {
    return [];
  }
}

/** Shapes that share an id get their own, as a save gives them: editors name shapes by their ids. */
function mendSlides(parts: PartMap, slides: readonly string[]): void {
  const there = slides.filter(path => parts.has(path));
  repairSlideParts(parts, there, []);
}

/** A deck that this thread didn't open itself: it took the place of one that ended. */
function reopened({ deck: key, bytes }: DeckQuestion): ProgressiveDeck {
  const parts = new LazyPartMap(bytes);
  mendSlides(parts, slidePaths(parts));
  const deck = parsePptxProgressive(parts, { firstSlides: 0, mediaBytes: true });
  decks.set(key, deck);
  return deck;
}

type OpenRequest = Extract<DeckRequest, { ask: 'open' }>;

async function open({ id, deck: key, bytes, before }: OpenRequest): Promise<void> {
  const parts = new LazyPartMap(bytes);
  mendSlides(parts, slidePaths(parts).slice(0, firstSlides));
  const earlier = before === undefined ? undefined : decks.get(before)?.left();
  const deck = parsePptxProgressive(parts, { firstSlides, mediaBytes: true }, earlier);
  decks.set(key, deck);
  idle.note(bytes.length * 4);
  const complete = deck.data.slides.every(slide => !slide.stub);
  const first = json({ ...deck.data, media: undefined });
  reply({ id, deck: first, complete }, first);
  expectEdits();
  if (complete) {
    deck.left();
    return;
  }
  const slides = [];
  for (const slide of deck.data.slides) {
    if (slide.stub) await turn();
    tellAtWork();
    // The question still waits for its last answer.
    if (decks.get(key) !== deck) throw new Error('The presentation was closed.');
    if (slide.stub) mendSlides(parts, [slide.partPath]);
    slides.push(slide.stub ? deck.slideAt(slide.index) : slide);
  }
  const whole = json({ ...deck.complete(slides), media: undefined });
  // The version before isn't needed any longer.
  deck.left();
  reply({ id, deck: whole, complete: true }, whole);
}

let edits: DeckEdits | undefined;
let loadedEdits: Promise<DeckEdits> | undefined;

/** Reading needs none of that code: it is loaded behind the first deck that opened. */
function editing(): Promise<DeckEdits> {
  loadedEdits ??= import('./deck-edits.ts').then(({ DeckEdits }) => (edits = new DeckEdits()));
  return loadedEdits;
}

const restMs = 200;

/** Whoever sees a deck may edit it next. */
function expectEdits(): void {
  if (!edits) setTimeout(() => decks.size > 0 && void editing(), restMs).unref();
}

async function applyAll(request: Extract<DeckRequest, { ask: 'edited' }>): Promise<void> {
  const { file, repairs } = await (await editing()).applied(request);
  idle.note(file.rest.length);
  reply({ id: request.id, file, repairs }, file.rest);
}

async function edit(request: Extract<DeckRequest, { ask: 'step' | 'slides' | 'counts' }>): Promise<void> {
  const change = await (await editing()).answer(request);
  reply({ id: request.id, change }, ...(change ? [change] : []));
}

/** As a page can show it. What converts pictures is loaded with the first one. */
async function drawn(
  picture: DeckPicture,
  { secret = false, points }: Extract<DeckRequest, { ask: 'picture' }>,
): Promise<DeckPicture | undefined> {
  const { drawablePicture, needsConversion } = await import('#render/pictures/drawable-picture.ts');
  const isKept = images && !secret && needsConversion(picture);
  const whole = await (isKept ? images.converted(picture, drawablePicture) : drawablePicture(picture));
  if (!whole || !points) return whole;
  const { reducedPicture } = await import('#render/pictures/reduced-picture.ts');
  return reducedPicture(whole, points);
}

async function answer(request: Exclude<DeckRequest, { ask: 'forget' }>): Promise<void> {
  const { id, deck: key } = request;
  if (request.ask === 'open') return open(request);
  if (request.ask === 'edited') return applyAll(request);
  if (request.ask === 'step' || request.ask === 'slides' || request.ask === 'counts') return edit(request);
  const deck = decks.get(key) ?? reopened(request);
  if (request.ask === 'layouts') {
    const layouts = json(deck.layoutsOf(request.masterId));
    return reply({ id, layouts }, layouts);
  }
  if (request.ask === 'part') {
    const whole = edits?.part(key, request.path) ?? deck.part(request.path);
    const bytes = whole?.slice(request.start, request.end);
    return reply({ id, part: whole && bytes && { bytes, size: whole.length } }, ...(bytes ? [bytes] : []));
  }
  const stored = edits?.picture(key, request.path) ?? deck.picture(request.path);
  const picture = stored && (await drawn(stored, request));
  if (picture === undefined) return reply({ id, picture });
  // The bytes may lie in the file itself, which stays here.
  const bytes = picture.bytes.slice();
  reply({ id, picture: { ...picture, bytes } }, bytes);
}

port.on('message', (request: DeckRequest) => {
  if (isRetireRequest(request)) return;
  if (request.ask === 'forget') {
    decks.delete(request.deck);
    edits?.forget(request.deck);
    // The thread stays for the next deck, but not with what it needed for this one.
    if (decks.size === 0) idle.note(Number.POSITIVE_INFINITY);
    return;
  }
  answer(request).catch((error: Error) => {
    // A mistake of ours says nothing about the file.
    const damaged = !(error instanceof TypeError || error instanceof ReferenceError);
    const forPerson = error instanceof UserFacingError;
    reply({ id: request.id, error: error.message, damaged, forPerson });
  });
});
