// The files that editors insert, by their extension, and how large each may be.
import { extname } from 'node:path';
import { type FileType, fileTypes } from '#shared/documents/file-types.ts';

const MiB = 1 << 20;

const insertable = (as: FileType['inserted']): ReadonlyMap<string, string> =>
  new Map(fileTypes.flatMap(({ ending, type, inserted }) => (inserted === as ? [[`.${ending}`, type]] : [])));

export const pictureTypes = insertable('picture');

export type ClipKind = 'video' | 'audio';

export const clipTypes: Readonly<Record<ClipKind, ReadonlyMap<string, string>>> = {
  video: insertable('video'),
  audio: insertable('audio'),
};

export const sizeLimits = {
  picture: 128 * MiB,
  media: 512 * MiB,
  mailMerge: 64 * MiB,
  insertFile: 128 * MiB,
} as const;

/** Files that may hold a list of recipients. */
export const recipientTypes = ['.xlsx', '.xlsm', '.xls', '.csv', '.tsv', '.txt', '.docx', '.docm', '.doc'];

/** In lower case, with its dot. */
export const lowerExtension = (path: string): string => extname(path).toLowerCase();
