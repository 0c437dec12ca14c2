// Who made a lock or a temporary file, so that what a dead process left can be told from what a living one uses.
import { createHash, randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { hostname } from 'node:os';

export interface Owner {
  readonly pid: number;
  readonly host: string;
  readonly token: string;
  /** When its process began, where the system tells: numbers of processes are in use again after a restart. */
  readonly begun?: string;
}

const ownHost = hostname();

/** This machine in file names: short, and free of signs that a file system may refuse. */
export const machineMark = createHash('sha256').update(ownHost).digest('hex').slice(0, 8);

/** The text that names a new owner. Two texts are the same owner only when they are equal. */
export function newOwnerRecord(): string {
  return JSON.stringify({ pid: process.pid, host: ownHost, token: randomUUID(), begun: ownBeginning });
}

/** The start of the system, and the time from there; nothing where that can't be told. */
function beginningOf(pid: number): string | undefined {
  try {
    const start = readFileSync('/proc/sys/kernel/random/boot_id', 'utf8').trim();
    // The program's name in brackets may hold anything; the time is the twentieth field behind it.
    const [, fields = ''] = /.*\) (.*)$/s.exec(readFileSync(`/proc/${pid}/stat`, 'utf8')) ?? [];
    const time = fields.split(' ')[19];
    return time && `${start} ${time}`;
  } catch {
    return undefined;
  }
}

const ownBeginning = beginningOf(process.pid);

export function parseOwner(text: string): Owner | undefined {
  try {
    const { pid, host, token, begun } = JSON.parse(text) ?? {};
    const sound =
      Number.isSafeInteger(pid) && pid > 0 && typeof host === 'string' && typeof token === 'string';
    return sound ? { pid, host, token, ...(typeof begun === 'string' && { begun }) } : undefined;
  } catch {
    return undefined;
  }
}

export function isProcessAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

/** True only for an owner of this machine whose process has ended: nothing is known of other machines. */
export function isOwnerGone({ host, pid, begun }: Owner): boolean {
  if (host !== ownHost) return false;
  const now = begun && beginningOf(pid);
  if (now) return now !== begun;
  return pid !== process.pid && !isProcessAlive(pid);
}
