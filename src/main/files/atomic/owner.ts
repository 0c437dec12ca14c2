// Who made a lock or a temporary file, so that what a dead process left can be told from what a living one uses.
import { createHash, randomUUID } from 'node:crypto';
import { hostname } from 'node:os';

export interface Owner {
  readonly pid: number;
  readonly host: string;
  readonly token: string;
}

const ownHost = hostname();

/** This machine in file names: short, and free of signs that a file system may refuse. */
export const machineMark = createHash('sha256').update(ownHost).digest('hex').slice(0, 8);

/** The text that names a new owner. Two texts are the same owner only when they are equal. */
export function newOwnerRecord(): string {
  return JSON.stringify({ pid: process.pid, host: ownHost, token: randomUUID() });
}

export function parseOwner(text: string): Owner | undefined {
  try {
    const { pid, host, token } = JSON.parse(text) ?? {};
    const sound =
      Number.isSafeInteger(pid) && pid > 0 && typeof host === 'string' && typeof token === 'string';
    return sound ? { pid, host, token } : undefined;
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
export function isOwnerGone(owner: Owner): boolean {
  return owner.host === ownHost && owner.pid !== process.pid && !isProcessAlive(owner.pid);
}
