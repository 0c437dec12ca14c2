// Pictures of scenes: which data URIs a host may decode, and the decoded pictures of one scene.

import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, ImagePrimitive, Scene } from '#types/scene.ts';
import { applyImageFilters } from './picture-filters.ts';

export type Picture = CanvasImageSource;

/** Decoded pictures by image key. A picture that can't be shown is missing. */
export type SceneImages = ReadonlyMap<string, Picture>;

export interface CheckedSource {
  readonly uri: string;
}

const rasterPrefix = /^data:image\/(?:png|jpeg|jpg|gif|webp|bmp|tiff|vnd\.ms-photo|jxr|hei[cf]);base64,/;
const base64Body = /^[A-Za-z0-9+/\s]*={0,2}\s*$/;
const convertedPrefix = 'data:application/x-kestro-emf+svg;base64,';
/** In characters, of one picture and of all together: they stay when their documents are closed. */
const mostRemembered = 64_000_000;

const checkedSources = new Map<string, CheckedSource>();
let rememberedCharacters = 0;

/**
 * What the host may decode for a picture's data URI: rasters as they are, and metafiles that this application
 * converted, as long as they reach for nothing outside themselves. Throws for anything else.
 */
export function checkedImageSource(dataUri: string): CheckedSource {
  const known = checkedSources.get(dataUri);
  if (known) return known;
  const checked = check(dataUri);
  remember(dataUri, checked);
  return checked;
}

function check(dataUri: string): CheckedSource {
  const raster = rasterPrefix.exec(dataUri.slice(0, 64))?.[0];
  if (raster && isBase64(dataUri, raster.length)) return { uri: dataUri };
  if (!dataUri.startsWith(convertedPrefix)) throw new Error('Unsupported embedded image source');
  const payload = dataUri.slice(convertedPrefix.length);
  const svg = new TextDecoder().decode(Uint8Array.from(atob(payload), unit => unit.charCodeAt(0)));
  if (!svg.startsWith('<svg ') || reachesOutside(svg)) throw new Error('Unsafe converted EMF image');
  return { uri: `data:image/svg+xml;base64,${payload}` };
}

/** In slices: one pattern over a text of many million characters exhausts the pattern engine's stack. */
function isBase64(text: string, from: number): boolean {
  const slice = 1_000_000;
  for (let at = from; at < text.length; at += slice) {
    const piece = text.slice(at, at + slice);
    if (!base64Body.test(piece) || (at + slice < text.length && piece.includes('='))) return false;
  }
  return text.length > from;
}

function reachesOutside(svg: string): boolean {
  if (/<\s*(?:[\w-]+:)?(?:script|foreignObject)\b/i.test(svg)) return true;
  const links = svg.matchAll(/\b(?:href|src)\s*=\s*(?:"([^"]*)"|'([^']*)')/gi);
  const references = svg.matchAll(/url\(\s*['"]?([^)]*)/gi);
  const isInside = (address = '') => /^\s*(?:data:|#)/i.test(address);
  return (
    [...links].some(link => !isInside(link[1] ?? link[2])) ||
    [...references].some(reference => !isInside(reference[1]))
  );
}

function remember(dataUri: string, checked: CheckedSource): void {
  const characters = dataUri.length + (checked.uri === dataUri ? 0 : checked.uri.length);
  if (characters > mostRemembered) return;
  while (rememberedCharacters + characters > mostRemembered) {
    const [oldest, entry] = checkedSources.entries().next().value!;
    checkedSources.delete(oldest);
    rememberedCharacters -= oldest.length + (entry.uri === oldest ? 0 : entry.uri.length);
  }
  checkedSources.set(dataUri, checked);
  rememberedCharacters += characters;
}

/** The key of an image's picture: one with changed colors stands beside the plain one. */
export function sceneImageKey({ dataUri, filters }: ImagePrimitive): string {
  return filters ? `${JSON.stringify(filters)}${dataUri}` : dataUri;
}

/** What a host does with pictures. */
export interface PictureHost {
  /**
   * Decodes what `checkedImageSource` answered or, for `loadOwnImages`, what stands in the scene. That may be a
   * picture for which there is `ConvertedPictures`.
   */
  readonly decode: (uri: string) => Promise<Picture & { readonly width: number; readonly height: number }>;
  readonly createCanvas: (width: number, height: number) => HTMLCanvasElement | OffscreenCanvas;
  /** Whether a picture has no pixels of its own, where its name doesn't tell. */
  readonly isDrawing?: (uri: string) => boolean;
}

const isDrawing = (uri: string): boolean => /^data:[^;,]*svg/.test(uri.slice(0, 64));

/**
 * Each distinct picture of the scene once, and once more for each way in which its colors are changed. One that
 * is refused or damaged is left out, and its place shows an empty frame: a single bad picture doesn't take a
 * document's pages with it.
 */
export function loadSceneImages(scene: Pick<Scene, 'primitives'>, host: PictureHost): Promise<SceneImages> {
  return loadOwnImages(scene, { ...host, decode: async uri => host.decode(checkedImageSource(uri).uri) });
}

/** As `loadSceneImages`, for scenes that name pictures by keys which only the host itself gives out. */
export async function loadOwnImages(
  scene: Pick<Scene, 'primitives'>,
  host: PictureHost,
): Promise<SceneImages> {
  const items = new Map<string, Map<string, ImagePrimitive>>();
  for (const item of scene.primitives) {
    if (item.kind !== 'image') continue;
    const wanted = items.get(item.dataUri) ?? new Map<string, ImagePrimitive>();
    const key = sceneImageKey(item);
    const largest = Math.max(sideOf(wanted.get(key)), sideOf(item)) === sideOf(item);
    items.set(item.dataUri, largest ? wanted.set(key, item) : wanted);
  }
  const pictures = new Map<string, Picture>();
  const load = async (dataUri: string, wanted: ReadonlyMap<string, ImagePrimitive>) => {
    try {
      const picture = await host.decode(dataUri);
      const isSharp = (host.isDrawing ?? isDrawing)(dataUri);
      for (const [key, item] of wanted) {
        const { filters } = item;
        const side = isSharp ? Math.min(sideOf(item) * drawingDetail, mostDrawn) : 0;
        pictures.set(key, filters ? filtered(picture, filters, host, side) : picture);
      }
    } catch (error) {
      console.warn(`A picture can't be shown: ${(error as Error).message}`);
    }
  };
  await Promise.all(Array.from(items, ([dataUri, wanted]) => load(dataUri, wanted)));
  return pictures;
}

/** The pixels that a drawing gets for each of the scene's, so that it stays sharp when it is enlarged. */
const drawingDetail = 4;
const mostDrawn = 2048;

const sideOf = (box: Box | undefined): number => (box ? Math.max(box.width, box.height) : 0);

/** At least `side` pixels across or down. */
function filtered(
  picture: Awaited<ReturnType<PictureHost['decode']>>,
  filters: NonNullable<ImagePrimitive['filters']>,
  host: PictureHost,
  side: number,
): Picture {
  if (!(picture.width > 0 && picture.height > 0)) return picture;
  const scale = Math.max(1, side / Math.max(picture.width, picture.height));
  const [width, height] = [Math.round(picture.width * scale), Math.round(picture.height * scale)];
  const canvas = host.createCanvas(width, height);
  const context = canvas.getContext('2d') as PaintContext;
  context.drawImage(picture, 0, 0, width, height);
  const pixels = context.getImageData(0, 0, width, height);
  applyImageFilters(pixels.data, filters);
  context.putImageData(pixels, 0, 0);
  return canvas;
}
