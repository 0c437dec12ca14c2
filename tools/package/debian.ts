// A Debian package of the application's folder: with menu entry, icons, and the kinds of files that it opens.
import { spawnSync } from 'node:child_process';
import {
  cpSync,
  globSync,
  mkdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import { fileTypes } from '#shared/documents/file-types.ts';

/** "Open with" offers the application for these. */
const mimeTypes = new Set([
  ...fileTypes.filter(({ saved, isOlder }) => saved ?? isOlder).map(({ type }) => type),
  'text/plain',
  'application/pdf',
]);

/**
 * `%F` hands over all chosen files at once. The list of types ends with a semicolon, as lists in
 * desktop entries do.
 */
const desktopEntry = `[Desktop Entry]
Type=Application
Name=kestro
GenericName=Office Suite
GenericName[de]=Office-Programme
Comment=Word, Excel and PowerPoint documents
Comment[de]=Dokumente von Word, Excel und PowerPoint
Exec=kestro %F
Icon=kestro
Terminal=false
Categories=Office;WordProcessor;Spreadsheet;Presentation;
MimeType=${[...mimeTypes].join(';')};
`;

/**
 * From the names of Node.js to those of Debian; one that isn't listed is used unchanged.
 */
const architectures: Readonly<Record<string, string>> = { x64: 'amd64', arm64: 'arm64', arm: 'armhf' };

/**
 * Further lines of the description must begin with a space, or dpkg would read them as new fields.
 */
const control = (version: string, kilobytes: number) => `Package: kestro
Version: ${version}
Architecture: ${architectures[process.arch] ?? process.arch}
Maintainer: Kestro <kestro@localhost>
Installed-Size: ${kilobytes}
Depends: chromium | chromium-browser | google-chrome-stable, libc6, libfontconfig1
Recommends: fonts-liberation, xdg-utils, desktop-file-utils, cups-client
Section: editors
Priority: optional
Description: Office suite for Word, Excel and PowerPoint files
 Documents are edited in their stored form: what the program doesn't know
 stays in the file as it was.
`;

const iconSizes = [16, 32, 48, 128, 256];

/** Answers the package's file, in the folder `out`. */
export async function makeDebianPackage(application: string, version: string, out: string): Promise<string> {
  // The package is laid out here first. A failed build leaves the folder behind, so it is cleared
  // before anything is copied.
  const tree = join(out, 'debian');
  rmSync(tree, { recursive: true, force: true });
  const put = (path: string, content: string | Uint8Array) => {
    mkdirSync(join(tree, path, '..'), { recursive: true });
    writeFileSync(join(tree, path), content);
  };
  cpSync(application, join(tree, 'usr/lib/kestro'), { recursive: true });
  mkdirSync(join(tree, 'usr/bin'), { recursive: true });
  // The target is relative to `usr/bin`, so it holds both in this tree and once installed. The
  // starter resolves the link with `readlink -f` to find its own folder.
  symlinkSync('../lib/kestro/kestro', join(tree, 'usr/bin/kestro'));
  put('usr/share/applications/kestro.desktop', desktopEntry);
  put('usr/share/doc/kestro/copyright', readFileSync(join(application, version, 'LICENSES.txt')));
  const picture = readFileSync(join(import.meta.dirname, 'kestro.svg'));
  put('usr/share/icons/hicolor/scalable/apps/kestro.svg', picture);
  for (const size of iconSizes) {
    // The density grows with the size, from about 52 for 16 pixels to about 838 for 256, so that
    // large icons are drawn from the vector picture instead of being enlarged from a small one.
    const icon = await sharp(picture, { density: 72 * (size / 22) })
      .resize(size, size)
      .png()
      .toBuffer();
    put(`usr/share/icons/hicolor/${size}x${size}/apps/kestro.png`, icon);
  }
  // Written last, since it states the size of everything put into the tree before. Bytes are
  // rounded up to whole kilobytes: 1025 become 2.
  put('DEBIAN/control', control(version, Math.ceil(sizeOf(tree) / 1024)));
  const file = join(out, `kestro_${version}_${architectures[process.arch] ?? process.arch}.deb`);
  // Files in the package belong to root, whoever builds it.
  const built = spawnSync('dpkg-deb', ['--root-owner-group', '-Zxz', '-z3', '--build', tree, file], {
    encoding: 'utf8',
  });
  // When `dpkg-deb` can't be started at all, the status is null and there is no error output; the
  // message then comes from `error`.
  if (built.status !== 0) throw new Error(`dpkg-deb failed: ${built.stderr || built.error?.message}`);
  rmSync(tree, { recursive: true });
  return file;
}

/**
 * `statSync` follows the link in `usr/bin`, so its target must already be in the tree.
 */
const sizeOf = (folder: string) =>
  globSync('**/*', { cwd: folder }).reduce((sum, file) => sum + statSync(join(folder, file)).size, 0);
