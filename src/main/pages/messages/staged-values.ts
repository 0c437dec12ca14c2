// Puts staged values back into the message that they were taken from. The page's list is never trusted: each
// path must lead through the message's own entries to a null.
import {
  isUnsafeKey,
  JSON_BASE_DEPTH,
  JSON_MAX_BYTES,
  JSON_MAX_DEPTH,
  JSON_MAX_NODES,
  MAX_STAGED_VALUES,
  type StagedValue,
} from '#shared/payload.ts';

const invalid = () => new Error('Invalid staged values.');

/** Fills the shell in place; `staged` and `bytes` must fit it exactly. */
export function restoreValues(shell: unknown, staged: unknown, bytes: Uint8Array): void {
  if (!Array.isArray(staged) || staged.length > MAX_STAGED_VALUES) throw invalid();
  const decoder = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true });
  let at = 0;
  for (const entry of staged as readonly unknown[]) {
    if (!isStagedValue(entry) || at + entry.length > bytes.length) throw invalid();
    const owner = ownerOf(shell, entry.path);
    const part = bytes.subarray(at, at + entry.length);
    owner[entry.path.at(-1)!] = stagedContent(entry, part, decoder);
    at += entry.length;
  }
  if (at !== bytes.length) throw invalid();
}

function isStagedValue(entry: unknown): entry is StagedValue {
  const { path, kind, length } = (entry ?? {}) as Partial<StagedValue>;
  return (
    Array.isArray(path) &&
    path.length >= 1 &&
    path.length <= 32 &&
    path.every(key => typeof key === 'string' || Number.isSafeInteger(key)) &&
    ['string', 'bytes', 'json'].includes(kind as string) &&
    Number.isSafeInteger(length) &&
    (length as number) >= 0
  );
}

function ownerOf(shell: unknown, path: StagedValue['path']): Record<string | number, unknown> {
  let place = shell;
  for (const key of path.slice(0, -1)) place = ownMember(place, key);
  if (ownMember(place, path.at(-1)!) !== null) throw invalid();
  return place as Record<string | number, unknown>;
}

function ownMember(place: unknown, key: string | number): unknown {
  if (typeof place !== 'object' || place === null || !Object.hasOwn(place, key)) throw invalid();
  return (place as Record<string | number, unknown>)[key];
}

function stagedContent({ kind, path }: StagedValue, part: Uint8Array, decoder: TextDecoder): unknown {
  if (kind === 'bytes') return part;
  if (kind === 'json') return parseStagedJson(part, decoder, path.length);
  try {
    return decoder.decode(part);
  } catch {
    throw invalid();
  }
}

/** One value that was staged as JSON, `at` levels below the shell's root, held to the rules of a message. */
function parseStagedJson(part: Uint8Array, decoder: TextDecoder, at: number): unknown {
  if (part.length > JSON_MAX_BYTES) throw invalid();
  let nodes = 0;
  const check = (value: unknown, depth: number): void => {
    if (++nodes > JSON_MAX_NODES || depth > JSON_MAX_DEPTH) throw invalid();
    if (typeof value === 'number' && !Number.isFinite(value)) throw invalid();
    if (typeof value !== 'object' || value === null) return;
    if (Array.isArray(value)) for (const member of value) check(member, depth + 1);
    else
      for (const [key, member] of Object.entries(value)) {
        if (isUnsafeKey(key)) throw invalid();
        check(member, depth + 1);
      }
  };
  let value: unknown;
  try {
    value = JSON.parse(decoder.decode(part));
  } catch {
    throw invalid();
  }
  check(value, JSON_BASE_DEPTH + at);
  return value;
}
