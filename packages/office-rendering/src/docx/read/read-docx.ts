// Reads a Word document into its model, one block of the body or one row of a body table at a time.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import { BODY, childAddress, parsedTree } from '#docx/model/addresses.ts';
import { firstBlockKeys } from '#docx/model/block-keys.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordComment } from '#docx/model/notes.ts';
import type { WordStory } from '#docx/model/section.ts';
import { readBlock, readBlocks } from './blocks.ts';
import { noteEvents } from './caches/note-events.ts';
import { relationshipOf } from './caches/relationships.ts';
import { documentSettings } from './document-settings.ts';
import { readEmbedded } from './embedded/read-altchunk.ts';
import type { FontFallbacks } from './fonts/word-font.ts';
import { isOn } from './markup.ts';
import { bookmarkNameSet, bookmarkNames, namesBelow } from './paragraphs/bookmarks.ts';
import { emptyParagraphFontReader } from './paragraphs/empty-paragraph-fonts.ts';
import { readParagraph } from './paragraphs/read-paragraph.ts';
import { type DocumentScope, ReaderState } from './reader-state.ts';
import { documentScope, relatedRoot } from './scope.ts';
import { pageColorOf } from './sections/page-color.ts';
import { readSections, type SectionEnd, type SectionHost } from './sections/read-sections.ts';
import { readComments } from './stories/comments.ts';
import { readHeader } from './stories/headers.ts';
import { noteLabels } from './stories/note-labels.ts';
import { parseNotes } from './stories/notes.ts';
import { readTable } from './tables/read-table.ts';

export interface ReadOptions {
  /** Completes fonts with the families that the host can draw them with. */
  readonly withFontFallbacks?: FontFallbacks;
}

const asIs: FontFallbacks = font => font;

/** Each step reads a block of the body or a row of one of its tables; the last one gives the model. */
export function* readDocx(
  pkg: OfficePackage,
  part: string,
  options: ReadOptions = {},
): Generator<void, WordDocumentModel> {
  const root = pkg.xml(part);
  // Without a body both loops below run over nothing, and the model still gets one section from
  // the check after them.
  const body = child(root, 'body') ?? emptyBody;
  const document = documentScope(pkg, part, options.withFontFallbacks ?? asIs);
  const settings = relatedRoot(pkg, part, 'settings');
  yield;
  // Both look through the whole text; done block by block, the lists below are made of what they found.
  for (const block of body.children) {
    namesBelow(block);
    noteEvents(block);
    yield;
  }
  const state = new ReaderState(
    { paragraph: readParagraph, table: readTable, blocks: readBlocks, embedded: readEmbedded },
    document,
    noteLabels(root, settings),
    bookmarkNameSet(storyRoots(document).map(bookmarkNames)),
  );
  const keys = firstBlockKeys(parsedTree, body);
  const blocks: WordBlock[] = [];
  const ends: SectionEnd[] = [];
  const context = { bases: document.styles.bases };
  for (const { element, index } of parsedTree.numbered(body)) {
    // The counter is set anew for each block from its index: block 0 counts from 0, block 2 from
    // 131072. A block with more than 65536 fields would run into the numbers of the next.
    state.nextField = index * FIELDS_PER_BLOCK;
    // The steps of the block's reader are passed on to the caller, and its return value is the
    // list of blocks. One element may give several blocks, so `index` and the position in `blocks`
    // can differ.
    for (const block of yield* readBlock(state, element, childAddress(BODY, index), context))
      blocks.push(block);
    const properties = sectionEndOf(element);
    // `endBlock` is exclusive and counts model blocks. It is taken after the push, so the
    // paragraph that holds the section's properties belongs to the section it ends.
    if (properties) ends.push({ endBlock: blocks.length, properties });
  }
  const last = child(body, 'sectPr');
  // Every block must fall into a section. If the last end stands at 8 of 10 blocks and the body
  // has no properties of its own, a closing section without properties takes the remaining two. An
  // empty document gets one as well, so `ends` is never empty from here on.
  if (last || ends.length === 0 || ends.at(-1)!.endBlock < blocks.length) {
    ends.push({ endBlock: blocks.length, properties: last });
  }
  yield;
  // Headers and footers are read before the sections, because the section host only looks stories
  // up by id and can't read them itself.
  const stories = yield* readHeaders(state, ends);
  const sections = readSections(ends, sectionHost(state, settings, stories));
  yield;
  const { notes, separators } = yield* parseNotes(state, {
    document,
    settings,
    labels: state.noteLabels,
    source: name => name,
    id: id => id,
  });
  const comments = yield* commentsOf(state);
  const { styles, looks } = document;
  const font = styles.bases.font;
  const color = pageColorOf(root, settings, styles.theme);
  // The model is put together last, since the headers, notes and comments are read with the same
  // `state` whose text boxes, images and diagnostics it hands over.
  return {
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
    defaultFont: looks.of(font).font,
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
}

/**
 * One object shared by all documents without a body, so nothing may write to it.
 */
const emptyBody: XmlNode = { name: 'body', attributes: {}, children: [], text: '' };

/** Fields are numbered within their block, so that an edit elsewhere leaves their numbers alone. */
const FIELDS_PER_BLOCK = 65536;

/** The properties of the section that an element ends. */
function sectionEndOf(element: XmlNode): XmlNode | undefined {
  // A paragraph carries the properties of the section it ends within its own properties.
  if (element.name === 'p') return child(child(element, 'pPr'), 'sectPr');
  if (element.name === 'tbl') return undefined;
  // Other elements are searched to any depth, and the last section end inside wins. An element
  // therefore gives at most one end, placed behind all of its blocks.
  return element.children.map(sectionEndOf).findLast(each => each !== undefined);
}

/** The parts whose bookmarks references may name. */
function storyRoots({ pkg, part }: DocumentScope): XmlNode[] {
  const kinds = ['header', 'footer', 'footnotes', 'endnotes'];
  // Types are compared by their last segment only, so the same kind is found under different
  // namespace prefixes. External targets and parts absent from the package are left out before
  // anything is parsed.
  const related = pkg
    .relationships(part)
    .filter(
      each => !each.external && kinds.some(kind => each.type.endsWith(`/${kind}`)) && pkg.has(each.target),
    );
  // The document's own part comes first; the set keeps a part that several relationships point to
  // from being listed twice.
  return [part, ...new Set(related.map(each => each.target))].map(name => pkg.xml(name));
}

type Stories = ReadonlyMap<string, WordStory>;

/** The headers and footers that sections refer to, by the ids of their relationships. */
function* readHeaders(state: ReaderState, ends: readonly SectionEnd[]): Generator<void, Stories> {
  const { pkg, part } = state.document;
  const read = new Map<string, WordStory>();
  const stories = new Map<string, WordStory>();
  // Sections without properties refer to nothing and add no references.
  for (const reference of ends.flatMap(end => end.properties?.children ?? [])) {
    if (reference.name !== 'headerReference' && reference.name !== 'footerReference') continue;
    const id = attr(reference, 'id');
    const target = relationshipOf(pkg, part, id);
    // An id that is already known is skipped, as sections often repeat it. One that leads nowhere
    // is left out silently, and `story` then answers undefined for it.
    if (stories.has(id) || !target || target.external || !pkg.has(target.target)) continue;
    // Two ids may point to the same part; it is read once and both get the same story object.
    const story = read.get(target.target) ?? readHeader(state, target.target);
    read.set(target.target, story);
    stories.set(id, story);
    yield;
  }
  return stories;
}

function sectionHost(state: ReaderState, settings: XmlNode | undefined, stories: Stories): SectionHost {
  const { part, styles } = state.document;
  return {
    // Messages about sections are filed under the main part, whichever section they concern.
    report: (message, address) => state.report('docx.page', message, address, part),
    gutterAtTop: isOn(child(settings, 'gutterAtTop')),
    story: id => stories.get(id),
    headingStyles: level =>
      (styles.root?.children ?? [])
        .filter(style => attr(child(style, 'name'), 'val').toLowerCase() === `heading ${level}`)
        .map(style => attr(style, 'styleId')),
  };
}

function* commentsOf(state: ReaderState): Generator<void, readonly WordComment[]> {
  // The `yield*` has to stay inside the `try`: an error in any later step of the comments is then
  // caught too, and the document opens without comments but with a diagnostic. Cancelling isn't
  // swallowed here, because `parseDocxAsync` throws its `AbortError` outside this generator.
  try {
    return yield* readComments(state, state.document);
  } catch {
    state.report('docx.comments', 'The comments part could not be read', 'comments', state.document.part);
    return [];
  }
}
