// A page before its text: its size and margins, and the header and footer that it shows.
import { flowOf } from '#docx/layout/headers/framed-text.ts';
import type { StoryLayout } from '#docx/layout/stories/story-layout.ts';
import type { StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import {
  type HeaderFooterSet,
  type PageSettings,
  type StoryKind,
  storyContent,
  type WordSection,
  type WordStory,
} from '#docx/model/section.ts';

/** Which page of the document this is, as far as its header, footer and margins ask. */
export interface PageTurn {
  readonly section: WordSection;
  readonly isFirstOfSection: boolean;
  readonly number: number;
}

export interface PageBox {
  readonly page: PageSettings;
  /** Where the body may begin and where it must end. */
  readonly top: number;
  readonly bottom: number;
  readonly header?: StoryStack;
  readonly footer?: StoryStack;
}

export function pageBox(doc: WordDocumentModel, turn: PageTurn, stories: StoryLayout): PageBox {
  const page = turnedPage(doc, turn);
  const width = page.width - page.left - page.right;
  const laid = (set: HeaderFooterSet) => {
    const story = choosePart(set, doc, turn);
    return story && stories.stack(flowOf(storyContent(story)), width);
  };
  const header = laid(turn.section.headers);
  const footer = laid(turn.section.footers);
  const top = edge(page.top, header && page.header + header.height);
  const bottom = page.height - edge(page.bottom, footer && page.footer + footer.height);
  return {
    page,
    ...withRoom(page, top, bottom),
    ...(header && { header }),
    ...(footer && { footer }),
  };
}

/** A high header pushes the text, unless the margin is negative, which says that it is exact. */
const edge = (margin: number, taken = 0): number => (margin < 0 ? -margin : Math.max(margin, taken));

/** A header or footer that is higher than its page still leaves so much of it to the text, and a quarter at most. */
const LEAST_TEXT = 72;

function withRoom(page: PageSettings, top: number, bottom: number) {
  const [highest, lowest] = [Math.abs(page.top), page.height - Math.abs(page.bottom)];
  const least = Math.min(LEAST_TEXT, page.height / 4, lowest - highest);
  if (bottom - top >= least) return { top, bottom };
  const end = Math.max(bottom, highest + least);
  return { top: Math.min(top, end - least), bottom: end };
}

/** Which header and footer a page shows: that of first pages, that of even ones, or the one of all others. */
export function storyKind(
  doc: Pick<WordDocumentModel, 'differentOddEvenPages'>,
  { section, isFirstOfSection, number }: PageTurn,
): StoryKind {
  if (section.titlePage && isFirstOfSection) return 'first';
  return doc.differentOddEvenPages && number % 2 === 0 ? 'even' : 'default';
}

export const choosePart = (
  set: HeaderFooterSet,
  doc: Pick<WordDocumentModel, 'differentOddEvenPages'>,
  turn: PageTurn,
): WordStory | undefined => set[storyKind(doc, turn)];

/** The page with its gutter, and with its margins changed over on the left pages of a book. */
export function turnedPage(doc: WordDocumentModel, { section, number }: PageTurn): PageSettings {
  const { page, gutter = 0, gutterAtTop, rtlGutter } = section;
  const isMirrored = Boolean(doc.mirrorMargins) && number % 2 === 0;
  const { left, right } = isMirrored ? { left: page.right, right: page.left } : page;
  if (gutter === 0) return isMirrored ? { ...page, left, right } : page;
  if (gutterAtTop) return { ...page, left, right, top: page.top < 0 ? page.top - gutter : page.top + gutter };
  const isRight = isMirrored !== Boolean(rtlGutter);
  return { ...page, left: left + (isRight ? 0 : gutter), right: right + (isRight ? gutter : 0) };
}
