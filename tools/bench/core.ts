// `npm run bench:core`: what opening, reading, typing and saving cost, beside what other libraries need for the same
// bytes in the same run.
import { cpus } from 'node:os';
import { XMLParser } from 'fast-xml-parser';
import { type Unzipped, unzipSync, type Zippable, zipSync } from 'fflate';
import { SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { contentTypes, relationships, wordNamespaces } from '#test-support/office-file.ts';

/**
 * Times five jobs on a Word file of about 100 MB, each by turns with another way to a like result,
 * and prints a row of medians for each. `run` builds the document and the file once, then hands
 * `compare` pairs of a preparation and a piece of work. Preparations are made anew for every run,
 * since a package that was already read or saved could answer from what it keeps. All the work is
 * synchronous; a promise would be timed only up to its return.
 */
const MB = 1024 * 1024;
const encoder = new TextEncoder();
const mainPart = 'word/document.xml';

/** Two ways to one end: `prepare` isn't counted. */
interface Pair<Ours, Theirs> {
  readonly what: string;
  readonly prepare: () => Ours;
  readonly work: (prepared: Ours) => unknown;
  readonly beside: string;
  readonly prepareOther: () => Theirs;
  readonly other: (prepared: Theirs) => unknown;
}

/** Runs both by turns, so that whatever else the machine does falls on both, and prints the medians. */
function compare<Ours, Theirs>(pair: Pair<Ours, Theirs>, runs = 7): void {
  const ours: number[] = [];
  const theirs: number[] = [];
  for (let run = 0; run < runs; run++) {
    ours.push(timed(pair.prepare(), pair.work));
    theirs.push(timed(pair.prepareOther(), pair.other));
  }
  // Sorts in place, which is fine as the times aren't needed in order afterwards. With 7 runs it
  // takes the fourth, with 3 the second, so one slow run doesn't show.
  const median = (times: number[]) =>
    times
      .sort((a, b) => a - b)
      [runs >> 1]!.toFixed(1)
      .padStart(9);
  console.log(`${pair.what.padEnd(42)}${median(ours)}${median(theirs)}   ${pair.beside}`);
}

/**
 * The argument is worked out before the call, so the clock starts only once the preparation is
 * over.
 */
function timed<T>(prepared: T, work: (prepared: T) => unknown): number {
  const began = performance.now();
  work(prepared);
  return performance.now() - began;
}

const nothing = () => undefined;

/** Text as it stands in documents: runs with properties, and words that don't repeat too much. */
function documentXml(bytes: number): string {
  const words =
    'time value report quarter under this their small change country water until number other'.split(' ');
  const pieces = [
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<w:document ${wordNamespaces}><w:body>`,
  ];
  let length = 0;
  // Stops at the first paragraph that reaches the wanted size, so the result is longer by less
  // than a paragraph plus the frame around it. The text is plain ASCII, which makes characters and
  // bytes count the same.
  for (let index = 0; length < bytes; index++) {
    // The square of the word's place jumps about in the list of 14: paragraph 0 begins with time
    // value under country, and paragraph 1 with small change until report.
    const text = Array.from(
      { length: 12 },
      (_, word) => words[(index * 7 + word * word) % words.length],
    ).join(' ');
    // Always eight hex digits, as the attribute wants them: paragraph 1 gets 10001EEF.
    const id = (0x10000000 + index * 7919).toString(16).toUpperCase();
    const paragraph = `<w:p w:rsidR="00A41B2C" w:rsidRDefault="${id}"><w:pPr><w:pStyle w:val="Normal"/><w:spacing w:after="120"/><w:rPr><w:sz w:val="22"/></w:rPr></w:pPr><w:r><w:rPr><w:b/><w:sz w:val="22"/></w:rPr><w:t xml:space="preserve">${text} </w:t></w:r><w:r><w:t>${index} &amp; more</w:t></w:r></w:p>`;
    pieces.push(paragraph);
    length += paragraph.length;
  }
  return `${pieces.join('')}<w:sectPr/></w:body></w:document>`;
}

/** A Word document of about 100 MB on disk: the text and many pictures. */
function largeFile(document: Uint8Array): Uint8Array {
  // One call of getRandomValues fills at most 65,536 bytes, so the noise is made once and laid out
  // again and again. It fits 80 times into 5 MB, so the last copy ends exactly at the end.
  const noise = new Uint8Array(65_536);
  crypto.getRandomValues(noise);
  const picture = (seed: number) => {
    const bytes = new Uint8Array(5 * MB);
    for (let at = 0; at < bytes.length; at += noise.length) bytes.set(noise, at);
    // Mixes in the number of the picture and that of the 64 KB block, so no two blocks within a
    // picture are alike, and packing gains next to nothing, as with real pictures.
    return bytes.map((byte, at) => byte ^ seed ^ (at >> 16));
  };
  const pictures = Array.from({ length: 20 }, (_, index) => [
    `word/media/image${index}.jpeg`,
    picture(index),
  ]);
  return zipSync(
    {
      '[Content_Types].xml': encoder.encode(contentTypes({ [mainPart]: 'wordprocessingml.document.main' })),
      '_rels/.rels': encoder.encode(relationships({ rId1: ['officeDocument', mainPart] })),
      [mainPart]: document,
      ...Object.fromEntries(pictures),
    },
    { level: 1 },
  );
}

/** Nobody would compress pictures, which are compressed already. */
const storedPictures = (parts: Unzipped): Zippable =>
  Object.fromEntries(
    Object.entries(parts).map(([name, part]) => [name, [part, { level: name.endsWith('.jpeg') ? 0 : 6 }]]),
  );

/** The document with one more letter in a paragraph in its middle. */
function typed(document: Uint8Array): SplicedBytes {
  // Looks for the end of a tag from the middle on, then for the next text that keeps its spaces. A
  // paragraph is far shorter than 2000 bytes, so one is surely found in that stretch. Offsets in
  // the decoded text serve as byte offsets because all of it is ASCII.
  const at = document.indexOf('>'.charCodeAt(0), document.length >> 1) + 1;
  const text = new TextDecoder().decode(document.subarray(at, at + 2000));
  const place = at + text.indexOf('preserve">') + 'preserve">'.length;
  return new SplicedBytes([
    { source: document, start: 0, end: place },
    { source: encoder.encode('x'), start: 0, end: 1 },
    { source: document, start: place, end: document.length },
  ]);
}

function run(): void {
  // Comes before the first package is opened, so that all the measured runs work with the same
  // codecs.
  registerNativeCodecs();
  const document = encoder.encode(documentXml(5 * MB));
  const file = largeFile(document);
  // Keeps order, attributes and spaces, which a document can't do without; otherwise the other
  // parser would be spared work that ours has to do.
  const general = new XMLParser({ preserveOrder: true, ignoreAttributes: false, trimValues: false });
  const parseOther = () => general.parse(new TextDecoder().decode(document));
  // The bytes of a file just read belong to the package, as when the application opens one.
  const open = () => new OfficePackage(file, undefined, { keepBytes: true });
  const opened = () => {
    const pkg = open();
    pkg.xml(mainPart);
    return pkg;
  };
  // The part is read once before it is replaced, so what gets timed later is reading again after a
  // change, not a first reading.
  const edited = () => {
    const pkg = opened();
    pkg.adoptPart(mainPart, typed(pkg.bytes(mainPart)));
    return pkg;
  };

  console.log(`${cpus()[0]?.model.trim()}, ${cpus().length} cores; milliseconds, medians`);
  console.log(`${'ours'.padStart(51)}${'other'.padStart(9)}`);
  compare({
    what: `open a package of ${Math.round(file.length / MB)} MB, unzip its text`,
    prepare: nothing,
    work: () => open().bytes(mainPart),
    beside: 'fflate unzips the text alone',
    prepareOther: nothing,
    other: () => unzipSync(file, { filter: ({ name }) => name === mainPart }),
  });
  compare({
    what: 'read its 5 MB document.xml',
    prepare: open,
    // The package comes opened but unread, so unzipping the text falls into our time, while the
    // other side starts from unzipped bytes.
    work: pkg => pkg.xml(mainPart),
    beside: 'fast-xml-parser, already unzipped',
    prepareOther: nothing,
    other: parseOther,
  });
  compare({
    what: 'one letter typed into it, read again',
    prepare: edited,
    work: pkg => pkg.xml(mainPart),
    beside: 'fast-xml-parser',
    prepareOther: nothing,
    other: parseOther,
  });
  compare({
    what: 'save the untouched package',
    prepare: opened,
    // The slice makes a real copy, so that both sides end with bytes of their own.
    work: pkg => pkg.toBytesView().slice(),
    beside: 'copying its bytes',
    prepareOther: nothing,
    other: () => file.slice(),
  });
  compare(
    {
      what: 'save it with the letter',
      prepare: edited,
      work: pkg => pkg.toBytesView(),
      beside: 'fflate zips the text, and stores the pictures',
      // Unzipping stays outside the time, so the other side is charged only for packing: the text
      // at level 6, the pictures merely stored.
      prepareOther: () => unzipSync(file),
      other: parts => zipSync(storedPictures(parts)),
    },
    3,
  );
}

run();
