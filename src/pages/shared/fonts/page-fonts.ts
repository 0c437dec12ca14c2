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
 * Adds faces to this page. A file that can't be loaded leaves its family to the next one in line. The files come
 * from an address of their own, to which a page's font rules would send no proof of who asks.
 */
export async function addFontFaces(faces: readonly FontFaceAddress[]): Promise<void> {
  const loaded = await Promise.allSettled(faces.map(loadFace));
  for (const face of loaded) if (face.status === 'rejected') console.warn(face.reason);
  fontsChanged();
  for (const listener of listeners) listener();
}

async function loadFace({ family, url, weight, style, unicodeRange }: FontFaceAddress): Promise<void> {
  const response = await fetch(url, { credentials: 'include' });
  if (!response.ok) throw new Error(`Font file unavailable (${response.status}): ${url}`);
  const face = new FontFace(family, await response.arrayBuffer(), {
    weight: String(weight),
    style,
    ...(unicodeRange && { unicodeRange }),
  });
  fontSet().add(await face.load());
}

let ready: Promise<void> | undefined;

/** Loads the families that come with the application, once. An editor waits for it before it lays out text. */
export function readyFonts(): Promise<void> {
  ready ??= kestro().request(IPC.broughtFaces, undefined).then(addFontFaces);
  return ready;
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
