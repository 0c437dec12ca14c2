// Reads a Word document into its model, one block of the body or one row of a body table at a time.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { relationshipsPart } from '#core/package/relationships.ts';
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import { BODY, parsedTree } from '#docx/model/addresses.ts';
import { type BlockKeys, firstBlockKeys } from '#docx/model/block-keys.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { PageSettings, WordStory } from '#docx/model/section.ts';
import { elementsOf } from './again/block-alignment.ts';
import { carriedKeys } from './again/carried-keys.ts';
import { KeptReadings } from './again/kept-readings.ts';
import { keepReuse, readingContext, reuseOf, sameContext } from './again/last-reading.ts';
import { noFlow } from './again/reading-trace.ts';
import { isSettled, SettledBlocks } from './again/settled-blocks.ts';
import { readBlocks, readNewBlocks, takenBlocks } from './blocks.ts';
import { objectsIn } from './drawings/drawn-objects.ts';
import { convertAhead } from './drawings/pictures/picture-data.ts';
import { altChunkContent, altChunkTarget } from './embedded/chunk-content.ts';
import { readEmbedded } from './embedded/read-altchunk.ts';
import type { FontFallbacks } from './fonts/word-font.ts';
import { isOn } from './markup.ts';
import { bookmarkNameSet, bookmarkNames, namesBelow } from './paragraphs/bookmarks.ts';
import { emptyParagraphFontReader } from './paragraphs/empty-paragraph-fonts.ts';
import { readParagraph } from './paragraphs/read-paragraph.ts';
import { documentSettings } from './parts/document-settings.ts';
import { relationshipOf } from './parts/relationships.ts';
import { type BlockContext, type BodyReading, ReaderState } from './reader-state.ts';
import { type DocumentScope, documentScope, relatedRoot } from './scope.ts';
import { readAllComments, readAllNotes } from './stories/all-stories.ts';
import { readHeader } from './stories/headers.ts';
import { noteEvents } from './stories/note-events.ts';
import { noteLabels } from './stories/note-labels.ts';
import { pageColorOf } from './stories/sections/page-color.ts';
import { readPageSettings } from './stories/sections/page-settings.ts';
import { readSections, type SectionEnd, type SectionHost } from './stories/sections/read-sections.ts';
import { readTable } from './tables/read-table.ts';

export interface ReadOptions {
  /** Completes fonts with the families that the host can draw them with. */
  readonly withFontFallbacks?: FontFallbacks;
  /** The model of an earlier version: what didn't change since comes back as the very same records. */
  readonly reuse?: WordDocumentModel;
  /** Names for the body's blocks, where no earlier version gives them. */
  readonly blockKeys?: BlockKeys;
  /** List items far behind an edit may keep the numbers that they had; `hasOldLabels` tells whether any did. */
  readonly labelsLater?: boolean;
}

const asIs: FontFallbacks = font => font;

/** Each step reads a block of the body or a row of one of its tables; the last one gives the model. */
export function* readDocx(
  pkg: OfficePackage,
  part: string,
  options: ReadOptions = {},
): Generator<void, WordDocumentModel> {
  const root = pkg.xml(part);
  const body = child(root, 'body') ?? emptyBody;
  const context = readingContext(pkg, part, options.withFontFallbacks ?? asIs);
  const earlier = reuseOf(options.reuse);
  const last = earlier && sameContext(earlier, context, part) ? earlier : undefined;
  const document = documentScope(
    pkg,
    part,
    context.withFontFallbacks,
    last?.context.styles === context.styles ? last?.looks : undefined,
  );
  const settings = relatedRoot(pkg, part, 'settings');
  yield;
  const { styles, looks } = document;
  // What is taken over asked for them, too.
  for (const id of last?.looks.styles.missing ?? []) styles.missing.add(id);
  // The first look takes long, and the first paragraph has enough to do.
  const { font } = styles.bases;
  const defaultFont = looks.of(font).font;
  yield;
  // These look through the whole text; done block by block, the lists below are made of what they found.
  if (!last) {
    for (const block of body.children) {
      namesBelow(block);
      noteEvents(block);
      objectsIn(block);
      yield;
    }
    yield* convertPictures(pkg, part);
  }
  const hasChunks = pkg.relationships(part).some(({ type }) => type.endsWith('/aFChunk'));
  const state = new ReaderState(
    { paragraph: readParagraph, table: readTable, blocks: readBlocks, embedded: readEmbedded },
    document,
    noteLabels(root, settings, hasChunks ? chunk => chunkBlocks(document, chunk) : undefined),
    bookmarkNameSet(storyRoots(document).map(bookmarkNames)),
    last?.numbering,
  );
  const keys = earlier
    ? carriedKeys(earlier.keys, earlier.body, body)
    : (options.blockKeys ?? firstBlockKeys(parsedTree, body));
  const kept = new KeptReadings(state, state.numbering, last?.readings);
  const settled = last?.settled ?? new SettledBlocks();
  const bodyContext = { bases: document.styles.bases, body: { keys, kept, settled } };
  const { blocks, ends } = yield* readBody(state, body, bodyContext, options.labelsLater);
  yield;
  const stories = yield* readHeaders(state, kept, ends);
  const sections = readSections(ends, sectionHost(state, settings, stories));
  yield;
  const { notes, separators } = yield* readAllNotes(state, kept, settings);
  const comments = yield* readAllComments(state, kept);
  const color = pageColorOf(root, settings, styles.theme);
  const model: WordDocumentModel = {
    blocks,
    sections,
    page: sections[0]!.page,
    headers: sections[0]!.headers,
    footers: sections[0]!.footers,
    notes,
    noteSeparators: separators,
    comments,
    textBoxes: state.textBoxes,
    images: state.images,
    defaultFont,
    ...documentSettings(settings),
    ...(font.language && { defaultLanguage: font.language }),
    ...(font.bidiLanguage && { defaultBidiLanguage: font.bidiLanguage }),
    ...(color && { pageColor: color }),
    diagnostics: state.diagnostics,
    package: pkg,
    part,
    blockKeys: keys,
    emptyParagraphFonts: emptyParagraphFontReader(styles, looks),
  };
  const numbering = state.numbering.history();
  const { readings } = kept;
  keepReuse(model, { context, looks: { styles, looks }, body, keys, readings, settled, numbering });
  return model;
}

const emptyBody: XmlNode = { name: 'body', attributes: {}, children: [], text: '' };

function chunkBlocks({ pkg, part, styles }: DocumentScope, chunk: XmlNode): readonly XmlNode[] {
  const target = altChunkTarget(pkg, part, chunk);
  const content = target === undefined ? undefined : altChunkContent(pkg, target, styles.root);
  return content?.kind === 'blocks' ? content.blocks : [];
}

/** The pictures of the body and of the parts beside it. */
function* convertPictures(pkg: OfficePackage, part: string): Generator<void, void> {
  const beside = pkg
    .relationships(part)
    .filter(each => /\/(?:header|footer)$/.test(each.type) && !each.external);
  for (const name of [part, ...beside.map(each => each.target)]) {
    for (const { type, external, target } of pkg.relationships(name)) {
      if (!type.endsWith('/image') || external) continue;
      convertAhead(pkg, target);
      yield;
    }
  }
}

interface BodyBlocks {
  readonly blocks: readonly WordBlock[];
  readonly ends: readonly SectionEnd[];
}

/** So many elements behind one that is new have their right numbers at once: more than a window shows. */
const LABELS_AT_ONCE = 200;

/** The body's blocks, and where its sections end. */
function* readBody(
  state: ReaderState,
  body: XmlNode,
  context: BlockContext & { readonly body: BodyReading },
  labelsLater = false,
): Generator<void, BodyBlocks> {
  const { keys, kept, settled } = context.body;
  const items = elementsOf(body);
  const names = keys.lists.get(BODY) ?? items.map((_, at) => at);
  const elements = { items, names, asked: [state.noteLabels, state.bookmarks] };
  const again = settled.start(elements);
  const { restless } = again;
  const last = restless.map(place => items[place]!).findLast(each => each.name === 'sectPr');
  const ended: { readonly at: number; readonly properties: XmlNode }[] = [];
  let at = 0;
  let next = 0;
  let known = 0;
  state.page = () => {
    for (let ahead = next; ahead < restless.length; ahead++) {
      const properties = sectionEndOf(items[restless[ahead]!]!);
      if (properties) return pageOf(properties);
    }
    return pageOf(last);
  };
  for (; ; at++) {
    while (restless[next]! < at) next++;
    // What runs on from one element into the next has to be followed.
    if (state.flow === noFlow) at = restless[next] ?? items.length;
    const element = items[at];
    if (!element) break;
    const key = names[at]!;
    const taken = takenBlocks(element, key, context);
    known = taken ? known + 1 : 0;
    if (labelsLater && known === LABELS_AT_ONCE) state.numbering.lag();
    const read = taken ?? (yield* readNewBlocks(state, element, BODY, key, context));
    const properties = sectionEndOf(element);
    if (properties) ended.push({ at, properties });
    const endsSection = properties || element.name === 'sectPr';
    again.give(at, read, !endsSection && isSettled(kept.readings.get(key), element));
  }
  const { joined: blocks, starts } = settled.finish(elements, again);
  kept.prune(names);
  const ends: SectionEnd[] = ended.map(({ at, properties }) => ({ endBlock: starts[at + 1]!, properties }));
  if (last || ends.length === 0 || ends.at(-1)!.endBlock < blocks.length) {
    ends.push({ endBlock: blocks.length, properties: last });
  }
  return { blocks, ends };
}

const pages = new Map<string, PageSettings>();
/** Somebody who drags a margin passes through many; those in use are kept by their sections. */
const MOST_PAGES = 200;

/** The page of a section; equal pages are one record, so that drawings sized by them can be taken over. */
const pageOf = (properties = emptyBody): PageSettings => sharedPage(properties);

const sharedPage = remembered((properties: XmlNode): PageSettings => {
  const page = readPageSettings(properties, () => {});
  const key = JSON.stringify(page);
  const known = pages.get(key) ?? page;
  if (pages.size === MOST_PAGES) pages.clear();
  pages.set(key, known);
  return known;
});

/** The properties of the section that an element ends. */
function sectionEndOf(element: XmlNode): XmlNode | undefined {
  if (element.name === 'p') return child(child(element, 'pPr'), 'sectPr');
  if (element.name === 'tbl') return undefined;
  return element.children.map(sectionEndOf).findLast(each => each !== undefined);
}

/** The parts whose bookmarks references may name. */
function storyRoots({ pkg, part }: DocumentScope): XmlNode[] {
  const kinds = ['header', 'footer', 'footnotes', 'endnotes'];
  const related = pkg
    .relationships(part)
    .filter(
      each => !each.external && kinds.some(kind => each.type.endsWith(`/${kind}`)) && pkg.has(each.target),
    );
  return [part, ...new Set(related.map(each => each.target))].map(name => pkg.xml(name));
}

type Stories = ReadonlyMap<string, WordStory>;

/** The headers and footers that sections refer to, by the ids of their relationships. */
function* readHeaders(
  state: ReaderState,
  kept: KeptReadings,
  ends: readonly SectionEnd[],
): Generator<void, Stories> {
  const { pkg, part } = state.document;
  const read = new Map<string, WordStory>();
  const stories = new Map<string, WordStory>();
  const references = ends.flatMap(({ properties }) =>
    (properties?.children ?? []).map(reference => ({ reference, properties })),
  );
  for (const { reference, properties } of references) {
    if (reference.name !== 'headerReference' && reference.name !== 'footerReference') continue;
    const id = attr(reference, 'id');
    const target = relationshipOf(pkg, part, id);
    if (stories.has(id) || !target || target.external || !pkg.has(target.target)) continue;
    state.page = () => pageOf(properties);
    const name = target.target;
    const story = read.get(name) ?? (yield* keptHeader(state, kept, name));
    read.set(name, story);
    stories.set(id, story);
  }
  return stories;
}

/** A header is taken over as long as its part and what that relates to stay as they were. */
function keptHeader(state: ReaderState, kept: KeptReadings, part: string): Generator<void, WordStory> {
  return kept.read(part, state.document.pkg.xml(part), '', function* () {
    state.lookUp('part', relationshipsPart(part));
    state.beginFields(part);
    const story = readHeader(state, part);
    yield;
    return story;
  });
}

function sectionHost(state: ReaderState, settings: XmlNode | undefined, stories: Stories): SectionHost {
  const { part, styles } = state.document;
  return {
    report: (message, address) => state.report('docx.page', message, address, part),
    gutterAtTop: isOn(child(settings, 'gutterAtTop')),
    story: id => stories.get(id),
    headingStyles: level =>
      (styles.root?.children ?? [])
        .filter(style => attr(child(style, 'name'), 'val').toLowerCase() === `heading ${level}`)
        .map(style => attr(style, 'styleId')),
  };
}
