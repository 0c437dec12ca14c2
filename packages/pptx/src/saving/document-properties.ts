// Writes into a deck's properties who saved it and when, and how much it holds.

import { OfficePackage } from '#core/package/office-package.ts';
import { stampSaveProperties } from '#core/save-stamp/stamp.ts';
import { elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

export interface DeckStamp {
  readonly at: Date;
  /** The name for "last saved by". */
  readonly by?: string;
}

/** Notes the save in the core properties, which a deck without any gets. */
export function stampDeck(parts: PartMap, stamp: DeckStamp): void {
  // The content types and the package's relationships go along because a new properties part has
  // to be registered in both. Names that the deck lacks are dropped below.
  const wanted = ['/[Content_Types].xml', '/_rels/.rels', linkedPart(parts, '/', 'core-properties') ?? ''];
  // Names in the part map start with a slash, those in the small package don't; the slash is cut
  // here and put back when the results are stored.
  const named = wanted.filter(part => parts.has(part)).map(part => [part.slice(1), parts.get(part)!]);
  const small = OfficePackage.fromParts(Object.fromEntries(named));
  const changed = stampSaveProperties(small, { ...stamp, revision: true, precision: 'minute' });
  for (const [name, bytes] of Object.entries(changed)) parts.set(`/${name}`, bytes);
}

/** Brings the counts of the extended properties up to date; those that the file doesn't tell stay untold. */
export function writeStatistics(builder: PptxBuilder): void {
  const path = linkedPart(builder.parts, '/', 'extended-properties');
  const text = path && builder.getPartXml(path);
  // Without extended properties nothing is written; unlike the core properties, they aren't
  // created here.
  if (!text) return;
  const counts = countDeck(builder);
  // Only the content between the tags is replaced: in a deck of 4 slides, a Slides element that
  // holds 3 gets one splice over that digit. An element without a closing tag has no such content
  // and is passed over, and so is one that already holds the right number, even with blanks around
  // it.
  const splices = rootElement(text).children.flatMap((element): Splice[] => {
    const count = counts[element.localName];
    const isCount = count !== undefined && element.closingStart < element.end;
    if (!isCount || text.slice(element.openingEnd, element.closingStart).trim() === String(count)) return [];
    return [{ start: element.openingEnd, end: element.closingStart, text: String(count) }];
  });
  // When every count is right already, the part isn't set at all.
  if (splices.length > 0) builder.setPartXml(path, spliced(text, splices));
}

function countDeck(builder: PptxBuilder): Readonly<Record<string, number>> {
  const slides = builder.getSlidePartPaths().flatMap(path => {
    const text = builder.getPartXml(path);
    // A slide part without text is missing from every count, Slides included.
    return text === undefined ? [] : [{ path, ...countSlide(text) }];
  });
  const sum = (key: 'words' | 'paragraphs' | 'hidden') =>
    slides.reduce((total, slide) => total + slide[key], 0);
  return {
    Slides: slides.length,
    HiddenSlides: sum('hidden'),
    Notes: slides.filter(({ path }) => linkedPart(builder.parts, path, 'notesSlide') !== undefined).length,
    Words: sum('words'),
    Paragraphs: sum('paragraphs'),
  };
}

interface SlideCount {
  readonly words: number;
  readonly paragraphs: number;
  readonly hidden: number;
}

/** Slides that stay as they are are counted once. */
const counted = new Map<string, SlideCount>();
const countedLimit = 1000;

function countSlide(text: string): SlideCount {
  // The key is the slide's whole text, so any edit to a slide leads to a new count.
  const known = counted.get(text);
  if (known !== undefined) return known;
  const count = countText(text);
  // At 1000 kept texts everything is dropped at once, which costs only counting again.
  if (counted.size >= countedLimit) counted.clear();
  counted.set(text, count);
  return count;
}

function countText(text: string): SlideCount {
  let root: NativeElement;
  try {
    root = rootElement(text);
  } catch {
    // A slide that can't be parsed adds no words, but still counts as a slide.
    return { words: 0, paragraphs: 0, hidden: 0 };
  }
  // The runs of a paragraph are joined before words are counted, because formatting may split a
  // word: "Hel" and "lo" make one word, not two. Paragraphs of nothing but blanks don't count.
  const paragraphs = elementsNamed(root, 'p')
    .map(paragraph => elementsNamed(paragraph, 't').map(run => text.slice(run.openingEnd, run.closingStart)))
    .map(runs => runs.join(''))
    .filter(content => content.trim() !== '');
  // A slide without the attribute is shown.
  const hidden = ['0', 'false'].includes(plainAttribute(root, 'show') ?? '1') ? 1 : 0;
  const words = paragraphs.reduce((total, content) => total + countWords(content), 0);
  return { words, paragraphs: paragraphs.length, hidden };
}

const cjk = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu;

/** Words as they are counted for a document: each Chinese, Japanese or Korean character is one. */
export function countWords(text: string): number {
  const characters = text.match(cjk)?.length ?? 0;
  // Each character leaves a blank behind, so it also parts the words around it: "ab世cd" gives 1
  // character and 2 words, 3 in all.
  return characters + (text.replace(cjk, ' ').match(/\S+/g)?.length ?? 0);
}
