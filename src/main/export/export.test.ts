/*
 * Installs the export handlers over a shell held in memory and asks them through their channels as
 * a page would, then looks at the files that result. Many exports take two steps: a request to
 * choose shows a save dialog, whose answer was pushed beforehand, and returns a token; requests to
 * write then present that token. Pages for a PDF can instead be staged in batches under a job's
 * id. One temporary folder serves as the application's folder and as the target, so leftovers of
 * one test would show up in another. A few tests call the helpers for pages, fonts and batch sizes
 * directly.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { after, test } from 'node:test';
import { Happened } from '#main/windows/happened.ts';
import { fromLatin1, latin1, readXref } from '#painting/pdf/pdf-syntax.ts';
import { encodePdfSceneBatch } from '#painting/scene/scene-batch.ts';
import { exportChannels } from '#shared/channels/export.ts';
import { failedExportText } from '#shared/text-for-person.ts';
import { memoryShell } from '#test-support/memory-shell.ts';
import type { ImagePrimitive, Scene, SceneFont } from '#types/scene.ts';
import { installExport } from './install-export.ts';
import { movieFolderPrefix, removeStaleFolders } from './leftovers.ts';
import { spoolPrefix } from './pdf/page-spool.ts';
import { wordPdfBatchSize } from './pdf/paint-pdf.ts';
import { pdfEmbeddedFonts } from './pdf/pdf-fonts.ts';
import { pdfPages } from './pdf/pdf-jobs.ts';

/**
 * The real path, because the system's temporary folder may be a symbolic link, and answers are
 * compared with paths built from this one.
 */
const folder = realpathSync(mkdtempSync(join(tmpdir(), 'kestro-export-')));
after(() => rmSync(folder, { recursive: true }));

const font: SceneFont = { family: 'Calibri', size: 12, color: '#000000' };
const dot =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg==';
/**
 * Each page carries this same picture, which lets the first test see that a job stores it once.
 */
const picture: ImagePrimitive = { kind: 'image', x: 0, y: 0, width: 9, height: 9, dataUri: dot };
const page = (text: string): Scene => ({
  width: 200,
  height: 300,
  diagnostics: [],
  primitives: [picture, { kind: 'text', x: 20, y: 40, text, font }],
});

/**
 * Each call gives handlers with fresh dialogs and records, while the folder on disk stays shared.
 * `open` lists the paths that count as open documents. `printed` gets the first five characters of
 * each file, and `mailed` gets a name followed by such a start, enough to recognize a PDF.
 */
function application(open: readonly string[] = []) {
  const shell = memoryShell();
  const printed: string[] = [];
  const mailed: string[] = [];
  const happened = new Happened();
  installExport({
    happened,
    shell: {
      dialogs: shell.dialogs,
      application: { folder: () => folder },
      clipboard: { addPdf: async () => {} },
      printing: {
        printers: async () => [{ name: 'Desk', isDefault: true }],
        // The copy keeps the name of the print job's folder, since the clean-up and the test that
        // checks it find such folders by their names.
        print: async file => {
          printed.push(latin1(readFileSync(file)).slice(0, 5));
          // As if the application were killed now.
          cpSync(dirname(file), join(folder, basename(dirname(file))), { recursive: true });
        },
      },
    },
    messages: shell.messages,
    budgets: () => ({ bitmapCacheMb: 128, maxWorkers: 1 }),
    isOpen: path => open.includes(path),
    fileOf: () => undefined,
    propertiesOf: () => ({ title: 'Own title', author: 'Ann' }),
    mail: async ({ name, bytes }) => {
      mailed.push(name, latin1(bytes).slice(0, 5));
      return name === 'Letter.pdf' ? { ok: true } : { ok: false, error: 'No mail today.' };
    },
  });
  return { ...shell, happened, printed, mailed };
}

const spools = () => readdirSync(folder).filter(name => name.startsWith(spoolPrefix));

/** The text of a PDF's pages, where this machine has a program that reads it. */
function textOf(file: string): string | undefined {
  // ENOENT means that the program isn't installed, and the caller then skips its check. Another
  // failure, such as a PDF that the program can't read, is thrown and fails the test.
  try {
    return execFileSync('pdftotext', [file, '-'], { stdio: ['ignore', 'pipe', 'ignore'] }).toString();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

test('a document’s pages come ahead in batches and become one PDF', async () => {
  const { page: window, dialogs, happened } = application();
  const target = join(folder, 'letter.pdf');
  dialogs.saved.push(target);
  const chosen = await window.ask(exportChannels.choosePdf, {
    docId: 'letter',
    suggestedName: 'Letter.docx',
  });
  assert.ok(chosen.ok);

  const batches = [[page('First office'), page('Second')], [page('Third')]].map(encodePdfSceneBatch);
  // The first batch is cut after 50 bytes, in the middle of its data. `more` tells that the rest
  // follows, so the pieces must be sent one after another and in order.
  const [start, rest] = [batches[0]!.slice(0, 50), batches[0]!.slice(50)];
  const stage = (data: Uint8Array, more?: boolean) =>
    window.ask(exportChannels.stagePdfScenes, { id: 'job-1', data, ...(more && { more }) });
  assert.ok((await stage(start, true)) && (await stage(rest)) && (await stage(batches[1]!)));
  const [spool] = spools();
  assert.equal(readdirSync(join(folder, spool!)).filter(name => name.endsWith('.image')).length, 1);

  // `pages` counts from one across the batches: 3 is "Third", 1 is "First office", and "Second"
  // stays out. The outline counts from zero, so page 0 is printed and "One" stays, while page 1 is
  // the page left out and "Two" goes with it.
  const request = {
    id: 'job-1',
    token: chosen.token,
    pages: [3, 1],
    info: { title: 'Brief an Jürgen', lang: 'de' },
    outline: [
      { title: 'One', level: 1, page: 0, top: 20 },
      { title: 'Two', level: 2, page: 1, top: 20 },
    ],
  };
  assert.deepEqual(await window.ask(exportChannels.exportPdf, request), { ok: true, filePath: target });
  const pdf = readFileSync(target);
  assert.match(latin1(pdf), /\/Author \(Ann\)/, 'what the page leaves open comes from the document');
  const objects = readXref(pdf);
  const syntax = latin1(pdf);
  assert.match(syntax, /\/Type \/Pages\n\/Count 2\n/);
  // The "ü" doesn't fit plain ASCII, so the title is written as UTF-16 in hexadecimal: the byte
  // order mark FEFF, then 0042 for "B". The plain "One" stays readable in parentheses.
  assert.match(syntax, /\/Title <FEFF0042/);
  assert.match(syntax, /\/Title \(One\)/);
  assert.doesNotMatch(syntax, /\/Title \(Two\)/, 'its page isn’t printed');
  // Latin-1 turns each byte into one character, so the byte offsets of the cross-reference table
  // can serve as positions in the string.
  for (const [number, offset] of objects!.offsets) {
    assert.ok(syntax.startsWith(`${number} 0 obj\n`, offset), `object ${number}`);
  }
  assert.deepEqual(window.events(exportChannels.pdfProgress).at(-1), { id: 'job-1', done: 2, total: 2 });
  const text = textOf(target);
  if (text !== undefined) assert.match(text, /^Third\s+First office\s+$/);

  assert.deepEqual(spools(), []);
  assert.equal((await window.ask(exportChannels.exportPdf, request)).ok, false, 'a choice serves once');
  happened.cameToRest.emit();
});

test('batches that can’t be used end their job and leave nothing behind', async context => {
  context.mock.method(console, 'warn', () => {});
  const { page: window, happened } = application();
  const stage = (id: string, data: Uint8Array) => window.ask(exportChannels.stagePdfScenes, { id, data });
  const good = encodePdfSceneBatch([page('a')]);
  // The replacements below are as long as what they replace ("200" and "-20"), so the batch keeps
  // its size and the fault lies in the scene alone.
  const changed = (from: string, to: string) => fromLatin1(latin1(good).replace(from, to));
  // With each batch stands the step that refuses it. The first five already fail on arrival: wrong
  // bytes, too few, the last one missing, no page, five pages. The last two arrive well but can't
  // be painted: a font index past the single font, and a negative width.
  const bad: [Uint8Array, string][] = [
    [fromLatin1('no batch'), 'staged'],
    [new Uint8Array(3), 'staged'],
    [good.subarray(0, -1), 'staged'],
    [encodePdfSceneBatch([]), 'staged'],
    [encodePdfSceneBatch([1, 2, 3, 4, 5].map(String).map(page)), 'staged'],
    [changed('"font":0', '"font":1'), 'painted'],
    [changed('"width":200', '"width":-20'), 'painted'],
  ];
  for (const [index, [data, when]] of bad.entries()) {
    const id = `job-${index}`;
    // A good batch goes first, so that there is something on disk which the bad one has to take
    // away with it.
    assert.equal(await stage(id, good), true);
    assert.equal(await stage(id, data), when === 'painted', `${index}`);
    if (when === 'painted') {
      const printed = await window.ask(exportChannels.printPages, { id, choice: {} });
      assert.deepEqual(printed, { ok: false, error: failedExportText() });
    }
    assert.deepEqual(spools(), []);
  }
  assert.equal(await stage('../job', good), false);
  assert.equal(await stage('left', good), true);
  happened.pageLeft.emit(1);
  // The clean-up after the event runs on its own, so the test looks again until the folder is
  // gone.
  while (spools().length) await new Promise(done => setTimeout(done, 5));
});

test('an export never lands on an open document, nor on a file that nobody was asked about', async () => {
  const open = join(folder, 'open.pdf');
  writeFileSync(join(folder, 'old.txt'), 'old');
  const { page: window, dialogs } = application([open]);
  const save = (path: string | undefined, ...buttons: string[]) => {
    dialogs.saved.push(path);
    dialogs.buttons.push(...buttons);
    const format = path === open ? 'pdf' : 'txt';
    return window.ask(exportChannels.exportFile, { suggestedName: 'a', format, data: 'new' });
  };
  assert.deepEqual(await save(open), {
    ok: false,
    error: '"open.pdf" is open in kestro. Close it or choose another name.',
  });
  assert.deepEqual(await save(undefined), { ok: false, cancelled: true });
  // The name comes back without an extension and becomes "old.txt", a file that the dialog didn't
  // ask about. So a question of its own follows: "Cancel" leaves the content alone, "Replace"
  // writes over it.
  assert.deepEqual(await save(join(folder, 'old'), 'Cancel'), { ok: false, cancelled: true });
  assert.equal(readFileSync(join(folder, 'old.txt'), 'utf8'), 'old');
  assert.equal((await save(join(folder, 'old'), 'Replace')).ok, true);
  assert.equal(readFileSync(join(folder, 'old.txt'), 'utf8'), 'new');
  const nowhere = await save(join(folder, 'gone', 'a.txt'));
  assert.ok('error' in nowhere);
  assert.match(nowhere.error, /^Could not save “a.txt”: The folder “.*gone” can't be found/);
});

test('a movie comes in pieces, and takes its place when it is whole', async () => {
  const { page: window, dialogs, happened } = application();
  const path = join(folder, 'Slides.mp4');
  const begin = async () => {
    dialogs.saved.push(path);
    const chosen = await window.ask(exportChannels.chooseMovie, { suggestedName: 'Slides.pptx' });
    assert.ok(chosen.ok);
    return (piece: string, isLast: boolean) =>
      window.ask(exportChannels.writeMovie, {
        token: chosen.token,
        piece: new TextEncoder().encode(piece),
        isLast,
      });
  };
  const send = await begin();
  assert.ok((await send('one ', false)).ok);
  assert.ok(!existsSync(path));
  assert.deepEqual(await send('two', true), { ok: true, filePath: path });
  assert.equal(readFileSync(path, 'utf8'), 'one two');
  assert.equal((await send('three', true)).ok, false);

  // A second movie for the same path is cut off before its last piece. Its pieces lie in a folder
  // of their own, which goes when the page leaves, and the finished first movie remains untouched.
  const sendAgain = await begin();
  await sendAgain('cut off', false);
  happened.pageLeft.emit(1);
  while (readdirSync(folder).some(name => name.startsWith(movieFolderPrefix)))
    await new Promise(setImmediate);
  assert.equal(readFileSync(path, 'utf8'), 'one two');
});

test('a picture is saved in the format that its name asks for', async () => {
  const { page: window, dialogs } = application();
  const choose = (name: string) => {
    dialogs.saved.push(join(folder, name));
    return window.ask(exportChannels.savePicture, { suggestedName: 'Picture 1.png' });
  };
  // Capital letters in the extension don't matter, and one that isn't supported, such as "tiff",
  // falls back to PNG.
  const formats: [string, string][] = [
    ['a.JPG', 'jpeg'],
    ['a.tiff', 'png'],
    ['a.pdf', 'pdf'],
  ];
  for (const [name, format] of formats) {
    const answer = await choose(name);
    assert.equal(answer.ok && answer.format, format);
  }
  const first = await choose('b.pdf');
  const second = await choose('c.pdf');
  assert.ok(first.ok && second.ok);
  const write = (token: string) => window.ask(exportChannels.writePicture, { token, page: page('picture') });
  assert.equal((await write(first.token)).ok, false, 'the second choice replaced the first');
  assert.equal((await write(second.token)).ok, true);
  const drawing = await choose('d.svg');
  assert.ok(drawing.ok && (await write(drawing.token)).ok);
  assert.match(
    readFileSync(join(folder, 'd.svg'), 'utf8'),
    /<text [^>]*font-family="calibri, [^>]* x="20, [^>]*\d" y="40"[^>]*>picture</,
  );
});

test('pages go to the printer as a PDF', async () => {
  const { page: window, printed } = application();
  const request = { id: 'print', scenes: [page('a')], choice: { copies: 2 } };
  assert.equal((await window.ask(exportChannels.printPages, request)).ok, true);
  assert.deepEqual(printed, ['%PDF-']);
  const left = () => readdirSync(folder).filter(name => name.startsWith('kestro-print'));
  assert.equal(left().length, 1);
  // With zero as the last argument even a folder made a moment ago counts as stale.
  await removeStaleFolders(folder, Date.now(), 0);
  assert.deepEqual(left(), [], 'what a kill left goes at a later start');
  // What isn't for people stays out of the message.
  const wrong = await window.ask(exportChannels.printPages, { ...request, info: 'no record' as never });
  assert.deepEqual(wrong, { ok: false, error: failedExportText() });
});

test('pages go to the mail program as a PDF, and a refusal is told', async () => {
  const { page: window, mailed } = application();
  const request = { id: 'mail', scenes: [page('a')], docId: 'letter', name: 'Letter.pdf' };
  assert.equal((await window.ask(exportChannels.mailPdf, request)).ok, true);
  assert.deepEqual(mailed, ['Letter.pdf', '%PDF-']);
  const refused = await window.ask(exportChannels.mailPdf, { ...request, name: 'Other.pdf' });
  // `isMade` tells the page that the PDF itself succeeded and just the mailing was refused.
  assert.deepEqual(refused, { ok: false, error: 'No mail today.', isMade: true });
});

test('scenes are printed in the asked order, and a wrong page prints nothing', () => {
  const scenes = ['a', 'b', 'c'].map(page);
  // Numbers count from one and may repeat: 3, 1, 3 gives the scenes at indexes 2, 0 and 2. Zero, a
  // number past the third scene, an empty list or a fraction gives undefined for the whole
  // request, so nothing is printed in part.
  assert.deepEqual(pdfPages(scenes, [3, 1, 3]), [scenes[2], scenes[0], scenes[2]]);
  for (const pages of [[0], [4], [], [1.5]]) assert.equal(pdfPages(scenes, pages), undefined);
});

test('of the fonts that a page sends, only font files are used, up to a size', () => {
  const face = (family: string, mark: string, length = 20) => {
    const bytes = new Uint8Array(length);
    bytes.set(Buffer.from(mark, 'latin1'));
    return { family, bytes };
  };
  // "Web" starts with the mark of a compressed web font, the next two usable marks but for their
  // family names, one blank and one of 257 characters. "Large" breaks the limit on size, and
  // "Late", small and valid, is dropped because it comes after it. That leaves "Old".
  const sent = [
    face('Web', 'wOFF'),
    face('Old', 'true'),
    face(' ', 'OTTO'),
    face('x'.repeat(257), 'OTTO'),
    face('Large', 'OTTO', 64 * 1024 * 1024),
    face('Late', 'OTTO'),
  ];
  assert.deepEqual(
    pdfEmbeddedFonts(sent).map(({ family }) => family),
    ['Old'],
  );
  assert.deepEqual(pdfEmbeddedFonts('none'), []);
});

test('small devices paint few pages at a time', () => {
  // Megabytes of cache, workers, and the pages expected per batch. With 512 MB, two workers get
  // 256 pages and one gets 64; between 129 and 128 MB the size falls from 16 to 4.
  const sizes = [
    [512, 2, 256],
    [512, 1, 64],
    [256, 2, 32],
    [200, 2, 25],
    [129, 2, 16],
    [128, 2, 4],
  ] as const;
  for (const [bitmapCacheMb, maxWorkers, size] of sizes) {
    assert.equal(wordPdfBatchSize({ bitmapCacheMb, maxWorkers }), size);
  }
});

test('pictures of all slides go into a folder of their own', async () => {
  const { page: window, dialogs } = application();
  // "Deck" is taken already, so the pictures go to "Deck 2" rather than among files that are
  // there. The chosen "Deck.jpg" gives the folder's stem and the format.
  mkdirSync(join(folder, 'Deck'));
  dialogs.saved.push(join(folder, 'Deck.jpg'));
  const answer = await window.ask(exportChannels.chooseSlidePictures, { suggestedName: 'Deck.pptx' });
  assert.ok(answer.ok && answer.format === 'jpeg');
  const send = (number: number, isLast: boolean) =>
    window.ask(exportChannels.writeSlidePicture, {
      token: answer.token,
      number,
      data: new Uint8Array([number]),
      isLast,
    });
  // A slide number that isn't whole is refused, but the token stays good for the pictures that
  // follow.
  assert.equal((await send(0.5, false)).ok, false);
  await send(1, false);
  assert.deepEqual(await send(2, true), { ok: true, filePath: join(folder, 'Deck 2') });
  assert.deepEqual(readdirSync(join(folder, 'Deck 2')).sort(), ['Slide1.jpg', 'Slide2.jpg']);
  assert.equal((await send(3, false)).ok, false, 'the folder was closed with the last picture');
});

test('a web page brings a folder with its files, and none of them lies elsewhere', async () => {
  const { page: window, dialogs } = application();
  const write = async (files: Record<string, string>) => {
    dialogs.saved.push(join(folder, 'Plan'));
    const chosen = await window.ask(exportChannels.chooseWebPage, { suggestedName: 'Plan.xlsx' });
    assert.ok(chosen.ok && chosen.name === 'Plan.htm');
    return window.ask(exportChannels.writeWebPage, { token: chosen.token, main: 'frames', files });
  };
  // A name that leads out of the page's own folder fails the whole request. The next call has to
  // choose again, for a token of its own.
  assert.equal((await write({ '../outside.htm': 'no' })).ok, false);
  assert.deepEqual(await write({ 'sheet001.htm': 'table' }), {
    ok: true,
    filePath: join(folder, 'Plan.htm'),
  });
  assert.equal(readFileSync(join(folder, 'Plan_files/sheet001.htm'), 'utf8'), 'table');
  assert.equal(readFileSync(join(folder, 'Plan.htm'), 'utf8'), 'frames');
});
