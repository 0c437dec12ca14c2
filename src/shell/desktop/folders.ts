// The person's own folders, as the desktop names them.
import { readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';

export type FolderName = 'temporary' | 'home' | 'documents' | 'pictures' | 'downloads';

const usual = { documents: 'Documents', pictures: 'Pictures', downloads: 'Downloads' };

export function folderOf(name: FolderName): string {
  if (name === 'temporary') return tmpdir();
  if (name === 'home') return homedir();
  return namedByDesktop(name) ?? join(homedir(), usual[name]);
}

/** The application's own folder: settings, browser profile, recovery. */
export function dataFolder(): string {
  if (process.env.KESTRO_DATA) return process.env.KESTRO_DATA;
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support/Kestro');
  if (process.platform === 'win32') return join(process.env.APPDATA ?? homedir(), 'Kestro');
  return join(process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config'), 'kestro');
}

/** Linux desktops keep the names in the person's language in a file of their own. */
function namedByDesktop(name: keyof typeof usual): string | undefined {
  if (process.platform !== 'linux') return undefined;
  const keys = { documents: 'DOCUMENTS', pictures: 'PICTURES', downloads: 'DOWNLOAD' };
  try {
    const config = process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config');
    const text = readFileSync(join(config, 'user-dirs.dirs'), 'utf8');
    const folder = new RegExp(`^XDG_${keys[name]}_DIR="(.*)"`, 'm').exec(text)?.[1];
    return folder?.replace('$HOME', homedir());
  } catch {
    return undefined;
  }
}
