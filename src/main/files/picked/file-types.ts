// The files that editors insert, by their extension, and how large each may be.
import { extname } from 'node:path';

const MiB = 1 << 20;

export const pictureTypes: ReadonlyMap<string, string> = new Map([
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.jfif', 'image/jpeg'],
  ['.gif', 'image/gif'],
  ['.bmp', 'image/bmp'],
  ['.tif', 'image/tiff'],
  ['.tiff', 'image/tiff'],
  ['.svg', 'image/svg+xml'],
  ['.webp', 'image/webp'],
  ['.heic', 'image/heic'],
  ['.heif', 'image/heif'],
  ['.avif', 'image/avif'],
  ['.emf', 'image/x-emf'],
  ['.wmf', 'image/x-wmf'],
]);

export type ClipKind = 'video' | 'audio';

export const clipTypes: Readonly<Record<ClipKind, ReadonlyMap<string, string>>> = {
  video: new Map([
    ['.mp4', 'video/mp4'],
    ['.m4v', 'video/mp4'],
    ['.mov', 'video/quicktime'],
    ['.webm', 'video/webm'],
    ['.mkv', 'video/x-matroska'],
    ['.avi', 'video/x-msvideo'],
    ['.wmv', 'video/x-ms-wmv'],
    ['.mpg', 'video/mpeg'],
    ['.mpeg', 'video/mpeg'],
  ]),
  audio: new Map([
    ['.mp3', 'audio/mpeg'],
    ['.m4a', 'audio/mp4'],
    ['.wav', 'audio/wav'],
    ['.ogg', 'audio/ogg'],
    ['.opus', 'audio/ogg'],
    ['.flac', 'audio/flac'],
    ['.aac', 'audio/aac'],
    ['.wma', 'audio/x-ms-wma'],
    ['.aiff', 'audio/aiff'],
  ]),
};

export const sizeLimits = {
  picture: 128 * MiB,
  media: 512 * MiB,
  mailMerge: 64 * MiB,
  insertFile: 128 * MiB,
} as const;

/** Files that may hold a list of recipients. */
export const recipientTypes = ['.xlsx', '.xlsm', '.csv', '.tsv', '.txt', '.docx', '.docm'];

/** In lower case, with its dot. */
export const lowerExtension = (path: string): string => extname(path).toLowerCase();
