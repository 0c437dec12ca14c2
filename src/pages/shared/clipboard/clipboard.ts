// What goes to the clipboard and comes from it: text, HTML, a picture, and formats of the application's own.

import { kestro } from '#bridge/kestro.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { IPC } from '#shared/channels.ts';
import { fileTypeOf } from '#shared/documents/file-kind.ts';

export interface ClipboardContent {
  readonly text?: string;
  readonly html?: string;
  /** Rich text of programs that offer no HTML; only the event of a paste brings it. */
  readonly rtf?: string;
  /** PNG. */
  readonly picture?: Blob;
  /** Where several picture files were copied: all of them. */
  readonly pictures?: readonly Blob[];
  /** How large it is to be shown, where its dots lie closer than those of the screen. */
  readonly pictureSize?: PictureSize | undefined;
  /** The picture as an SVG file, in whose place documents here get that: it is sharp at any size. */
  readonly drawing?: Uint8Array;
  /** The picture once more, for programs that take its lines and letters. */
  readonly pdf?: Uint8Array;
  /** What only this application reads, by a short name such as `cells` or `slides`. */
  readonly own?: Readonly<Record<string, Uint8Array>>;
}

/** The prefix under which Chromium hands a format on as it is. */
const ownType = (name: string) => `web application/x-kestro-${name}`;
const ownName = /^web application\/x-kestro-(.+)$/;

const sizeName = 'picture-size';
const drawingName = 'drawing';
const toJson = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));

/** Nothing for what another program put there under the same name. */
function readSize(bytes: Uint8Array | undefined): PictureSize | undefined {
  try {
    const { width, height } = JSON.parse(new TextDecoder().decode(bytes));
    return width > 0 && height > 0 ? { width: Number(width), height: Number(height) } : undefined;
  } catch {
    return undefined;
  }
}

/** Larger pictures come by themselves. */
const mostInHtml = 8_000_000;

/** Mail and web pages show a picture dot by dot, which is far too large, unless a text says its size. */
async function pictureHtml(picture: Blob, { width, height }: PictureSize): Promise<string | undefined> {
  if (picture.size > mostInHtml) return undefined;
  const bytes = toBase64(new Uint8Array(await picture.arrayBuffer()));
  return `<img src="data:${picture.type};base64,${bytes}" width="${Math.round(width)}" height="${Math.round(height)}">`;
}

/** Until what is being copied is on the clipboard, that still holds something older. */
let copying: Promise<void> | undefined;

/** Whoever reads the clipboard behind this copy waits for it; gives the work back. */
export function followCopy<Copy extends Promise<unknown>>(work: Copy): Copy {
  const copied = Promise.allSettled([copying, work]).then(() => {
    if (copying === copied) copying = undefined;
  });
  copying = copied;
  return work;
}

/** Something newer than what a paste event holds is on its way to the clipboard. */
export const isCopying = (): boolean => copying !== undefined;

export const writeClipboard = (content: ClipboardContent): Promise<void> => followCopy(write(content));

async function write({
  text,
  html,
  picture,
  pictureSize,
  drawing,
  pdf,
  own = {},
}: ClipboardContent): Promise<void> {
  const parts: Record<string, Blob> = {};
  const formats = {
    ...own,
    ...(pictureSize && { [sizeName]: toJson(pictureSize) }),
    ...(drawing && { [drawingName]: drawing }),
  };
  if (text !== undefined) parts['text/plain'] = new Blob([text], { type: 'text/plain' });
  const shown = html ?? (picture && pictureSize && (await pictureHtml(picture, pictureSize)));
  if (shown !== undefined) parts['text/html'] = new Blob([shown], { type: 'text/html' });
  if (picture) parts['image/png'] = picture;
  if (pdf)
    parts['web application/pdf'] = new Blob([pdf as Uint8Array<ArrayBuffer>], { type: 'application/pdf' });
  for (const [name, bytes] of Object.entries(formats))
    parts[ownType(name)] = new Blob([bytes as Uint8Array<ArrayBuffer>], { type: ownType(name).slice(4) });
  await navigator.clipboard.write([new ClipboardItem(parts)]);
  if (pdf) await kestro().request(IPC.offerPdf, pdf);
}

/** Everything on the clipboard that can be used here. A paste event's own data is read first: its HTML is whole. */
export async function readClipboard(event?: ClipboardEvent): Promise<ClipboardContent> {
  const before = copying;
  // The event was made before that was there.
  const pasted = before ? undefined : event?.clipboardData;
  if (before) await before;
  const given = { text: pasted?.getData('text/plain'), html: pasted?.getData('text/html') };
  const files = [...(pasted?.files ?? [])].filter(({ type }) => type.startsWith('image/'));
  const [item] = await navigator.clipboard.read();
  const read = async (type: string) => (item?.types.includes(type) ? item.getType(type) : undefined);
  const own: Record<string, Uint8Array> = {};
  for (const type of item?.types ?? []) {
    const name = ownName.exec(type)?.[1];
    if (name) own[name] = new Uint8Array(await (await item.getType(type)).arrayBuffer());
  }
  const text = given.text || (await (await read('text/plain'))?.text());
  const html = given.html || (await (await read('text/html'))?.text());
  const drawing = own[drawingName] as Uint8Array<ArrayBuffer> | undefined;
  const picture = drawing
    ? new Blob([drawing], { type: 'image/svg+xml' })
    : (files[0] ?? (await read('image/png')));
  const copied = picture || Object.keys(own).length > 0 ? undefined : await copiedPicture(text);
  if (copied) return { picture: copied, own };
  const rtf = html ? undefined : pasted?.getData('text/rtf');
  return {
    ...(text && { text }),
    ...(html && { html }),
    ...(rtf && { rtf }),
    ...(picture && { picture, pictureSize: readSize(own[sizeName]) }),
    ...(files.length > 1 && !drawing && { pictures: files }),
    own,
  };
}

/** A picture's file that was copied in the file manager: the page gets no more of it than its name. */
async function copiedPicture(text = ''): Promise<Blob | undefined> {
  const name = text.trim();
  if (name.includes('\n') || fileTypeOf(name)?.inserted !== 'picture') return undefined;
  const file = await kestro().request(IPC.pastedPictureFile, undefined);
  if (!file || 'error' in file) return undefined;
  return new Blob([file.bytes as Uint8Array<ArrayBuffer>], { type: file.type });
}

export async function readClipboardText(): Promise<string> {
  await copying;
  return (await navigator.clipboard.readText()).replace(/\r\n?/g, '\n');
}
