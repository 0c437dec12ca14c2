// The names of the files that the writer makes beside a destination. The sweep knows them again by these patterns.
import { createHash, randomUUID } from 'node:crypto';
import { basename, dirname, join } from 'node:path';
import { machineMark } from './owner.ts';

type Purpose = 'new' | 'old' | 'owner';

const ownedName = (purpose: Purpose) =>
  `.kestro-${purpose}-${machineMark}-${process.pid}-${randomUUID()}${purpose === 'owner' ? '' : '.tmp'}`;

/** Where the new bytes of `target` are written, in its own folder so that a rename can put them in place. */
export const temporaryPath = (target: string) => join(dirname(target), ownedName('new'));
export const backupPath = (target: string) => join(dirname(target), ownedName('old'));
export const ownerPath = (target: string) => join(dirname(target), ownedName('owner'));

/** One lock for each destination; names that differ in letter case or in how accents are written share it. */
export function lockPath(target: string): string {
  const name = basename(target).normalize('NFC').toLowerCase();
  return join(
    dirname(target),
    `.kestro-lock-${createHash('sha256').update(name).digest('hex').slice(0, 24)}`,
  );
}

const owned = /^\.kestro-(?:new|old|owner)-([0-9a-f]{8})-(\d+)-[0-9a-f-]{36}(?:\.tmp)?$/;
const plain = /^\.kestro-(?:clock-[0-9a-f-]{36}|.*\.tmp)$/;

export const isLockName = (name: string) => /^\.kestro-lock-[0-9a-f]{24}$/.test(name);
export const isOwnerName = (name: string) => /^\.kestro-owner-[0-9a-f]{8}-\d+-[0-9a-f-]{36}$/.test(name);

/** What a file's name tells of the writer that made it; nothing for any other file. */
export function temporaryFileOf(
  name: string,
): { readonly machine?: string; readonly pid?: number } | undefined {
  const match = owned.exec(name);
  if (match) return { machine: match[1]!, pid: Number(match[2]) };
  return plain.test(name) ? {} : undefined;
}
