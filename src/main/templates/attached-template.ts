// The template that a Word document remembers: where it lies on this machine, and its new version when the person keeps
// a piece in it. The document names it, so anything could stand there: only own files that are Word templates count.
import { lstat } from 'node:fs/promises';
import { isAbsolute, win32 } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { isOnShare } from '#main/files/on-share.ts';

/** The largest template that pieces are kept in. */
export const attachedTemplateLimit = 64 * 1024 * 1024;

const zipSignature = [0x50, 0x4b, 0x03, 0x04];
const drivePath = /^[\\/]?([A-Za-z]:[\\/].*)$/s;
/** Null for what is no Word template on a drive of this machine. `target` is as the document has it. */
export function attachedTemplatePath(target: unknown, windows = process.platform === 'win32'): string | null {
  if (typeof target !== 'string' || target === '' || target.includes('\0')) return null;
  const given = /^file:/i.test(target) ? pathInAddress(target) : target;
  if (given === null || isOnShare(given)) return null;
  const path = windows ? onDrive(given) : given;
  if (path === null || !(windows || isAbsolute(path))) return null;
  return !path.includes('\0') && /\.dot[xm]$/i.test(path) ? path : null;
}

function onDrive(path: string): string | null {
  const [, driven] = drivePath.exec(path) ?? [];
  return driven === undefined ? null : win32.normalize(driven);
}

/** Programs write such addresses with three slashes, or with four before a folder; two lead to another machine. */
function pathInAddress(address: string): string | null {
  const [, slashes, rest] = /^file:([\\/]*)(.*)$/is.exec(address)!;
  if (slashes!.length === 2) return null;
  const path = decoded(rest!);
  return /^[A-Za-z]:[\\/]/.test(path) ? path : `/${path}`;
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

export interface TemplateGuards {
  /** Whether the person gave this file before: nobody is asked here. */
  readonly allowed: (path: string) => Promise<boolean>;
  /** Whether the template is open with changes that it would lose. */
  readonly openWithChanges: (path: string) => boolean;
}

/** Whether the template's new version was written in its place. Never throws. */
export async function writeAttachedTemplate(
  target: unknown,
  bytes: unknown,
  { allowed, openWithChanges }: TemplateGuards,
  limit = attachedTemplateLimit,
): Promise<boolean> {
  const path = attachedTemplatePath(target);
  if (path === null || !(bytes instanceof Uint8Array) || bytes.length > limit) return false;
  if (!zipSignature.every((byte, index) => bytes[index] === byte)) return false;
  try {
    if (!(await allowed(path)) || !(await lstat(path)).isFile() || openWithChanges(path)) return false;
    await writeAtomically(path, bytes);
    return true;
  } catch (error) {
    console.error(`[templates] ${path}`, error);
    return false;
  }
}
