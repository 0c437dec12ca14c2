/*
 * Tests the fonts from the bytes of a file up to the answers that pages get. Font files are built
 * here out of tables unpacked from a brought face, singly or as a collection, and written to one
 * temporary folder that the tests share under different names. Scanning, cutting and copying run
 * on those real files, while the catalog gets made-up faces. Page requests go through a shell held
 * in memory, and the font service is a small local server. Within a test the order often matters,
 * since caches, loaded catalogs and remembered failures carry over from one step to the next.
 */
import assert from 'node:assert/strict';
import {
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { inflateSync } from 'node:zlib';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import { fontChannels } from '#shared/channels/media/fonts.ts';
import { stylesheetFaces } from '#shared/stylesheet-faces.ts';
import type { SchemeRequest, Schemes } from '#shell/shell.ts';
import { memoryShell } from '#test-support/memory-shell.ts';
import { FontCatalog } from './catalog.ts';
import { parseFamilySpec } from './family-spec.ts';
import { readCollectionFace, readFontFile, type ScannedFace } from './font-files.ts';
import { installFonts, localFontScheme } from './install.ts';
import { copyFonts } from './office-copies.ts';
import { scanFonts } from './scan.ts';
import { ThreadFonts } from './thread-fonts.ts';
import { fontService, googleFontFileUrl, WebFonts } from './web-fonts.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-fonts-'));
after(() => rmSync(folder, { recursive: true }));

type Table = readonly [tag: string, bytes: Buffer];

/** A brought face without the packing that it has for pages. */
function tablesOf(name: string): Table[] {
  // The `woff` file beside the `woff2` one is taken because its tables are packed one by one with
  // zlib, which `inflateSync` undoes.
  const { path } = broughtFontFiles().find(each => each.path.includes(name))!;
  const file = readFileSync(path.replace(/woff2$/, 'woff'));
  return Array.from({ length: file.readUInt16BE(12) }, (_, index) => {
    // A WOFF header takes 44 bytes and each table entry 20: the tag, then offset, packed length
    // and true length.
    const entry = 44 + 20 * index;
    const [offset, packed, length] = [4, 8, 12].map(at => file.readUInt32BE(entry + at)) as [
      number,
      number,
      number,
    ];
    const bytes = file.subarray(offset, offset + packed);
    // A table that packing wouldn't shrink is stored as it is, with both lengths equal, and
    // inflating it would throw.
    return [file.toString('latin1', entry, entry + 4), packed < length ? inflateSync(bytes) : bytes];
  });
}

/**
 * `from` is where the font will lie in its file, because table offsets count from the file's
 * start. Checksums and search fields stay zero, which the reader here doesn't look at.
 */
function fontOf(tables: readonly Table[], from = 0): Buffer {
  const head = Buffer.alloc(12 + 16 * tables.length);
  head.writeUInt32BE(0x00010000, 0);
  head.writeUInt16BE(tables.length, 4);
  const bodies: Buffer[] = [];
  let at = from + head.length;
  for (const [index, [tag, bytes]] of tables.entries()) {
    const body = Buffer.alloc((bytes.length + 3) & ~3);
    body.set(bytes);
    head.write(tag, 12 + 16 * index, 'latin1');
    head.writeUInt32BE(at, 12 + 16 * index + 8);
    head.writeUInt32BE(bytes.length, 12 + 16 * index + 12);
    bodies.push(body);
    at += body.length;
  }
  return Buffer.concat([head, ...bodies]);
}

const tables = tablesOf('tinos-latin-400-normal');
const boldItalic = tablesOf('tinos-latin-700-italic');
const regular = fontOf(tables);

/** Two faces in one file. */
function collection(): Buffer {
  // Twenty bytes: the tag, a version left at zero, the count 2 at 8, and the two starts at 12 and
  // 16.
  const head = Buffer.alloc(20);
  head.write('ttcf', 0, 'latin1');
  head.writeUInt32BE(2, 8);
  const first = fontOf(tables, head.length);
  const second = fontOf(boldItalic, head.length + first.length);
  head.writeUInt32BE(head.length, 12);
  head.writeUInt32BE(head.length + first.length, 16);
  return Buffer.concat([head, first, second]);
}

/**
 * Sorted, so that the order in which a scan meets the files doesn't matter.
 */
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
  // One face from `A.TTF`, whose ending is in capitals, and two from the collection a folder
  // deeper. The file without a font, the font with a `.txt` ending and the folder that doesn't
  // exist add nothing and don't fail the scan.
  const all = ['Tinos 400', 'Tinos 400', 'Tinos 700 italic'];
  assert.deepEqual(summary(await scanFonts([fonts, join(folder, 'none')], cache)), all);

  copyFileSync(join(fonts, 'A.TTF'), join(fonts, 'text.ttf'));
  const times = JSON.parse(readFileSync(cache, 'utf8')).folders[fonts] / 1000;
  // The folder gets back exactly the time that the cache holds, in seconds where the cache has
  // milliseconds. The scan therefore can't know that `text.ttf` is a font by now and still finds
  // 3.
  utimesSync(fonts, times, times);
  assert.equal((await scanFonts([fonts, join(folder, 'none')], cache)).length, 3, 'from the cache');
  // A change at one root is enough to read the others anew: the new folder is empty, yet the
  // fourth face, in `text.ttf`, turns up.
  mkdirSync(join(folder, 'none'));
  assert.equal((await scanFonts([fonts, join(folder, 'none')], cache)).length, 4);
});

test('a face is cut out of its collection as a font of its own', async () => {
  const file = join(folder, 'two.ttc');
  writeFileSync(file, collection());
  const cut = join(folder, 'cut.ttf');
  writeFileSync(cut, await readCollectionFace(file, 1));
  // Reading the cut file back proves the rewritten offsets: the second face's name and weight are
  // found only if they point at its own tables.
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
  // The collection's face comes first on purpose: its path is `400false0`, so getting `400false`
  // shows that the file of its own was preferred.
  const catalog = new FontCatalog(async () => [
    face(400, false, 0),
    face(400, false),
    face(300, true),
    face(500, false),
  ]);
  await catalog.load();
  assert.equal(catalog.facesFor(' some font ').find(each => each.weight === 400)?.path, '400false');
  // Bold wants 700: upright 500 is 200 away, 400 is 300 away, and the italic 300 is 1400 away,
  // since a wrong slope costs 1000.
  assert.equal(catalog.sourceForFace('書体', true, false)?.weight, 500);
  // Slope outweighs weight: the italic 300 is 400 away, the upright 500 is 1200.
  assert.equal(catalog.sourceForFace('Some Font', true, true)?.weight, 300);
  assert.deepEqual(catalog.missing(['SOME FONT', 'Other']), ['Other']);
  assert.deepEqual(catalog.families(), ['Some Font']);
});

test('pages get font files by number, and nothing else', async () => {
  const { page, messages } = memoryShell();
  const served = new Map<string, (request: SchemeRequest) => unknown>();
  const schemes: Schemes = {
    handle: (scheme, handler) => void served.set(scheme, handler),
    file: async () => ({ status: 200 }),
    pageAddress: url => url,
  };
  installFonts({ schemes, messages, dataFolder: folder, mayFetch: () => true });
  const faces = await page.ask(fontChannels.broughtFaces, undefined);
  const get = async (url: string) =>
    (await served.get(localFontScheme)!({ url, method: 'GET', headers: {} })) as { status: number };
  assert.equal((await get(faces[0]!.url)).status, 200);
  // A number past the list, a path that isn't a number, and an unknown host all end in 404. So
  // does `installed/0`, whatever the machine has, because the catalog is still empty: this must
  // stay ahead of the `fontFaces` question that loads it.
  for (const path of ['brought/999999', 'brought/../../etc/passwd', 'installed/0', 'other/0']) {
    assert.equal((await get(`kestro-local-font://${path}`)).status, 404, path);
  }
  // One more than the 64 families that a question may hold.
  await assert.rejects(
    page.ask(fontChannels.fontFaces, Array(65).fill('Arial')),
    /Invalid font file request/,
  );
  const found = await page.ask(fontChannels.fontFaces, ['A font that nobody has']);
  const stylesheets = ['kestro-font://styles/A%20font%20that%20nobody%20has'];
  assert.deepEqual(found, { faces: [], stylesheets });
});

test('only the font service’s own files and kits are fetched', () => {
  const files = 'https://files.test';
  // The kit's parameters must match exactly: capitals in `skey`, an extra parameter or separators
  // hidden by percent signs are refused. So are a query or fragment on a plain file, a doubled
  // slash, a user name and the wrong host.
  const cases: readonly (readonly [address: string, fetched: string | undefined])[] = [
    ['files/s/lato/v24/a-b_c.ttf', '/s/lato/v24/a-b_c.ttf'],
    ['files/l/font?kit=a-B_1&skey=09af&v=v24', '/l/font?kit=a-B_1&skey=09af&v=v24'],
    ['files/l/font?kit=a&skey=09AF&v=v24', undefined],
    ['files/l/font?kit=a&skey=09af&v=v24&more=1', undefined],
    ['files/l/font?kit=a%26skey%3D0%26v%3Dv1', undefined],
    ['files/s/a.ttf?kit=a&skey=09af&v=v24', undefined],
    ['files/s/a.ttf#x', undefined],
    ['files//evil.test/a.ttf', undefined],
    ['me@files/s/a.ttf', undefined],
    ['styles/s/a.ttf', undefined],
  ];
  for (const [address, fetched] of cases) {
    const expected = fetched && files + fetched;
    assert.equal(googleFontFileUrl(`kestro-font://${address}`, { files, styles: '' }), expected, address);
  }
});

test('weight and slope are read off the end of a name', () => {
  // Words are taken from the end. In `Roboto Bold Light` the 300 is set first and stays when
  // `Bold` is dropped too. `Extra Bold` is tried as a pair before `Bold` alone could give 700.
  // `Black Ops One` stops at once at `One`, and `Bold` keeps its name as well as its 700.
  const cases: [string, string, number, boolean][] = [
    ['Open Sans Light', 'Open Sans', 300, false],
    ['Lato Extra Bold Italic', 'Lato', 800, true],
    ['Roboto Bold Light', 'Roboto', 300, false],
    ['Black Ops One', 'Black Ops One', 400, false],
    ['Bold', 'Bold', 700, false],
  ];
  for (const [name, rootFamily, weight, italic] of cases)
    assert.deepEqual(parseFamilySpec(name), { rootFamily, weight, italic }, name);
});

test('a family of the font service reaches pages through this process', async () => {
  const asked: string[] = [];
  const service = createServer(({ url = '' }, response) => {
    asked.push(decodeURIComponent(url));
    // A sign-in page comes with status 200, so only its content tells that it is no stylesheet;
    // the page asking must get 502.
    if (url.startsWith('/css?family=Signed'))
      return response.writeHead(200, { 'Content-Type': 'text/html' }).end('<p>Sign in');
    if (!url.startsWith('/css')) return response.end(regular);
    // Must stand before the shorter `Thin Sans` check, which would match this address as well.
    if (url.startsWith('/css?family=Thin%20Sans%20Light')) return response.writeHead(400).end();
    if (url.startsWith('/css?family=Thin%20Sans')) {
      const face = (weight: number) =>
        `@font-face { font-family: 'Thin Sans'; font-style: normal; font-weight: ${weight}; src: url(${base}/s/${weight}.ttf); }`;
      return response.end(face(300) + face(700));
    }
    return response.end(`@font-face { font-family: 'Web'; src: url(${base}/s/web.ttf) format('truetype'); }`);
  });
  await new Promise<void>(ready => service.listen(0, '127.0.0.1', ready));
  // The handler above uses `base` too, which works because no request arrives before the port is
  // known.
  const base = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
  const fonts = new WebFonts(url => url, fontService({ KESTRO_FONT_SERVICE: base }));
  try {
    assert.equal(fonts.stylesheetOf('x&display=swap#'), undefined, 'not a name');
    const stylesheet = await fonts.answer(fonts.stylesheetOf('Web Font')!, 'http://page');
    assert.match(asked[0]!, /^\/css\?family=Web Font:400,400i,700,700i&/);
    const file = /url\((.*?)\)/.exec(String(stylesheet.body))![1]!;
    assert.deepEqual(Buffer.from((await fonts.answer(file, 'http://page')).body as Uint8Array), regular);
    // The service refuses the full name, so the family `Thin Sans` is asked for with 300 in place
    // of 400. Its faces come back under the name the page used, and the 300 file stands as weight
    // 400.
    const light = await fonts.answer(fonts.stylesheetOf('Thin Sans Light')!, 'http://page');
    assert.match(asked.at(-1)!, /^\/css\?family=Thin Sans:300,300i,700,700i&/);
    assert.deepEqual(
      stylesheetFaces(String(light.body)).map(({ family, weight, url }) => [
        family,
        weight,
        url.split('/').at(-1),
      ]),
      [
        ['Thin Sans Light', 400, '300.ttf'],
        ['Thin Sans Light', 700, '700.ttf'],
      ],
    );
    const page = await fonts.answer(fonts.stylesheetOf('Signed')!, 'http://page');
    assert.equal(page.status, 502);
  } finally {
    service.close();
    // Connections kept open for reuse would otherwise hold the server up after `close`.
    service.closeAllConnections();
  }
  // The failure has to come first: it is what makes `stylesheetOf` give no address for the same
  // family on the next line.
  assert.equal((await fonts.answer(fonts.stylesheetOf('Web Font')!, 'http://page')).status, 502);
  assert.equal(fonts.stylesheetOf('Web Font'), undefined, 'left alone for a while');
});

test('a family that can’t be asked for leaves the others their files', async () => {
  // The path lies in the office folder given to the catalog, so `Marsh` counts as hidden from
  // pages and its file is handed over.
  const face = { path: '/office/Marsh.ttf', families: ['Marsh'], weight: 400, italic: false };
  const catalog = new FontCatalog(async () => [face as ScannedFace], ['/office']);
  const fonts = new ThreadFonts(catalog, folder, () => true);
  assert.deepEqual(
    (await fonts.filesFor(['@SimSun', 'Marsh'])).map(({ family }) => family),
    ['Marsh'],
  );
});

test('fonts of office programs are copied once', async () => {
  const from = join(folder, 'cloud', 'Some Family');
  mkdirSync(from, { recursive: true });
  writeFileSync(join(from, '123.ttf'), 'font');
  writeFileSync(join(from, 'list.json'), '{}');
  const to = join(folder, 'copies');
  // The array's calls run one after the other, so the second finds the copy of the first and
  // counts 0.
  assert.deepEqual(
    [await copyFonts(join(folder, 'cloud'), to), await copyFonts(join(folder, 'cloud'), to)],
    [1, 0],
  );
  // The copy lies directly in the target without its family's folder, and the list beside it was
  // left out.
  assert.deepEqual(readdirSync(to), ['123.ttf']);
  assert.equal(await copyFonts(join(folder, 'nowhere'), to), 0);
});
