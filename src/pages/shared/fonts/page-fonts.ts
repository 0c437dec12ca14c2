// The fonts with which this page, or a worker of its own, measures and draws documents.
import { kestro } from '#bridge/kestro.ts';
import { fontsChanged } from '#painting/fonts/display-families.ts';
import { canvasMeasurer } from '#painting/text/canvas-measurer.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { FontFaceAddress } from '#shared/channels/fonts.ts';
import { IPC } from '#shared/channels.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

const listeners = new Set<() => void>();

/** The page's set of fonts, or the worker's. */
const fontSet = (): FontFaceSet => (globalThis as unknown as { fonts?: FontFaceSet }).fonts ?? document.fonts;

/**
 * Adds faces and waits for those that hold Latin text; others load when a text first needs them. A file that
 * can't be loaded leaves its family to the next one in line.
 */
export async function addFontFaces(faces: readonly FontFaceAddress[]): Promise<void> {
  const fonts = fontSet();
  const added = faces.map(({ family, url, weight, style, unicodeRange }) => {
    const face = new FontFace(family, `url(${JSON.stringify(url)})`, {
      weight: String(weight),
      style,
      ...(unicodeRange && { unicodeRange }),
    });
    fonts.add(face);
    return face;
  });
  const needed = added.filter(face => /^(?:U\+0-10FFFF$|U\+0000)/i.test(face.unicodeRange));
  await Promise.allSettled(needed.map(face => face.load()));
  changed();
  if (!isWatching) fonts.addEventListener('loadingdone', changed);
  isWatching = true;
}

let isWatching = false;
let ready: Promise<void> | undefined;

/** Loads the families that come with the application, once. An editor waits for it before it lays out text. */
export function readyFonts(): Promise<void> {
  ready ??= kestro().request(IPC.broughtFaces, undefined).then(addFontFaces);
  return ready;
}

function changed(): void {
  fontsChanged();
  for (const listener of listeners) listener();
}

/** Calls when texts may have become wider or narrower: whoever laid out text lays it out again. */
export function onFontsChanged(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

let measurer: Required<TextMeasurer> | undefined;

/** The one measurer of this page or worker. Before it measures, the brought fonts must have been added. */
export function pageMeasurer(): Required<TextMeasurer> {
  const canvas =
    typeof document === 'undefined' ? new OffscreenCanvas(1, 1) : document.createElement('canvas');
  measurer ??= canvasMeasurer(canvas.getContext('2d') as PaintContext);
  return measurer;
}
