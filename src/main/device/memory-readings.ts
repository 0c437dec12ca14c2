// How much memory is free, as the system and the limits on this process tell.
import { readFileSync } from 'node:fs';
import { freemem, totalmem } from 'node:os';
import { join } from 'node:path';
import { megabyte } from './measure.ts';

/** In KB; a system that doesn't report a value leaves it out. */
export interface SystemMemory {
  readonly total?: number;
  readonly free?: number;
  readonly available?: number;
  readonly fileBacked?: number;
}

const counts = (value: number | undefined): value is number =>
  value !== undefined && Number.isFinite(value) && value >= 0;

/** Free memory with what the system gives back at once, never more than there is. */
export function systemAvailableMemoryMb({ total, free, available, fileBacked }: SystemMemory): number {
  const unused = counts(free) ? free : 0;
  const usable = counts(available) ? available : unused + (counts(fileBacked) ? fileBacked : 0);
  return Math.min(counts(total) ? total : unused, usable) / 1024;
}

type ReadText = (path: string) => string;
const readText: ReadText = path => readFileSync(path, 'utf8');

export function systemMemory(read: ReadText = readText): SystemMemory {
  const own = { total: totalmem() / 1024, free: freemem() / 1024 };
  if (process.platform !== 'linux') return own;
  try {
    const available = /^MemAvailable:\s+(\d+) kB$/m.exec(read('/proc/meminfo'))?.[1];
    return available ? { ...own, available: Number(available) } : own;
  } catch {
    return own;
  }
}

const controlGroups = '/sys/fs/cgroup';

/**
 * Reads the memory in MB that is left under the limits of the own control group and of all above it; nothing
 * where no limit is set. The reader may throw when a group is gone.
 */
export function cgroupMemoryReader(read: ReadText = readText): (() => number) | undefined {
  try {
    const own = /^0::(.*)$/m.exec(read('/proc/self/cgroup'))?.[1];
    if (own === undefined) return undefined;
    const limited = foldersUpFrom(join(controlGroups, own)).flatMap(folder => {
      const limit = limitOf(folder, read);
      return limit === undefined ? [] : [{ folder, limit }];
    });
    if (limited.length === 0) return undefined;
    return () => Math.min(...limited.map(({ folder, limit }) => headroom(folder, limit, read))) / megabyte;
  } catch {
    return undefined;
  }
}

function foldersUpFrom(folder: string): readonly string[] {
  if (folder.length <= controlGroups.length) return [controlGroups];
  return [folder, ...foldersUpFrom(join(folder, '..'))];
}

/** "max" is no limit; the topmost group has no such file at all. */
function limitOf(folder: string, read: ReadText): number | undefined {
  try {
    const limit = Number(read(join(folder, 'memory.max')));
    return Number.isFinite(limit) && limit > 0 ? limit : undefined;
  } catch {
    return undefined;
  }
}

function headroom(folder: string, limit: number, read: ReadText): number {
  const current = Number(read(join(folder, 'memory.current')));
  return Math.max(0, limit - current + reclaimableFileCache(read, folder, current));
}

/** Clean pages of files that nobody uses now: the system takes them back before it refuses memory. */
function reclaimableFileCache(read: ReadText, folder: string, current: number): number {
  try {
    const stat = new Map(
      read(join(folder, 'memory.stat'))
        .split('\n')
        .map(line => line.split(' '))
        .map(([key, value]) => [key, Number(value)]),
    );
    const [inactive, dirty, writeback] = ['inactive_file', 'file_dirty', 'file_writeback'].map(key =>
      stat.get(key),
    );
    const usable = [inactive, dirty, writeback].every(value => Number.isSafeInteger(value) && value! >= 0);
    return usable ? Math.max(0, Math.min(current, inactive!) - dirty! - writeback!) : 0;
  } catch {
    return 0;
  }
}

export interface ProcessMetric {
  readonly id: number;
  readonly workingSetKb: number;
}

/** The application's processes together in MB. On Linux, memory that they share counts once. */
export function processTreeMemoryMb(
  processes: readonly ProcessMetric[],
  readPss: ReadText | undefined = process.platform === 'linux' ? readText : undefined,
): number {
  const sum = (sizes: readonly number[]) => sizes.reduce((total, size) => total + size, 0) / 1024;
  const workingSets = () => sum(processes.map(({ workingSetKb }) => workingSetKb));
  if (!readPss) return workingSets();
  try {
    return sum(processes.map(({ id }) => proportionalSetKb(readPss(`/proc/${id}/smaps_rollup`))));
  } catch {
    return workingSets();
  }
}

function proportionalSetKb(rollup: string): number {
  const size = /^Pss:\s+(\d+) kB$/m.exec(rollup)?.[1];
  if (!size) throw new Error('No process PSS sample');
  return Number(size);
}
