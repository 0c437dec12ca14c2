import assert from 'node:assert/strict';
import {
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { inflateSync } from 'node:zlib';
import { fontTables, viewOf } from '#painting/fonts/font-file.ts';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import { fontChannels } from '#shared/channels/fonts.ts';
import type { SchemeRequest, Schemes } from '#shell/shell.ts';
import { memoryShell } from '#test-support/memory-shell.ts';
import { FontCatalog } from './catalog.ts';
import { readCollectionFace, readFontFile } from './font-files.ts';
import { installFonts } from './install.ts';
import { scanFonts } from './scan.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-fonts-'));
after(() => rmSync(folder, { recursive: true }));

/** A brought face as a plain font file. */
function plainFont(name: string): Buffer {
  const file = broughtFontFiles().find(({ path }) => path.includes(name))!;
  const view = viewOf(readFileSync(file.path.replace(/woff2$/, 'woff')));
  const tables = [...fontTables(view, undefined, bytes => inflateSync(bytes))!];
  return fontOf(tables);
}

function fontOf(tables: readonly (readonly [string, DataView])[], from = 0): Buffer {
  const head = Buffer.alloc(12 + 16 * tables.length);
  head.writeUInt32BE(0x00010000, 0);
  head.writeUInt16BE(tables.length, 4);
  const bodies: Buffer[] = [];
  let at = from + head.length;
  for (const [index, [tag, view]] of tables.entries()) {
    const body = Buffer.alloc((view.byteLength + 3) & ~3);
    body.set(new Uint8Array(view.buffer, view.byteOffset, view.byteLength));
    head.write(tag, 12 + 16 * index, 'latin1');
    head.writeUInt32BE(at, 12 + 16 * index + 8);
    head.writeUInt32BE(view.byteLength, 12 + 16 * index + 12);
    bodies.push(body);
    at += body.length;
  }
  return Buffer.concat([head, ...bodies]);
}

const regular = plainFont('tinos-latin-400-normal');
const boldItalic = plainFont('tinos-latin-700-italic');

/** Two faces in one file. */
function collection(): Buffer {
  const head = Buffer.alloc(20);
  head.write('ttcf', 0, 'latin1');
  head.writeUInt32BE(2, 8);
  const first = fontOf([...fontTables(viewOf(regular))!], head.length);
  const second = fontOf([...fontTables(viewOf(boldItalic))!], head.length + first.length);
  head.writeUInt32BE(head.length, 12);
  head.writeUInt32BE(head.length + first.length, 16);
  return Buffer.concat([head, first, second]);
}

const summary = (faces: readonly { families: readonly string[]; weight: number; italic: boolean }[]) =>
  faces.map(face => `${face.families[0]} ${face.weight}${face.italic ? ' italic' : ''}`).sort();

test('fonts are found in their folders, and again only when a folder changed', async () => {
  const fonts = join(folder, 'fonts');
  const cache = join(folder, 'cache.json');
  mkdirSync(join(fonts, 'deep'), { recursive: true });
  writeFileSync(join(fonts, 'A.TTF'), regular);
  writeFileSync(join(fonts, 'deep', 'b.ttc'), collection());
  writeFileSync(join(fonts, 'text.ttf'), 'no font');
  writeFileSync(join(fonts, 'notes.txt'), regular);
  const all = ['Tinos 400', 'Tinos 400', 'Tinos 700 italic'];
  assert.deepEqual(summary(await scanFonts([fonts, join(folder, 'none')], cache)), all);

  copyFileSync(join(fonts, 'A.TTF'), join(fonts, 'text.ttf'));
  const times = JSON.parse(readFileSync(cache, 'utf8')).folders[fonts] / 1000;
  utimesSync(fonts, times, times);
  assert.equal((await scanFonts([fonts, join(folder, 'none')], cache)).length, 3, 'from the cache');
  mkdirSync(join(folder, 'none'));
  assert.equal((await scanFonts([fonts, join(folder, 'none')], cache)).length, 4);
});

test('a face is cut out of its collection as a font of its own', async () => {
  const file = join(folder, 'two.ttc');
  writeFileSync(file, collection());
  const cut = join(folder, 'cut.ttf');
  writeFileSync(cut, await readCollectionFace(file, 1));
  assert.deepEqual(summary(await readFontFile(cut)), ['Tinos 700 italic']);
  await assert.rejects(readCollectionFace(file, 2), /no face 2/);
});

test('the nearest face answers, files of their own before collections', async () => {
  const face = (weight: number, italic: boolean, index?: number) => ({
    path: `${weight}${italic}${index ?? ''}`,
    families: ['Some Font', '書体'],
    weight,
    italic,
    ...(index !== undefined && { index }),
  });
  const catalog = new FontCatalog(async () => [
    face(400, false, 0),
    face(400, false),
    face(300, true),
    face(500, false),
  ]);
  await catalog.load();
  assert.equal(catalog.facesFor(' some font ').find(each => each.weight === 400)?.path, '400false');
  assert.equal(catalog.sourceForFace('書体', true, false)?.weight, 500);
  assert.equal(catalog.sourceForFace('Some Font', true, true)?.weight, 300);
  assert.deepEqual(catalog.missing(['SOME FONT', 'Other']), ['Other']);
  assert.deepEqual(catalog.families(), ['Some Font']);
});

test('pages get font files by number, and nothing else', async () => {
  const { page, messages } = memoryShell();
  let serve: ((request: SchemeRequest) => unknown) | undefined;
  const schemes: Schemes = {
    handle: (_, handler) => {
      serve = handler;
    },
    file: async () => ({ status: 200 }),
    pageAddress: url => url,
  };
  installFonts({ schemes, messages, dataFolder: folder });
  const faces = await page.ask(fontChannels.broughtFaces, undefined);
  const get = async (url: string) =>
    (await serve!({ url, method: 'GET', headers: {} })) as { status: number };
  assert.equal((await get(faces[0]!.url)).status, 200);
  for (const path of ['brought/999999', 'brought/../../etc/passwd', 'installed/0', 'other/0']) {
    assert.equal((await get(`kestro-local-font://${path}`)).status, 404, path);
  }
  await assert.rejects(
    page.ask(fontChannels.fontFaces, Array(65).fill('Arial')),
    /Invalid font file request/,
  );
  const found = await page.ask(fontChannels.fontFaces, ['A font that nobody has']);
  assert.deepEqual(found, { faces: [], missing: ['A font that nobody has'] });
});
