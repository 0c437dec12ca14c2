// The password to modify, of which files of all three kinds keep a hash: who doesn't know it only looks at the document.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { attribute, attributeName, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder, removeChildren } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, tagPrefix } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { digestFor } from '#core/password-hash/digests.ts';
import { iteratedPasswordHashAsync } from '#core/password-hash/iterated.ts';
import { legacyPasswordHash } from '#core/password-hash/legacy.ts';
import { wordPasswordText } from '#core/password-hash/word.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import type { OfficeKind } from '#types/office-kind.ts';

/** What a file keeps of the password, as its attributes without prefix. */
export type ModifyVerifier = Readonly<Record<string, string>>;

interface Keeping {
  readonly element: string;
  /** What the hash is made of. */
  readonly text: (password: string) => string;
  /** The names of its attributes; strict files, and those of younger programs, use the second. */
  readonly hash: readonly string[];
  readonly salt: readonly string[];
  readonly rounds: readonly string[];
  /** What else a new one says. */
  readonly written: ModifyVerifier;
}

const sha512 = {
  cryptProviderType: 'rsaAES',
  cryptAlgorithmClass: 'hash',
  cryptAlgorithmType: 'typeAny',
  cryptAlgorithmSid: '14',
};

const keepings: Readonly<Record<OfficeKind, Keeping>> = {
  docx: {
    element: 'writeProtection',
    text: wordPasswordText,
    hash: ['hash', 'hashValue'],
    salt: ['salt', 'saltValue'],
    rounds: ['cryptSpinCount', 'spinCount'],
    written: sha512,
  },
  xlsx: {
    element: 'fileSharing',
    text: password => password,
    hash: ['hashValue'],
    salt: ['saltValue'],
    rounds: ['spinCount'],
    written: { algorithmName: 'SHA-512' },
  },
  pptx: {
    element: 'modifyVerifier',
    text: password => password,
    hash: ['hashData'],
    salt: ['saltData'],
    rounds: ['spinCount'],
    written: sha512,
  },
};

const newRounds = 100_000;
/** More would only keep people waiting. */
const mostRounds = 10_000_000;

/**
 * What a package keeps of a password to modify; nothing when there is none. One that can't be checked counts for workbooks
 * alone: no password is the right one then.
 */
export function modifyVerifier(bytes: FileContent, kind: OfficeKind): ModifyVerifier | undefined {
  const parts = new StagedParts(new OfficePackage(bytes, undefined, { keepBytes: true }));
  const part = partOf(parts, kind);
  const element = part && first(readableRoot(parts, part), keepings[kind].element);
  if (!element) return undefined;
  const names = [...ownAttributes(kind)].filter(name => attribute(element, name) !== undefined);
  const verifier = Object.fromEntries(names.map(name => [name, attribute(element, name)!]));
  const isKept = kind === 'xlsx' && verifier.hashValue !== undefined;
  return isKept || check(verifier, kind) ? verifier : undefined;
}

/** Nothing for a damaged part: whoever shows the document says what is wrong with it. */
function readableRoot(parts: StagedParts, part: string): LosslessNode | undefined {
  try {
    return first(parts.read(part));
  } catch (error) {
    console.warn('[open] the password to modify can’t be read', error);
    return undefined;
  }
}

export const isModifyPassword = (
  verifier: ModifyVerifier,
  kind: OfficeKind,
  password: string,
): Promise<boolean> => check(verifier, kind)?.(password) ?? Promise.resolve(false);

export async function newModifyVerifier(kind: OfficeKind, password: string): Promise<ModifyVerifier> {
  const { text, hash, salt, rounds, written } = keepings[kind];
  const grains = crypto.getRandomValues(new Uint8Array(16));
  const made = await iteratedPasswordHashAsync(text(password), grains, newRounds);
  return {
    ...written,
    [rounds[0]!]: String(newRounds),
    [salt[0]!]: toBase64(grains),
    [hash[0]!]: toBase64(made),
  };
}

/** The package with another password to modify, or without one; what else its element says stays. */
export function withModifyVerifier(
  bytes: FileContent,
  kind: OfficeKind,
  verifier: ModifyVerifier | undefined,
): FileContent {
  const pkg = new OfficePackage(bytes, undefined, { keepBytes: true });
  const parts = new StagedParts(pkg);
  const part = partOf(parts, kind) ?? (verifier && newSettings(parts));
  const root = part && first(parts.write(part));
  if (!root) return bytes;
  setVerifier(root, kind, verifier);
  return changedPackage(pkg, parts).toBytesView();
}

/** Word documents keep it among their settings. */
function partOf(parts: StagedParts, kind: OfficeKind): string | undefined {
  const main = parts.related('', 'officeDocument');
  return main && kind === 'docx' ? parts.related(main, 'settings') : main;
}

function newSettings(parts: StagedParts): string {
  const part = parts.add(
    'word/settings.xml',
    '<w:settings xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"/>',
    'application/vnd.openxmlformats-officedocument.wordprocessingml.settings+xml',
  );
  const main = parts.related('', 'officeDocument')!;
  parts.relate(main, 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/settings', part);
  return part;
}

function setVerifier(root: LosslessNode, kind: OfficeKind, verifier: ModifyVerifier | undefined): void {
  const { element: name } = keepings[kind];
  const prefix = tagPrefix(root);
  const old = first(root, name);
  const element = old ?? create(`${prefix}${name}`);
  for (const own of ownAttributes(kind)) {
    const qualified = attributeName(element, own);
    if (qualified) removeAttribute(element, qualified);
  }
  // Only Word's attributes have a prefix.
  for (const [own, value] of Object.entries(verifier ?? {}))
    setAttribute(element, kind === 'docx' ? prefix + own : own, value);
  if (!/\s/.test(element.open)) removeChildren(root, name);
  else if (!old) insertInOrder(root, element);
}

const ownAttributes = (kind: OfficeKind): ReadonlySet<string> => {
  const { hash, salt, rounds } = keepings[kind];
  const algorithm = [...Object.keys(sha512), 'cryptProvider', 'algorithmName', 'reservationPassword'];
  return new Set([...algorithm, ...hash, ...salt, ...rounds]);
};

const algorithms: Readonly<Record<string, string>> = {
  4: 'SHA-1',
  12: 'SHA-256',
  13: 'SHA-384',
  14: 'SHA-512',
};

/** How a password is compared with a verifier. */
function check(
  verifier: ModifyVerifier,
  kind: OfficeKind,
): ((password: string) => Promise<boolean>) | undefined {
  const { reservationPassword, cryptAlgorithmSid: sid, algorithmName } = verifier;
  const keeping = keepings[kind];
  const read = (names: readonly string[]) => names.map(name => verifier[name]).find(Boolean);
  const [hash, salt = '', rounds = '0'] = [read(keeping.hash), read(keeping.salt), read(keeping.rounds)];
  if (!hash) {
    const short = reservationPassword?.toUpperCase().padStart(4, '0');
    return short ? async password => legacyPasswordHash(password) === short : undefined;
  }
  // Older programs wrote the short key itself.
  if (kind === 'docx' && /^[\dA-F]{8}$/i.test(hash) && !salt)
    return async password => wordPasswordText(password) === hash.toUpperCase();
  const algorithm = algorithmName ?? algorithms[sid ?? ''] ?? '';
  const isPossible = /^\d+$/.test(rounds) && Number(rounds) <= mostRounds && digestFor(algorithm);
  if (!isPossible || (kind === 'pptx' && (sid !== '14' || !salt))) return undefined;
  return async password => {
    const made = await iteratedPasswordHashAsync(
      keeping.text(password),
      fromBase64(salt),
      Number(rounds),
      algorithm,
    );
    return toBase64(made) === hash.trim();
  };
}
