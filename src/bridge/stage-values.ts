// Splits a list of edit operations that is too large or too complex for one message into a shell, which still
// fits, and the bytes of the values that were taken out of it.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import {
  countValues,
  JSON_MAX_BYTES,
  JSON_MAX_NODES,
  MAX_IPC_PAYLOAD_NODES,
  payloadBytes,
  SAVE_CHUNK_BYTES,
  STAGED_ENTRY_NODES,
  STAGED_MAX_NODES,
  STAGED_VALUE_MIN_BYTES,
  type StagedValue,
  type ValuePath,
} from '#shared/payload.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface PageJson {
  readonly index: number;
  readonly json: string;
}

export interface Staged {
  readonly shell: readonly unknown[];
  readonly values: readonly StagedValue[];
  readonly bytes: Uint8Array;
}

/** Below this nothing is gained by taking a value out. */
const leastThreshold = 1024;

const utf8 = new TextEncoder();

/** Nothing when the operations fit in one message as they are. */
export function stageOperations(
  operations: readonly unknown[],
  operationsJson: readonly PageJson[] = [],
): Staged | undefined {
  const encoded = encodedByPage(operations, operationsJson);
  const complex = complexItems(operations);
  if (complex.size === 0 && encoded.size === 0 && payloadBytes(operations) <= SAVE_CHUNK_BYTES)
    return undefined;
  for (const index of complex) encoded.set(index, utf8.encode(operationJson(operations[index])));
  const staged = stageWithin(operations, SAVE_CHUNK_BYTES, encoded);
  if (staged.values.length === 0) return undefined;
  const limit = MAX_IPC_PAYLOAD_NODES - 1000;
  if (countValues([staged.shell, staged.values], limit) > limit) throw tooLarge();
  return staged;
}

const tooLarge = () => new UserFacingError(tr('These edits are too large to send at once.'));

function encodedByPage(operations: readonly unknown[], list: readonly PageJson[]): Map<number, Uint8Array> {
  const encoded = new Map<number, Uint8Array>();
  for (const { index, json } of list) {
    const names = Number.isSafeInteger(index) && index in operations && operations[index] === null;
    if (!names || typeof json !== 'string') throw new Error('Invalid operations to save.');
    encoded.set(index, utf8.encode(json));
  }
  return encoded;
}

/** The operations to stage whole, so that the message itself holds few enough values; the largest go first. */
function complexItems(operations: readonly unknown[]): ReadonlySet<number> {
  const chosen = new Set<number>();
  if (countValues(operations, STAGED_MAX_NODES) <= STAGED_MAX_NODES) return chosen;
  const counts = operations.map(operation => countValues(operation, JSON_MAX_NODES));
  let total = counts.filter(Number.isFinite).reduce((sum, count) => sum + count, 1);
  const candidates = operations
    .map((operation, index) => ({ operation, index, count: counts[index] }))
    .filter(({ operation, count }) => typeof operation === 'object' && operation && Number.isFinite(count))
    .filter(({ count }) => count > STAGED_ENTRY_NODES)
    .sort((a, b) => b.count - a.count);
  for (const { operation, index, count } of candidates) {
    if (total <= STAGED_MAX_NODES) break;
    if (jsonBytesBound(operation, JSON_MAX_BYTES) > JSON_MAX_BYTES) continue;
    chosen.add(index);
    total -= count - STAGED_ENTRY_NODES;
  }
  return chosen;
}

/** No less than the UTF-8 size of the value's JSON, infinite where bytes have none; stops once over the limit. */
function jsonBytesBound(value: unknown, limit: number): number {
  if (value instanceof Uint8Array) return Number.POSITIVE_INFINITY;
  if (typeof value === 'string') return value.length * 3 + 3;
  if (typeof value !== 'object' || value === null) return 24;
  let bytes = 2;
  for (const [key, member] of Object.entries(value)) {
    if (bytes > limit) break;
    bytes += key.length * 3 + 4 + jsonBytesBound(member, limit - bytes);
  }
  return bytes;
}

/** Counts in a walk of its own: a replacer would make the JSON of large text boxes several times slower. */
function operationJson(operation: unknown): string {
  let count = 0;
  const check = (value: unknown): void => {
    if (++count > JSON_MAX_NODES) throw tooLarge();
    if (typeof value === 'number' && !Number.isFinite(value)) throw new TypeError('Invalid IPC number.');
    if (typeof value === 'object' && value !== null) for (const member of Object.values(value)) check(member);
  };
  check(operation);
  return JSON.stringify(operation);
}

/** Takes out ever smaller values until the rest fits. */
function stageWithin(
  operations: readonly unknown[],
  maxBytes: number,
  encoded: ReadonlyMap<number, Uint8Array>,
): Staged {
  for (let threshold = STAGED_VALUE_MIN_BYTES; ; threshold /= 2) {
    const staged = stageFrom(operations, threshold, encoded);
    const fits = payloadBytes([staged.shell, staged.values]) <= maxBytes;
    if (fits || threshold / 2 < leastThreshold) return staged;
  }
}

function stageFrom(
  operations: readonly unknown[],
  threshold: number,
  encoded: ReadonlyMap<number, Uint8Array>,
): Staged {
  const values: StagedValue[] = [];
  const parts: Uint8Array[] = [];
  const take = (path: ValuePath, kind: StagedValue['kind'], bytes: Uint8Array) => {
    values.push({ path, kind, length: bytes.length });
    parts.push(bytes);
    return null;
  };
  const shellOf = (value: unknown, path: ValuePath): unknown => {
    if (typeof value === 'string')
      return value.length * 2 >= threshold ? take(path, 'string', utf8.encode(value)) : value;
    if (value instanceof Uint8Array) return value.length >= threshold ? take(path, 'bytes', value) : value;
    if (typeof value !== 'object' || value === null) return value;
    if (Array.isArray(value)) return value.map((member, index) => shellOf(member, [...path, index]));
    return Object.fromEntries(
      Object.entries(value).map(([key, member]) => [key, shellOf(member, [...path, key])]),
    );
  };
  const shell = operations.map((operation, index) => {
    const json = encoded.get(index);
    return json ? take([index], 'json', json) : shellOf(operation, [index]);
  });
  return { shell, values, bytes: joinArrays(parts) };
}
