// Keeps up to date what a presentation tells about its size: slides, words, paragraphs, and the titles of its slides.
import { crc32 } from '#core/bytes/codecs.ts';
import { escapeText } from '#core/xml/entities.ts';
import { attributeSplice, childNamed, plainAttribute, removalOf } from '#pptx/building/find-elements.ts';
import { linkedPart, linksOf } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { readableRoot } from '#pptx/stored/markup/readable-parts.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { type PartStatistics, partStatistics } from './part-statistics.ts';

export interface DeckStatistics {
  /** The counts by the names that the extended properties give them. */
  readonly counts: Readonly<Record<string, number>>;
  /** One for each slide; a slide without a title is known by its number. */
  readonly titles: readonly string[];
}

export function deckStatistics(builder: PptxBuilder): DeckStatistics {
  const { parts } = builder;
  const slides = builder.getSlidePartPaths().map(path => ({ path, own: statisticsOf(parts, path) }));
  const notes = slides.flatMap(({ path }) => linkedPart(parts, path, 'notesSlide') ?? []);
  const drawn = slides.flatMap(({ path }) =>
    linksOf(parts, path).filter(link => ['chart', 'diagramData'].includes(link.kind) && !link.external),
  );
  const others = [...notes, ...drawn.map(link => link.target)].map(path => statisticsOf(parts, path));
  const all = [...slides.map(slide => slide.own), ...others];
  const sum = (count: (part: PartStatistics) => number) =>
    all.reduce((total, part) => total + count(part), 0);
  return {
    counts: {
      Slides: slides.length,
      HiddenSlides: slides.filter(slide => slide.own.hidden).length,
      Notes: notes.length,
      Words: sum(part => part.words),
      Paragraphs: sum(part => part.paragraphs),
      MMClips: sum(part => part.clips),
    },
    titles: slides.map(({ own }, index) => own.title || `Slide ${index + 1}`),
  };
}

/** Parts that stay as they are are counted once. */
const counted = new Map<string, PartStatistics>();
const countedLimit = 4000;

/** Of one part, as it is now. */
export function statisticsOf(parts: PartMap, path: string): PartStatistics {
  const key = contentKey(parts, path);
  const known = counted.get(key);
  if (known !== undefined) return known;
  const statistics = partStatistics(getPartXml(parts, path) ?? '');
  if (counted.size >= countedLimit) counted.delete(counted.keys().next().value!);
  counted.set(key, statistics);
  return statistics;
}

/** What a part holds, in short; one that nobody has read is known by what its file says of it. */
function contentKey(parts: PartMap, path: string): string {
  const entry = parts instanceof LazyPartMap && parts.isUnread(path) ? parts.sourceEntry(path) : undefined;
  if (entry !== undefined) return `${entry.crc}:${entry.size}`;
  const bytes = parts.get(path) ?? new Uint8Array();
  return `${crc32(bytes)}:${bytes.length}`;
}

/**
 * Brings the extended properties up to date; what they don't tell stays untold, and damaged ones stay as they are. `opened`
 * is the deck as it was when they were written.
 */
export function writeStatistics(builder: PptxBuilder, opened: PptxBuilder = builder): void {
  try {
    updateStatistics(builder, opened);
  } catch (error) {
    console.warn('[save] the statistics can’t be written', error);
  }
}

function updateStatistics(builder: PptxBuilder, opened: PptxBuilder): void {
  const path = linkedPart(builder.parts, '/', 'extended-properties');
  const text = path && builder.getPartXml(path);
  if (!text) return;
  const root = rootElement(text);
  const { counts, titles } = deckStatistics(builder);
  const splices = root.children.flatMap((element): Splice[] => {
    const count = counts[element.localName];
    return count === undefined ? [] : replaced(text, element, String(count));
  });
  const themes = { before: themeNames(opened), now: themeNames(builder) };
  const changed = spliced(text, [...splices, ...titleSplices(text, root, titles, themes)]);
  if (changed !== text) builder.setPartXml(path, changed);
}

const tellsContent = new Set(
  'Slides HiddenSlides Notes Words Paragraphs MMClips TotalTime HeadingPairs TitlesOfParts'.split(' '),
);

/** Takes out of the extended properties what tells of the slides, for who hands on the design alone. */
export function dropStatistics(builder: PptxBuilder): void {
  const path = linkedPart(builder.parts, '/', 'extended-properties');
  const text = path && builder.getPartXml(path);
  const root = text && readableRoot(text);
  if (!root) return;
  const told = root.children.filter(({ localName }) => tellsContent.has(localName));
  builder.setPartXml(path, spliced(text, told.map(removalOf)));
}

/** One for each master. */
const themeNames = (builder: PptxBuilder): readonly string[] =>
  builder.getSlideMasterCatalog().map(({ partPath }) => {
    const theme = linkedPart(builder.parts, partPath, 'theme');
    return plainAttribute(rootElement(theme ? builder.getPartXml(theme)! : '<theme/>'), 'name') ?? '';
  });

function replaced(text: string, element: NativeElement, content: string): Splice[] {
  const { openingEnd: start, closingStart: end } = element;
  const isEmptyTag = end === element.end;
  return isEmptyTag || text.slice(start, end).trim() === content ? [] : [{ start, end, text: content }];
}

interface ThemeNames {
  readonly before: readonly string[];
  readonly now: readonly string[];
}

/**
 * The titles of the parts stand in one list, a group after the other. The slides are the last group that counts as many
 * parts as there were slides; the themes are the one that names those of before. A list that isn't written like that stays
 * as it is.
 */
function titleSplices(
  text: string,
  root: NativeElement,
  titles: readonly string[],
  themes: ThemeNames,
): Splice[] {
  const vectorOf = (name: string) => childNamed(childNamed(root, name), 'vector');
  const [pairs, names] = [vectorOf('HeadingPairs'), vectorOf('TitlesOfParts')];
  const textOf = (element: NativeElement | undefined) =>
    element === undefined ? '' : text.slice(element.openingEnd, element.closingStart).trim();
  const counts = (pairs?.children ?? []).filter((_, index) => index % 2 === 1).map(each => each.children[0]);
  const sizes = counts.map(count => Number(textOf(count)));
  const isWhole = sizes.reduce((total, size) => total + size, 0) === names?.children.length;
  if (!names || !isWhole) return [];
  let end = 0;
  const groups = sizes.map(size => names.children.slice(end, (end += size)));
  const ofSlides = sizes.lastIndexOf(Number(textOf(childNamed(root, 'Slides'))));
  const old = themes.before.map(name => escapeText(name)).join('\n');
  const ofThemes = groups.findIndex((group, at) => at !== ofSlides && group.map(textOf).join('\n') === old);
  const lists = [
    [ofThemes, themes.now],
    [ofSlides, titles],
  ] as const;
  const changed = lists.flatMap(([at, list]): Splice[] => {
    const group = groups[at] ?? [];
    const [first] = group;
    if (!first) return [];
    const written = list.map(title => `<${first.name}>${escapeText(title)}</${first.name}>`).join('');
    if (group.map(each => each.xml).join('') === written) return [];
    return [
      ...replaced(text, counts[at]!, String(list.length)),
      { start: first.start, end: group.at(-1)!.end, text: written },
    ];
  });
  if (changed.length === 0) return [];
  const more = lists.reduce(
    (sum, [at, list]) => sum + (groups[at]?.length ? list.length - groups[at]!.length : 0),
    0,
  );
  return [...changed, attributeSplice(names, 'size', String(names.children.length + more))];
}
