// Finds every font that is installed. A first scan reads a few thousand files; later ones only look whether a
// font folder changed.
import { readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { extname, join } from 'node:path';
import { readFontFile, type ScannedFace } from './font-files.ts';

const fontExtensions = new Set(['.ttf', '.otf', '.ttc', '.otc']);
const deepest = 6;
const readAtOnce = 16;

export interface FontFolders {
  /** The system's and the person's own, in which browsers look too. */
  readonly system: readonly string[];
  /** Fonts that came with an office program, for its own use. */
  readonly office: readonly string[];
}

const macOfficePrograms = ['Microsoft PowerPoint', 'Microsoft Word', 'Microsoft Excel'];

/** `copies` is the folder of `copyOfficeFonts`. */
export function fontDirectories(
  copies?: string,
  platform = process.platform,
  env = process.env,
): FontFolders {
  const home = homedir();
  if (platform === 'darwin') {
    return {
      system: ['/System/Library/Fonts', '/Library/Fonts', join(home, 'Library/Fonts')],
      office: [
        ...macOfficePrograms.map(name => `/Applications/${name}.app/Contents/Resources/DFonts`),
        ...(copies ? [copies] : []),
      ],
    };
  }
  if (platform === 'win32') {
    const local = env.LOCALAPPDATA ?? join(home, 'AppData', 'Local');
    return {
      system: [join(env.WINDIR ?? 'C:\\Windows', 'Fonts'), join(local, 'Microsoft', 'Windows', 'Fonts')],
      office: [join(local, 'Microsoft', 'FontCache', '4', 'CloudFonts')],
    };
  }
  const own = ['.local/share/fonts', '.fonts'].map(folder => join(home, folder));
  return { system: ['/usr/share/fonts', '/usr/local/share/fonts', ...own], office: [] };
}

/** Folders that were looked into, with the time of their last change, or null for those that weren't there. */
export type FolderTimes = Record<string, number | null>;

const folderTime = async (folder: string): Promise<number | null> => {
  const found = await stat(folder).catch(() => undefined);
  return found?.isDirectory() ? found.mtimeMs : null;
};

export async function listFontFiles(folder: string, times: FolderTimes, depth = 0): Promise<string[]> {
  if (depth > deepest) return [];
  times[folder] = await folderTime(folder);
  if (times[folder] === null) return [];
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const files: string[] = [];
  for (const entry of entries) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) files.push(...(await listFontFiles(path, times, depth + 1)));
    else if (fontExtensions.has(extname(entry.name).toLowerCase())) files.push(path);
  }
  return files;
}

/** Why a font can't be read just now, though it may be at the next start. */
const passes = new Set(['EMFILE', 'ENFILE', 'EBUSY', 'EAGAIN', 'EIO', 'ENOMEM']);

interface ScanCache {
  readonly version: 1;
  readonly folders: FolderTimes;
  readonly faces: readonly ScannedFace[];
}

/** Whether nothing was installed or removed since these times were noted. */
async function foldersUnchanged(roots: readonly string[], times: FolderTimes): Promise<boolean> {
  if (!roots.every(root => Object.hasOwn(times, root))) return false;
  const now = await Promise.all(Object.keys(times).map(folderTime));
  return Object.values(times).every((time, index) => time === now[index]);
}

/** All faces below the folders. `cacheFile` keeps them for the next start; a damaged one is written anew. */
export async function scanFonts(
  roots: readonly string[],
  cacheFile?: string,
): Promise<readonly ScannedFace[]> {
  const cache = cacheFile && (await readCache(cacheFile));
  if (cache && (await foldersUnchanged(roots, cache.folders))) return cache.faces;
  const folders: FolderTimes = {};
  const files: string[] = [];
  for (const root of roots) files.push(...(await listFontFiles(root, folders)));
  const faces: ScannedFace[] = [];
  let isWhole = true;
  const facesOf = (file: string) =>
    readFontFile(file).catch(error => {
      // A file that only looks like a font is no reason to miss the others.
      isWhole &&= !passes.has((error as NodeJS.ErrnoException).code ?? '');
      return [];
    });
  for (let at = 0; at < files.length; at += readAtOnce)
    faces.push(...(await Promise.all(files.slice(at, at + readAtOnce).map(facesOf))).flat());
  if (cacheFile && isWhole) {
    const written: ScanCache = { version: 1, folders, faces };
    await writeFile(cacheFile, JSON.stringify(written)).catch(() => {});
  }
  return faces;
}

async function readCache(file: string): Promise<ScanCache | undefined> {
  try {
    const cache = JSON.parse(await readFile(file, 'utf8')) as ScanCache;
    const isCache = cache.version === 1 && typeof cache.folders === 'object' && Array.isArray(cache.faces);
    return isCache ? cache : undefined;
  } catch {
    return undefined;
  }
}
