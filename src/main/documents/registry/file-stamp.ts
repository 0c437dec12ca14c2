// Tells from a file's metadata alone whether it changed, and finds it again under another name.
import type { BigIntStats } from 'node:fs';
import { dirname } from 'node:path';
import { statOrNone } from '#main/files/atomic/file-identity.ts';

/** Equal for two looks at an unchanged file; any write or replacement changes it. */
export const stampOf = (file: BigIntStats): string =>
  `${file.dev}-${file.ino}-${file.size}-${file.mtimeNs}-${file.ctimeNs}`;

/** As the stamp, but a change of rights or labels alone, as sync programs make after each save, is none. */
export const contentStampOf = (file: BigIntStats): string =>
  `${file.dev}-${file.ino}-${file.size}-${file.mtimeNs}`;

/**
 * The same for as long as the file lives, whatever it is called. The time of birth tells it from a later file to which
 * the disk gave its number.
 */
export const fileIdOf = (file: BigIntStats): string => `${file.dev}-${file.ino}-${file.birthtimeNs}`;

/** The device of the file's folder. Some systems count files to another one. */
export const driveOf = async (path: string): Promise<bigint | undefined> =>
  (await statOrNone(dirname(path)).catch(() => undefined))?.dev;
