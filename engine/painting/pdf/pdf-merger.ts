// Joins the PDF files that a canvas wrote, a run of pages each, into one, and puts in what a canvas can't
// write: links, bookmarks and what the document says of itself.
//
// Only what the pages need is copied. Objects that are equal in several runs, such as a letterhead, are kept once.

import { crc32 } from '#core/bytes/codecs.ts';
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { flateData } from './flate.ts';
import type { PaintedObjects } from './fonts/font-objects.ts';
import { JoinedFonts } from './fonts/joined-fonts.ts';
import type { PageLink } from './links.ts';
import type { Bookmark } from './outline.ts';
import {
  ObjectPacker,
  type ObjectRun,
  ObjectTable,
  objectStream,
  type SmallObject,
} from './packed-objects.ts';
import { pageWithoutForm } from './page-form.ts';
import {
  dictionaryEnd,
  fromLatin1,
  latin1,
  type PdfIndex,
  pdfNumber,
  pdfText,
  readXref,
  skipBlanks,
} from './pdf-syntax.ts';
import { markedContent, type PageContent, type PageMarks, streamData } from './tags/marked-content.ts';
import { type LinkObject, StructureWriter } from './tags/structure-writer.ts';
import type { StructureElement } from './tags/tagger.ts';
import { type CodeOf, withWholeLetters } from './whole-letters.ts';

export interface DocumentParts {
  readonly outline?: readonly Bookmark[];
  /** Inner text of the information dictionary. */
  readonly information?: string;
  /** Inner text for the catalog, such as the language. */
  readonly catalog?: string;
  /** Where links within the document lead, by their anchor. */
  readonly destinations?: ReadonlyMap<string, Destination>;
  /** What the tags of all pages belong to. */
  readonly structure?: StructureElement;
  /** What the document says of itself, as an XMP packet. */
  readonly metadata?: string;
}

export interface Destination {
  /** Counted from 0. */
  readonly page: number;
  /** Points from the page's top edge. */
  readonly top: number;
}

/** So many streams get their numbers together. */
const numbersAhead = 256;

const tree = 1;
const catalog = 2;
const information = 3;

interface Page {
  readonly object: number;
  readonly height: number;
  readonly body: string;
  readonly links: readonly PageLink[];
}

export class CanvasPdfMerger {
  #next = 4;
  #length = 0;
  readonly #chunks: Uint8Array[] = [];
  readonly #table = new ObjectTable();
  /** The tags of a long table are most of a file's objects, and nearly alike. */
  readonly #packer = new ObjectPacker();
  #hasPacked = false;
  /** Of the streams with packed objects; their own numbers then follow each other, which takes less room. */
  #streamNumbers: number[] = [];
  readonly #pages: Page[] = [];
  #structure: StructureWriter | undefined;
  readonly #fonts = new JoinedFonts();
  /** Numbers of written objects by a digest of their content, with the content to compare. */
  readonly #shared = new Map<string, { readonly number: number; readonly body: Uint8Array }[]>();

  constructor() {
    this.#write('%PDF-1.5\n%\xd3\xeb\xe9\xe1\n');
  }

  get pageCount(): number {
    return this.#pages.length;
  }

  /** Appends a run's pages; `links` and `marks` hold those of each page. Throws for a file that no canvas wrote. */
  add(run: Uint8Array, links: readonly (readonly PageLink[])[] = [], marks: readonly PageMarks[] = []): void {
    const index = readXref(run);
    const root = index && reference(index.trailer, 'Root');
    if (!index || root === undefined) throw new Error('A painted run is not a readable PDF.');
    const copier = new RunCopier(run, index, {
      share: body => this.#share(body),
      joinFont: (font, objects) => this.#fonts.add(font, objects, () => this.#next++),
      codeOf: (font, objects, glyph, text) => this.#fonts.codeOf(font, objects, glyph, text),
    });
    const pages = reference(copier.text(root), 'Pages');
    if (pages === undefined) throw new Error('A painted run has no pages.');
    const all = copier.pages(pages).map(({ body, height }, place) => {
      const marked = marks[place];
      const isChanged = marked?.tags || marked?.hasCutOffText || marked?.hasComposedLetters;
      return { height, page: isChanged ? copier.marked(body, marked) : body };
    });
    for (const [place, { page, height }] of all.entries()) {
      const body = copier.rewritten(page.replace(/\/Parent\s+\d+\s+0\s+R/, ''));
      this.#pages.push({ object: this.#next++, height, body, links: links[place] ?? [] });
    }
  }

  /** Writes a part of the structure that has nothing on later pages, while these are still being painted. */
  addStructure(part: StructureElement): void {
    this.#structureWriter.write(part);
  }

  /** The whole file. The merger is used up. */
  finish(parts: DocumentParts = {}): Uint8Array {
    if (this.#pages.length === 0) throw new Error('The PDF has no pages.');
    const { destinations = new Map(), structure } = parts;
    this.#fonts.write({
      reserve: () => this.#next++,
      write: (number, syntax) => this.#writeObject(number, syntax),
      writeStream: (data, entries) => this.#share(streamObject(data, entries)),
    });
    const links: LinkObject[] = [];
    for (const [place, page] of this.#pages.entries()) {
      const written = this.#writeLinks(page, destinations, structure && this.#pages.length + links.length);
      this.#writePage(page, written, structure ? `\n/StructParents ${place}` : '');
      links.push(...written);
    }
    const tags = structure && this.#structureWriter.finish(structure, this.#pages.length, links);
    const metadata = parts.metadata && this.#writeMetadata(parts.metadata);
    const outlines = parts.outline?.length ? this.#writeOutline(parts.outline) : undefined;
    const kids = this.#pages.map(page => `${page.object} 0 R`).join(' ');
    this.#writeObject(tree, `<</Type /Pages\n/Count ${this.#pages.length}\n/Kids [${kids}]>>`);
    const entries = [
      `/Pages ${tree} 0 R`,
      outlines && `/Outlines ${outlines} 0 R`,
      tags && `/MarkInfo <</Marked true>>\n/StructTreeRoot ${tags} 0 R`,
      metadata && `/Metadata ${metadata} 0 R`,
      parts.catalog,
    ];
    this.#writeObject(catalog, `<</Type /Catalog\n${entries.filter(Boolean).join('\n')}>>`);
    if (parts.information) this.#writeObject(information, `<<${parts.information}>>`);
    const info = parts.information ? `\n/Info ${information} 0 R` : '';
    const trailer = `/Root ${catalog} 0 R${info}`;
    if (this.#hasPacked) this.#writePacked(trailer);
    else this.#writeTable(trailer);
    return joinArrays(this.#chunks);
  }

  #write(piece: string | Uint8Array): void {
    const bytes = typeof piece === 'string' ? fromLatin1(piece) : piece;
    this.#chunks.push(bytes);
    this.#length += bytes.length;
  }

  #writeObject(number: number, body: string | Uint8Array): void {
    this.#table.setOffset(number, this.#length);
    this.#write(`${number} 0 obj\n`);
    this.#write(body);
    this.#write('\nendobj\n');
  }

  /** Writes an object unless an equal one is there already; answers its number. */
  #share(body: Uint8Array): number {
    const key = `${body.length} ${crc32(body)}`;
    const known = this.#shared.get(key) ?? [];
    const same = known.find(other => sameBytes(other.body, body));
    if (same) return same.number;
    const number = this.#next++;
    this.#writeObject(number, body);
    this.#shared.set(key, [...known, { number, body }]);
    return number;
  }

  /** Left as it is, so that programs find it without reading the file's syntax. */
  #writeMetadata(text: string): number {
    const encoder = new TextEncoder();
    const number = this.#next++;
    const head = `<</Type /Metadata\n/Subtype /XML\n/Length ${encoder.encode(text).length}>>\nstream\n`;
    this.#writeObject(number, encoder.encode(`${head}${text}\nendstream`));
    return number;
  }

  get #structureWriter(): StructureWriter {
    this.#structure ??= new StructureWriter({
      page: place => this.#pages[place]!.object,
      reserve: () => this.#next++,
      write: (number, body) => this.#pack({ number, body }),
    });
    return this.#structure;
  }

  #pack(object: SmallObject): void {
    this.#hasPacked = true;
    const run = this.#packer.add(object);
    if (run) this.#writeRun(run);
  }

  #writeRun(run: ObjectRun): void {
    if (this.#streamNumbers.length === 0) {
      this.#streamNumbers = Array.from({ length: numbersAhead }, () => this.#next++).reverse();
    }
    const stream = this.#streamNumbers.pop()!;
    this.#writeObject(stream, objectStream(run));
    for (const [index, { number }] of run.objects.entries()) this.#table.setPacked(number, stream, index);
  }

  /** `key` is the first one's place in the tags of a document that has them. */
  #writeLinks(
    { object: page, height, links }: Page,
    destinations: ReadonlyMap<string, Destination>,
    key: number | undefined,
  ): readonly LinkObject[] {
    const written: LinkObject[] = [];
    for (const link of links) {
      const action = this.#actionOf(link, destinations);
      if (!action) continue;
      const { x, y, width, height: tall } = link.box;
      const box = [x, height - y - tall, x + width, height - y].map(pdfNumber).join(' ');
      // A person who can't see the text is told where the link leads.
      const told = link.uri ? `\n/Contents ${pdfText(link.uri)}` : '';
      const tagged = key === undefined ? '' : `\n/StructParent ${key + written.length}${told}`;
      const object = this.#next++;
      this.#writeObject(
        object,
        `<</Type /Annot\n/Subtype /Link\n/F 4\n/Border [0 0 0]\n/Rect [${box}]\n${action}${tagged}>>`,
      );
      written.push({ link, object, page });
    }
    return written;
  }

  #writePage({ object, body }: Page, links: readonly LinkObject[], more: string): void {
    const end = body.lastIndexOf('>>');
    const annotations = links.map(link => `${link.object} 0 R`).join(' ');
    const annots = annotations && `\n/Annots [${annotations}]`;
    this.#writeObject(object, `${body.slice(0, end)}\n/Parent ${tree} 0 R${annots}${more}>>`);
  }

  #actionOf({ uri, anchor }: PageLink, destinations: ReadonlyMap<string, Destination>): string | undefined {
    if (uri) return `/A <</S /URI /URI ${pdfText(asciiAddress(uri))}>>`;
    const destination = anchor === undefined ? undefined : destinations.get(anchor);
    const place = destination && this.#place(destination);
    return place && `/Dest ${place}`;
  }

  #place({ page, top }: Destination): string | undefined {
    const target = this.#pages[page];
    return target && `[${target.object} 0 R /XYZ 0 ${pdfNumber(target.height - top)} 0]`;
  }

  /** Nests the bookmarks by their levels; one that skips a level hangs below the nearest higher one. */
  #writeOutline(bookmarks: readonly Bookmark[]): number {
    const shown = bookmarks.filter(bookmark => this.#pages[bookmark.page]);
    const root = this.#next++;
    const items = shown.map(bookmark => ({
      bookmark,
      number: this.#next++,
      parent: root,
      children: [] as number[],
    }));
    const above: typeof items = [];
    const top: number[] = [];
    for (const item of items) {
      while (above.length && above.at(-1)!.bookmark.level >= item.bookmark.level) above.pop();
      const parent = above.at(-1);
      item.parent = parent?.number ?? root;
      (parent?.children ?? top).push(item.number);
      above.push(item);
    }
    const childrenOf = new Map([[root, top], ...items.map(item => [item.number, item.children] as const)]);
    const ends = (children: readonly number[]) =>
      children.length ? `\n/First ${children[0]} 0 R\n/Last ${children.at(-1)} 0 R` : '';
    for (const { bookmark, number, parent, children } of items) {
      const siblings = childrenOf.get(parent)!;
      const place = siblings.indexOf(number);
      const neighbors = [
        place > 0 ? `\n/Prev ${siblings[place - 1]} 0 R` : '',
        place + 1 < siblings.length ? `\n/Next ${siblings[place + 1]} 0 R` : '',
      ];
      const folded = children.length ? `\n/Count -${children.length}` : '';
      this.#writeObject(
        number,
        `<</Title ${pdfText(bookmark.title)}\n/Parent ${parent} 0 R${neighbors.join('')}${ends(children)}${folded}\n/Dest ${this.#place(bookmark)}>>`,
      );
    }
    this.#writeObject(root, `<</Type /Outlines${ends(top)}\n/Count ${top.length}>>`);
    return root;
  }

  /** A plain table, which every reader knows. It can't lead to packed objects. */
  #writeTable(trailer: string): void {
    const at = this.#length;
    const free = '0000000000 65535 f \n';
    const entries = Array.from({ length: this.#next - 1 }, (_, index) => {
      const offset = this.#table.offset(index + 1);
      return offset === undefined ? free : `${String(offset).padStart(10, '0')} 00000 n \n`;
    });
    this.#write(`xref\n0 ${this.#next}\n${free}${entries.join('')}`);
    this.#write(`trailer\n<</Size ${this.#next}\n${trailer}>>\nstartxref\n${at}\n%%EOF\n`);
  }

  #writePacked(trailer: string): void {
    for (const run of this.#packer.rest()) this.#writeRun(run);
    const at = this.#length;
    const table = this.#next++;
    this.#table.setOffset(table, at);
    this.#writeObject(table, this.#table.stream(this.#next, trailer));
    this.#write(`startxref\n${at}\n%%EOF\n`);
  }
}

/** Where the objects of a run go; each answers the number there. */
interface CopyTarget {
  share(body: Uint8Array): number;
  /** Nothing for a font that is copied as it is. */
  joinFont(font: number, objects: PaintedObjects): number | undefined;
  /** A further code of a font that is joined. */
  codeOf(font: number, objects: PaintedObjects, glyph: string, text: string): string | undefined;
}

/** Reads one run and hands its objects over with references to their new numbers. */
class RunCopier {
  readonly #bytes: Uint8Array;
  readonly #index: PdfIndex;
  readonly #target: CopyTarget;
  readonly #copied = new Map<number, number>();
  readonly #marks = new Map<number, PageContent>();
  readonly #objects: PaintedObjects = {
    text: number => this.text(number),
    stream: number => this.#stream(number),
  };

  constructor(bytes: Uint8Array, index: PdfIndex, target: CopyTarget) {
    this.#bytes = bytes;
    this.#index = index;
    this.#target = target;
  }

  /** An object's content, and where its dictionary ends: what follows is a stream's data. */
  #read(number: number): { body: Uint8Array; syntax: number } {
    const at = this.#index.offsets.get(number);
    const header = at === undefined ? undefined : /^\d+\s+0\s+obj\s*/.exec(latin1(this.#bytes, at, at + 40));
    if (at === undefined || !header) throw new Error(`The painted PDF lacks object ${number}.`);
    const start = at + header[0].length;
    const dictionary = dictionaryEnd(this.#bytes, start);
    const length = dictionary === undefined ? undefined : streamEnd(this.#bytes, start, dictionary);
    if (dictionary !== undefined && length !== undefined) {
      return { body: this.#bytes.subarray(start, length), syntax: dictionary - start };
    }
    const end = dictionary ?? this.#bytes.indexOf(0x65, start);
    const body = this.#bytes.subarray(start, dictionary ?? plainEnd(this.#bytes, start, end));
    return { body, syntax: body.length };
  }

  #stream(number: number): Uint8Array {
    const { body, syntax } = this.#read(number);
    return streamData(body, syntax);
  }

  /** The page, whose content is copied with what was marked on it. */
  marked(page: string, marks: PageMarks): string {
    const content = reference(page, 'Contents');
    if (content === undefined) return page;
    const { body = page, painted } = pageWithoutForm(page, content, this.#objects) ?? {};
    const fonts = new Map(
      Array.from(body.matchAll(/\/(F\d+) (\d+) 0 R/g), ([, name, font]) => [name!, Number(font)]),
    );
    const codeOf: CodeOf = (font, glyph, text) => {
      const object = fonts.get(font);
      return object === undefined ? undefined : this.#target.codeOf(object, this.#objects, glyph, text);
    };
    const whole = marks.hasComposedLetters
      ? fromLatin1(withWholeLetters(latin1(painted ?? this.#stream(content)), codeOf))
      : painted;
    this.#marks.set(content, { ...marks, ...(whole && { painted: whole }) });
    return body;
  }

  text(number: number): string {
    const { body, syntax } = this.#read(number);
    return latin1(body, 0, syntax);
  }

  /** The pages in order, each with what it inherits of its size. */
  pages(root: number, box = '', depth = 0): { body: string; height: number }[] {
    const body = this.text(root);
    if (depth > 64) throw new Error('page tree');
    const own = /\/MediaBox\s*\[[^\]]*\]/.exec(body)?.[0] ?? box;
    const kids = /\/Type\s*\/Pages\b/.test(body) && /\/Kids\s*\[([^\]]*)\]/.exec(body)?.[1];
    if (typeof kids === 'string') {
      return [...kids.matchAll(/(\d+)\s+0\s+R/g)].flatMap(kid => this.pages(Number(kid[1]), own, depth + 1));
    }
    const height = Number(own.match(/-?[\d.]+/g)?.[3]);
    const complete = body.includes('/MediaBox') ? body : `${body.slice(0, body.lastIndexOf('>>'))}\n${own}>>`;
    return [{ body: complete, height }];
  }

  /** Syntax whose references lead to copies. */
  rewritten(syntax: string): string {
    return syntax.replace(/\b(\d+)\s+0\s+R\b/g, (_, number: string) => `${this.#copy(Number(number))} 0 R`);
  }

  #copy(number: number): number {
    const known = this.#copied.get(number);
    if (known !== undefined) return known;
    const { body, syntax } = this.#read(number);
    const own = latin1(body, 0, syntax);
    const wholeFont = own.includes('/Type0') ? this.#target.joinFont(number, this.#objects) : undefined;
    if (wholeFont !== undefined) {
      this.#copied.set(number, wholeFont);
      return wholeFont;
    }
    const text = this.rewritten(own);
    const whole = joinArrays([fromLatin1(text), body.subarray(syntax)]);
    const marks = this.#marks.get(number);
    const copy = this.#target.share(marks ? markedContent(whole, text.length, marks) : whole);
    this.#copied.set(number, copy);
    return copy;
  }
}

const streamObject = (data: Uint8Array, entries = ''): Uint8Array => {
  const packed = flateData(data);
  const head = fromLatin1(`<<${entries}/Filter /FlateDecode\n/Length ${packed.length}>>\nstream\n`);
  return joinArrays([head, packed, fromLatin1('\nendstream')]);
};

/** Behind `endstream`, when a stream follows the dictionary. */
function streamEnd(bytes: Uint8Array, start: number, dictionary: number): number | undefined {
  const at = skipBlanks(bytes, dictionary);
  if (latin1(bytes, at, at + 6) !== 'stream') return undefined;
  const length = /\/Length\s+(\d+)(?!\s+\d+\s+R)/.exec(latin1(bytes, start, dictionary))?.[1];
  if (length === undefined) throw new Error('A painted stream has no length.');
  const data = at + 6 + (bytes[at + 6] === 13 ? 2 : 1);
  const end = skipBlanks(bytes, data + Number(length));
  if (latin1(bytes, end, end + 9) !== 'endstream') throw new Error('A painted stream is cut off.');
  return end + 9;
}

/** An array, number or text ends before `endobj`. */
function plainEnd(bytes: Uint8Array, start: number, from: number): number {
  for (let at = from; at >= 0; at = bytes.indexOf(0x65, at + 1)) {
    if (latin1(bytes, at, at + 6) === 'endobj') return at;
  }
  throw new Error(`The painted object at ${start} has no end.`);
}

const reference = (dictionary: string, key: string): number | undefined => {
  const number = new RegExp(`/${key}\\s+(\\d+)\\s+0\\s+R`).exec(dictionary)?.[1];
  return number === undefined ? undefined : Number(number);
};

/** Escapes what an address may not hold, and leaves alone what is escaped already. */
const asciiAddress = (uri: string) =>
  uri
    .trim()
    .toWellFormed()
    .replace(/[^\x21-\x7e]+/g, encodeURIComponent);
