// Puts what a canvas can't write into the content of a painted page, where the painter left its marks.
import { unzlibSync } from 'fflate';
import { inflate } from '#core/bytes/codecs.ts';
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { withInvisibleText } from '#painting/pdf/cut-off-text.ts';
import { flateData } from '#painting/pdf/flate.ts';
import { fromLatin1, indexOfBytes, latin1, skipBlanks } from '#painting/pdf/pdf-syntax.ts';

/** The tag of each run of a page in painting order; nothing for what isn't part of the document's text. */
export type PageTags = readonly (string | undefined)[];

/** What the painter marked on a page. */
export interface PageMarks {
  readonly tags?: PageTags;
  readonly hasCutOffText?: boolean;
  readonly hasComposedLetters?: boolean;
}

export interface PageContent extends PageMarks {
  /** In the place of what the page's object holds. */
  readonly painted?: Uint8Array;
}

/** The side of a mark in points: no document paints a square of just this size in the page's corner. */
export const markerSize = 0.0173;

const zlibHead = 2;

const marker = fromLatin1('\n0 0 .0173 .0173 re\nf');

/** The stream object of a page's content with what was marked. `syntax` is the length of its dictionary. */
export function markedContent(
  object: Uint8Array,
  syntax: number,
  { tags, hasCutOffText, painted = streamData(object, syntax) }: PageContent,
): Uint8Array {
  const dictionary = latin1(object, 0, syntax);
  const readable = hasCutOffText ? withInvisibleText(painted) : painted;
  const content = tags ? withTags(readable, tags) : readable;
  const stored = flateData(content);
  const packed = isDeflated(dictionary) ? dictionary : dictionary.replace('<<', '<</Filter /FlateDecode\n');
  const head = packed.replace(/\/Length\s+\d+/, `/Length ${stored.length}`);
  return joinArrays([fromLatin1(`${head}\nstream\n`), stored, fromLatin1('\nendstream')]);
}

const isDeflated = (dictionary: string) => /\/Filter\s*\/FlateDecode/.test(dictionary);

/** What a stream holds, unpacked; `syntax` is where its dictionary ends. */
export function streamData(object: Uint8Array, syntax: number): Uint8Array {
  const dictionary = latin1(object, 0, syntax);
  const at = skipBlanks(object, syntax) + 'stream'.length;
  const start = at + (object[at] === 13 ? 2 : 1);
  const data = object.subarray(start, start + Number(/\/Length\s+(\d+)/.exec(dictionary)?.[1]));
  return isDeflated(dictionary) ? inflated(data) : data;
}

/** Content that is packed as tightly as no page's text takes the slower way, which needs no size. */
function inflated(data: Uint8Array): Uint8Array {
  const most = 64 * data.length;
  const content = inflate(data.subarray(zlibHead), most);
  return content.length < most ? content : unzlibSync(data);
}

/** A page whose marks aren't all there is only read without its order: no export fails for that. */
function withTags(content: Uint8Array, tags: PageTags): Uint8Array {
  const marks = marksIn(content);
  const isLed = isLedByArtifact(tags);
  if (marks.length + Number(isLed) !== tags.length) {
    console.warn(`[pdf] A page has ${marks.length} marks for ${tags.length} tags`);
    return content;
  }
  const starts = marks.map(at => at + marker.length);
  if (isLed) starts.unshift(0);
  const ends = [...(isLed ? marks : marks.slice(1)), content.length];
  let id = 0;
  const pieces = tags.flatMap((tag, run) => {
    const begin = tag ? `/${tag} <</MCID ${id++}>> BDC` : '/Artifact BMC';
    const end = run > 0 ? '\nEMC' : '';
    return [fromLatin1(`${end}\n${begin}\n`), content.subarray(starts[run], ends[run])];
  });
  const end = tags.length > 0 ? '\nEMC\n' : '';
  const head = isLed ? 0 : marks[0];
  return joinArrays([content.subarray(0, head), ...pieces, fromLatin1(end)]);
}

/**
 * What is painted first and belongs to nothing has no mark: a canvas forgets all that it painted before a fill of the
 * whole page.
 */
const isLedByArtifact = (tags: PageTags): boolean => tags.length > 0 && tags[0] === undefined;

function marksIn(content: Uint8Array): number[] {
  const marks: number[] = [];
  let at = indexOfBytes(content, marker);
  while (at >= 0) {
    marks.push(at);
    at = indexOfBytes(content, marker, at + marker.length);
  }
  return marks;
}
