// Answers a file from disk in pieces, with the type that its name tells, and ranges for media.
import { open, stat } from 'node:fs/promises';
import { extname } from 'node:path';
import type { SchemeAnswer, SchemeRequest } from '#shell/shell.ts';

const types: Readonly<Record<string, string>> = {
  '.aac': 'audio/aac',
  '.aiff': 'audio/aiff',
  '.avi': 'video/x-msvideo',
  '.css': 'text/css; charset=utf-8',
  '.flac': 'audio/flac',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.m4a': 'audio/mp4',
  '.m4v': 'video/mp4',
  '.mkv': 'video/x-matroska',
  '.mov': 'video/quicktime',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.mpeg': 'video/mpeg',
  '.mpg': 'video/mpeg',
  '.ogg': 'audio/ogg',
  '.opus': 'audio/ogg',
  '.otf': 'font/otf',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.vtt': 'text/vtt; charset=utf-8',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webm': 'video/webm',
  '.webp': 'image/webp',
  '.wma': 'audio/x-ms-wma',
  '.wmv': 'video/x-ms-wmv',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

/** The type that a file's name tells. */
export const typeOfFile = (path: string): string =>
  types[extname(path).toLowerCase()] ?? 'application/octet-stream';

/** Fails where the file can't be read; a range outside the file is answered with status 416. */
export async function fileAnswer(path: string, request?: SchemeRequest): Promise<SchemeAnswer> {
  const file = await stat(path);
  if (!file.isFile()) throw new Error(`${path} is no file.`);
  const opened = async (): Promise<ContentReader> => {
    const handle = await open(path);
    const read = async (into: Uint8Array, at: number) =>
      (await handle.read(into, 0, into.length, at)).bytesRead;
    return { read, close: () => handle.close() };
  };
  return rangeAnswer({ size: file.size, type: typeOfFile(path), open: opened }, request);
}

/** Something long of which players ask for pieces. */
export interface LongContent {
  readonly size: number;
  readonly type: string;
  open(): Promise<ContentReader>;
}

export interface ContentReader {
  /** Answers how many bytes were read; none where the content ends. */
  read(into: Uint8Array, at: number): Promise<number>;
  close(): Promise<void>;
}

/** The piece that was asked for, or the whole. */
export function rangeAnswer(content: LongContent, request?: SchemeRequest): SchemeAnswer {
  const { size, type } = content;
  const headers = { 'Content-Type': type, 'Accept-Ranges': 'bytes' };
  const range = rangeOf(request?.headers.range, size);
  if (range === 'outside')
    return { status: 416, headers: { ...headers, 'Content-Range': `bytes */${size}` } };
  const { start, end } = range ?? { start: 0, end: size - 1 };
  const length = { ...headers, 'Content-Length': String(end - start + 1) };
  const body = request?.method === 'HEAD' || size === 0 ? undefined : streamOf(content, start, end);
  if (!range) return { status: 200, headers: length, body };
  return { status: 206, headers: { ...length, 'Content-Range': `bytes ${start}-${end}/${size}` }, body };
}

const pieceLength = 512 * 1024;

/** Fills the memory that its reader hands over: a film that plays for hours leaves no garbage. */
function streamOf(content: LongContent, start: number, end: number): ReadableStream<Uint8Array> {
  const opened = content.open();
  let at = start;
  const fill = async (memory: Uint8Array) => {
    const reader = await opened;
    const wanted = memory.subarray(0, end + 1 - at);
    let count = 0;
    try {
      if (wanted.length > 0) count = await reader.read(wanted, at);
      if (wanted.length > 0 && count === 0) throw new Error('The content is shorter than it was.');
    } finally {
      if (count === 0) await reader.close();
    }
    at += count;
    return count;
  };
  return new ReadableStream({
    type: 'bytes',
    autoAllocateChunkSize: pieceLength,
    start: async () => void (await opened),
    async pull(controller) {
      const asked = controller.byobRequest as ReadableStreamBYOBRequest;
      const count = await fill(asked.view as Uint8Array);
      if (count === 0) controller.close();
      asked.respond(count);
    },
    cancel: async () => (await opened).close(),
  });
}

/** A single range; several at once are answered with the whole file, as the protocol allows. */
function rangeOf(header: string | undefined, size: number) {
  const asked = /^bytes=(\d*)-(\d*)$/.exec(header ?? '');
  if (!asked || (!asked[1] && !asked[2])) return undefined;
  const start = asked[1] ? Number(asked[1]) : Math.max(0, size - Number(asked[2]));
  const end = asked[1] && asked[2] ? Math.min(Number(asked[2]), size - 1) : size - 1;
  return start <= end ? { start, end } : 'outside';
}
