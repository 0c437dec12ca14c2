// How messages travel between a page and the main process: one WebSocket for each page, binary frames, each a
// short JSON head with the byte arrays behind it as they are.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { ActionableError, type PersonalAction, UserFacingError } from '#types/errors.ts';

/**
 * What travels. A page opens the socket that its `PageStart` names and says `hello` first; until then nothing
 * else is read. Channels are those of `IPC`, by their names.
 */
export type Frame =
  | { readonly kind: 'hello'; readonly secret: string }
  /** `id` is the page's own count; the answer or failure of the main process repeats it. */
  | { readonly kind: 'request'; readonly id: number; readonly channel: string; readonly value: unknown }
  | { readonly kind: 'answer'; readonly id: number; readonly value: unknown }
  | { readonly kind: 'failure'; readonly id: number; readonly value: WireError }
  /** From the page; nobody answers. */
  | { readonly kind: 'message'; readonly channel: string; readonly value: unknown }
  /** From the main process. */
  | { readonly kind: 'event'; readonly channel: string; readonly value: unknown }
  /** Either way on a private port, which the main process opened; without a value the port is closed. */
  | { readonly kind: 'port'; readonly port: string; readonly value?: unknown };

/**
 * What a page knows when its first line runs. The bridge's bundle finds it as the constant `pageStart`; no
 * other code of the page sees it.
 */
export interface PageStart {
  readonly window: number;
  readonly socket: string;
  /** Answers synchronous reads: POST a channel's name, get its text. */
  readonly reads: string;
  readonly secret: string;
  /** What the window was opened with, such as its slot or `--kestro-preview-window`. */
  readonly arguments: readonly string[];
  readonly uiLocale: string;
}

/** An error as it crosses; the person-facing ones arrive as what they were. */
export interface WireError {
  readonly name: string;
  readonly message: string;
  readonly action?: PersonalAction;
}

export function wireError(error: unknown): WireError {
  if (error instanceof ActionableError)
    return { name: error.name, message: error.message, action: error.action };
  if (error instanceof UserFacingError) return { name: 'UserFacingError', message: error.message };
  if (error instanceof Error) return { name: error.name, message: error.message };
  return { name: 'Error', message: String(error) };
}

export function errorFromWire(error: WireError): Error {
  if (error.action) return new ActionableError(error.message, error.action);
  if (error.name === 'UserFacingError') return new UserFacingError(error.message);
  return Object.assign(new Error(error.message), { name: error.name });
}

type Numbers =
  Uint8Array | Uint16Array | Uint32Array | Int8Array | Int16Array | Int32Array | Float32Array | Float64Array;
const numberArrays = {
  Uint8Array,
  Uint16Array,
  Uint32Array,
  Int8Array,
  Int16Array,
  Int32Array,
  Float32Array,
  Float64Array,
} as const;
type NumbersName = keyof typeof numberArrays;

/** A value that JSON can't hold: it stands as `null` in the head, and the path leads there. */
type Aside = readonly [path: readonly (string | number)[], kind: NumbersName | 'undefined', bytes: number];

const alignment = 8;
const aligned = (length: number) => Math.ceil(length / alignment) * alignment;

/**
 * Plain records, lists, texts, finite numbers, booleans, `null`, `undefined` and arrays of numbers such as
 * `Uint8Array`, nested as one likes. Anything else is refused, since it would arrive as something else.
 */
export function encodeFrame(frame: Frame): Uint8Array<ArrayBuffer> {
  return joinArrays(framePieces(frame));
}

/** The same in pieces, for a host that sends them one by one: the file of a document isn't copied for its way. */
export function framePieces(frame: Frame): readonly Uint8Array[] {
  const asides: Aside[] = [];
  const arrays: Numbers[] = [];
  const plain = withoutArrays(frame, [], asides, arrays);
  const text = new TextEncoder().encode(JSON.stringify([plain, asides]));
  const head = new Uint8Array(aligned(4 + text.length));
  new DataView(head.buffer).setUint32(0, text.length, true);
  head.set(text, 4);
  const pieces = [head];
  for (const { buffer, byteOffset, byteLength } of arrays) {
    pieces.push(new Uint8Array(buffer as ArrayBuffer, byteOffset, byteLength));
    if (byteLength % alignment !== 0) pieces.push(new Uint8Array(aligned(byteLength) - byteLength));
  }
  return pieces;
}

/** Reads a frame; its byte arrays are views on `bytes`. Throws for anything that `encodeFrame` doesn't write. */
export function decodeFrame(bytes: Uint8Array): Frame {
  const whole = bytes.byteOffset % alignment === 0 ? bytes : bytes.slice();
  const headLength = new DataView(whole.buffer, whole.byteOffset, whole.length).getUint32(0, true);
  if (4 + headLength > whole.length) throw new Error('Damaged message: its head is cut short.');
  const head: unknown = JSON.parse(new TextDecoder().decode(whole.subarray(4, 4 + headLength)));
  if (!Array.isArray(head) || !Array.isArray(head[1])) throw new Error('Damaged message: it has no head.');
  const root = { frame: head[0] };
  let at = aligned(4 + headLength);
  for (const [path, kind, length] of head[1] as Aside[]) {
    putBack(root, path, kind === 'undefined' ? undefined : numbersAt(whole, at, kind, length));
    at += aligned(length);
  }
  return root.frame as Frame;
}

/** `path` is one list for the whole walk: a message may hold millions of values. */
function withoutArrays(
  value: unknown,
  path: (string | number)[],
  asides: Aside[],
  arrays: Numbers[],
): unknown {
  if (typeof value === 'number' && !Number.isFinite(value))
    throw new TypeError(`Only finite numbers travel between page and main process (at ${path.join('.')}).`);
  if (typeof value === 'bigint' || typeof value === 'function' || typeof value === 'symbol') refuse(path);
  if (typeof value !== 'object' || value === null) return value;
  if (ArrayBuffer.isView(value)) {
    const kind = value.constructor.name === 'Buffer' ? 'Uint8Array' : value.constructor.name;
    if (!Object.hasOwn(numberArrays, kind)) refuse(path);
    asides.push([[...path], kind as NumbersName, value.byteLength]);
    arrays.push(value as Numbers);
    return null;
  }
  if (Array.isArray(value)) return listWithoutArrays(value, path, asides, arrays);
  const prototype = Object.getPrototypeOf(value);
  // A record from another realm has another `Object.prototype`, whose own prototype is null all the same.
  if (prototype !== null && Object.getPrototypeOf(prototype) !== null) refuse(path);
  let copy: Record<string, unknown> | undefined;
  for (const [key, member] of Object.entries(value)) {
    path.push(key);
    const plain = withoutArrays(member, path, asides, arrays);
    path.pop();
    if (plain === member) continue;
    copy ??= { ...value };
    copy[key] = plain;
  }
  return copy ?? value;
}

function listWithoutArrays(
  list: readonly unknown[],
  path: (string | number)[],
  asides: Aside[],
  arrays: Numbers[],
): readonly unknown[] {
  let copy: unknown[] | undefined;
  for (let index = 0; index < list.length; index++) {
    const member = list[index];
    path.push(index);
    if (member === undefined) asides.push([[...path], 'undefined', 0]);
    const plain = withoutArrays(member, path, asides, arrays);
    path.pop();
    if (plain === member) continue;
    copy ??= [...list];
    copy[index] = plain;
  }
  return copy ?? list;
}

function refuse(path: readonly (string | number)[]): never {
  throw new TypeError(`Only plain data travels between page and main process (at ${path.join('.')}).`);
}

function numbersAt(bytes: Uint8Array, at: number, kind: NumbersName, length: number): Numbers {
  const Kind = Object.hasOwn(numberArrays, kind) ? numberArrays[kind] : undefined;
  if (!Kind || !Number.isSafeInteger(length) || length < 0 || at + length > bytes.length)
    throw new Error('Damaged message: a byte array is cut short.');
  return new Kind(bytes.buffer as ArrayBuffer, bytes.byteOffset + at, length / Kind.BYTES_PER_ELEMENT);
}

/** Only replaces a `null` that stands in the frame itself, so that no sender reaches anything else. */
function putBack(root: { frame: unknown }, path: readonly (string | number)[], value: unknown): void {
  let place: unknown = root;
  let key: string | number = 'frame';
  for (const next of path) {
    place = member(place, key);
    key = next;
  }
  if (member(place, key) !== null) throw new Error('Damaged message: a byte array has no place.');
  (place as Record<string | number, unknown>)[key] = value;
}

function member(place: unknown, key: string | number): unknown {
  if (typeof place !== 'object' || place === null || !Object.hasOwn(place, key))
    throw new Error('Damaged message: a byte array has no place.');
  return (place as Record<string | number, unknown>)[key];
}
