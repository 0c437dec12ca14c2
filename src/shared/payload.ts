// What one message between a page and the main process may hold, and how both ends count it.
import type { PartialFile } from '#core/zip/distant-data.ts';

/** Bytes in one message, texts counted at two for each UTF-16 unit. */
export const MAX_IPC_PAYLOAD_BYTES = 64 * 1024 * 1024;
export const MAX_IPC_PAYLOAD_NODES = 2_000_000;
export const MAX_IPC_PAYLOAD_DEPTH = 32;

/** Larger byte arrays go ahead as an upload, in chunks of this size. */
export const SAVE_CHUNK_BYTES = 4 * 1024 * 1024;
export const MAX_UPLOAD_BYTES = 512 * 1024 * 1024;

/** A message that is staged holds at most this many values itself. */
export const STAGED_MAX_NODES = 50_000;
/** What a staged value still costs the message: its null, and the entry that tells where it belongs. */
export const STAGED_ENTRY_NODES = 8;
/** The first threshold from which a text or byte array is staged. */
export const STAGED_VALUE_MIN_BYTES = 64 * 1024;
export const MAX_STAGED_VALUES = 250_000;

/** A value staged as JSON is held to what a message may hold. */
export const JSON_MAX_BYTES = MAX_IPC_PAYLOAD_BYTES;
export const JSON_MAX_NODES = MAX_IPC_PAYLOAD_NODES;
export const JSON_MAX_DEPTH = MAX_IPC_PAYLOAD_DEPTH;
/** Where the staged shell stands in its message: the arguments, then the request. */
export const JSON_BASE_DEPTH = 2;

/** One chunk of an upload; `offset` counts in the whole payload of `total` bytes. */
export interface UploadChunk {
  readonly docId: string;
  readonly upload: string;
  readonly offset: number;
  readonly total: number;
  readonly chunk: Uint8Array;
}

/** A stored part of a package: its checksum, its size, and the size of its data in the file. */
export type StoredPart = readonly [crc: number, size: number, dataBytes: number];

/** Where a package has parts that the main process holds: what is sent is the rest. */
export type LeftOut = Omit<PartialFile, 'rest'>;

export type ValuePath = readonly (string | number)[];

/** Values that went ahead of a message, whose places in it hold null; their bytes lie end to end in the upload. */
export interface StagedValues {
  readonly values: readonly StagedValue[];
  readonly upload: string;
}

export interface StagedValue {
  readonly path: ValuePath;
  readonly kind: 'string' | 'bytes' | 'json';
  readonly length: number;
}

/** A question that is too large for one message: what was taken out of `shell`, its one entry, went ahead. */
export interface CarriedQuestion {
  readonly isCarried: typeof carriedMark;
  readonly shell: readonly unknown[];
  readonly values: readonly StagedValue[];
  readonly upload: string;
}

export const carriedMark = 'kestro:carried';

export const isCarriedQuestion = (question: unknown): question is CarriedQuestion =>
  (question as Partial<CarriedQuestion> | null | undefined)?.isCarried === carriedMark;

/** Keys that could reach an object's prototype; no message may hold them. */
export function isUnsafeKey(key: string): boolean {
  return key === '__proto__' || key === 'prototype' || key === 'constructor';
}

/** The bytes that a value counts in a message. */
export function payloadBytes(value: unknown): number {
  if (typeof value === 'string') return value.length * 2;
  if (value instanceof Uint8Array) return value.length;
  if (typeof value !== 'object' || value === null) return 0;
  if (Array.isArray(value)) return value.reduce((bytes: number, member) => bytes + payloadBytes(member), 0);
  let bytes = 0;
  for (const [key, member] of Object.entries(value)) bytes += key.length * 2 + payloadBytes(member);
  return bytes;
}

/** How many values there are, itself included; infinite once there are more than `limit`. */
export function countValues(value: unknown, limit: number): number {
  let count = 0;
  const visit = (member: unknown): boolean => {
    if (++count > limit) return false;
    if (typeof member !== 'object' || member === null || member instanceof Uint8Array) return true;
    return Object.values(member).every(visit);
  };
  return visit(value) ? count : Number.POSITIVE_INFINITY;
}
