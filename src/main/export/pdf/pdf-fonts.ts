// The font files that a PDF is drawn with: the very faces that its pages were measured in, not what the system
// thinks comes near their names.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type FontCatalog, inOwnFiles } from '#main/fonts/catalog.ts';
import { isFontFile } from '#painting/fonts/embedded-fonts.ts';
import type { SentFace } from '#shared/channels/export.ts';

export const fontFolderPrefix = 'kestro-pdf-fonts-';

export type FontFiles = readonly (readonly [family: string, files: readonly string[]])[];

const mostFaces = 128;
const mostBytes = 64 * 1024 * 1024;
const longestName = 256;

/** The well-formed faces that a page sent; text in any other falls to the next font in line. */
export function pdfEmbeddedFonts(faces: unknown): SentFace[] {
  const kept: SentFace[] = [];
  let bytes = 0;
  for (const face of Array.isArray(faces) ? faces.slice(0, mostFaces) : []) {
    const { family, bytes: file } = (face ?? {}) as Partial<SentFace>;
    const isNamed = typeof family === 'string' && family.trim() !== '' && family.length <= longestName;
    if (!isNamed || !(file instanceof Uint8Array) || !isFontFile(file)) continue;
    bytes += file.length;
    if (bytes > mostBytes) break;
    kept.push({ family, bytes: file });
  }
  return kept;
}

/** Files for all families that are known; `cleanup` removes those that were written for this PDF. */
export async function pdfFontFiles(
  families: readonly string[],
  embedded: readonly SentFace[],
  catalog: FontCatalog | undefined,
): Promise<{ readonly fonts: FontFiles; readonly cleanup: () => Promise<void> }> {
  await catalog?.load();
  const files = new Map<string, string[]>();
  for (const family of families) {
    // The canvas finds any other by itself, as long as it knows no part of it.
    const installed = inOwnFiles(catalog?.facesFor(family) ?? []);
    if (installed.length)
      files.set(
        family,
        installed.map(face => face.path),
      );
  }
  if (embedded.length === 0) return { fonts: [...files], cleanup: async () => {} };
  const folder = await mkdtemp(join(tmpdir(), fontFolderPrefix));
  const cleanup = () => rm(folder, { recursive: true, force: true });
  try {
    const written = new Map<string, string[]>();
    for (const [index, { family, bytes }] of embedded.entries()) {
      const path = join(folder, `embedded-${index}.${bytes[0] === 0x4f ? 'otf' : 'ttf'}`);
      await writeFile(path, bytes);
      written.set(family, [...(written.get(family) ?? []), path]);
    }
    return { fonts: [...new Map([...files, ...written])], cleanup };
  } catch (error) {
    await cleanup();
    throw error;
  }
}
