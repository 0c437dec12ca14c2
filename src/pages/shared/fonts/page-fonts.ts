// The fonts with which this page, or a worker of its own, measures and draws documents.
import { kestro } from '#bridge/kestro.ts';
import { fontsChanged, onFamilyAsked } from '#painting/fonts/display-families.ts';
import { hasRareLetters, rareWereMeasured } from '#painting/fonts/rare-letters.ts';
import { canvasMeasurer } from '#painting/text/canvas-measurer.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';
import { IPC } from '#shared/channels.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { allowFetching, missingFaces } from './missing-fonts.ts';
import { type OfferedFace, registerFontFace } from './register-face.ts';

const listeners = new Set<() => void>();

const added = new Set<OfferedFace>();

/** All faces so far, for another page that shows the same texts. */
export const addedFaces = (): readonly OfferedFace[] => [...added];

/** Families that one layout asks for are looked for together. */
const gatherMs = 200;

/** Adds faces to this page. One that can't be loaded leaves its texts to the next family in line. */
export async function addFontFaces(faces: readonly OfferedFace[], sentWithPdfs = false): Promise<void> {
  await loadFaces(faces, sentWithPdfs);
  tellChange();
}

async function loadFaces(faces: readonly OfferedFace[], sentWithPdfs = false): Promise<void> {
  const loaded = await Promise.allSettled(faces.map(face => registerFontFace(face, sentWithPdfs).ready));
  for (const [index, face] of loaded.entries()) {
    if (face.status === 'rejected') console.warn(face.reason);
    else added.add(faces[index]!);
  }
}

function tellChange(): void {
  fontsChanged();
  for (const listener of listeners) listener();
}

/** Calls with families that texts ask for, each once, when the page has time. */
export function onFamiliesAsked(listener: (families: readonly string[]) => void): void {
  let families: string[] = [];
  onFamilyAsked(family => {
    if (families.push(family) > 1) return;
    setTimeout(() => {
      const asked = families;
      families = [];
      listener([...new Set(asked)]);
    }, gatherMs);
  });
}

/** Faces that didn't come with the application, and the searches for them by family. */
const found: FontFaceAddress[] = [];
const searches = new Map<string, Promise<void>>();

/**
 * Looks for families that the browser doesn't know, each once, and adds what is found. Answers all faces of these
 * families: whoever has a new worker hands them on, whoever else asked for them before.
 */
export async function addMissingFaces(families: readonly string[]): Promise<readonly FontFaceAddress[]> {
  const names = families.map(family => family.toLowerCase());
  const search = searchFaces(families);
  // A family that was one too many for an earlier document is looked for once more.
  for (const name of names) {
    const both = Promise.allSettled([searches.get(name), search]);
    searches.set(
      name,
      both.then(() => {}),
    );
  }
  await Promise.all([search, ...names.map(name => searches.get(name))]);
  return found.filter(({ family }) => names.includes(family.toLowerCase()));
}

async function searchFaces(families: readonly string[]): Promise<void> {
  const faces = await missingFaces(families);
  found.push(...faces);
  if (faces.length) await addFontFaces(faces, true);
}

/** A first page that jumps once its fonts come is worse than one that comes a moment later; for longer nobody waits. */
const firstPageWaitMs = 800;

/** Looks for the families of a document's first page before that of all others. Never fails. */
export async function readyFirstPage(families: readonly string[]): Promise<void> {
  const found = addMissingFaces([...new Set(families)]).catch(console.error);
  await Promise.race([found, new Promise(later => setTimeout(later, firstPageWaitMs))]);
}

let ready: Promise<void> | undefined;
/** The faces of letters that most documents don't have. */
let rareFaces: readonly FontFaceAddress[] = [];
let rareReady: Promise<void> | undefined;
/** A document that was just opened shows first. */
const restMs = 1000;

/**
 * Loads the families that come with the application, once. An editor waits for it before it lays out the text of a
 * document; what its texts ask for beyond them follows while it shows. Letters beyond those of western Europe follow, too,
 * unless `readyLetters` is asked for them.
 */
export function readyFonts(): Promise<void> {
  allowFetching();
  if (!ready) {
    onFamiliesAsked(families => void addMissingFaces(families));
    ready = kestro()
      .request(IPC.broughtFaces, undefined)
      .then(async faces => {
        // Those without a range hold the signs of all texts.
        const isUsual = ({ unicodeRange = 'U+0000-' }: FontFaceAddress) => unicodeRange.startsWith('U+0000-');
        rareFaces = faces.filter(face => !isUsual(face));
        await addFontFaces(faces.filter(isUsual));
        setTimeout(() => void addRareFaces().catch(console.error), restMs);
      });
  }
  return ready;
}

/** Waits for the faces that a document needs before it shows, where `texts` have letters that aren't usual. */
export async function readyLetters(texts: Iterable<string>): Promise<void> {
  for (const text of texts) if (hasRareLetters(text)) return addRareFaces();
}

/** Texts are laid out again only where they show such letters. */
function addRareFaces(): Promise<void> {
  rareReady ??= loadFaces(rareFaces).then(() => {
    if (rareWereMeasured()) tellChange();
  });
  return rareReady;
}

/** Calls when texts may have become wider or narrower: whoever laid out text lays it out again. */
export function onFontsChanged(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

let measurer: Required<TextMeasurer> | undefined;

/** The one measurer of this page or worker. Before it measures, the brought fonts must have been added. */
export function pageMeasurer(): Required<TextMeasurer> {
  measurer ??= canvasMeasurer(newCanvas().getContext('2d') as PaintContext);
  return measurer;
}

const newCanvas = () =>
  typeof document === 'undefined' ? new OffscreenCanvas(1, 1) : document.createElement('canvas');
